import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { builtFrom, inputsOfBuild, program, root } from './prepare.mjs';
import { renamePatiently } from './rename.mjs';

// Built beside and then put in place, so that a till that runs, or a build that fails, keeps what was there.
const fresh = `${program}.new`;
const old = `${program}.old`;
const discard = (folder) => rmSync(folder, { recursive: true, force: true });

const inputs = inputsOfBuild();
discard(fresh);
await Promise.all(
  Object.entries({ page: 'vite.config.ts', node: 'vite.node.config.ts' }).map(([part, config]) =>
    build({ configFile: join(root, config), logLevel: 'warn', build: { outDir: join(fresh, part) } }),
  ),
);
discard(old);
discard(builtFrom);
try {
  renamePatiently(program, old);
} catch (failure) {
  if (failure.code !== 'ENOENT') throw failure;
}
renamePatiently(fresh, program);
writeFileSync(builtFrom, inputs);
discard(old);
