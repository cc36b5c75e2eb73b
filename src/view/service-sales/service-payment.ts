/** A sale of services that was saved and never paid: what the pay dialog has to know of it, and how it is paid after all. */

import { toJson } from '@/backend/contract';
import { GOODS, SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { RepaidServiceSale } from '@/backend/contract/service-sales';
import type { JsonOrEmpty, SettlementResult } from '@/backend/contract/settlement';
import { asItCame } from '@/core/calls/as-it-came';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { costByCategory } from '@/services/goods/service-cost';
import type { SecondPayment } from '@/view/pay/later/second-payment';
import { channelPromotions } from '@/view/pay/online/online-booking';
import type { ConfirmedPayment } from '@/view/pay/online/online-payment';
import { inLine, type PayDialog, type ReadyPayment, type Refusal } from '@/view/pay/pay-screen';
import { keptOfPayment } from '@/view/pay/payment-figures';
import type { SentDocument } from '@/view/pay/sent-document';
import { chosenOnlineWay, noSelfPay, waysInUse } from '@/view/pay/ways/pay-way-choice';
import { paidWith, refusalOf, savedAsBefore } from '@/view/stored-sales/unpaid-sale';
import { agreedOn, costOf, pricedEach, type ServiceSale } from './service-records';

export function unpaidService(detail: ServiceSale, member: Member | null): SecondPayment {
  const { sale, lines } = detail;
  const { serviceSalesNo: no } = sale;
  const exact = costOf(lines);
  /** While a phone pays, the services are held for this sale, and for nobody else. */
  const hold = (isHeld: boolean) => answerTo([GOODS, 'updateSalesPayFailOperate', no, 'service', isHeld]);
  return {
    due: () => ({
      exact,
      gainsLoss: agreedOn(detail) - exact,
      freight: 0,
      freightDiscount: 0,
      credit: 0,
    }),
    member: () => member,
    lines: () => [],
    documentNo: () => no,
    header: (): SaleWithTotals => ({
      ...sale,
      totalPay: exact,
      ...(lines.some(({ ticketId }) => ticketId) && { useTicketFlag: true }),
    }),
    purpose: '服务销售订单',
    dueName: '应收金额',
    ways: { allowed: waysInUse, noneAllowed: null, fixed: noSelfPay('服务卡销售') },
    booksPayFor: {
      sells: 'services',
      services: costByCategory(lines.map(pricedEach)),
      everyKind: true,
      oneCredit: true,
      acctPayOpen: false,
    },
    cardsBesidePhone: true,
    ownCodes: true,
    paidWhenSaved: true,
    selfPay: false,
    checks: [noChangeBesidePhone],
    shiftOpen() {
      const answer = answerTo([SERVICES, 'checkRepeatSettCycle', no]);
      // Any answer but a clear no lets the sale be paid.
      return answer.end === 'unknown' && answer.info ? null : refusalOf(answer);
    },
    mayCharge() {
      const answer = hold(true);
      return answer.end === 'unknown' ? inLine(refusalIn(answer)) : refusalOf(answer);
    },
    notPaid: () => hold(false),
    save: saveRepaidService,
  };
}

const noChangeBesidePhone = (pay: PayDialog): Refusal | null =>
  pay.state.isReturnMemberCard && chosenOnlineWay(pay) ? inLine('在线支付暂不支持零钱转存!') : null;

/** Of the channel's promotions the store gets number and scope. */
export const promotionsOf = (paid: ConfirmedPayment) => ({
  wxPromotionInfo: channelPromotions(paid)
    .map(({ promotionId, scope }) => `${promotionId}|${scope},`)
    .join(''),
});

type SaleWithTotals = ServiceSale['sale'] & Pick<RepaidServiceSale, 'totalPay' | 'useTicketFlag'>;

/** The sale with all that this payment has changed. */
function repaidService(payment: ReadyPayment) {
  const sale = payment.header as SaleWithTotals;
  return {
    ...sale,
    ...keptOfPayment(payment),
    salesNo: sale.serviceSalesNo,
    realPay: payment.total - payment.gainsLoss,
    receivedMoney: payment.receivedMoney,
    remarks: [sale.remarks, payment.entered.remarks].filter(Boolean).join(' '),
  };
}

/** Sends what stands in the document, and nothing that the screen shows by now. */
function saveRepaidService(sent: SentDocument): Answer<SettlementResult> {
  const { requestId, payment, online } = sent;
  const { confirmed } = online;
  const parameters: JsonOrEmpty<Record<string, unknown>> = confirmed
    ? toJson({ ...promotionsOf(confirmed), settlementAmount: confirmed.settlementAmount })
    : '';
  const answer = answerTo([
    SERVICES,
    'repeatSettlementService',
    requestId,
    asItCame(repaidService(payment)),
    ...paidWith(sent, parameters),
  ]);
  return savedAsBefore(answer, payment);
}
