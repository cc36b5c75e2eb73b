/** An order that was left unpaid: how it is paid after all, or given up. */

import { PRE_SALES } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import type { SettlementResult } from '@/backend/contract/settlement';
import { attempt } from '@/core/attempt';
import { asItCame } from '@/core/calls/as-it-came';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { hiddenMilldeMobile } from '@/services/display-filters';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import { fen } from '@/services/money';
import { type SecondPayment, secondPayScreen } from '@/view/pay/later/second-payment';
import { type FirstPayment, headOf } from '@/view/pay/later/unfinished-payment';
import { inBox, type SettleCheck } from '@/view/pay/pay-screen';
import { receivedMoney, surplus } from '@/view/pay/received-money';
import { holderOf, type SentDocument } from '@/view/pay/sent-document';
import { receivedMoneyFits, remarksWithin } from '@/view/pay/settle-checks';
import { chosenOnlineWay, waysToPayAhead } from '@/view/pay/ways/pay-way-choice';
import { printSlips } from '@/view/slips/print-slips';
import { preSaleReceipt } from '@/view/slips/receipt';
import { copiesOf } from '@/view/slips/slip';
import {
  type Changed,
  firstRefusal,
  noRoomOnDisk,
  type OpenDocument,
} from '@/view/stored-sales/open-document';
import { completeRepaid } from '@/view/stored-sales/repaid-sale';
import {
  howPaid,
  refusalOf,
  repaidSale,
  savedAsBefore,
  unpaidChecks,
  unpaidSale,
} from '@/view/stored-sales/unpaid-sale';
import { loadOrder, orderNow, type StoredOrder } from './order-records';
import { asSale, printOrder, withMissing } from './order-slips';

/**
 * Describes an unpaid order of a pre-sale model so that it can be paid after all or cancelled.
 * openOrder bundles the questions to the store, the new payment and what follows it; the payment
 * itself is shaped by unpaidOrder and sent by saveRepaidOrder. Slips and coupon notices come last,
 * from the sent payment or, where the payment was found to be done already, from the order loaded
 * again. The model's flags decide whether less than the whole may be paid and whether stock is
 * checked first.
 */
export const notUnpaid = '当前订单不存在或订单状态异常！';

export function openOrder(model: PreSaleModel, stored: StoredOrder, changed: Changed): OpenDocument {
  const { order } = stored;
  const { id, memberId } = order;
  const { name, businessType: kind } = model;
  const first: FirstPayment = { kind, no: id, booking: () => headOf(kind, id) };
  return {
    ...first,
    memberId,
    holder: holderOf(id),
    inCarts: [id],
    // The store is asked for each purpose; room on the disk matters only for 'repeat'.
    mayAsk: (purpose) =>
      firstRefusal(
        () => refusalIn(answerTo([PRE_SALES, 'checkSamePosPreSalesOrder', id, purpose])),
        ...(purpose === 'repeat' ? [noRoomOnDisk] : []),
      ),
    // Gives a falsy value when the order isn't found. The status is compared as text, so 1 and '1'
    // both count as paid.
    isListedAsPaid() {
      const now = orderNow(order);
      return now && String(now.preSalesOrder.payStatus) === '1';
    },
    asksCashier: true,
    booksAtOnce: true,
    firstMustBeOver: false,
    payAnew: {
      checks: unpaidChecks(order, id, notUnpaid),
      // The screen closes over the same document that is returned, so both work on one payment.
      asSent(member) {
        const document = unpaidOrder(model, stored, member);
        return { document, screen: (firstIsOver) => secondPayScreen(document, first, firstIsOver) };
      },
    },
    cancel: {
      question: `是否确定取消${name}订单?`,
      run: () => answerTo([PRE_SALES, 'cancelPreSalesOrderNoPay', id]),
      done: `${name}订单${id}已取消`,
    },
    paid: (sent) =>
      completeRepaid(sent, {
        business: model.proofs.repaid,
        finish() {
          // The slip is printed within its own attempt, ahead of the coupon notice, which takes
          // its lines from the payment as sent.
          attempt('小票', () => printRepaid(model, order, sent));
          dealMemberTicketSms(memberId, 'sales', 'N', id, sent.payment.lines);
        },
        // A failure is caught and logged here, so the returned promise doesn't reject.
        finishFound: () => finishFound(model, stored).catch((failure) => console.error(failure)),
      }),
    changed,
  };
}

function unpaidOrder(
  model: PreSaleModel,
  { order, lines }: StoredOrder,
  member: Member | null,
): SecondPayment {
  const { name, paidInFull, stockBeforePaid } = model;
  const sale = unpaidSale({ goodssales: asSale(order), goodssalesDetail: lines }, member);
  // Spread first: the members below replace those of the plain unpaid sale, while `due` and
  // `lines` still build on its results.
  return {
    ...sale,
    // The order's stored gainsLoss wins over the one worked out anew.
    due: (bargain) => ({ ...sale.due(bargain), gainsLoss: order.gainsLoss }),
    // saveRepaidOrder casts this header back to PreSalesOrder, so it has to stay the whole order.
    header: () => order,
    purpose: `${name}订单`,
    ways: waysToPayAhead(model),
    ...(paidInFull
      ? { enough: enoughFor(name) }
      : {
          takesLess: { received: '本次订金', rest: '尾款', nothing: `${name}结算金额必须大于0` },
          lines: (bargain, shares) => sale.lines(bargain, shares).map(withoutPoints),
        }),
    isSentHome: false,
    pointsWithoutFreight: true,
    selfPay: false,
    checks: [remarksWithin(250, 255)],
    shiftOpen: undefined,
    goodsFit: stockBeforePaid
      ? () => refusalOf(answerTo([PRE_SALES, 'repeatSettlementPreSalesCheck', order.id]))
      : undefined,
    save: saveRepaidOrder,
  };
}

/** The store says at the save whether less than the whole is enough. A phone has paid by then, so it has to pay all. */
const enoughFor =
  (name: string): SettleCheck =>
  (pay) => {
    // A gap smaller than one fen counts as paid in full. With 100 due and 60 received the surplus
    // is -40: an online way then goes to the strict check, while other ways pass on to the next
    // line.
    if (surplus(pay) > -fen || chosenOnlineWay(pay)) return receivedMoneyFits(pay);
    // Less than the whole may pass here, but nothing at all may not.
    return receivedMoney(pay) > 0 ? null : inBox(`${name}结算金额必须大于0`, 'warning');
  };

/** Points pay for the freight alone. */
const withoutPoints = (line: SalesGoodsLine): SalesGoodsLine => ({
  ...line,
  goodsSalesPayDetailList: line.goodsSalesPayDetailList?.filter(({ payWay }) => payWay !== 'pointpay'),
});

function saveRepaidOrder(sent: SentDocument): Answer<SettlementResult> {
  const { requestId, payment } = sent;
  const order = repaidSale(payment, payment.header as PreSalesOrder);
  // Money that is still missing stays due: it isn't change.
  const returnChange = Math.min(0, order.returnChange);
  // returnChange comes after the spread to replace the order's own: -40 is sent as -40, while 5
  // becomes 0. The arguments go by position, and howPaid fills the places between the order and
  // its lines.
  const answer = answerTo([
    PRE_SALES,
    'repeatSettlementPreSales',
    requestId,
    asItCame({ ...order, returnChange }),
    ...howPaid(sent),
    asItCame(payment.lines),
  ]);
  return savedAsBefore(answer, payment);
}

function printRepaid(model: PreSaleModel, { guideNo, remarks }: PreSalesOrder, sent: SentDocument): void {
  const { lines, entered } = sent.payment;
  const paid = preSaleReceipt({ ...sent, lines, guide: guideNo ?? '', hidden: hiddenMilldeMobile }, model);
  // Empty remarks count as none, so the order's stored ones are printed instead.
  const slip = { ...paid, data: { ...paid.data, printRemarks: entered.remarks || remarks } };
  // With printing switched off the number of copies is 0. Only models that are to be paid in full
  // go through withMissing, as only their orders can be saved with money lacking.
  printSlips(
    copiesOf(model.paidInFull ? withMissing(slip) : slip, entered.isEnterPrinter ? entered.printNum : 0),
  );
}

async function finishFound(model: PreSaleModel, stored: StoredOrder): Promise<void> {
  const { id, memberId } = stored.order;
  // The stored order dates from before the payment, so it is loaded again; if that yields nothing,
  // the old one is printed. The notice below uses the stored lines either way.
  printOrder(model, (await loadOrder(stored.order, true)) ?? stored, false);
  dealMemberTicketSms(memberId, 'sales', 'N', id, stored.lines);
}
