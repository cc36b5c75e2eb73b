import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseConfigRecord } from '@/host/config-record';

export interface Folders {
  /** Holds the shipped `config` and `resources`. */
  program: string;
  config: string;
  /** Database, log and browser profile. */
  data: string;
}

/** The till's folders, made from the shipped defaults where they are empty. */
export function openFolders(program: string, environment: NodeJS.ProcessEnv): Folders {
  // Paths are meant from where the command was typed.
  const typedIn = environment.INIT_CWD ?? process.cwd();
  const data = resolve(typedIn, environment.TILL_DATA || join(program, 'data'));
  const config = resolve(typedIn, environment.TILL_CONFIG || join(data, 'config'));
  mkdirSync(data, { recursive: true });
  if (!existsSync(config) || readdirSync(config).length === 0) {
    // Put in place whole, so that a start cut short leaves the folder empty and not half filled.
    const fresh = `${config}.new`;
    rmSync(fresh, { recursive: true, force: true });
    cpSync(join(program, 'config'), fresh, { recursive: true });
    rmSync(config, { recursive: true, force: true });
    renameSync(fresh, config);
  }
  return { program, config, data };
}

/** The record in a file of the configuration folder. Raises when it can't be read. */
export function readRecord(folder: string, name: string): Record<string, unknown> {
  const record = parseConfigRecord(readFileSync(join(folder, name), 'utf8'));
  if (record === null) throw new Error(`${name} holds no record`);
  return record;
}
