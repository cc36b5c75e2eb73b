/** A checked payment as it is sent: all that was entered and worked out, on a record that nothing changes any more. */
import { dateFormat } from '@/core/dates';
import { payMap } from './pay-map';
import type { PayDialog, ReadyPayment } from './pay-screen';
import { dueNow, moneyToCard, receivedMoney } from './received-money';
import { sentReceipts, sentReferences } from './ways/pay-parts';
import { sharedLines } from './ways/pay-shares';
import { waysOf } from './ways/pay-way-choice';

export function readyPayment(pay: PayDialog): ReadyPayment {
  const { payable, state } = pay;
  const { freight, freightDiscount, credit } = payable.due(state.bargain);
  const { money = 0, typed = '' } = state.points ?? {};
  const payment: ReadyPayment = {
    date: dateFormat(),
    documentNo: payable.documentNo(),
    header: payable.header?.(),
    member: payable.member(),
    lines: sharedLines(pay),
    freightShares: state.shares.freight,
    entered: state,
    paytype: payMap(pay),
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
  return JSON.parse(JSON.stringify(payment));
}
