import { type ChildProcess, fork } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createInterface } from 'node:readline';
import { maskedFailure, maskedText } from '@/core/calls/masked-call';
import type { HostMessage, Legacy } from '@/host/host';
import { replaceFile } from '@/host/replace-file';
import type { Log } from './log';

interface PageHostOptions {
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

/** A host that has run this long dies of something that a new start mends; one that hasn't gets a pause. */
const longRun = 10_000;
const shortestPause = 500;
const longestPause = 30_000;
const timeToEnd = 3000;

/** On Windows the host would open a console window, and closing that would end the host. */
const withoutWindow = { windowsHide: true };

/** Below the ports that systems lend to outgoing connections: there a port is most likely free at the next start too. */
const firstPort = 20_000;
const newPort = () => randomInt(firstPort, 32_000);

/** The port of the last start. A till whose file can't be read takes a new one. */
function rememberedPort(file: string): number {
  try {
    const port = Number(readFileSync(file, 'utf8'));
    return Number.isInteger(port) && port >= firstPort && port < 65_536 ? port : newPort();
  } catch {
    return newPort();
  }
}

/** Runs the page host and starts it again whenever it dies. The returned function ends it. */
export function keepPageHost(options: PageHostOptions): () => Promise<void> {
  const { script, environment, portFile, log, onReady, onFailure } = options;
  let former = { port: rememberedPort(portFile), key: '' };
  const calls = new Map<string, Legacy['calls'][number]>();
  let host: ChildProcess;
  let ending = false;
  let pause = 0;

  /** The store backend may write what it is told, the operator's password included. */
  const masked = (line: string) =>
    [...calls.values()].reduce(
      (text, call) => maskedFailure(call.methodName, call.args, text),
      maskedText(line),
    );

  const rememberPort = () => {
    try {
      replaceFile(portFile, String(former.port));
    } catch (failure) {
      log('The port is not remembered', String(failure));
    }
  };

  const start = () => {
    if (ending) return;
    const begun = Date.now();
    let served = false;
    host = fork(script, { env: environment, stdio: ['ignore', 'pipe', 'pipe', 'ipc'], ...withoutWindow });
    for (const words of [host.stdout, host.stderr]) {
      if (words) createInterface(words).on('line', (line) => log('[page host]', masked(line)));
    }
    host.on('message', (message: HostMessage) => {
      if ('told' in message) {
        calls.set(message.told.methodName, message.told);
        return;
      }
      served = true;
      former = message.ready;
      rememberPort();
      onReady(message.ready.address);
    });
    host.send({ former, calls: [...calls.values()] } satisfies Legacy, (failure) => failure && log(failure));
    const startAgain = (reason: unknown) => {
      if (ending) return;
      log(`The page host has ended (${reason}) and is started again`);
      if (!served) onFailure();
      pause = Date.now() - begun > longRun ? 0 : Math.min(longestPause, pause * 2 || shortestPause);
      // Two hosts in a row may have died of the calls that they were handed.
      if (pause > shortestPause) calls.clear();
      setTimeout(start, pause);
    };
    host.on('exit', (code, signal) => startAgain(signal ?? code));
    host.on('error', (failure) => (host.pid === undefined ? startAgain(failure) : log(failure)));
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
