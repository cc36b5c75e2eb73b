/** A sale that was saved and never paid: what the pay dialog has to know of it, and how its payment is saved. */

import { toJson } from '@/backend/contract';
import { CODES, COUPONS, GOODS, PROMOTIONS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import type { RepaidSale, StoredSaleDetail } from '@/backend/contract/stored-sales';
import { asItCame, withSet } from '@/core/calls/as-it-came';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { SecondPayment } from '@/view/pay/later/second-payment';
import { paymentParameters } from '@/view/pay/online/online-booking';
import { inBox, type ReadyPayment, type Refusal } from '@/view/pay/pay-screen';
import { keysOf, withOwnIds } from '@/view/pay/payable';
import { keptOfPayment, payWayText } from '@/view/pay/payment-figures';
import type { SentDocument } from '@/view/pay/sent-document';
import type { PayAnew } from './open-document';

/** The advance of a pre-sale order whose rest this sale is. */
export const advanceOf = ({ goodssales, preSalesOrder }: StoredSaleDetail): number =>
  goodssales.exField18 === 'preGoodsSales' ? (preSalesOrder?.payMoney ?? 0) : 0;

export function unpaidSale(detail: StoredSaleDetail, member: Member | null): SecondPayment {
  const { goodssales: sale, goodssalesDetail, preSalesOrder } = detail;
  const { salesNo, sendHomeFlag, freightPrice = 0, freightDiscount = 0, msAcctBookGoodsMoney = 0 } = sale;
  return {
    due: () => ({
      exact: sale.duePay - msAcctBookGoodsMoney,
      freight: sendHomeFlag ? freightPrice : 0,
      freightDiscount: sendHomeFlag ? freightDiscount : 0,
      credit: advanceOf(detail),
    }),
    member: () => member,
    lines: (_, shares = []) =>
      withOwnIds(goodssalesDetail).map((line) => ({
        ...line,
        goodsSalesPayDetailList: shares.find(({ id }) => id === line.id)?.goodsSalesPayDetailList ?? [],
      })),
    documentNo: () => salesNo,
    header: () => ({ ...sale, preSalesOrder: preSalesOrder ?? null }),
    purpose: '商品销售订单',
    dueName: advanceOf(detail) > 0 ? '实收尾款' : '应收金额',
    isSentHome: sendHomeFlag,
    selfPay: true,
    shiftOpen: () => refusalOf(answerTo([GOODS, 'checkRepeatSettCycle', sale.cycleId ?? ''])),
    goodsFit: (payment) =>
      refusalOf(
        answerTo([
          GOODS,
          'repeatSettlementSalesGoodsCheck',
          asItCame(repaidSale(payment)),
          asItCame(payment.lines),
        ]),
      ),
    mayCharge: () => refusalOf(answerTo([GOODS, 'queryGoodsSalesPayStatus', salesNo])),
    save: saveRepaidSale,
  };
}

const isUnpaid = ({ salesType, payStatus }: Pick<GoodsSales, 'salesType' | 'payStatus'>): boolean =>
  ['0', '1'].includes(String(salesType)) && String(payStatus) === '0';

/**
 * What is asked before any stored document is paid anew. `known`: the number under which its promotions are known.
 * `notUnpaid`: what is told where there is no such record, or nothing of it is to pay.
 */
export const unpaidChecks = (
  document: Pick<GoodsSales, 'salesType' | 'payStatus' | 'memberId'> & { id: string },
  known: string,
  notUnpaid: string,
): PayAnew['checks'] => [
  () => {
    const { id, memberId } = document;
    if (!memberId) return null;
    const refusal = refusalIn(answerTo([PROMOTIONS, 'checkedPromMemberUseLimit', id, memberId, known]));
    return refusal && `系统未查询到支付成功信息,由于${refusal},不支持继续操作结算`;
  },
  () => (isUnpaid(document) ? null : notUnpaid),
];

export function unpaidSaleChecks({ goodssales }: StoredSaleDetail, notUnpaid: string): PayAnew['checks'] {
  const { id, externalSaleNo = '' } = goodssales;
  const codes = () => answerTo([CODES, 'checkReSalesRepeatBottomCode', id]);
  return [
    () => (isUnpaid(goodssales) && setting('checkSalesRepeatBottomCodeFlag') ? refusalIn(codes()) : null),
    ...unpaidChecks({ ...goodssales, id }, externalSaleNo, notUnpaid),
  ];
}

/** Null: the coupons with which the sale was saved can still pay for it. */
export function usedCouponsRefusal({ goodssales, goodssalesDetail }: StoredSaleDetail): string | null {
  if (!goodssales.useTicketFlag) return null;
  const call = [COUPONS, 'validateUseTicketStatusByRepeatPay'] as const;
  return refusalIn(answerTo([...call, asItCame(goodssalesDetail)]));
}

export const refusalOf = (answer: Answer<unknown>): Refusal | null =>
  answer.end === 'done' ? null : inBox(refusalIn(answer), 'error');

/** The header with all that this payment has changed. */
export function repaidSale<Header extends Pick<RepaidSale, 'msAcctBookGoodsMoney'> = RepaidSale>(
  payment: ReadyPayment,
  header = payment.header as Header,
): Header & Partial<RepaidSale> {
  const { remarks } = payment.entered;
  const { msAcctBookGoodsMoney: fromGoodsCards = 0 } = header;
  const paid: Partial<RepaidSale> = {
    ...keptOfPayment(payment),
    realPay: payment.total + fromGoodsCards,
    // Below 0 it goes to the customer, and nothing was received.
    receivedMoney: Math.max(0, payment.receivedMoney) + fromGoodsCards,
    freightPayDetailList: payment.freightShares,
    selfPayFlag:
      keysOf(payment.paytype).includes('self_pay') && !setting('salesSelfUnpaidDeposit') ? 'Y' : 'N',
    ...(remarks && { remarks }),
  };
  return withSet(header, paid);
}

/** How a second payment was made, as the store is told of it together with the document. */
export const howPaid = (sent: SentDocument) =>
  paidWith(sent, toJson(paymentParameters(sent.online.confirmed)));

/** The same with `parameters` of the document's own kind. */
export function paidWith<P>({ payment, online }: SentDocument, parameters: P) {
  const { chnltrxid = '', trxid = '', ordertrxid = '' } = online.confirmed ?? {};
  return [
    payWayText(payment),
    typeof payment.paytype !== 'string',
    chnltrxid,
    trxid,
    ordertrxid,
    online.confirmed ? online.payId : '',
    parameters,
    payment.returnMemberMoney > 0 ? 'true' : 'false',
  ] as const;
}

/** Sends what stands in the document, and nothing that the screen shows by now. */
function saveRepaidSale(sent: SentDocument): Answer<SettlementResult> {
  const { requestId, payment } = sent;
  const answer = answerTo([
    GOODS,
    'repeatSettlementSales',
    requestId,
    asItCame(repaidSale(payment)),
    ...howPaid(sent),
    asItCame(payment.lines),
  ]);
  return savedAsBefore(answer, payment);
}

/** The store only says yes: the document has had its number all along. */
export function savedAsBefore(
  answer: Answer<unknown>,
  { documentNo: salesNo, header }: ReadyPayment,
): Answer<SettlementResult> {
  const { salesDate } = header as RepaidSale;
  return answer.end === 'done' ? { ...answer, data: { salesNo, salesDate, paySeqWay: {} } } : answer;
}
