import { type SpawnOptions, spawn } from 'node:child_process';
import { once } from 'node:events';
import { dirname } from 'node:path';

/** Starts a program that lives on when the till has ended. Resolves when it runs. */
async function startAlone(command: string, args: string[], options: SpawnOptions = {}): Promise<void> {
  const program = spawn(command, args, { detached: true, stdio: 'ignore', ...options });
  program.unref();
  await once(program, 'spawn');
}

const onWindows = process.platform === 'win32';

/** A new start of this program as it was started. */
export const startAgain = () => startAlone(process.execPath, process.argv.slice(1), { stdio: 'inherit' });

/** The shell of Windows asks for the rights that an installer needs. */
export const startInstaller = (file: string) =>
  onWindows ? startAlone('explorer.exe', [file]) : startAlone(file, []);

/** Opens the file manager at a file; on Windows the file is marked. */
export const showInFolder = (file: string) =>
  onWindows
    ? startAlone('explorer.exe', [`/select,"${file}"`], { windowsVerbatimArguments: true })
    : startAlone('xdg-open', [dirname(file)]);

/**
 * Opens a web page in the system's own browser. Other kinds of address could start programs. The address may
 * carry a token, so no failure tells it.
 */
export async function openInBrowser(address: unknown): Promise<void> {
  const text = String(address);
  if (!/^https?:/i.test(text) || !URL.canParse(text)) throw new Error('not a web page');
  const { href } = new URL(text);
  const opening = onWindows
    ? startAlone('rundll32', ['url.dll,FileProtocolHandler', href])
    : startAlone('xdg-open', [href]);
  await opening.catch(({ code }) => {
    throw new Error(`no browser opens: ${code}`);
  });
}
