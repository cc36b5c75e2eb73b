/** The garbage collections of the page host, counted by kind. */
import { constants, PerformanceObserver } from 'node:perf_hooks';
import { twoDecimals } from './megabytes';

const kinds = new Map([
  [constants.NODE_PERFORMANCE_GC_MINOR, 'Minor GC'],
  [constants.NODE_PERFORMANCE_GC_MAJOR, 'Major GC'],
  [constants.NODE_PERFORMANCE_GC_INCREMENTAL, 'Incremental GC'],
  [constants.NODE_PERFORMANCE_GC_WEAKCB, 'Weak Callback GC'],
]);
/**
 * A code outside the table counts as major, so `count` finds an entry for whatever the runtime
 * reports.
 */
export const kindOf = (code: number): string => kinds.get(code) ?? 'Major GC';

type CollectionEntry = PerformanceEntry & { detail: { kind: number; flags: number } };

/** Collections that the till asks for itself. */
const MANUAL = 'Manual GC';

export type CollectionBook = ReturnType<typeof collectionBook>;

export function collectionBook() {
  // Kinds that never occur are listed too, with zeros.
  const gcs = [...kinds.values(), MANUAL].map((name) => ({ name, count: 0, timeMs: 0 }));
  let supportsPerfGc = false;

  // `name` must be one of those in `gcs`; the sum is rounded after each addition.
  function count(name: string, milliseconds: number): void {
    const kind = gcs.find((each) => each.name === name)!;
    kind.count++;
    kind.timeMs = twoDecimals(kind.timeMs + milliseconds);
  }

  /** Before this, only manual collections are counted. */
  function start(): void {
    // A second observer would count each collection twice.
    if (supportsPerfGc) return;
    const observer = new PerformanceObserver((list) => {
      for (const { duration, detail } of list.getEntries() as CollectionEntry[]) {
        // The runtime tells of manual ones too.
        if (!(detail.flags & constants.NODE_PERFORMANCE_GC_FLAGS_FORCED))
          count(kindOf(detail.kind), duration);
      }
    });
    // The flag is set only after `observe` has returned. If that throws, manual collections are
    // still counted, and a later `start` tries again.
    try {
      observer.observe({ entryTypes: ['gc'] });
      supportsPerfGc = true;
      console.log('[MemoryMonitor] 已开始统计垃圾回收');
    } catch (failure) {
      console.log(`[MemoryMonitor] 只统计 ${MANUAL}: ${failure}`);
    }
  }

  return {
    start,
    countManual: (milliseconds: number) => count(MANUAL, milliseconds),
    // A copy, so that counts already handed out don't change with later collections.
    basic: () => ({ gcs: structuredClone(gcs), supportsPerfGc }),
  };
}
