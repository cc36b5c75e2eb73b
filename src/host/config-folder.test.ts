/*
 * Works on real files in a new temporary folder for each test, so a listing shows exactly what a
 * write left behind. `console.error` is silenced because setting a damaged file aside reports it
 * there.
 */
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { configFolder } from './config-folder';

let folder: string;
let config: ReturnType<typeof configFolder>;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'till-config-'));
  config = configFolder(folder);
  vi.spyOn(console, 'error').mockReturnValue();
});

test('a file is written whole and read back', () => {
  expect(config.readConfigFile('posRegister.json')).toBeNull();
  config.writeConfigFile('posRegister.json', '{"pos.code":"一号"}');
  config.writeConfigFile('posRegister.json', '{"pos.code":"二号"}');
  expect(config.readConfigFile('posRegister.json')).toBe('{"pos.code":"二号"}');
  expect(readdirSync(folder)).toEqual(['posRegister.json']);
});

test('a write that fails leaves the old file and nothing beside it', () => {
  config.writeConfigFile('update.json', '{"version":"7.19.9"}');
  // An object despite the cast, so the write throws; the old text is valid JSON and isn't set
  // aside first.
  const unwritable = { toString: () => '' } as unknown as string;
  expect(() => config.writeConfigFile('update.json', unwritable)).toThrow();
  expect(config.readConfigFile('update.json')).toBe('{"version":"7.19.9"}');
  expect(readdirSync(folder)).toEqual(['update.json']);
});

// A name must start with a letter, digit or underscore, and go on with these, dots or hyphens.
test.each(['../secret', '..', '.', '', 'a/b', 'a\\b', '/etc/passwd', 'C:x', 'a\0b'])(
  '"%s" is no file of the folder',
  (name) => {
    expect(() => config.readConfigFile(name)).toThrow('not a file of the configuration folder');
    expect(() => config.writeConfigFile(name, '{}')).toThrow('not a file of the configuration folder');
  },
);

test('a damaged file is kept under a dated name when a new one takes its place', () => {
  writeFileSync(join(folder, 'shortcut.json'), '{"F2":[{"id"');
  config.writeConfigFile('shortcut.json', '{}');
  // Sorting puts the plain name before the longer one that begins with it. The 17 digits are the
  // ISO time without its separators, from year to milliseconds.
  const [now, aside = ''] = readdirSync(folder).sort();
  expect(now).toBe('shortcut.json');
  expect(aside).toMatch(/^shortcut\.json\.damaged-\d{17}$/);
  expect(readFileSync(join(folder, aside), 'utf8')).toBe('{"F2":[{"id"');

  // This is no JSON, but it reads as a configuration record and is simply replaced: the folder
  // gains one file, not two.
  writeFileSync(join(folder, 'config'), 'var funcConfig={"isCopyShowAdvert":true}');
  config.writeConfigFile('config', 'var funcConfig={}');
  expect(readdirSync(folder)).toHaveLength(3);
});
