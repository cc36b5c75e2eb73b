/** The page host: a process of its own, so that a crash in the store backend leaves the windows standing. */
import { once } from 'node:events';
import { openConnection } from '../backend/open-connection';
import { type BackendCall, openAgain } from './opening-calls';
import { folderWithConfig, hostOperations } from './operations';
import { type PageHost, startPageHost } from './page-host';
import { placesFrom } from './places';
import { backendServices, hostService } from './services';

/** What a host that has died leaves to the next: the page that it has opened lives on. */
export interface Legacy {
  former?: Pick<PageHost, 'port' | 'key'>;
  /** What the store backend was told before. */
  calls: BackendCall[];
}

/** What the main process hears. */
export type HostMessage = { ready: Pick<PageHost, 'port' | 'key' | 'address'> } | { told: BackendCall };

const tell = (message: HostMessage) => process.send!(message);

const places = placesFrom(process.env);
const [legacy] = (await once(process, 'message')) as [Legacy];

// A store that doesn't open says so to each call; the page is served all the same.
const store = openConnection(places).then(async (connection) => {
  await openAgain(connection, legacy.calls);
  return connection;
});
store.catch((failure) => console.error('the store backend does not open:', failure));

const { port, key, address, close } = await startPageHost({
  pageFolder: places.pageFolder,
  programFolder: folderWithConfig(places),
  former: legacy.former,
  services: {
    ...backendServices(store, (call) => tell({ told: call })),
    '/host': hostService(hostOperations(places, store)),
  },
});

tell({ ready: { port, key, address } });
process.on('disconnect', async () => {
  close();
  await store.then((connection) => connection.close()).catch(() => {});
  process.exit();
});
