/** What follows from every change of the cart, whoever made it. */
import { computed, watch } from 'vue';
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import { moneyscale } from '@/services/money';
import { codedInCart, followUnits } from '../codes/sale-codes';
import { depositsForCart } from '../deposits/deposits';
import { endSale } from '../sale-endings';
import type { Sale } from '../sale-state';
import { cartTotals, servicePrice, settledFields, type TotalRules } from './cart-totals';

/**
 * Keeps the figures in step while the screen lives. Each watcher computes from what it reads and writes only
 * what it doesn't read, or the very value that it has read.
 */
export function followCart(sale: Sale): void {
  const rules = computed(
    (): TotalRules => ({ posGwdBarcode: setting('posGwdBarcode'), moneyscale: moneyscale() }),
  );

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
    () => sale.salesServiceList.map(servicePrice),
    (prices) => {
      for (const [place, line] of sale.salesServiceList.entries())
        line.transactionPrice = prices[place] as number;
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
    () => sale.salesGoodsList,
    (lines) => {
      app.salesGoodsList = lines;
    },
    { immediate: true },
  );

  // An emptied cart is another customer's, also when its lines went one by one. Only a deposit that was switched on
  // goes on until it is switched off.
  watch(
    () => sale.salesGoodsList.length === 0,
    (empty) => {
      if (empty) endSale(sale, 'clear', { handOver: sale.handOver });
    },
  );
}
