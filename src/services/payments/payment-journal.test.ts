/*
 * Runs the payment journal against real files in a temporary folder, through the same host
 * functions that the journal calls. The tests add and remove entries, then read the folder
 * directly to see what reached the disk. Damaged files and failing reads or writes are put in its
 * way to show that entries are kept and nothing is thrown.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useHost } from '@/core/host';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { onlinePayJournal, posOnlinePayDataEnv } from './payment-journal';

let folder: string;
let files: HostApi;

// The journal is one shared object, but it asks for the host and reads its file at every step. A
// new folder and host therefore give each test an empty journal. The error log is muted because
// failures are expected here.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'journal-'));
  files = configFolder(folder) as HostApi;
  useHost(files);
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const entry = (salesNo: string, trxId: string) => ({ salesNo, trxId, transNo: `C${trxId}` });
const put = (text: string, name = posOnlinePayDataEnv) => writeFileSync(join(folder, name), text);
const held = () => JSON.parse(readFileSync(join(folder, posOnlinePayDataEnv), 'utf8'));
const setAside = () => readdirSync(folder).filter((name) => name.includes('damaged'));

// A confirmed payment replaces only entries of its sale with an empty or equal provider number, so
// T1 stays beside T3. Removing S1 then takes T1, the earlier one; S9 isn't there and changes
// nothing.
test('a sale may stand in the list twice: the last payment is asked for, the first is taken out', () => {
  expect(onlinePayJournal.lastTrxId('S1')).toBe('');
  for (const [salesNo, trxId] of [
    ['S1', 'T1'],
    ['S2', 'T2'],
    ['S1', 'T3'],
  ] as const)
    onlinePayJournal.add(entry(salesNo, trxId));
  expect(onlinePayJournal.lastTrxId('S1')).toBe('T3');
  onlinePayJournal.remove('S1');
  onlinePayJournal.remove('S9');
  expect(held()).toEqual([entry('S2', 'T2'), entry('S1', 'T3')]);
  onlinePayJournal.remove('S1');
  onlinePayJournal.remove('S2');
  expect([held(), setAside()]).toEqual([[], []]);
});

// The second text is valid JSON but no list, so it counts as damaged too. The text beside it is
// taken over only if it parses as a whole list.
test.each([
  ['cut short', '[{"salesNo":"S1"', undefined, []],
  ['no list', '{"salesNo":"S1"}', undefined, []],
  ['with a whole list beside it', '[{"sa', JSON.stringify([entry('S1', 'T1')]), [entry('S1', 'T1')]],
  ['with half a list beside it', '[{"sa', '[{"salesNo":"S1","trx', []],
])('a damaged list (%s) is kept under another name, and payments go on', (_, damaged, beside, rescued) => {
  put(damaged);
  if (beside) put(beside, `${posOnlinePayDataEnv}.new`);
  onlinePayJournal.add(entry('S2', 'T2'));
  expect(held()).toEqual([...rescued, entry('S2', 'T2')]);
  const [aside = ''] = setAside();
  expect(readFileSync(join(folder, aside), 'utf8')).toBe(damaged);
});

// The failed read moves S1's file aside and goes on with an empty list, so S2 stands alone
// afterwards. When writing fails, adding S3 only logs the failure, and the file still holds S2.
test('a list that can’t be read is not written over; one that can’t be written has no room, and stops no booking', () => {
  onlinePayJournal.add(entry('S1', 'T1'));
  const unreadable = () => {
    throw new Error('EIO');
  };
  useHost({ ...files, readConfigFile: unreadable });
  onlinePayJournal.add(entry('S2', 'T2'));
  expect(setAside()).toHaveLength(1);

  useHost(files);
  expect(onlinePayJournal.hasRoom()).toBe(true);
  useHost({ ...files, writeConfigFile: unreadable });
  expect(onlinePayJournal.hasRoom()).toBe(false);
  onlinePayJournal.add(entry('S3', 'T3'));
  expect(held()).toEqual([entry('S2', 'T2')]);
});
