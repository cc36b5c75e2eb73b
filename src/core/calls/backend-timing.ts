/** The timing line that the log gets for each backend call, as far as update.json asks for it. */

import { GLOBAL } from '@/backend/contract/classes';
import { host } from '../host';
import { bridge } from './bridge';

type TimingMode = 'all' | 'off' | 'default';

interface MemorySnapshot {
  rss: number;
  heap: number;
  jvmHeap?: number;
}

const slowMethods = ['settlementSales', 'selectPromotion'];

let mode: TimingMode = 'default';
let withMemory = false;

/** Settled once when the page loads; a change of the file counts from the next start. */
export function takeTimingSwitches({ nodeAjaxLog, nodeAjaxMem }: Record<string, unknown>): void {
  mode = timingMode(nodeAjaxLog);
  withMemory = isOn(nodeAjaxMem) || isOn((nodeAjaxMem as { enabled?: unknown } | undefined)?.enabled);
}

const isOn = (value: unknown) => value === true || value === 'true';

function timingMode(value: unknown): TimingMode {
  if (value === false || value === 'off') return 'off';
  if (value === true || value === 'all') return 'all';
  if (typeof value !== 'object' || value === null) return 'default';
  const record = value as { mode?: unknown; all?: unknown; enabled?: unknown };
  if (record.mode === 'all' || record.all === true) return 'all';
  if (record.mode === 'off' || record.enabled === false) return 'off';
  return 'default';
}

/** Starts the clock of one call; the returned function logs the line, when this call gets one. */
export function startTiming(className: string, methodName: string): () => void {
  const timed = mode === 'all' || (mode === 'default' && slowMethods.includes(methodName));
  if (!timed) return () => {};
  const started = performance.now();
  const before = withMemory ? takeSnapshot() : null;
  return () => {
    const milliseconds = Math.round(performance.now() - started);
    const memory = withMemory ? ` | ${compareMemory(before, takeSnapshot())}` : '';
    console.log(`[nodeAjax] ${className}.${methodName} ${milliseconds}ms${memory}`);
  };
}

const megabyte = 1024 * 1024;

function takeSnapshot(): MemorySnapshot | null {
  try {
    const { rss, heapUsed } = host().memory();
    return { rss: rss / megabyte, heap: heapUsed / megabyte, jvmHeap: jvmHeapInUse() };
  } catch {
    return null;
  }
}

/** Asked directly on the bridge, so that the question gets no timing line itself. */
function jvmHeapInUse(): number | undefined {
  try {
    const answer = bridge().callSync(GLOBAL, 'getJvmMemorySnapshot', []);
    const reply = JSON.parse(answer ?? 'null');
    if (reply?.result === 'success' && reply.data) return Number(reply.data.heapUsedMB) || undefined;
  } catch {
    // An older library doesn't know the method: ask the JVM itself.
  }
  return host().jvmHeapInUse() ?? undefined;
}

const signed = (change: number) => `${change < 0 ? '' : '+'}${change.toFixed(1)}`;

function compareMemory(before: MemorySnapshot | null, after: MemorySnapshot | null): string {
  if (!before || !after) return '';
  const parts = [
    `Δrss=${signed(after.rss - before.rss)} rss总=${after.rss.toFixed(1)}MB`,
    `Δheap=${signed(after.heap - before.heap)} heap总=${after.heap.toFixed(1)}MB`,
  ];
  const known = after.jvmHeap ?? before.jvmHeap;
  if (known === undefined) parts.push('jvm总=n/a');
  else if (after.jvmHeap === undefined || before.jvmHeap === undefined)
    parts.push(`jvm总=${known.toFixed(1)}MB`);
  else parts.push(`ΔjvmHeap=${signed(after.jvmHeap - before.jvmHeap)} jvm总=${after.jvmHeap.toFixed(1)}MB`);
  return parts.join(' ');
}
