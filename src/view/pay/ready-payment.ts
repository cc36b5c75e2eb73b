/** A checked payment as it is sent: all that was entered and worked out, on a record that nothing changes any more. */
import { app, type ShopPayWay } from '@/core/application';
import { copyOf } from '@/core/calls/kept-records';
import { dateTimeNow } from '@/core/dates';
import { setting } from '@/core/settings';
import type { Money } from '@/services/money';
import { filterEmoji } from '@/services/remarks';
import { chosenWays, newPayDialogState, type PayDialogState } from './pay-dialog-state';
import { payMap } from './pay-map';
import type { PayDialog, ReadyPayment } from './pay-screen';
import type { PayWayKey } from './payable';
import { dueNow, moneyToCard, receivedMoney } from './received-money';
import { sentReceipts, sentReferences } from './ways/pay-parts';
import { sharedLines } from './ways/pay-shares';
import { isOnline, waysOf } from './ways/pay-way-choice';

const onlineIn = (ways: ShopPayWay[]): PayWayKey[] => ways.filter(isOnline).map(({ type }) => type);

/**
 * Everything is read in one go without an await, so amounts, ways and receipts belong to the same
 * moment. dueNow brings the rounded due, stillDue among it.
 */
export function readyPayment(pay: PayDialog): ReadyPayment {
  const { payable, state } = pay;
  const { freight, freightDiscount, credit } = payable.due(state.bargain);
  // Points count as received money here, though receivedMoney leaves them out. With 100 due and
  // points worth 5, a card brings 95; 95 + 5 matches stillDue, and returnChange gives 0 instead of
  // 5 missing. Points worth nothing are sent as 0, whatever was typed.
  const { money = 0, typed = '' } = state.points ?? {};
  const payment: ReadyPayment = {
    date: dateTimeNow(),
    documentNo: payable.documentNo(),
    header: payable.header?.(),
    member: payable.member(),
    lines: sharedLines(pay),
    freightShares: state.shares.freight,
    // Store and slips know the remark by the same words.
    entered: { ...state, remarks: filterEmoji(state.remarks) },
    paytype: payMap(pay),
    online: onlineIn(waysOf(pay)),
    points: money > 0 ? Number(typed) : 0,
    receipts: sentReceipts(state),
    references: sentReferences(state, waysOf(pay)),
    freight,
    freightDiscount,
    credit,
    ...dueNow(pay),
    receivedMoney: receivedMoney(pay) + money,
    returnMemberMoney: moneyToCard(pay),
  };
  // The spread of state is shallow: payMoney and points inside it still belong to the dialog,
  // which could go on changing them if this record went out uncopied.
  return copyOf(payment);
}

/** A payment that nobody has entered in a dialog: only its ways and its money are known. */
export function plainPayment(
  ways: Partial<PayDialogState>,
  money: Money,
  document: Partial<Pick<ReadyPayment, 'documentNo' | 'header' | 'member'>>,
): ReadyPayment {
  // requestId comes last, so one that arrives within ways isn't carried over.
  const entered = { ...newPayDialogState(setting('posPrintNum')), ...ways, requestId: '' };
  // One sum is total, due and received alike, so returnChange is 0. With money -20, refundPayWay
  // names the way that pays 20 back. document comes last and replaces the defaults above it.
  return {
    date: dateTimeNow(),
    documentNo: '',
    member: null,
    lines: [],
    freightShares: [],
    entered,
    paytype: chosenWays(entered) as ReadyPayment['paytype'],
    online: onlineIn(app.shopPayWays),
    points: 0,
    receipts: [],
    references: [],
    total: money,
    gainsLoss: 0,
    freight: 0,
    freightDiscount: 0,
    credit: 0,
    stillDue: money,
    receivedMoney: money,
    returnMemberMoney: 0,
    ...document,
  };
}
