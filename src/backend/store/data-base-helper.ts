import type { DataBaseHelper } from '@/backend/contract/data-base-helper';
import type { Answering } from './answer';
import type { Shop } from './shop';

export const dataBaseHelper = ({ programVersion }: Shop): Answering<DataBaseHelper> => ({
  // The store is part of the program, so the two are always of one version.
  init: () => ({ posLibVersion: programVersion, posLibIsModified: 'false' }),
});
