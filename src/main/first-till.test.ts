/*
 * Checks in a real temporary folder that a later start finds the till already running, and that a
 * stranger holding the same name doesn't stop a start.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { hold, nameIn } from '../../scripts/one-holder.mjs';
import { becomeFirst } from './first-till';

const folder = mkdtempSync(join(tmpdir(), 'till-first-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a second start calls the first till, but nobody who only holds its name', async () => {
  let calls = 0;
  const start = () =>
    becomeFirst(
      folder,
      () => {},
      () => Boolean(++calls),
    );
  const leave = await start();
  expect(await start()).toBeNull();
  expect(calls).toBe(1);
  leave?.();

  // This holder answers 'here', which isn't the proof, so `becomeFirst` gives up calling and
  // returns a function.
  const letGo = await hold(nameIn('first', folder), (caller) => caller.end('here'));
  expect(letGo).not.toBeNull();
  expect(await start()).not.toBeNull();
  letGo?.();
});
