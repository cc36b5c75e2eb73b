import { appendFileSync, renameSync, statSync } from 'node:fs';
import { inspect } from 'node:util';

export type Log = (...parts: unknown[]) => void;

const largest = 5_000_000;

/** The program's log file. When it has grown large it is kept once under another name, and a new one begins. */
export function openLog(file: string): Log {
  return (...parts) => {
    const text = parts.map((part) => (typeof part === 'string' ? part : inspect(part))).join(' ');
    try {
      if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > largest) renameSync(file, `${file}.old`);
      appendFileSync(file, `[${new Date().toISOString()}] [info] ${text}\n`);
    } catch (failure) {
      // A full disk must not keep the till from selling.
      console.error(text, failure);
    }
  };
}
