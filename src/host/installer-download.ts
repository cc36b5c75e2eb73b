/*
 * Downloads the newest installer in the background while the page polls for its progress. Each
 * start makes a state object of its own, which `fetchInstaller` fills in step by step and
 * `installerDownload` hands out as it stands.
 */
import { basename, join } from 'node:path';
import { downloadInstaller, feedAddress, installerFile, newestRelease } from '@/main/automatic-updater';
import { addressFrom } from '@/main/download';
import { showInFolder } from '@/main/other-programs';
import type { HostOperations, InstallerDownload } from './host-api';
import type { Places } from './places';

/** Without a sign of life for so long the update server is given up. */
const patience = 30_000;

/** The installer that the operator fetches and starts himself; it lands in the program's `resources`. */
export function installerDownload(
  places: Places,
): Pick<HostOperations, 'startInstallerDownload' | 'installerDownload' | 'showInstaller'> {
  const resources = join(places.programFolder, 'resources');
  let latest = notStarted();
  return {
    startInstallerDownload() {
      // Comes before `latest` is replaced: if it raises, the caller hears of it and the former
      // state stays.
      const feed = feedAddress({ program: places.programFolder, config: places.configFolder });
      const state = notStarted();
      latest = state;
      // Not awaited, so a failure can reach the page only through the state. An earlier download
      // still running writes to its own object, which is no longer shown.
      fetchInstaller(feed, resources, state).catch((failure) => {
        state.failure = String(failure);
      });
    },
    installerDownload: () => latest,
    showInstaller: (address) => showInFolder(installerFile(resources, address)),
  };
}

const notStarted = (): InstallerDownload => ({
  received: 0,
  total: 0,
  address: '',
  file: null,
  failure: null,
});

async function fetchInstaller(feed: string, folder: string, state: InstallerDownload): Promise<void> {
  const release = await newestRelease(feed, patience);
  state.address = addressFrom(feed, release.path);
  const installer = await downloadInstaller(release, feed, folder, {
    patience,
    onProgress: (received, total) => Object.assign(state, { received, total }),
  });
  // Set last, so a file in the state means that the download has finished without an error.
  state.file = { folder, file: basename(installer) };
}
