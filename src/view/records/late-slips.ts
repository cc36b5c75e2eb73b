import { watch } from 'vue';
import { busyOverlay } from '@/core/screen/busy-overlay';
import { takeLateCodes } from '@/core/screen/late-codes';
import type { Refusals } from '@/core/screen/operations';
import { dropLateCodes, lateCodes } from '@/core/screen/scans';
import { isCovered } from '@/core/screen/uncovered';
import { forgetUntaken, tellUntaken } from '@/core/screen/untaken';

/**
 * The next customer's slip, scanned while the store is at work for the one before, is looked for as soon as nothing lies
 * over the list. The cashier reads that it waits, and until it is found he does nothing for the customer before by
 * mistake. Returns why the `operations` can't be used then.
 */
export function findLateSlips(find: (slip: string) => void, operations: string[]): Refusals {
  takeLateCodes((slip) => {
    forgetUntaken();
    find(slip);
    return false;
  });
  // By then a dialog whose work is done has gone.
  watch(
    () => lateCodes.length,
    (count, before) => {
      if (count <= before || !isCovered.value) return;
      if (busyOverlay.shown) tellUntaken(`已扫描 ${lateCodes.at(-1)}，当前操作结束后查找`);
      // What is scanned in a dialog or under a question may as well be goods.
      else dropLateCodes(before);
    },
    { flush: 'post' },
  );
  const isNext = () => (lateCodes.length > 0 ? '' : null);
  return Object.fromEntries(operations.map((name) => [name, isNext]));
}
