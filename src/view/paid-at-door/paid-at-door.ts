/** Goods that a driver brings, and that are paid at the customer's door. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import type { DeliveryPayLine, GoodsSalesDelivery } from '@/backend/contract/outside-orders';
import type { GoodsSalesDetail, PaidAmount } from '@/backend/contract/stored-sales';
import { app } from '@/core/application';
import { answerTo, silentStore } from '@/core/calls/backend';
import { dayOf, today } from '@/core/dates';
import { warn } from '@/core/screen/message-boxes';
import { type Money, moneyText } from '@/services/money';
import { nameOfWay } from '@/services/payments/pay-ways';
import type { SentOnce } from '@/services/sent-once';
import { newPayment } from '@/view/pay/new-payment';
import type { PayDialogState } from '@/view/pay/pay-dialog-state';
import type { PayDialog } from '@/view/pay/pay-screen';
import { isOnline, plainly, waysInUse } from '@/view/pay/ways/pay-way-choice';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, MOST_RECORDS, type RecordScreen, wholeDays } from '@/view/records/record-list';
import { isReturn } from '@/view/slips/stored-receipt';

interface DeliveryFilter extends DatedFilter {
  thisTill: boolean;
}
export const newFilter = (): DeliveryFilter => ({
  text: '',
  begin: today(),
  end: today(),
  thisTill: false,
});

interface DeliveredGoods {
  lines: GoodsSalesDetail[];
  pays: PaidAmount[];
}

export const deliveryRecords = (
  filter: DeliveryFilter,
): RecordScreen<GoodsSalesDelivery, DeliveredGoods, DeliveryFilter> => {
  // Worked out for each detail that is asked for, so that it follows `thisTill` as the filter has
  // it then.
  const waitingText = () => (filter.thisTill ? null : '请稍候,正在获取配送订单数据...');
  return {
    idOf: ({ salesNo }) => salesNo,
    keepsDays: true,
    query: (asked) =>
      askStore(
        null,
        [GOODS, 'queryDeliveryOrder', ...wholeDays(asked), 0, MOST_RECORDS],
        (found) => found?.goodsSalesDeliveryList ?? [],
      ),
    // Returns and sales come from different calls, whose answers name their lines differently;
    // both are brought into the shape of `DeliveredGoods`. An empty answer is passed on as it is,
    // and a sale without payments gets an empty list.
    detail: (row) =>
      isReturn(row)
        ? askStore(
            waitingText(),
            [GOODS, 'querySalesDetails', filter.thisTill, row.salesNo],
            (found) => found && { lines: found.goodsSalesDetailList, pays: found.salesPayAmountList },
          )
        : askStore(
            waitingText(),
            [
              GOODS,
              'queryGoodsSalesDetailBySalesNo',
              filter.thisTill,
              row.salesNo,
              row.salesdepartId ?? '',
              '',
            ],
            (found) => found && { lines: found.goodssalesDetail, pays: found.salesPayAmountList ?? [] },
          ),
  };
};

export const isOnItsWay = ({ deliveryStatus }: GoodsSalesDelivery): boolean => deliveryStatus === 'Sending';

/** This money has been taken already, or is taken elsewhere. */
const takenElsewhere = ['memberpay', 'card_pay', 'in_ticket_pay', 'bank_pay'];

/** Opens with the ways that were agreed on for the order. Null: the store is silent, and nothing is booked. */
export function newDoorPayment(order: GoodsSalesDelivery): PayDialog | null {
  const answer = answerTo([GOODS, 'deliveryOrderPay', order.homeId]);
  // Only silence ends here. A refusal goes on as if nothing had been agreed, and `agreedWays` then
  // makes cash of it.
  if (answer.end === 'unknown') {
    const text = `${silentStore}，还不知道该订单约定的付款方式，请稍后再试`;
    warn(text, { kind: 'error' });
    return null;
  }
  const agreed = (answer.end === 'done' && answer.data) || [];
  const keys = agreed.map(({ payType }) => payType);
  // One such way is enough to lock the whole order, even where cash was agreed on beside it.
  const isLocked = keys.some((key) => takenElsewhere.includes(key));
  // A way that was agreed on stays allowed even if it is no longer among those in use. Agreed keys
  // that `shopPayWays` doesn't have are left out.
  const allowed = app.shopPayWays
    .filter((way) => keys.includes(way.type) || waysInUse().includes(way))
    .map(plainly);
  return newPayment(
    {
      ways: {
        allowed: () => allowed,
        noneAllowed: null,
        atOpening: '',
        afterSeveral: 'cash',
        severalBeginWith: isLocked ? null : 'cash',
        byArrows: 5,
        // Gives the reason why a way can't be changed or taken, or null where the cashier is free.
        // In an unlocked order, a way may be among the allowed ones and still be turned down here,
        // as one that is online is.
        fixed(_, way) {
          if (isLocked) return '该订单已经付款，付款方式不能更改';
          return takenElsewhere.includes(way.type) || isOnline(way) ? `送达时不能收取${way.name}` : null;
        },
      },
      settle: { confirm: async () => true, checks: [] },
      road: [],
    },
    {
      // The order brings its own rounding. As `roundedDue` reckons, 123400 with a `gainsLoss` of
      // -400 comes to 123000 in cash, and stays 123400 by a way that isn't rounded.
      due: () => ({
        exact: order.realPay,
        gainsLoss: order.gainsLoss,
        freight: 0,
        freightDiscount: 0,
        credit: 0,
      }),
      // The customer's card has paid, or the driver has seen to it.
      member: () => null,
      lines: () => [],
      documentNo: () => '',
    },
    { paid: () => {} },
    agreedWays(agreed),
  );
}

/**
 * Lines of the same way are added up first, so two lines of cash count as one way. Cash 200000 and
 * unionpay 338000 open as a combination with both amounts; a single way keeps only its key, since
 * it pays whatever is due. No lines at all mean cash.
 */
function agreedWays(agreed: DeliveryPayLine[]): Partial<PayDialogState> {
  const payMoney: Record<string, number> = {};
  for (const { payType, payMoney: money } of agreed) payMoney[payType] = (payMoney[payType] ?? 0) + money;
  const [only = 'cash', ...more] = Object.keys(payMoney);
  return more.length > 0 ? { combinationPay: true, payMoney } : { paytype: only };
}

/** What the store is told: one way alone, or the amounts of several. */
export const waysText = ({ combinationPay, paytype, payMoney }: PayDialogState): string =>
  combinationPay
    ? toJson(Object.fromEntries(Object.entries(payMoney).map(([key, money]) => [key, String(money)])))
    : paytype;

/** What the driver has brought. */
interface SentDelivered {
  order: GoodsSalesDelivery;
  /**
   * Decides how `ways` is read: as JSON with an amount for each way, or as the bare key of one
   * way. The two must be set together, or `waysIn` parses a key as JSON.
   */
  combinationPay: boolean;
  /** As `waysText` has them. */
  ways: string;
}

/** Each way with its amount. The amount of a single way is left to the store. */
const waysIn = ({ combinationPay, ways }: SentDelivered): [string, Money?][] =>
  combinationPay
    ? Object.entries(JSON.parse(ways) as Record<string, string>)
        .map(([way, money]): [string, Money] => [way, Number(money)])
        .filter(([, money]) => money !== 0)
    : [[ways]];

/**
 * Books a delivery's payment and can find out afterwards whether it was booked. `send` passes on
 * what `waysText` made of the dialog; `look` compares the store's records with that. Both go by
 * `homeId`, as `keyOf` does, while the payments are asked for by `salesNo`.
 */
export const deliveredOnce: SentOnce<SentDelivered, unknown> = {
  kind: 'deliveredOrder',
  screen: '/pay/sale-delivery',
  keyOf: ({ order }) => order.homeId,
  nameOf(sent) {
    // A single way carries no amount, so the order's `realPay` is shown for it.
    const ways = waysIn(sent).map(
      ([way, money = sent.order.realPay]) => `${nameOfWay(way)} ${moneyText(money)}`,
    );
    return `送达收款 ${sent.order.salesNo} ${ways.join('、')}`;
  },
  send({ order, combinationPay, ways }, named) {
    const answer = answerTo([GOODS, 'updateDeliveryOrder', order.homeId, combinationPay, ways], named);
    // The cashier reads what the store says.
    return answer.end === 'done' ? { ...answer, data: answer.info } : answer;
  },
  // `has` is true when the store holds this very payment, false when the goods are still on their
  // way, and null when the records don't decide it. A plain null means that they couldn't be read
  // or say nothing of the order.
  look(sent) {
    const { salesNo, salesDate, homeId } = sent.order;
    // The list is asked for by days, so it has to reach back to the day of the sale: an order sold
    // yesterday wouldn't be found among today's.
    const days = { text: '', begin: dayOf(salesDate), end: today() };
    const listed = answerTo([GOODS, 'queryDeliveryOrder', ...wholeDays(days), 0, MOST_RECORDS]);
    const orders = (listed.end === 'done' && listed.data?.goodsSalesDeliveryList) || [];
    const now = orders.find((each) => each.homeId === homeId);
    // An order that isn't in the list, or has no status, proves nothing either way. To answer
    // false here could lead to booking the money twice.
    if (!now?.deliveryStatus) return null;
    if (isOnItsWay(now)) return { has: false };
    const paid = answerTo([GOODS, 'queryGoodsSalesPay', salesNo]);
    if (paid.end !== 'done') return null;
    const lines = paid.data ?? [];
    const ways = waysIn(sent);
    // The number of ways is compared too, so that a further stored way isn't overlooked. Sent cash
    // 200000 and unionpay 338000 against one stored line of cash 538000 is 2 to 1, hence not the
    // same. A single way was sent without an amount, and its undefined matches whatever amount the
    // store has booked.
    const isSame =
      lines.length === ways.length &&
      ways.every(([way, money]) =>
        lines.some(({ payWay, payMoney }) => payWay === way && [undefined, payMoney].includes(money)),
      );
    // Another till may have taken the money otherwise.
    return {
      has: isSame || null,
      list: lines.map(({ payWay, payMoney }) => [nameOfWay(payWay), moneyText(payMoney)]),
    };
  },
  finish() {},
};
