/** What the shop offers on the cashier screen, asked for at most every half hour. */
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { onPosRuntimeCacheInvalidated } from '@/core/start/runtime-caches';

const lifetime = 30 * 60 * 1000;
let takenAt = Number.NEGATIVE_INFINITY;

export function initD(): void {
  if (Date.now() - takenAt < lifetime) return;
  const data = ask(['com.qom.pos.goods.GoodsBaseUtils', 'initD', '1']);
  if (!data) return;
  app.memuDeposit = data.deposit;
  takenAt = Date.now();
}

/** While the screen is open, changed data of the shop are taken over at once. */
export function followStartData(): () => void {
  initD();
  return onPosRuntimeCacheInvalidated(initD);
}

onPosRuntimeCacheInvalidated(() => {
  takenAt = Number.NEGATIVE_INFINITY;
});
