/** Cleans up the page host's memory when it has grown and nobody is kept waiting. */
import { getHeapStatistics, setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import type { CollectionBook } from './collections';
import type { SmartGcConfig } from './host-api';

const MB = 1048576;
/** From one collection to the next, in milliseconds. */
const cooldown = 300_000;

const heapInUse = () => process.memoryUsage().heapUsed;

/** From this many MB on the heap is cleaned up, and how the log says it. */
export function thresholdOf(
  { heapThresholdMB, heapThresholdRatio }: SmartGcConfig,
  heapLimit: number,
  arch: string,
): { size: number; text: string } {
  const limit = Math.floor(heapLimit / MB);
  if (heapThresholdMB) return { size: heapThresholdMB, text: `${heapThresholdMB}MB(固定)` };
  if (limit === 0) {
    const size = arch === 'ia32' ? 600 : 800;
    return { size, text: `${size}MB(兜底)` };
  }
  const size = Math.floor(limit * heapThresholdRatio);
  return { size, text: `${size}MB(${Math.round(heapThresholdRatio * 100)}%)` };
}

/** The runtime's own collector; null when it can't be called. */
function collector(): (() => void) | null {
  try {
    setFlagsFromString('--expose-gc');
    return runInNewContext('gc');
  } catch (failure) {
    console.debug(`[SmartGC-Debug] 无法启用主动 GC: ${failure}`);
    return null;
  }
}

/** Returns what collects garbage when it is due, given a reason for the log; null when there can be no collection. */
export function smartGc(
  config: SmartGcConfig,
  book: CollectionBook,
  collect = collector(),
): ((reason: string) => void) | null {
  if (!collect) {
    console.log('[SmartGC] 主动 GC 不可用');
    return null;
  }
  const { arch } = process;
  const heapLimit = getHeapStatistics().heap_size_limit;
  const { size, text } = thresholdOf(config, heapLimit, arch);
  const limit = heapLimit ? `${Math.floor(heapLimit / MB)}MB` : '未知(兜底)';
  if (text.endsWith('(兜底)')) console.log(`[SmartGC] 无法获取堆上限，使用兜底阈值: ${size}MB ${arch}`);
  console.log(`[SmartGC] 已启动 ${arch} 堆上限=${limit} 触发阈值=${text} 空闲60秒 / 定时5分钟 / 冷却300秒`);

  let collections = 0;
  let lastAt = Number.NEGATIVE_INFINITY;
  return (reason) => {
    const before = heapInUse();
    const begun = performance.now();
    if (begun - lastAt < cooldown || before < size * MB) return;
    lastAt = begun;
    const name = `[SmartGC] 主动 GC #${++collections}`;
    console.log(`${name} 触发原因: ${reason}, 触发前堆: ${Math.round(before / MB)}MB`);
    collect();
    const milliseconds = performance.now() - begun;
    book.countManual(milliseconds);
    const after = heapInUse();
    const freed = Math.round((before - after) / MB);
    console.log(
      `${name} 完成, 耗时: ${Math.round(milliseconds)}ms, GC后堆: ${Math.round(after / MB)}MB (释放: ${freed}MB)`,
    );
  };
}
