// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';
import { runOperation } from '@/core/screen/operations';
import { isPaidAnnounced } from '../display/shared-storage';
import { followOnDisplay } from './display-snapshot';
import { newSale, type SalesGoodsLine } from './sale-state';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test.each<[string, string[], string[], boolean]>([
  ['the next customer’s first goods end them', [], ['apples'], false],
  ['goods that waited beside a paid service don’t', ['apples'], ['apples'], true],
])('thanks for a paid sale: %s', async (_, waiting, now, isThanked) => {
  const scope = effectScope();
  const sale = reactive(newSale());
  const hold = async (names: string[]) => {
    // The list is a new array each time, and a new array makes the watcher run even where the
    // names are the same.
    sale.salesGoodsList = names.map((goodsName) => ({ goodsName }) as SalesGoodsLine);
    await nextTick();
  };
  scope.run(() => followOnDisplay(sale));
  await hold(waiting);
  runOperation('saveCurrentData', true);
  await hold(now);
  // One second lies past the 40 ms after which a changed cart is written, and before the 4000 ms
  // after which thanks end by themselves. So only a difference in goods can have ended them here.
  vi.advanceTimersByTime(1000);
  expect(isPaidAnnounced()).toBe(isThanked);
  scope.stop();
});
