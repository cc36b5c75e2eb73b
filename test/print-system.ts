import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** A print system with one printer, which keeps each of its jobs. */
export function openPrintSystem(folder = mkdtempSync(join(tmpdir(), 'till-printers-'))) {
  const kept = join(folder, 'jobs');
  const program = (name: string, script: string) => {
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    return join(folder, name);
  };
  mkdirSync(kept);
  program('lpstat', 'echo "XP-58 accepting requests"');
  return {
    folder,
    // Each job's file is named after its time, so they are read in their order.
    lp: program('lp', `cat > "${folder}/$$" && mv "${folder}/$$" "${kept}/$(date +%s%N)"`),
    jobs: () =>
      readdirSync(kept)
        .sort()
        .map((name) => readFileSync(join(kept, name))),
    close: () => rmSync(folder, { recursive: true }),
  };
}
