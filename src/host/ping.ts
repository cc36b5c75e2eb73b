import { spawn } from 'node:child_process';
import { once } from 'node:events';

/** Where the program doesn't end by itself, an interrupt makes it sum up: it ends well when answers came. */
const longest = 4000;

export async function ping(host: string): Promise<void> {
  if (host.startsWith('-')) throw new Error(`not a host: ${host}`);
  const program = spawn('ping', [host], {
    stdio: 'ignore',
    windowsHide: true,
    timeout: longest,
    killSignal: 'SIGINT',
  });
  const [code] = await once(program, 'exit');
  if (code !== 0) throw new Error(`${host} doesn't answer`);
}
