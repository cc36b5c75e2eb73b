/*
 * Moves real files about in a temporary folder to check how `moveFileOrDir` merges folders, makes
 * missing ones and tells of failure by its answer.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { moveFileOrDir } from './move-file';

test('files and folders move into a folder, over files of the same name and beside the others', () => {
  vi.spyOn(console, 'log').mockReturnValue();
  // `root` is read only when `at` is called, so `at` may stand above it.
  const at = (...path: string[]) => join(root, ...path);
  const root = mkdtempSync(join(tmpdir(), 'till-move-'));
  mkdirSync(at('new', 'lib'), { recursive: true });
  mkdirSync(at('program', 'lib'), { recursive: true });
  writeFileSync(at('new', 'lib', 'a.jar'), 'new');
  writeFileSync(at('program', 'lib', 'a.jar'), 'old');
  writeFileSync(at('program', 'lib', 'b.jar'), 'stays');

  expect(moveFileOrDir(at('new', 'lib'), at('program'))).toBe(true);
  expect(existsSync(at('new', 'lib'))).toBe(false);
  expect(readFileSync(at('program', 'lib', 'a.jar'), 'utf8')).toBe('new');
  expect(readFileSync(at('program', 'lib', 'b.jar'), 'utf8')).toBe('stays');

  // Neither `made` nor `here` exists yet; the move makes both.
  expect(moveFileOrDir(at('program', 'lib', 'b.jar'), at('made', 'here'))).toBe(true);
  expect(readFileSync(at('made', 'here', 'b.jar'), 'utf8')).toBe('stays');
  // A missing source is answered with false and throws nothing.
  expect(moveFileOrDir(at('none'), at('program'))).toBe(false);

  vi.spyOn(console, 'error').mockReturnValue();
  // The target folder is a file here, so making the folder fails before anything has moved, and
  // the source stays whole.
  expect(moveFileOrDir(at('made'), at('program', 'lib', 'a.jar'))).toBe(false);
  expect(existsSync(at('made', 'here', 'b.jar'))).toBe(true);
});
