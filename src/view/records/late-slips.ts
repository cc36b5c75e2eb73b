import { watch } from 'vue';
import { takeLateCodes } from '@/core/screen/late-codes';
import type { Refusals } from '@/core/screen/operations';
import { lateCodes } from '@/core/screen/scans';
import { isCovered } from '@/core/screen/uncovered';
import { forgetUntaken, tellUntaken } from '@/core/screen/untaken';

/**
 * The next customer's slip, scanned while something lies over the list, is looked for as soon as nothing does. The cashier
 * reads that it waits, and until it is found he does nothing for the customer before by mistake. Returns why the
 * `operations` can't be used then.
 */
export function findLateSlips(find: (slip: string) => void, operations: string[]): Refusals {
  takeLateCodes((slip) => {
    forgetUntaken();
    find(slip);
    return false;
  });
  watch(
    () => lateCodes.length,
    (count, before) => {
      if (count > before && isCovered.value) tellUntaken(`已扫描 ${lateCodes.at(-1)}，当前操作结束后查找`);
    },
    { flush: 'sync' },
  );
  const isNext = () => (lateCodes.length > 0 ? '' : null);
  return Object.fromEntries(operations.map((name) => [name, isNext]));
}
