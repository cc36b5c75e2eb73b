/** An exchange that was saved and never paid: how its new goods are paid after all, or both documents given up. */

import { EXCHANGES, GOODS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { ReturnLine } from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { asItCame, withSet } from '@/core/calls/as-it-came';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { agreesTo, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { type SecondPayment, secondPayScreen } from '@/view/pay/later/second-payment';
import { type FirstPayment, headOf, payLinesOf } from '@/view/pay/later/unfinished-payment';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { holderOf, type SentDocument } from '@/view/pay/sent-document';
import { tellRefusal } from '@/view/refund/opening-checks';
import { orPayOut } from '@/view/refund/pay-out';
import type { Refund } from '@/view/refund/refund';
import {
  type AnotherPayment,
  type Changed,
  firstRefusal,
  noRoomOnDisk,
  type OpenDocument,
  otherTill,
} from '@/view/stored-sales/open-document';
import { completeRepaidSale } from '@/view/stored-sales/repaid-sale';
import {
  howPaid,
  refusalOf,
  repaidSale,
  unpaidSale,
  unpaidSaleChecks,
  usedCouponsRefusal,
} from '@/view/stored-sales/unpaid-sale';
import { type ExchangeBill, isListedAsPaid } from './exchange-bill';
import { printBill, repaidExchangeReceipt } from './exchange-slip';
import { handedBackName } from './handed-back';
import {
  checkReturned,
  type TakenBack,
  type TakenBackTexts,
  takenBackChecks,
  takenBackOf,
} from './taken-back';

export const notUnpaid = '当前退换货记录不存在或退换货状态异常！';

/** The sale of the new goods is what waits for its money. */
export function openBill(bill: ExchangeBill, changed: Changed): OpenDocument {
  const { exchangeNo, goodsSalesId: salesNo } = bill.record;
  const first: FirstPayment = {
    kind: 'exchange',
    no: exchangeNo,
    payLines: () => payLinesOf(salesNo),
    asked: { no: salesNo },
    booking: () => headOf('exchange', salesNo),
  };
  const paidBy = (document: SecondPayment): AnotherPayment => ({
    document,
    screen: (firstIsOver) => orPayOut(secondPayScreen(document, first, firstIsOver), document, '商品退换货'),
  });
  const unitsStillSold = () => refusalIn(answerTo([GOODS, 'checkGoodsSalesDetailNum', bill.refund.salesNo]));
  return {
    ...first,
    memberId: bill.sale.goodssales.memberId,
    holder: holderOf(salesNo),
    inCarts: [salesNo],
    mayAsk: (purpose) =>
      firstRefusal(
        otherTill(salesNo, purpose),
        ...(purpose === 'repeat' ? [unitsStillSold, noRoomOnDisk, () => usedCouponsRefusal(bill.sale)] : []),
      ),
    isListedAsPaid: () => isListedAsPaid(bill.record),
    asksCashier: true,
    booksAtOnce: true,
    firstMustBeOver: false,
    payAnew: {
      checks: unpaidSaleChecks(bill.sale, notUnpaid),
      asSent: (member) => paidBy(unpaidExchange(bill, member)),
      async asNew(member) {
        const takenBack = await takeBack(bill, member);
        return takenBack && paidBy(unpaidExchange(bill, member, takenBack));
      },
    },
    cancel: {
      question: `退换货单${exchangeNo}\n是否确定取消退换货记录?`,
      run: () => answerTo([EXCHANGES, 'cancelSettlementRefundExchangeSales', exchangeNo]),
      done: '退换货已取消：旧商品归还顾客，新商品留在店内',
    },
    paid: (sent) =>
      completeRepaidSale(bill.sale, sent, {
        business: 'repeatExchange',
        receipt: () => repaidExchangeReceipt(bill, sent),
        printFound: () => printBill(bill, false),
      }),
    changed,
  };
}

const goOnButtons = { confirm: '继续重新支付', cancel: '取消重新支付' };

const texts = (): TakenBackTexts => ({
  rebate: goOnButtons,
  books: '账本余额不足，重新支付成功后扣减为负数',
  points:
    setting('returnGoodsPointCheck') === '1'
      ? null
      : { taken: '原单退货扣减积分', goOn: '，是否继续重新支付？', refused: '，不允许继续重新支付' },
});

/**
 * How a line of the sale is recognised on the bill, the surest way first: one article may stand on two lines, and the
 * bill's lines may have ids of their own.
 */
const sameLine: ((line: ReturnLine, back: ReturnLine) => boolean)[] = [
  (line, back) => Boolean(line.id) && line.id === back.id,
  (line, back) => line.goodsId === back.goodsId && line.dealPrice === back.dealPrice,
  (line, back) => line.goodsId === back.goodsId,
];

/** Not every store says of the sale's own lines how many have come back. The bill does, whatever sign it gives them. */
function withUnitsBack(lines: ReturnLine[], returned: ReturnLine[]): ReturnLine[] {
  const open = [...returned];
  return lines.map((line) => {
    if (line.salesReturnNo > 0) return line;
    const places = sameLine.map((isSame) => open.findIndex((back) => isSame(line, back)));
    const place = places.find((found) => found >= 0);
    const back = place === undefined ? line : open.splice(place, 1)[0]!;
    return withSet(line, { salesReturnNo: Math.abs(line.salesReturnNo || back.salesNumber) });
  });
}

/** The sale whose goods came back, with those lines. Null: the cashier doesn't go on. */
async function soldBefore({
  refund,
  returned,
}: ExchangeBill): Promise<Pick<Refund, 'sale' | 'scale' | 'lines'> | null> {
  const { oriSalesNo: salesNo } = refund;
  const answer = answerTo([EXCHANGES, 'selectOriGoodsSalesInfo', salesNo, asItCame(returned)]);
  if (answer.end === 'unknown') {
    warn(refusalIn(answer), { kind: 'error' });
    return null;
  }
  if (answer.end === 'done' && answer.data) {
    const { oriGoodsSales: sale, oriGoodsSalesDetailList, refundType } = answer.data;
    return { sale, scale: refundType || 'PART', lines: withUnitsBack(oriGoodsSalesDetailList, returned) };
  }
  // The store may not keep the old sale any more, and the new goods are still to be paid.
  const goesOn = await agreesTo({
    title: refusalIn(answer) ?? '没有查找到数据',
    text: '没有读到原销售单，无法核对退货要扣回的返利、储值和积分。',
    kind: 'warning',
    ...goOnButtons,
  });
  return goesOn ? { sale: { salesNo } as GoodsSales, scale: 'PART', lines: [] } : null;
}

/** The customer may have spent what the old goods had earned. Null: he can't pay, and the cashier knows why. */
async function takeBack(bill: ExchangeBill, member: Member | null): Promise<TakenBack | null> {
  const sold = await soldBefore(bill);
  if (!sold) return null;
  const checked = await checkReturned({ ...sold, codes: {}, member, guide: null }, takenBackChecks(texts()));
  if ('facts' in checked) return takenBackOf(checked.facts);
  tellRefusal(checked.refusal);
  return null;
}

function unpaidExchange(bill: ExchangeBill, member: Member | null, takenBack?: TakenBack): SecondPayment {
  const sale = unpaidSale(bill.sale, member);
  return {
    ...sale,
    due: (bargain) => ({ ...sale.due(bargain), credit: bill.record.refundAmount }),
    creditName: handedBackName(bill.record.refundAmount),
    header: () => bill,
    dueName: '应收金额',
    booksPayFor: { freightCounts: true },
    takenBack,
    selfPay: false,
    goodsFit: (payment) => {
      const { header, refund, returned } = bothHeaders(payment);
      return refusalOf(
        answerTo([
          EXCHANGES,
          'repeatSettlementExchangeGoodsCheck',
          asItCame(header),
          asItCame(payment.lines),
          asItCame(refund),
          asItCame(returned),
        ]),
      );
    },
    save: saveRepaidExchange,
  };
}

/** The new sale with what this payment has changed. The return is sent as the store has it, also where money goes out. */
function bothHeaders(payment: ReadyPayment) {
  const { record, sale, refund, returned } = payment.header as ExchangeBill;
  const memberNo = payment.member && { memberNo: payment.member.no };
  return {
    record,
    returned,
    header: {
      ...repaidSale(payment, sale.goodssales),
      selfPayFlag: undefined,
      exchangePayMoney: record.refundAmount,
      ...memberNo,
    },
    refund: { ...refund, ...memberNo },
  };
}

function saveRepaidExchange(sent: SentDocument): Answer<SettlementResult> {
  const { requestId, payment } = sent;
  const { record, header, refund, returned } = bothHeaders(payment);
  const answer = answerTo([
    EXCHANGES,
    'repeatSettlementRefundExchangeSales',
    requestId,
    asItCame(record),
    asItCame(header),
    asItCame(refund),
    ...howPaid(sent),
    asItCame(payment.lines),
    asItCame(returned),
  ]);
  if (answer.end !== 'done') return answer;
  const salesDate = answer.data?.salesDate || record.exchangeDate;
  return { ...answer, data: { salesNo: payment.documentNo, salesDate, paySeqWay: {} } };
}
