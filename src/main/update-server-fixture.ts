import { createServer } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { listen } from '@/host/listen';

export const CUT_OFF = Symbol('half of a file');

/** By path: what is sent; null for no answer at all. A path that is missing gets 404. */
export type Answers = Record<string, string | Uint8Array | typeof CUT_OFF | null>;

export async function openUpdateServer() {
  const answers: Answers = {};
  /** Milliseconds for each answer, where the server gives one after the other. */
  const turns = { each: 0, last: Promise.resolve() };
  const server = createServer(async ({ url = '' }, response) => {
    if (turns.each > 0) {
      turns.last = turns.last.then(() => pause(turns.each));
      await turns.last;
    }
    const answer = answers[url];
    if (answer === undefined) response.writeHead(404).end('nothing here');
    else if (answer === CUT_OFF) {
      response.writeHead(200, { 'content-length': 1000 });
      response.write('half', () => response.destroy());
    } else if (answer !== null) response.end(answer);
  });
  const port = await listen(server);
  return {
    address: `http://127.0.0.1:${port}`,
    answers,
    turns,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}
