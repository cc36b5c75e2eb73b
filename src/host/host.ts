/** The page host: a process of its own, so that a crash in the store backend leaves the windows standing. */
import { randomBytes } from 'node:crypto';
import { openConnection } from '../backend/open-connection';
import { folderWithConfig, hostOperations } from './operations';
import { startPageHost } from './page-host';
import { placesFrom } from './places';
import { backendService, hostService } from './services';

const places = placesFrom(process.env);

// A store that doesn't open says so to each call; the page is served all the same.
const store = openConnection(places);
store.catch((failure) => console.error('the store backend does not open:', failure));

const key = process.env.TILL_KEY || randomBytes(32).toString('base64url');
const host = await startPageHost({
  pageFolder: places.pageFolder,
  programFolder: folderWithConfig(places),
  key,
  port: Number(process.env.TILL_PORT),
  services: {
    '/backend': backendService(store),
    '/host': hostService(hostOperations(places, store)),
  },
});

if (process.send) {
  process.send({ ready: { port: host.port, address: host.address } });
  process.on('disconnect', async () => {
    host.close();
    await store.then((connection) => connection.close()).catch(() => {});
    process.exit();
  });
} else {
  console.log(host.address);
}
