/*
 * Runs `installPlanned` on what a run leaves behind when it ends while undoing an update, and
 * checks that the undoing is finished and counted as a failure.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { installPlanned } from './installation';

const updates = mkdtempSync(join(tmpdir(), 'till-updates-'));
afterAll(() => rmSync(updates, { recursive: true }));

test('an update that the run before was taking back isn’t reported as in place', () => {
  const folder = join(updates, 'upgradeFile');
  const target = join(updates, 'library.jar');
  mkdirSync(folder);
  writeFileSync(target, 'half of the new one');
  writeFileSync(join(folder, 'former-0'), 'the old one');
  // With the step 'failed', only the restoring part of `install` runs: `former-0` goes over the
  // target, and `fetched-0` is never read.
  const plan = { changes: [{ target, source: join(folder, 'fetched-0') }], versions: {}, step: 'failed' };
  writeFileSync(join(folder, 'plan.json'), JSON.stringify(plan));
  const failures: unknown[] = [];
  expect(installPlanned(updates, updates, (reason) => failures.push(reason))).toEqual([]);
  expect([readFileSync(target, 'utf8'), failures.length]).toEqual(['the old one', 1]);
});
