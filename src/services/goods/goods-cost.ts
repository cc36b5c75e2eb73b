/** What lines of goods come to. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { Money } from '../money';

type Priced = Pick<SalesGoodsLine, 'dealPrice' | 'salesNumber'>;

export const costOf = (lines: readonly Priced[]): Money =>
  lines.reduce((sum, { dealPrice, salesNumber }) => sum + dealPrice * salesNumber, 0);

/** What a stored sale cost its customer, with the part of its freight that coupons didn't cover. */
export const paidFor = ({ realPay, freightPrice = 0, freightDiscount = 0 }: GoodsSales): Money =>
  realPay + freightPrice - freightDiscount;

/** What had been paid in advance, where a stored sale began as an order made ahead. */
export const paidAhead = (sale: GoodsSales): Money =>
  sale.exField18 === 'preGoodsSales' ? paidFor(sale) - sale.receivedMoney - sale.returnChange : 0;

/** What a line costs its customer: coupons and promotions stand in the cart as money of their own. */
export function ownCostOf(line: SalesGoodsLine): Money {
  const coupons = line.inTicketFlag ? (line.shareTicketMoney ?? 0) : 0;
  const promotions = line.inPromotion ? (line.sharePromMoney ?? 0) : 0;
  return costOf([line]) - coupons - promotions;
}
