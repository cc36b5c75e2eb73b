/*
 * Feeds one record of switches to both readers of the memory watch and compares each result,
 * fallbacks included.
 */
import { expect, test } from 'vitest';
import { readMemoryMonitorConfig, readSmartGcConfig } from './memory-watch';

/**
 * The two fields fall back separately: 1.5 megabytes isn't whole and gives null, a ratio of 1.5 is
 * above 1 and gives 0.45.
 */
const usual = { heapThresholdMB: null, heapThresholdRatio: 0.45 };

test.each([
  [{}, { intervalMin: 30 }, usual],
  [{ memoryMonitor: false }, null, usual],
  [{ smartGc: false }, { intervalMin: 30 }, null],
  [
    { memoryMonitor: { intervalMin: 5 }, smartGc: { heapThresholdMB: 400, heapThresholdRatio: 1 } },
    { intervalMin: 5 },
    { heapThresholdMB: 400, heapThresholdRatio: 1 },
  ],
  [
    { memoryMonitor: { intervalMin: 0 }, smartGc: { heapThresholdMB: 1.5, heapThresholdRatio: 1.5 } },
    { intervalMin: 30 },
    usual,
  ],
])('%j', (switches, monitor, smartGc) => {
  expect(readMemoryMonitorConfig(switches)).toEqual(monitor);
  expect(readSmartGcConfig(switches)).toEqual(smartGc);
});
