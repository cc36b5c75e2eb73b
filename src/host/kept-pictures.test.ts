/*
 * Runs the picture store on a fresh temporary folder: pictures of one name must not overwrite each
 * other, a name with `../` must not lead out of `pictures`, and old files must go.
 */
import { mkdtempSync, readdirSync, readFileSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { keptPictures } from './kept-pictures';

test('pictures of one name stay apart, whatever it says stays in the folder, and last month’s go', () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'till-pictures-'));
  const { keepPicture } = keptPictures({ dataFolder });
  const keep = (name: string, text: string) => keepPicture(name, Buffer.from(text).toString('base64'));
  const [old, first, second] = [
    keep('a.jpg', 'old'),
    keep('../../a.jpg', 'first'),
    keep('../../a.jpg', 'second'),
  ];
  expect([first, second].map((path) => readFileSync(path, 'utf8'))).toEqual(['first', 'second']);
  expect(dirname(first)).toBe(join(dataFolder, 'pictures'));

  // `utimesSync` takes seconds, hence the division; 40 days lie beyond the 31 that are kept.
  const lastMonth = Date.now() / 1000 - 40 * 24 * 60 * 60;
  utimesSync(old, lastMonth, lastMonth);
  keep('b.png', 'new');
  // Keeping `b.png` removed `old`, so of four pictures three are left.
  expect(readdirSync(dirname(first))).toHaveLength(3);
});
