/*
 * Runs `openFolders` on temporary folders and checks which shipped files reach the till's own
 * configuration. Each test begins with an empty program folder and calls `openFolders` again to
 * stand for later starts.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { findFolders } from '../../scripts/till-folders.mjs';
import { openFolders } from './folders';

let program: string;
beforeEach(() => {
  program = mkdtempSync(join(tmpdir(), 'folders-'));
});
afterEach(() => rmSync(program, { recursive: true }));

function write(folder: string, files: Record<string, string>): void {
  mkdirSync(folder, { recursive: true });
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text);
}

test('a file that is new in a release reaches a till that has others, once; a lost one doesn’t come back by itself', () => {
  const folders = findFolders(program, {});
  const shipped = join(program, 'config');
  // `version` is in `FIRST_SHIPPED`, so its absence from the own folder counts as a loss and it
  // isn't copied; `new.json` isn't in that list and is.
  write(shipped, { 'shortcut.json': 'shipped', version: 'shipped', 'new.json': 'shipped' });
  write(folders.config, { 'shortcut.json': 'own' });

  openFolders(folders);
  expect(readdirSync(folders.config).sort()).toEqual(['new.json', 'shortcut.json']);
  expect(readFileSync(join(folders.config, 'shortcut.json'), 'utf8')).toBe('own');

  // The first run has noted `new.json` as shipped, so it stays away; only `newer.json` is unknown.
  rmSync(join(folders.config, 'new.json'));
  write(shipped, { 'newer.json': 'shipped' });
  openFolders(folders);
  expect(readdirSync(folders.config).sort()).toEqual(['newer.json', 'shortcut.json']);
});

test('the keys of a newer release count where the shop has changed none', () => {
  const folders = findFolders(program, {});
  const keysAfter = (release: string) => {
    write(join(program, 'config'), { 'shortcut.json': release });
    openFolders(folders);
    return readFileSync(join(folders.config, 'shortcut.json'), 'utf8');
  };
  // 'first' fills the empty folder and leaves a copy. At 'second' the own file still equals that
  // copy, so both are replaced.
  expect(['first', 'second', 'third'].map(keysAfter)).toEqual(['first', 'second', 'third']);
  write(folders.config, { 'shortcut.json': 'own' });
  expect(keysAfter('fourth')).toBe('own');
});
