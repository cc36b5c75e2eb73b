import type { DataBaseHelper } from '@/backend/contract/data-base-helper';
import type { Answering } from '../answer';
import { putAdvertFiles } from '../example-shop/adverts';
import type { Shop } from '../records/shop/shop';

export const dataBaseHelper = ({ programVersion }: Shop): Answering<DataBaseHelper> => ({
  init: (programFolder) => {
    putAdvertFiles(programFolder);
    // The store is part of the program, so the two are always of one version.
    return { posLibVersion: programVersion, posLibIsModified: 'false', isExampleShop: true };
  },
});
