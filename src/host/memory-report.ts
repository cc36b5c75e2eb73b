/** What takes how much memory, as the log gets it. */
import { getHeapSpaceStatistics, getHeapStatistics } from 'node:v8';
import type { CollectionBook } from './collections';
import type { PageHeap } from './host-api';
import { megabytes, twoDecimals } from './megabytes';

/**
 * The collection counts in `basic` are running totals; `changesSince` subtracts those of the
 * report before.
 */
function hostGroup(book: CollectionBook) {
  const { rss, heapUsed, heapTotal, external } = process.memoryUsage();
  const heap = getHeapStatistics();
  return {
    processMemory: {
      rssMB: megabytes(rss),
      heapUsedMB: megabytes(heapUsed),
      heapTotalMB: megabytes(heapTotal),
      externalMB: megabytes(external),
      heapUtilizationPercent: twoDecimals((heapUsed / heapTotal) * 100),
    },
    heapStats: {
      totalHeapSizeMB: megabytes(heap.total_heap_size),
      usedHeapSizeMB: megabytes(heap.used_heap_size),
      heapSizeLimitMB: megabytes(heap.heap_size_limit),
    },
    spaces: Object.fromEntries(
      getHeapSpaceStatistics().map((space) => [
        space.space_name,
        {
          sizeMB: megabytes(space.space_size),
          usedMB: megabytes(space.space_used_size),
          availableMB: megabytes(space.space_available_size),
        },
      ]),
    ),
    basic: book.basic(),
  };
}

/** Outside the heap lie the store backend's library and its database. */
function buildMemoryBreakdown() {
  // `external` is not subtracted from the estimate, so the two figures can overlap and shouldn't
  // be added up. With 300 MB resident and a heap of 100 MB the estimate is 200.
  const { rss, heapTotal, external } = process.memoryUsage();
  return {
    rssMB: megabytes(rss),
    hostHeapTotalMB: megabytes(heapTotal),
    hostExternalMB: megabytes(external),
    offHeapEstimateMB: megabytes(rss - heapTotal),
  };
}

const pageGroup = ({ heapUsed, heapTotal, heapLimit }: PageHeap) => ({
  heapUsedMB: megabytes(heapUsed),
  heapTotalMB: megabytes(heapTotal),
  heapSizeLimitMB: megabytes(heapLimit),
});

type Failed = { error: string };

/** One group that can't be had doesn't keep the others out of the log. */
function orError<T extends object>(build: () => T): T | Failed {
  // Catches only what `build` throws while it runs; a promise that it returned would pass through
  // and could still reject later.
  try {
    return build();
  } catch (failure) {
    // As a string the failure keeps its message in the log, where `JSON.stringify` would make `{}`
    // of a plain Error.
    return { error: String(failure) };
  }
}

/**
 * The two host groups may each be a `Failed`, so look for `error` before reading their figures.
 */
export interface MemoryReport {
  pageHost: ReturnType<typeof hostGroup> | Failed;
  /** The browser tells no other figures of the page. */
  page?: ReturnType<typeof pageGroup>;
  memoryBreakdown: ReturnType<typeof buildMemoryBreakdown> | Failed;
  /** What has changed since the last report. */
  delta?: ReturnType<typeof changesSince>;
}

/**
 * The caller hands the previous report back as `last`; with null there is nothing to compare and
 * `delta` is left out.
 */
export function buildMemoryReport(
  book: CollectionBook,
  page: PageHeap | null,
  last: MemoryReport | null,
): MemoryReport {
  // Spreading null adds nothing, so without figures from the page the report has no `page` key at
  // all.
  const report: MemoryReport = {
    pageHost: orError(() => hostGroup(book)),
    ...(page && { page: pageGroup(page) }),
    memoryBreakdown: orError(buildMemoryBreakdown),
  };
  // The delta holds numbers, not the older report itself, so reports don't pile up in memory from
  // one to the next.
  return last ? { ...report, delta: changesSince(last, report) } : report;
}

/**
 * Both sides need the same keys: one missing in `before` would give NaN. The difference is rounded
 * again because subtraction brings back long fractions, as 0.3 - 0.1 gives 0.19999999999999998.
 */
const changed = <T extends Record<string, number>>(before: T, after: T) =>
  Object.fromEntries(
    Object.entries(after).map(([name, figure]) => [name, twoDecimals(figure - before[name]!)]),
  );

/**
 * Heap statistics, heap spaces and the page's figures are not compared.
 */
function changesSince(last: MemoryReport, { pageHost, memoryBreakdown }: MemoryReport) {
  const before = last.pageHost;
  const outside = last.memoryBreakdown;
  // A group that failed in either report stays undefined here, and `JSON.stringify` leaves it out
  // of the log.
  return {
    pageHost:
      'error' in before || 'error' in pageHost
        ? undefined
        : {
            processMemory: changed(before.processMemory, pageHost.processMemory),
            basic: {
              gcs: pageHost.basic.gcs.map(({ name, count, timeMs }, place) => {
                // Kinds are matched by their place in the list, not by name, so `basic()` has to
                // list them in the same order each time.
                const { count: counted, timeMs: spent } = before.basic.gcs[place]!;
                return { name, count: count - counted, timeMs: twoDecimals(timeMs - spent) };
              }),
            },
          },
    memoryBreakdown:
      'error' in outside || 'error' in memoryBreakdown
        ? undefined
        : {
            hostExternalMB: twoDecimals(memoryBreakdown.hostExternalMB - outside.hostExternalMB),
            offHeapEstimateMB: twoDecimals(memoryBreakdown.offHeapEstimateMB - outside.offHeapEstimateMB),
          },
  };
}
