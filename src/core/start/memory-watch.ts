/**
 * The till runs for weeks. Its memory is written into the log, and cleaned up while nobody works at it. What is
 * measured and collected is the page host's; the page knows when.
 */
import type { PageHeap, SmartGcConfig } from '@/host/host-api';
import { hostLater } from '../host';

const minute = 60_000;
/** Nobody has touched the till for so long. */
const idleTime = minute;
const idleTest = 2000;
const periodicTest = 5 * minute;

/** A browser that is told to wait any longer doesn't wait at all. */
const longestInterval = 2 ** 31 - 1;

const isWhole = (value: unknown): value is number => Number.isInteger(value) && Number(value) > 0;
type Switches = Record<string, unknown>;
const asRecord = (value: unknown) => (value ?? {}) as Switches;

/** How often memory is reported; null for never. */
export function readMemoryMonitorConfig({ memoryMonitor }: Switches): { intervalMin: number } | null {
  if (memoryMonitor === false) return null;
  const { intervalMin } = asRecord(memoryMonitor);
  return { intervalMin: isWhole(intervalMin) ? intervalMin : 30 };
}

/** When the heap counts as large; null where it is never cleaned up by the till. */
export function readSmartGcConfig({ smartGc }: Switches): SmartGcConfig | null {
  if (smartGc === false) return null;
  const { heapThresholdMB, heapThresholdRatio: ratio } = asRecord(smartGc);
  return {
    heapThresholdMB: isWhole(heapThresholdMB) ? heapThresholdMB : null,
    heapThresholdRatio: typeof ratio === 'number' && ratio > 0 && ratio <= 1 ? ratio : 0.45,
  };
}

/** Only some browsers tell. */
function pageHeap(): PageHeap | null {
  const { memory } = performance as Performance & {
    memory?: { usedJSHeapSize: number; totalJSHeapSize: number; jsHeapSizeLimit: number };
  };
  return (
    (memory && {
      heapUsed: memory.usedJSHeapSize,
      heapTotal: memory.totalJSHeapSize,
      heapLimit: memory.jsHeapSizeLimit,
    }) ??
    null
  );
}

/** A host that is just being started again has nothing to clean up. */
const unheard = (failure: unknown) => console.warn('memory watch', failure);

export function watchMemory(switches: Switches): void {
  const monitor = readMemoryMonitorConfig(switches);
  if (monitor) {
    const report = () => hostLater().reportMemory(pageHeap()).catch(unheard);
    report();
    setInterval(report, Math.min(monitor.intervalMin * minute, longestInterval));
    console.log(`[MemoryMonitor] 内存报告定时器已启动: 每${monitor.intervalMin}分钟`);
  }
  const config = readSmartGcConfig(switches);
  if (config)
    hostLater()
      .startSmartGc(config)
      .then((starts) => starts && collectWhenIdle(config), unheard);
}

function collectWhenIdle(config: SmartGcConfig): void {
  let activeAt = performance.now();
  let askedAt = activeAt;
  const collect = (reason: string) => hostLater().collectGarbage(reason, config).catch(unheard);
  const note = () => {
    activeAt = performance.now();
  };
  for (const activity of ['keydown', 'mousedown', 'touchstart'])
    window.addEventListener(activity, note, { capture: true, passive: true });
  setInterval(() => {
    const now = performance.now();
    // Through a quiet night the host is asked once a minute, not each time.
    if (now - activeAt < idleTime || now - askedAt < minute) return;
    askedAt = now;
    collect(`空闲${Math.floor((now - activeAt) / 1000)}秒`);
  }, idleTest);
  setInterval(() => collect('定时检查'), periodicTest);
}
