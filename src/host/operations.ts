/** Everything that the page can have done by its host, one small module for each kind of thing. */
import { basename, dirname } from 'node:path';
import type { StoreConnection } from '../backend/connection';
import { configFolder } from './config-folder';
import { readCredential } from './credentials';
import { printers } from './devices/printers';
import type { HostOperations } from './host-api';
import { installerDownload } from './installer-download';
import { keptPictures } from './kept-pictures';
import { memoryWatch } from './memory-watch';
import { moveFileOrDir } from './move-file';
import { ping } from './ping';
import type { Places } from './places';
import { hostUpdates } from './program-updates';
import { shippedFiles } from './shipped-files';

export const hostOperations = (places: Places, store: Promise<StoreConnection>): HostOperations => ({
  ...configFolder(places.configFolder),
  ...shippedFiles(places),
  ...installerDownload(places),
  ...hostUpdates(places),
  ...keptPictures(places),
  ...printers,
  ...memoryWatch(),
  note: (line) => console.log(line),
  ping,
  readCredential,
  moveFileOrDir,
  program: () => ({ folder: folderWithConfig(places), version: places.programVersion }),
  memory: () => process.memoryUsage(),
  jvmHeapInUse: async () => (await store).jvmHeapInUse(),
});

/** The store backend looks for `config` itself, in the folder that it is given. */
export const folderWithConfig = ({ configFolder, programFolder }: Places) =>
  basename(configFolder) === 'config' ? dirname(configFolder) : programFolder;
