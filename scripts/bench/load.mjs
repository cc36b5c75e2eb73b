import { join } from 'node:path';
import { runnerImport } from 'vite';
import { answerShapes } from '../answer-shapes.mjs';
import { root } from '../prepare.mjs';

const config = {
  plugins: [answerShapes()],
  resolve: { alias: { '@': join(root, 'src') } },
  logLevel: 'error',
};

/** Loads a module of the till by its path in the project. */
export const load = async (path) => (await runnerImport(join(root, path), config)).module;
