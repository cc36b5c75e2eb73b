import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const onWindows = process.platform === 'win32';
const oneEcho = onWindows ? ['-n', '1', '-w', '3000'] : ['-c', '1', '-W', '3'];
const longest = 4000;

export async function ping(host: string): Promise<void> {
  if (host.startsWith('-')) throw new Error(`not a host: ${host}`);
  const options = { windowsHide: true, timeout: longest };
  const said = await promisify(execFile)('ping', [...oneEcho, host], options).catch(() => null);
  // On Windows a router that says "unreachable" counts as an answer too, but has no time.
  const isAnswer = said && (!onWindows || /TTL=|[=<]\d+ ?ms/i.test(said.stdout));
  if (!isAnswer) throw new Error(`${host} doesn't answer`);
}
