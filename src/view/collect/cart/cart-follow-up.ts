/** What follows from every change of the cart, whoever made it. */
import { computed, watch } from 'vue';
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import { moneyscale } from '@/services/money';
import { newSaleInfo, type Sale } from '../sale-state';
import { cartTotals, servicePrice, settledFields, type TotalRules } from './cart-totals';
import { depositsForCart } from './deposits';

/**
 * Keeps the figures in step while the screen lives. Each watcher computes from what it reads and writes only
 * what it doesn't read, or the very value that it has read.
 */
export function followCart(sale: Sale): void {
  const rules = computed(
    (): TotalRules => ({ posGwdBarcode: setting('posGwdBarcode'), moneyscale: moneyscale() }),
  );

  watch(
    () => sale.salesGoodsList.map((line) => settledFields(line, sale.collect_index.returnMode, rules.value)),
    (fields) => {
      for (const [place, line] of sale.salesGoodsList.entries()) Object.assign(line, fields[place]);
      sale.verifyBottonCodeFlag = true;
      if (sale.depositList.length > 0) sale.depositList = depositsForCart(sale);
    },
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
    (totals) => Object.assign(sale, totals),
    { immediate: true },
  );

  watch(
    () => sale.salesGoodsList,
    (lines) => {
      app.salesGoodsList = lines;
    },
    { immediate: true },
  );

  watch(
    () => sale.salesGoodsList.length > 0,
    (begun) => {
      if (begun) sale.saleInfo.salesDate = newSaleInfo().salesDate;
      else Object.assign(sale, { isCustomer: false, isCustomerDiscount: false });
    },
  );
}
