import { join } from 'node:path';
import { runnerImport } from 'vite';
import { root } from '../prepare.mjs';

const config = { resolve: { alias: { '@': join(root, 'src') } }, logLevel: 'error' };

/** Loads a module of the till by its path in the project. */
export const load = async (path) => (await runnerImport(join(root, path), config)).module;
