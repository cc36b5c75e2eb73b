import { join, resolve } from 'node:path';

/**
 * Where the till keeps its configuration, and its database, log and browser profile.
 *
 * @param {string} program
 * @param {NodeJS.ProcessEnv} environment
 */
export function findFolders(program, environment) {
  // Paths are meant from where the command was typed.
  const typedIn = environment.INIT_CWD ?? process.cwd();
  const data = resolve(typedIn, environment.TILL_DATA || join(program, 'data'));
  const config = resolve(typedIn, environment.TILL_CONFIG || join(data, 'config'));
  return { program, config, data };
}
