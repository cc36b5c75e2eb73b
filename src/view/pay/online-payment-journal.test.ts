/*
 * Runs the journal's add and remove against real files in a fresh temporary folder, reached
 * through the host that `useHost` installs. The tests change the journal through the exported
 * functions and then read `onlinePay.json` straight from the disk, so the file decides and not a
 * return value. The host has to be in place before the first entry is added.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useHost } from '@/core/host';
import type { HostApi } from '@/host/host-api';
import { journals } from '@/host/journals';
import { addJournalEntry, removeJournalEntry } from './online-payment-journal';

let folder: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'journal-'));
  useHost(journals(folder) as HostApi);
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const file = () => join(folder, 'onlinePay.json');
const entry = (salesNo: string, trxId = 't1') => ({ salesNo, trxId, transNo: 'c1' });
const held = () => JSON.parse(readFileSync(file(), 'utf8'));

test('a booked payment takes its first entry out', () => {
  for (const each of [entry('1'), entry('2'), entry('2', 't2')]) addJournalEntry(each);
  // Two entries carry '2', and only the earlier one, t1, goes; '3' matches none and leaves the
  // list as it was.
  removeJournalEntry('2');
  removeJournalEntry('3');
  expect(held()).toEqual([entry('1'), entry('2', 't2')]);
});

test('a damaged journal is kept; what a cut-off write left beside it counts', () => {
  writeFileSync(file(), '[{"salesNo":"1"');
  // The cut-off text parses to no list, so the entries come from what `setAsideJournal` hands
  // back: 1 and 2 from here, then 3 is appended.
  writeFileSync(`${file()}.77.new`, JSON.stringify([entry('1'), entry('2')]));
  addJournalEntry(entry('3'));
  expect(held()).toEqual([entry('1'), entry('2'), entry('3')]);
  const [aside = ''] = readdirSync(folder).filter((name) => name.includes('damaged'));
  expect(readFileSync(join(folder, aside), 'utf8')).toBe('[{"salesNo":"1"');
});

test('a journal that cannot be read is not written over', () => {
  addJournalEntry(entry('1'));
  // Throws at every call, so all three attempts of `insist` fail and the write is never reached.
  const readJournal = vi.fn(() => {
    throw new Error('held by another program');
  });
  useHost({ ...journals(folder), readJournal } as unknown as HostApi);
  addJournalEntry(entry('2'));
  expect(held()).toEqual([entry('1')]);
});
