import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { needBrowser } from './browser.mjs';
import { prepare, root } from './prepare.mjs';

/** Runs a package's program. */
const check = (name, program, ...args) =>
  new Promise((resolve) => {
    const child = spawn(process.execPath, [join(root, 'node_modules', program), ...args], {
      cwd: root,
      stdio: ['ignore', 'inherit', 'inherit'],
    });
    child.on('close', (status) => {
      console.log(`── ${name}: ${status === 0 ? 'good' : 'FAILED'}`);
      resolve(status === 0);
    });
  });

await prepare();
needBrowser();
const good = await Promise.all([
  check('types', 'vue-tsc/bin/vue-tsc.js', '--noEmit'),
  check('lint', '@biomejs/biome/bin/biome', 'check', '--error-on-warnings'),
  check('units', 'vitest/vitest.mjs', 'run', '--project=units'),
]);
// After the others: a till that answers late because the machine is busy would look like a fault. Each test runs twice,
// the second time with a store that leaves out all that it may.
good.push(
  await check('the whole till', 'vitest/vitest.mjs', 'run', '--project=till', '--project=till-terse'),
);
process.exit(good.every(Boolean) ? 0 : 1);
