import { type ChildProcess, fork } from 'node:child_process';
import { randomBytes, randomInt } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { createInterface } from 'node:readline';
import { replaceFile } from '@/host/replace-file';
import type { Log } from './log';

export interface PageHostOptions {
  script: string;
  environment: NodeJS.ProcessEnv;
  /** Remembers the port: what the page stores belongs to its address and must be found again at the next start. */
  portFile: string;
  log: Log;
  /** The host serves the page under this address: at the start, and again each time after it has died. */
  onReady(address: string): void;
  /** The host has died without having served anything. */
  onFailure(): void;
}

interface Ready {
  ready: { port: number; address: string };
}

/** A host that has run this long dies of something that a new start mends; one that hasn't gets a pause. */
const longRun = 10_000;
const longestPause = 30_000;
const timeToEnd = 3000;

/** Below the ports that systems lend to outgoing connections: there it is most likely free at the next start too. */
const newPort = () => String(randomInt(20_000, 32_000));

/** Runs the page host and starts it again whenever it dies. The answer ends it. */
export function keepPageHost(options: PageHostOptions): () => Promise<void> {
  const { script, environment, portFile, log, onReady, onFailure } = options;
  const told: NodeJS.ProcessEnv = {
    ...environment,
    TILL_KEY: randomBytes(32).toString('base64url'),
    TILL_PORT: existsSync(portFile) ? readFileSync(portFile, 'utf8') : newPort(),
  };
  let host: ChildProcess;
  let ending = false;
  let pause = 0;

  const start = () => {
    if (ending) return;
    const begun = Date.now();
    let served = false;
    host = fork(script, { env: told, stdio: ['ignore', 'pipe', 'pipe', 'ipc'] });
    for (const words of [host.stdout, host.stderr]) {
      if (words) createInterface(words).on('line', (line) => log('[page host]', line));
    }
    host.on('message', ({ ready }: Ready) => {
      served = true;
      told.TILL_PORT = String(ready.port);
      replaceFile(portFile, told.TILL_PORT);
      onReady(ready.address);
    });
    host.on('exit', (code, signal) => {
      if (ending) return;
      log(`The page host has ended (${signal ?? code}) and is started again`);
      if (!served) onFailure();
      pause = Date.now() - begun > longRun ? 0 : Math.min(longestPause, pause * 2 || 500);
      setTimeout(start, pause);
    });
  };
  start();

  return async () => {
    ending = true;
    if (!host.connected) return;
    const ended = once(host, 'exit');
    // The host closes its store when nobody is left to work for.
    host.disconnect();
    const forced = setTimeout(() => host.kill('SIGKILL'), timeToEnd);
    await ended;
    clearTimeout(forced);
  };
}
