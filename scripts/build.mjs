import { renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { inputsOfBuild, root } from './prepare.mjs';

// Built beside and then put in place, so that a till that runs, or a build that fails, keeps what was there.
const place = join(root, 'dist');
const fresh = join(root, 'dist.new');
const old = join(root, 'dist.old');
const discard = (folder) => rmSync(folder, { recursive: true, force: true });

const inputs = inputsOfBuild();
discard(fresh);
await Promise.all(
  Object.entries({ page: 'vite.config.ts', node: 'vite.node.config.ts' }).map(([part, config]) =>
    build({ configFile: join(root, config), logLevel: 'warn', build: { outDir: join(fresh, part) } }),
  ),
);
writeFileSync(join(fresh, 'inputs'), inputs);
discard(old);
try {
  renameSync(place, old);
} catch (failure) {
  if (failure.code !== 'ENOENT') throw failure;
}
renameSync(fresh, place);
discard(old);
