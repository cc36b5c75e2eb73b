/** What the cashier still reads while the next customer comes: above all the change. */
import { app } from '@/core/application';
import { moneyText } from '@/services/money';
import { refundPayWay, returnChange } from '@/view/pay/payment-figures';
import { createSalesPrintData } from '../reprint/last-sale';
import type { LastOrder } from '../sale-state';
import type { SaleStage } from './sale-stage';

/** Null after an exchange, whose figures would mislead. */
export function lastOrder({ document: { payment, saved }, sale }: SaleStage): LastOrder | null {
  if (sale.returned?.exchange) return null;
  return {
    salesDate: saved!.salesDate,
    totalPrice: payment.total + payment.freight - payment.freightDiscount,
    gainsLoss: payment.gainsLoss,
    receivedMoney: payment.receivedMoney + payment.credit,
    returnMemberMoney: payment.returnMemberMoney,
    msName: payment.member?.name ?? null,
    msMobile: payment.member?.mobile ?? null,
    totalCount: Math.max(0, sale.totals.totalCount),
  };
}

/** What the cashier still has to do after an exchange: one line, empty when no money changes hands. */
export function changesHands({ document: { payment } }: SaleStage): string {
  const way = app.shopPayWays.find(({ type }) => type === refundPayWay(payment));
  if (way) return `退款 ${moneyText(-payment.stillDue)}（${way.name}）`;
  const change = -returnChange(payment) - payment.returnMemberMoney;
  return change > 0 ? `找零 ${moneyText(change)}` : '';
}

/**
 * This till's last sale as the store holds it. After a restart, or a save that was never answered, it tells the
 * cashier whether the customer before him has paid.
 */
export function lastStoredOrder(): LastOrder | null {
  const last = createSalesPrintData();
  if (!last.networkFlag || last.goodssales.salesType === '2') return null;
  const { goodssales, goodssalesDetail, msMember } = last;
  return {
    salesDate: goodssales.salesDate,
    totalPrice: goodssales.realPay,
    gainsLoss: goodssales.gainsLoss,
    receivedMoney: goodssales.receivedMoney,
    returnMemberMoney: 0,
    msName: msMember.name ?? null,
    msMobile: msMember.mobile ?? null,
    // Discounts and coupons are no pieces, as in the cart.
    totalCount: goodssalesDetail.reduce(
      (count, { dealPrice, salesNumber }) => count + (dealPrice < 0 ? 0 : salesNumber),
      0,
    ),
  };
}
