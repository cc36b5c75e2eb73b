/** A refund of which a phone gets only a part. The cashier pays out the rest once all of it is posted. */
import { app } from '@/core/application';
import { fen, moneyText } from '@/services/money';
import type { SentDocument } from '@/view/pay/sent-document';
import { wayName } from '@/view/refund/refund-entries';
import { changeOf } from './book-change';

interface DividedRefund {
  toPhone: string;
  byHand: string;
}

/** Null: nothing is left for the cashier to pay out beside the phone. */
export function dividedRefund(sent: SentDocument): DividedRefund | null {
  const { paytype } = changeOf(sent).voucher;
  const phone = sent.online.payWay;
  if (!sent.paysBack || !phone || typeof paytype !== 'object') return null;
  const textOf = (isPhone: boolean) =>
    Object.entries(paytype)
      .map(([way, money]) => ({ way, money: Math.abs(Number(money)) }))
      // Coupons stand there as lists, and don't come back.
      .filter(({ way, money }) => money >= fen && (way === phone) === isPhone)
      .map(({ way, money }) => `${wayName(app.shopPayWays, way)} ${moneyText(money)}`)
      .join('、');
  const byHand = textOf(false);
  return byHand ? { toPhone: textOf(true), byHand } : null;
}
