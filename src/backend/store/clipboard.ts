import { execFileSync } from 'node:child_process';

/** The system's own programs that print the clipboard. */
const programs: Partial<Record<NodeJS.Platform, [string, ...string[]][]>> = {
  win32: [['powershell', '-NoProfile', '-Command', 'Get-Clipboard']],
  linux: [
    ['wl-paste', '--no-newline'],
    ['xclip', '-selection', 'clipboard', '-o'],
  ],
};

/** Empty where the machine has none of these programs, or nothing was copied. */
export function clipboardText(): string {
  for (const [program, ...args] of programs[process.platform] ?? []) {
    try {
      return execFileSync(program, args, {
        encoding: 'utf8',
        timeout: 2000,
        stdio: 'pipe',
        windowsHide: true,
      }).trim();
    } catch {
      // The next one may be there.
    }
  }
  return '';
}
