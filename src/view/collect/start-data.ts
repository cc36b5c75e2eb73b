/** What the shop offers on the cashier screen, asked for at most every half hour. */
import { GOODS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { onPosRuntimeCacheInvalidated } from '@/core/start/runtime-caches';

const lifetime = 30 * 60 * 1000;
let takenAt = Number.NEGATIVE_INFINITY;
let deposit = app.memuDeposit;

/** Other screens switch deposits off for themselves. */
function initD(): void {
  if (Date.now() - takenAt >= lifetime) {
    const data = ask([GOODS, 'initD', '1']);
    if (data) {
      deposit = data.deposit;
      app.exchangeGoods = data.exchangeGoods;
      takenAt = Date.now();
    }
  }
  app.memuDeposit = deposit;
}

/** While the screen is open, changed data of the shop are taken over at once. */
export function followStartData(): () => void {
  initD();
  return onPosRuntimeCacheInvalidated(initD);
}

onPosRuntimeCacheInvalidated(() => {
  takenAt = Number.NEGATIVE_INFINITY;
});
