/*
 * Checks from which heap size on the host collects garbage, how often it may do so, and what the
 * memory report says. Some tests drive `smartGc` and `buildMemoryReport` directly with a book of
 * their own, one goes through `memoryWatch` as the page would. The log is silenced for each test,
 * and its spy also serves to find the line about a finished collection.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { collectionBook, kindOf } from './collections';
import { buildMemoryReport } from './memory-report';
import { memoryWatch } from './memory-watch';
import { smartGc, thresholdOf } from './smart-gc';

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

const GB = 1024 ** 3;

// The columns after the name are the config, the heap limit in bytes, the architecture, and the
// expected size in MB with its text. A share of 4 GB is 4096 * 0.45 = 1843.2, cut to 1843; with a
// limit of 0 the size depends on the architecture alone.
test.each([
  ['a fixed size', { heapThresholdMB: 500, heapThresholdRatio: 0.45 }, 4 * GB, 'x64', 500, '500MB(固定)'],
  [
    'a share of the limit',
    { heapThresholdMB: null, heapThresholdRatio: 0.45 },
    4 * GB,
    'x64',
    1843,
    '1843MB(45%)',
  ],
  ['no limit known', { heapThresholdMB: null, heapThresholdRatio: 0.45 }, 0, 'ia32', 600, '600MB(兜底)'],
  ['no limit known', { heapThresholdMB: null, heapThresholdRatio: 0.45 }, 0, 'x64', 800, '800MB(兜底)'],
])('memory is large from %s on', (_, config, limit, arch, size, text) => {
  expect(thresholdOf(config, limit, arch)).toEqual({ size, text });
});

test('collections are counted once, and never follow each other within five minutes', async () => {
  const book = collectionBook();
  book.start();
  const now = vi.spyOn(performance, 'now');
  const collect = smartGc({ heapThresholdMB: 1, heapThresholdRatio: 1 }, book)!;
  // The second call comes 299,999 ms after the first, one short of five minutes, and does nothing;
  // the third comes after exactly 300,000 and collects again.
  for (const at of [1_000_000, 1_299_999, 1_300_000]) {
    now.mockReturnValue(at);
    collect('定时检查');
  }
  now.mockRestore();
  // The runtime tells of collections a little later.
  await wait(50);
  const { gcs, supportsPerfGc } = book.basic();
  expect(supportsPerfGc).toBe(true);
  expect(gcs.map(({ name }) => name)).toEqual([
    'Minor GC',
    'Major GC',
    'Incremental GC',
    'Weak Callback GC',
    'Manual GC',
  ]);
  // Both collections stand under `Manual GC` and must not turn up a second time under `Major GC`.
  expect([gcs[1]!.count, gcs[4]!.count]).toEqual([0, 2]);
  // A kind that isn't known, such as 99, counts as `Major GC`.
  expect([1, 4, 8, 16, 99].map(kindOf)).toEqual([
    'Minor GC',
    'Major GC',
    'Incremental GC',
    'Weak Callback GC',
    'Major GC',
  ]);
});

test('a host that was started again cleans up as the one before did', () => {
  // Nothing has called `startSmartGc`, so `collectGarbage` has to set up the collector from the
  // config that comes with the call.
  memoryWatch().collectGarbage('定时检查', { heapThresholdMB: 1, heapThresholdRatio: 1 });
  expect(console.log).toHaveBeenCalledWith(expect.stringContaining('主动 GC #1 完成'));
});

test('a small heap is left alone', () => {
  const collect = vi.fn();
  // The third argument takes the place of the collection itself, which shows that none was made
  // below the threshold.
  smartGc({ heapThresholdMB: 1_000_000, heapThresholdRatio: 1 }, collectionBook(), collect)!('定时检查');
  expect(collect).not.toHaveBeenCalled();
});

test('from the second report on the log says what has changed', () => {
  const book = collectionBook();
  const first = buildMemoryReport(book, { heapUsed: GB, heapTotal: GB, heapLimit: 4 * GB }, null);
  expect(first).toMatchObject({ page: { heapUsedMB: 1024 }, pageHost: { basic: { supportsPerfGc: false } } });
  expect(first).not.toHaveProperty('delta');
  // Booked between the two reports, so the delta holds just this one collection, with its time
  // rounded to 12.35.
  book.countManual(12.345);
  const { delta } = buildMemoryReport(book, null, first);
  expect(delta!.pageHost!.basic.gcs[4]).toEqual({ name: 'Manual GC', count: 1, timeMs: 12.35 });
  expect(Object.keys(delta!.pageHost!.processMemory)).toHaveLength(5);
});
