/** A sale of services that nobody has paid: how it is paid after all, or given up. */

import { COUPONS, SERVICES } from '@/backend/contract/classes';
import { attempt } from '@/core/attempt';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { secondPayScreen } from '@/view/pay/later/second-payment';
import { type FirstPayment, headOf } from '@/view/pay/later/unfinished-payment';
import { holderOf, type SentDocument } from '@/view/pay/sent-document';
import { printSlips } from '@/view/slips/print-slips';
import { copiesOf } from '@/view/slips/slip';
import {
  type Changed,
  firstRefusal,
  noRoomOnDisk,
  type OpenDocument,
} from '@/view/stored-sales/open-document';
import { completeRepaid } from '@/view/stored-sales/repaid-sale';
import { promotionsOf, unpaidService } from './service-payment';
import { isListedAsPaid, isUnpaid, type ServiceSale } from './service-records';
import { paidSlip, printStoredSlip } from './service-slip';

/**
 * Shown when the sale, as it was read, no longer counts as unpaid.
 */
const notUnpaid = '当前订单不存在或订单状态异常！';

export function openServiceSale(detail: ServiceSale, changed: Changed): OpenDocument {
  const { sale, lines, pays } = detail;
  const { serviceSalesNo: no, memberId } = sale;
  // Judges the record handed in and doesn't ask the store. isListedAsPaid below does ask, so the
  // two can differ once the sale has been paid elsewhere.
  const isOpen = () => (isUnpaid(sale) ? null : notUnpaid);
  const hasPayLines = () => (pays.length > 0 ? null : '没有查找到数据');
  // Describes the first attempt to pay. It is spread into the result and also handed to
  // secondPayScreen, so both look for the same earlier money.
  const first: FirstPayment = {
    kind: 'service',
    no,
    // For a sale that is over no money is looked for.
    payLines: async () => (isUnpaid(sale) ? pays : []),
    booking: (paid) => ({ ...headOf('service', no), parameters: promotionsOf(paid) }),
  };
  return {
    ...first,
    memberId,
    holder: holderOf(no),
    inCarts: [no],
    // Only paying again is checked, any other purpose gets null. The checks are passed as
    // functions, with the one that calls the store for coupons last.
    mayAsk: (purpose) =>
      purpose === 'repeat' ? firstRefusal(isOpen, noRoomOnDisk, () => usedCouponsRefusal(lines)) : null,
    isListedAsPaid: () => isListedAsPaid(sale),
    asksCashier: true,
    booksAtOnce: false,
    foundAfterAll: '支付成功, 点击更新订单,订单状态更新为已支付',
    firstMustBeOver: false,
    payAnew: {
      checks: [isOpen, hasPayLines],
      // The document is built once per call, and the screen closes over that same document, so
      // what is shown and what is sent start from the same figures.
      asSent(member) {
        const document = unpaidService(detail, member);
        return { document, screen: (firstIsOver) => secondPayScreen(document, first, firstIsOver) };
      },
    },
    cancel: {
      question: `服务销售单${no}\n是否确定取消订单?`,
      run: () => answerTo([SERVICES, 'cancelSettlementServiceNoPay', no]),
      done: `服务销售单${no}已取消`,
    },
    paid: (sent) => complete(detail, sent),
    changed,
  };
}

/** Null: the coupons with which the sale was saved can still pay for it. */
function usedCouponsRefusal(lines: ServiceSale['lines']): string | null {
  // A sale without coupons, or without lines, needs no call to the store.
  if (lines.every(({ ticketId }) => !ticketId)) return null;
  const call = [COUPONS, 'validateUseTicketStatusByRepeatPayServiceCard'] as const;
  return refusalIn(answerTo([...call, asItCame(lines)]));
}

/** The store has the money: nothing that fails now makes the sale unpaid. */
function complete(detail: ServiceSale, sent: SentDocument): void {
  const { printNum, isEnterPrinter } = sent.payment.entered;
  // Two endings: `finish` prints from the document just sent, `finishFound` from what the store
  // has kept.
  completeRepaid(sent, {
    business: 'repeatService',
    // Without the tick for printing, 0 copies are asked for. The printing runs inside attempt,
    // apart from the booking, which is already done.
    finish: () =>
      attempt('小票', () => printSlips(copiesOf(paidSlip(detail, sent), isEnterPrinter ? printNum : 0))),
    // False means this isn't a reprint: the mobile is hidden and the number of copies comes from
    // the shop's setting.
    finishFound: () => printStoredSlip(detail, false),
  });
}
