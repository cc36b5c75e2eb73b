/*
 * Pins which backend calls leave a timing line in the log and what that line says about memory.
 * Each case hands its switches to a fake host as the text of the config file, lets
 * `readUpdateConfig` and `takeTimingSwitches` settle them, then times two calls and compares the
 * captured lines. The counters live inside `linesWith`, so each case starts them afresh.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { HostApi } from '@/host/host-api';
import { useHost } from '../host';
import { readUpdateConfig } from '../start/update-config';
import { startTiming, takeTimingSwitches } from './backend-timing';
import { useBridge } from './bridge';

afterEach(() => vi.restoreAllMocks());

const megabyte = 1024 * 1024;

/** The lines that two calls leave in the log under these switches of `update.json`. */
function linesWith(switches: object | string, jvm: (number | null)[] = [], library = false): string[] {
  const log = vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  let resident = 100;
  // Each snapshot uses up one value, the first before the call and the second after it; an
  // exhausted list stands for no JVM.
  const heapInUse = () => jvm.shift() ?? null;
  useHost({
    readConfigFile: () => (typeof switches === 'string' ? switches : JSON.stringify(switches)),
    // Resident memory grows by one megabyte per snapshot: 101 before the timed call, 102 after it,
    // hence Δrss=+1.0 and 102.0MB.
    memory: () => ({ rss: ++resident * megabyte, heapUsed: 20 * megabyte, heapTotal: 30 * megabyte }),
    jvmHeapInUse: heapInUse,
  } as Partial<HostApi> as HostApi);
  useBridge({
    callSync: () =>
      library
        ? JSON.stringify({ result: 'success', data: { heapUsedMB: heapInUse() } })
        : '{"result":"error"}',
    callAsync: () => {},
  });
  takeTimingSwitches(readUpdateConfig());
  // Only the first is on the list of slow methods, so the default mode logs one line and `all`
  // logs two.
  for (const method of ['settlementSales', 'getNoticeMsg']) startTiming('any.Class', method)();
  // The elapsed time varies from run to run, so it is cut out.
  return log.mock.calls.map(([line]) => String(line).replace(/ \d+ms/, ''));
}

const slow = '[nodeAjax] any.Class.settlementSales';
const other = '[nodeAjax] any.Class.getNoticeMsg';

test.each([
  ['by default only the slow calls', {}, [slow]],
  ['an unreadable file', 'damaged', [slow]],
  ['an unknown value', { nodeAjaxLog: 'some' }, [slow]],
  ['all', { nodeAjaxLog: 'all' }, [slow, other]],
  ['all by a record, whatever else it says', { nodeAjaxLog: { all: true, enabled: false } }, [slow, other]],
  ['off', { nodeAjaxLog: false }, []],
  ['off by a record', { nodeAjaxLog: { enabled: false } }, []],
])('which calls are timed: %s', (_, switches, lines) => {
  expect(linesWith(switches)).toEqual(lines);
});

test.each([
  ['the library tells its heap', [50, 52.5], true, 'ΔjvmHeap=+2.5 jvm总=52.5MB'],
  ['an older library: the JVM is asked', [50, 48], false, 'ΔjvmHeap=-2.0 jvm总=48.0MB'],
  ['known only afterwards', [null, 48], false, 'jvm总=48.0MB'],
  ['no JVM at all', [], false, 'jvm总=n/a'],
])('memory in the line: %s', (_, jvm, library, end) => {
  const [line] = linesWith({ nodeAjaxMem: { enabled: 'true' } }, jvm, library);
  expect(line).toBe(`${slow} | Δrss=+1.0 rss总=102.0MB Δheap=+0.0 heap总=20.0MB ${end}`);
});
