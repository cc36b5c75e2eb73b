/** Tells the store of an online payment that was taken. Saying it again changes nothing. */
import { toJson } from '@/backend/contract';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { onlinePayJournal } from '@/services/payment-journal';
import type { ConfirmedPayment } from './online-payment';
import { inLine, type PayStep, reasonOf } from './pay-screen';
import type { SentDocument } from './sent-document';

export interface Booking {
  /** Pay id to pay way. */
  paySeqWay: Record<string, string>;
  /** The pay-way key, or all ways of a combination as JSON text. */
  ways: string;
  type: string;
  /** "订单支付", "运费支付", … */
  purpose: string;
  documentNo: string;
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
export function bookingOf(paid: ConfirmedPayment, { paySeqWay, ways, type, purpose, documentNo }: Booking) {
  const { trxid, chnltrxid = '', ordertrxid = '', settlementAmount } = paid;
  const wxPromotionInfo = channelPromotions(paid)
    .map(({ promotion_id, scope, amount }) => `${promotion_id}|${scope}|${amount},`)
    .join('');
  const parameters = toJson({ wxPromotionInfo, prepareGoods: setting('posPrepareGoods'), settlementAmount });
  const call = ['com.qom.pos.goods.GoodsBaseUtils', 'updateSalesPayParam', toJson(paySeqWay)] as const;
  const numbers = [documentNo, chnltrxid, trxid] as const;
  return [...call, ...numbers, ways, type, purpose, parameters, ordertrxid] as const;
}

/** Where the store learns of the money after it has saved the document. */
export const book = (booking: (sent: SentDocument, paid: ConfirmedPayment) => Booking): PayStep => ({
  run(sent) {
    const { online, saved } = sent;
    if (!online.confirmed || online.booked) return null;
    const answer = answerTo(bookingOf(online.confirmed, booking(sent, online.confirmed)));
    if (answer.end !== 'done') {
      const number = saved?.salesNo ?? '';
      return inLine(`已收款，单据${number}尚未入账：${reasonOf(answer)}。请再次确认，不会重复收款。`);
    }
    online.booked = true;
    onlinePayJournal.remove(online.confirmed.reqsn);
    return null;
  },
});
