/** Keeps an eye on memory: the page says when, as it knows whether somebody works at the till. */
import { collectionBook } from './collections';
import type { HostApi } from './host-api';
import { buildMemoryReport, type MemoryReport } from './memory-report';
import { smartGc } from './smart-gc';

export function memoryWatch(): Pick<HostApi, 'reportMemory' | 'startSmartGc' | 'collectGarbage'> {
  const book = collectionBook();
  let last: MemoryReport | null = null;
  let collect: ReturnType<typeof smartGc> | undefined;
  return {
    reportMemory(page) {
      book.start();
      last = buildMemoryReport(book, page, last);
      console.log(`[MemoryMonitor] ${JSON.stringify(last)}`);
    },
    startSmartGc(config) {
      collect = smartGc(config, book);
      return collect !== null;
    },
    collectGarbage(reason, config) {
      // The page outlives its host: the new one was never told to start.
      if (collect === undefined) collect = smartGc(config, book);
      collect?.(reason);
    },
  };
}
