import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';

/** Starts a program that lives on when the till has ended. Resolves when it runs. */
async function startAlone(
  command: string,
  args: string[],
  stdio: 'ignore' | 'inherit' = 'ignore',
): Promise<void> {
  const program: ChildProcess = spawn(command, args, { detached: true, stdio });
  program.unref();
  await once(program, 'spawn');
}

const onWindows = process.platform === 'win32';

/** A new start of this program as it was started. */
export const startAgain = () => startAlone(process.execPath, process.argv.slice(1), 'inherit');

/** The shell of Windows asks for the rights that an installer needs. */
export const startInstaller = (file: string) =>
  onWindows ? startAlone('explorer.exe', [file]) : startAlone(file, []);

/** Opens a web page in the system's own browser. Other kinds of address could start programs. */
export async function openInBrowser(address: unknown): Promise<void> {
  const { protocol, href } = new URL(String(address));
  if (protocol !== 'http:' && protocol !== 'https:') throw new Error(`not a web page: ${address}`);
  await (onWindows
    ? startAlone('rundll32', ['url.dll,FileProtocolHandler', href])
    : startAlone('xdg-open', [href]));
}
