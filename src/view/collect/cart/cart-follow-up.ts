/** What follows from every change of the cart, whoever made it. */
import { computed, watch } from 'vue';
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import { moneyscale } from '@/services/money';
import { codedInCart, followUnits } from '../codes/sale-codes';
import { depositsForCart } from '../deposits/deposits';
import { settledService } from '../modes/service-figures';
import { endSale } from '../sale-endings';
import { getBaseList, type Sale } from '../sale-state';
import { cartTotals, settledFields, type TotalRules } from './cart-totals';

const rulesNow = (): TotalRules => ({ posGwdBarcode: setting('posGwdBarcode'), moneyscale: moneyscale() });

/** For whoever changes the cart and goes on with its sum in the same step. */
export function followAtOnce(sale: Sale): void {
  for (const line of sale.salesGoodsList)
    Object.assign(line, settledFields(line, sale.mode === 'return', rulesNow()));
  sale.totals = cartTotals(sale, rulesNow());
}

/**
 * Keeps the figures in step while the screen lives. Each watcher computes from what it reads and writes only
 * what it doesn't read, or the very value that it has read.
 */
export function followCart(sale: Sale): void {
  const rules = computed(rulesNow);

  watch(
    () => sale.salesGoodsList.map((line) => settledFields(line, sale.mode === 'return', rules.value)),
    (fields) => {
      for (const [place, line] of sale.salesGoodsList.entries()) Object.assign(line, fields[place]);
      sale.codes.verifyBottonCodeFlag = true;
      if (sale.handOver.depositList.length > 0) sale.handOver.depositList = depositsForCart(sale);
    },
    { immediate: true },
  );

  watch(
    () => [codedInCart(sale), sale.codes] as const,
    ([goods]) => followUnits(sale, goods),
    { immediate: true },
  );

  watch(
    () => sale.salesServiceList.map(settledService),
    (settled) => {
      for (const [place, line] of sale.salesServiceList.entries()) Object.assign(line, settled[place]);
    },
  );

  watch(
    () => cartTotals(sale, rules.value),
    (totals) => {
      sale.totals = totals;
    },
    { immediate: true },
  );

  watch(
    // Goods that wait are lost with a logout too.
    () => sale.waiting?.sale.salesGoodsList ?? sale.salesGoodsList,
    (lines) => {
      app.salesGoodsList = lines;
    },
    { immediate: true },
  );

  // After an emptied list the next goods are another customer's, also when its lines went one by one; not so when the
  // list was empty as its mode was entered. Only a whole deposit stays on until it is switched off.
  watch([() => sale.mode, () => getBaseList(sale).length === 0] as const, ([mode, empty], [former]) => {
    if (empty && mode === former) endSale(sale, 'clear', { handOver: sale.handOver });
  });
}
