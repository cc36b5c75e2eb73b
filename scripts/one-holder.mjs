import { createHash } from 'node:crypto';
import { realpathSync } from 'node:fs';
import net from 'node:net';

const place = (name) => (process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`);

/**
 * The name under which whoever works in a folder is found, however its path was typed.
 *
 * @param {string} work
 * @param {string} folder
 */
export const nameIn = (work, folder) =>
  `till-${work}-${createHash('sha1').update(realpathSync.native(folder)).digest('hex')}`;

/**
 * Takes a name that one process at a time can hold. Answers how to let it go, or null when another process
 * has it. The system frees the name when its holder ends, however it ends: nothing is left behind.
 *
 * @param {string} name
 * @param {(caller: net.Socket) => void} onCall another process calls the holder
 * @returns {Promise<(() => void) | null>}
 */
export function hold(name, onCall = () => {}) {
  /** @type {Set<net.Socket>} */
  const callers = new Set();
  const server = net.createServer((caller) => {
    callers.add(caller);
    caller.on('error', () => {}).on('close', () => callers.delete(caller));
    caller.resume();
    onCall(caller);
  });
  const letGo = () => {
    server.close();
    for (const caller of callers) caller.destroy();
  };
  return new Promise((resolve, reject) => {
    server.once('error', (/** @type {NodeJS.ErrnoException} */ failure) =>
      failure.code === 'EADDRINUSE' ? resolve(null) : reject(failure),
    );
    server.listen(place(name), () => resolve(letGo));
  });
}

/**
 * Calls the holder of a name and waits until it hangs up, or until the patience is at its end. The answer is what it
 * has said; nothing, when it was about to let the name go.
 *
 * @param {string} name
 * @param {{ question?: string, patience?: number }} [call] patience in milliseconds; without it there is no end
 * @returns {Promise<string>}
 */
export function callHolder(name, { question = '', patience } = {}) {
  return new Promise((resolve) => {
    let answer = '';
    const call = net
      .connect(place(name))
      .setEncoding('utf8')
      .on('data', (text) => {
        answer = (answer + text).slice(0, 1000);
      })
      .on('error', () => {})
      .on('close', () => {
        clearTimeout(end);
        resolve(answer);
      });
    call.write(question);
    const end = patience && setTimeout(() => call.destroy(), patience);
  });
}
