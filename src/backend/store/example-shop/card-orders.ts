/** Sales of gift cards: one of another till that nobody paid, one that a phone has paid unnoticed, one with change. */
import { first } from '../database';
import { units } from '../money';
import { addPayLines } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';
import { addTrades, insertPastDocument, pastDate } from './past-document';

const PRICE = units(100);

const orders = [
  { salesNo: 'LJK0001', payWay: 'alipay', elsewhere: true },
  { salesNo: 'LJK0002', payWay: 'wxpay', isPaid: true },
  { salesNo: 'LJK0003', payWay: 'cash', received: units(120) },
];

/** The orders are written when somebody first asks for them, so that they are of that day. */
export function fetchCardOrders({ db, tillCode }: Shop): void {
  if (first(db, `select salesNo from sale where salesNo = 'LJK0001'`)) return;
  const salesDate = pastDate(0);
  db.transaction(() => {
    for (const { salesNo, payWay, elsewhere, isPaid, received = PRICE } of orders) {
      const isCash = payWay === 'cash';
      insertPastDocument(db, {
        salesNo,
        kind: 'card',
        salesDate,
        memberId: isCash ? 'm80000001' : '',
        tillCode: elsewhere ? `${tillCode}2` : tillCode,
        cashierId: 'op-1002',
        completed: isCash ? 1 : 0,
        lines: [],
        info: { realPay: PRICE, receivedMoney: received, returnChange: PRICE - received },
      });
      const line = { payWay, payMoney: PRICE, payName: '', info1: '', info4: '', openCardOfficeName: '' };
      addPayLines(db, salesNo, [line]);
      if (isPaid) addTrades(db, salesNo, salesDate, false);
    }
  })();
}
