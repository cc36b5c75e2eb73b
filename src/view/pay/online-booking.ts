/** Tells the store of an online payment that was taken. Saying it again changes nothing. */
import { toJson } from '@/backend/contract';
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { onlinePayJournal } from '@/services/payment-journal';
import { reasonOf } from './pay-screen';

/** The provider's answer for money that was taken. */
export type ConfirmedPayment = ProviderAnswer & Required<Pick<ProviderAnswer, 'reqsn' | 'trxid'>>;

interface PaidDocument {
  /** Pay id to pay way. */
  paySeqWay: Record<string, string>;
  /** The pay-way key, or the combination as JSON text. */
  bookedWays: string;
  type: string;
}

type Promotion = { promotion_id: string; scope: string; amount: number };

/** What the payment channel gave off. */
export function channelPromotions({ promotionDetail }: ConfirmedPayment): Promotion[] {
  try {
    return promotionDetail ? JSON.parse(promotionDetail) : [];
  } catch (failure) {
    console.error('支付优惠信息无法读取', promotionDetail, failure);
    return [];
  }
}

/** The call that books a payment. */
export function bookingOf(payment: ConfirmedPayment, { paySeqWay, bookedWays, type }: PaidDocument) {
  const { reqsn, trxid, chnltrxid = '', ordertrxid = '', settlementAmount } = payment;
  const wxPromotionInfo = channelPromotions(payment)
    .map(({ promotion_id, scope, amount }) => `${promotion_id}|${scope}|${amount},`)
    .join('');
  const parameters = toJson({ wxPromotionInfo, prepareGoods: setting('posPrepareGoods'), settlementAmount });
  const paid = [toJson(paySeqWay), reqsn, chnltrxid, trxid, bookedWays, type] as const;
  const call = ['com.qom.pos.goods.GoodsBaseUtils', 'updateSalesPayParam'] as const;
  return [...call, ...paid, '订单支付', parameters, ordertrxid] as const;
}

/** Null when the store holds the payment. Otherwise the journal keeps its entry, and the cashier reads why. */
export function bookOnlinePayment(payment: ConfirmedPayment, document: PaidDocument): string | null {
  const answer = answerTo(bookingOf(payment, document));
  if (answer.end !== 'done') return reasonOf(answer);
  onlinePayJournal.remove(payment.reqsn);
  return null;
}
