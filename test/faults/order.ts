/**
 * An order that has its number before it is paid: the customer pays, then it is saved with the numbers of the trade. A
 * small document that shows how the screen of any such document is written.
 */
import type { Member } from '@/backend/contract/member';
import type { SettlementResult } from '@/backend/contract/settlement';
import { Refusal } from '@/backend/store/answer';
import { app } from '@/core/application';
import { type Answer, answerTo } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import type { Money } from '@/services/money';
import { charge, newPayId } from '@/view/pay/online/charge';
import { openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayScreen, PayStep } from '@/view/pay/pay-screen';
import type { Payable } from '@/view/pay/payable';
import { payWayText } from '@/view/pay/payment-figures';
import { save } from '@/view/pay/save-document';
import { eachWay, paymentCodeFits, receivedMoneyFits, severalWays } from '@/view/pay/settle-checks';

export interface Order {
  no: string;
  amount: Money;
  member: Member;
}

const shopWays = () => app.shopPayWays;

const asksToSettle = async () =>
  (await showBox({ title: '操作提示', text: '是否确认结算', cancel: '取消' }).answer) === 'confirm';

const screenOf = (order: Order): PayScreen => ({
  ways: { allowed: shopWays, noneAllowed: null, atOpening: 'cash' },
  settle: { confirm: asksToSettle, checks: [receivedMoneyFits, eachWay(paymentCodeFits), severalWays] },
  road: [charge({ payId: newPayId, purpose: '商品销售订单' }), saveOrder(order)],
});

const payableOf = ({ no, amount, member }: Order): Payable => ({
  due: () => ({ exact: amount, freight: 0, freightDiscount: 0, credit: 0 }),
  member: () => member,
  lines: () => [],
  documentNo: () => no,
});

export const payOrder = (order: Order, paid = () => {}) =>
  openPayDialog(screenOf(order), payableOf(order), { paid });

export interface PaidOrder {
  no: string;
  requestId: string;
  ways: string;
  received: Money;
  payId: string;
  tradeId: string;
}

const saveOrder = ({ no }: Order): PayStep =>
  save(({ requestId, payment, online }) => {
    const order: PaidOrder = {
      no,
      requestId,
      ways: payWayText(payment),
      received: payment.receivedMoney,
      payId: online.payId,
      tradeId: online.confirmed?.trxid ?? '',
    };
    return answerTo(['Orders', 'saveOrder', JSON.stringify(order)] as never) as Answer<SettlementResult>;
  });

/** The shop's book of orders, which the example shop doesn't keep. */
export function orderBook() {
  const paid: PaidOrder[] = [];
  return {
    paid,
    /** An order is paid once. What comes again under its id has to be the same. */
    saveOrder(text: string) {
      const order: PaidOrder = JSON.parse(text);
      const known = paid.find(({ no }) => no === order.no);
      if (known && JSON.stringify(known) !== text) throw new Refusal('订单已经付款');
      if (!known) paid.push(order);
      return { salesNo: order.no, salesDate: '', paySeqWay: {} };
    },
    checkGoodsSalesPaySuccess(no: string) {
      if (!paid.some((order) => order.no === no)) throw new Refusal('订单尚未付款');
      return true;
    },
    queryGoodsSalesAllGoodsSalesPay: (no: string) =>
      paid
        .filter((order) => order.no === no)
        .map(({ payId: id, ways: payWay, tradeId: info2 }) => ({ id, payWay, info2 })),
  };
}
