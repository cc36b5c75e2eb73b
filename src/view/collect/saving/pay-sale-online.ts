/** What the provider and the store are told when a sale of the cashier screen is paid by phone. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import type { DocumentKind } from '@/services/payments/document-kinds';
import { type Charge, savedPayId } from '@/view/pay/online/charge';
import { chargeAgainRefusal, waysFit } from '@/view/pay/online/charge-again';
import { type Booking, paymentParameters } from '@/view/pay/online/online-booking';
import type { ConfirmedPayment } from '@/view/pay/online/online-payment';
import { inLine, type Refusal } from '@/view/pay/pay-screen';
import { payWayText } from '@/view/pay/payment-figures';
import type { SentDocument } from '@/view/pay/sent-document';
import type { Sale } from '../sale-state';
import { settlementType } from './settlement-kind';

const purposes: Record<string, string> = {
  phone: '商品电话销售订单',
  service: '服务销售订单',
  card: '礼金卡销售订单',
};

function purposeOf(sale: Sale): string {
  if (sale.preSalesOrder) return '商品预售出单订单';
  const model = preSaleModel(sale.mode);
  return model ? `${model.name}订单` : (purposes[settlementType(sale)] ?? '商品销售订单');
}

/** These documents are never saved as unpaid: whatever the store says, the phone still has to pay. */
const alwaysOwed = ['card', 'service', 'preSales'];

export function kindOf(sale: Sale): DocumentKind {
  const type = settlementType(sale);
  if (type === 'card' || type === 'service' || type === 'exchange') return type;
  return preSaleModel(sale.mode)?.businessType ?? 'sale';
}

export function saleCharge(sale: Sale): Charge {
  const type = settlementType(sale);
  return {
    payId: savedPayId,
    purpose: purposeOf(sale),
    kind: kindOf(sale),
    owed: ({ couponFreeze }) => alwaysOwed.includes(type) || Boolean(couponFreeze),
    mayCharge: (sent, repeat) => (repeat ? repeatRefusal(sale, sent) : null),
    // For the store's records alone: what comes of it changes nothing for the cashier.
    notPaid: ({ saved }) => answerTo([GOODS, 'updateSalesPayFailOperate', saved?.salesNo ?? '', type, false]),
  };
}

/** Why the phone can't be charged a second time; null when it can. The store opens a service sale anew for it. */
async function repeatRefusal(sale: Sale, sent: SentDocument): Promise<Refusal | null> {
  const { totalGoodsMoney } = sale.storedValue;
  const { total, receivedMoney } = sent.payment;
  const figures = {
    realPay: total + totalGoodsMoney,
    receivedMoney: receivedMoney + totalGoodsMoney,
    preSalesOrder: sale.preSalesOrder,
  };
  const refusal = await chargeAgainRefusal(() => waysFit(sent, figures));
  if (refusal || settlementType(sale) !== 'service') return refusal;
  const salesNo = sent.saved?.salesNo ?? '';
  const opened = answerTo([GOODS, 'updateSalesPayFailOperate', salesNo, 'service', true]);
  return opened.end === 'done' ? null : inLine(refusalIn(opened));
}

export const saleBooking =
  (sale: Sale) =>
  ({ payment, saved }: SentDocument, paid: ConfirmedPayment): Booking => ({
    paySeqWay: saved?.paySeqWay ?? {},
    ways: bookedWays(sale, payment),
    type: settlementType(sale),
    purpose: '订单支付',
    documentNo: paid.reqsn,
    parameters: { ...paymentParameters(paid), ...pointsTakenBack(sale) },
  });

/** The points that an exchange takes back go with its payment. */
const pointsTakenBack = ({ returned }: Sale) =>
  returned?.exchange && { currentRefundPointAmount: returned.exchange.handedBack?.takenBack.points ?? 0 };

/** What was paid before, for a released order or with the goods taken back, stands beside what is paid now. */
function bookedWays({ preSalesOrder, returned }: Sale, payment: SentDocument['payment']): string {
  const { paytype, receivedMoney, credit } = payment;
  const before = (preSalesOrder && 'pre_pay') || (returned?.exchange && 'exchange_pay');
  if (!before) return payWayText(payment);
  const now = typeof paytype === 'string' ? { [paytype]: String(receivedMoney) } : paytype;
  return toJson({ ...now, [before]: String(credit) });
}
