/** Two apples come back for a dearer one: how the cashier gets there, and what the shop's books say afterwards. */
import type { RefundExchangeRecord } from '@/backend/contract/goods-sales-refund-exchange-utils';
import { exchangeOf } from '@/backend/store/testing/exchange';
import { APPLE, sell } from '@/backend/store/testing/own-store';
import { ask } from '@/core/calls/backend';
import { newView } from '@/view/collect/cashier';
import type { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { beginExchange } from '@/view/collect/returns/exchange';
import { billRecords, type ExchangeBill, newBillFilter } from '@/view/exchange/exchange-bill';
import { openBill } from '@/view/exchange/exchange-payment';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { fromOutside, onlyDead } from './steps';

type Shop = ReturnType<typeof openCheckout>;

/** Bought for 7.96 yuan; where a phone is to pay, nobody has asked it yet. */
export const sellApples = (payWay = 'cash'): string => sell({ payWay }).salesNo;

/** Each press brings the exchange a step on. */
export function exchangeApples(shop: Shop, salesNo: string): void {
  const { sale, settle, putInCart } = shop;
  if (!sale.returned) {
    beginExchange({ sale, screen: newView(), focusCode() {} }, salesNo, 'all').catch(onlyDead);
    return;
  }
  if (sale.mode !== 'return' && sale.salesGoodsList.length === 0) fromOutside(() => putInCart());
  settle();
}

/** An exchange saved at the cashier screen, with a payment that nobody has begun. */
export const leaveUnpaid = (): void => {
  ask(exchangeOf({ salesNo: sellApples(), units: [2], taken: [[APPLE, 3]], payWay: 'wxpay' }));
};

/** The exchange as the list of unfinished ones has it, and what it offers. */
export const unfinishedExchange = (done = () => {}) =>
  unpaidOperations(() => {
    const bill = fromOutside(latestUnpaid);
    return bill && openBill(bill, { ended: done, givenUp: done });
  }, '');

/** This shop answers at once, never by a promise. */
function latestUnpaid(): ExchangeBill | null {
  const bills = billRecords.query({ ...newBillFilter(), finished: false }) as RefundExchangeRecord[] | null;
  return bills?.[0] ? (billRecords.detail(bills[0]) as ExchangeBill | null) : null;
}

interface StoredBill {
  completed: number;
  refunded: number;
}

const storedBills = (shop: Shop) =>
  shop.read((db) =>
    db
      .prepare(
        `select goods.completed, refund.completed as refunded from exchangeBill
         join sale as goods on goods.salesNo = goodsSalesNo join sale as refund on refund.salesNo = refundSalesNo
         where goods.cancelled = 0 and goods.requestId <> goodsSalesNo`,
      )
      .all(),
  ) as StoredBill[];

export const isExchanged = (shop: Shop): boolean => storedBills(shop).some(({ completed }) => completed);

/** The old goods are credited once, and the new ones have left the shelf once. */
export function exchangeDisagreements(shop: Shop, taken: number): string[] {
  const bills = storedBills(shop);
  const apples = shop.read((db) =>
    db.prepare('select quantity from goods where barCode = ?').pluck().get(APPLE),
  );
  return [
    ...(bills.length === 1 ? [] : [`${bills.length} exchanges`]),
    ...bills.filter(({ completed, refunded }) => !completed || !refunded).map((bill) => JSON.stringify(bill)),
    ...(apples === 200 - taken ? [] : [`${apples} apples on the shelf`]),
  ];
}
