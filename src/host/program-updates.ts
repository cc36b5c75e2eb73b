import { programUpdates } from '@/main/updates';
import { chosenStore } from '../backend/chosen-store';
import type { HostOperations } from './host-api';
import type { Places } from './places';

/** Nobody can log in while an update is fetched: a silent server is given up soon. */
const patience = 5000;

export const hostUpdates = ({
  programFolder,
  configFolder,
  dataFolder,
}: Places): Pick<
  HostOperations,
  'fetchUpdateConfig' | 'dueUpdate' | 'fetchUpdate' | 'updateProgress' | 'installUpdate'
> =>
  programUpdates({
    folders: { program: programFolder, config: configFolder, data: dataFolder },
    patience,
    log: console.log,
    libraryRuns: chosenStore(configFolder).javaLibrary.length > 0,
  });
