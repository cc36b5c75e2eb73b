/** Sales that are closed and not paid at the till: their customers pay by phone, or at the door. */
import dayjs from 'dayjs';
import { type Db, first, insert } from '../database';
import { sum, units } from '../money';
import { waysOfPaying } from '../records/payments/pay-lines';
import { addPayLines } from '../records/sales/settlement';
import { SHOP } from './address';
import { insertPastDocument, pastLine } from './past-document';

const MILK = '6999010100043';
const RICE = '6999010300016';
const ROLLS = '6999020100026';

interface LeftSale {
  memberId?: string;
  goods: [string, number, number?][];
  gainsLoss?: number;
}

const isKnown = (db: Db, salesNo: string) =>
  first(db, 'select salesNo from sale where salesNo = ?', salesNo) !== undefined;

/** Made at the other till, today. Gives its amount. */
function addSale(
  db: Db,
  salesNo: string,
  { memberId = '', goods, gainsLoss = 0 }: LeftSale,
  completed: 0 | 1,
): number {
  const lines = goods.map(([barCode, count, yuan]) => pastLine(db, barCode, count, yuan && units(yuan)));
  const realPay = sum(lines.map(({ totalPrice }) => totalPrice));
  const salesDate = dayjs().format('YYYY-MM-DD 00:00:01');
  insertPastDocument(db, {
    salesNo,
    kind: 'sales',
    tillCode: `${SHOP.shopCode}900`,
    cashierId: 'op-1001',
    salesDate,
    memberId,
    completed,
    info: { realPay, gainsLoss },
    lines,
  });
  return realPay;
}

const hours = (count: number) => dayjs().add(count, 'hour').format('YYYY-MM-DD HH:mm:ss');

/** The back office hasn't got the first yet, of the second a part is paid, and the third is too late. */
const selfPaid: (LeftSale & { canPay?: 0; paid?: number; hoursLeft: number })[] = [
  { goods: [[ROLLS, 1]], canPay: 0, hoursLeft: 2 },
  { memberId: 'm80000002', goods: [[RICE, 2]], paid: 60, hoursLeft: 30 },
  { goods: [[MILK, 6]], hoursLeft: -1 },
];

export function addSelfPaidSales(db: Db): void {
  selfPaid.forEach((sale, place) => {
    const salesNo = `ZF000${place + 1}`;
    if (isKnown(db, salesNo)) return;
    const { canPay = 1, paid = 0, hoursLeft } = sale;
    const money = addSale(db, salesNo, sale, 1);
    addPayLines(db, salesNo, waysOfPaying({ payWay: 'self_pay', combinationPay: false, due: money }));
    const duePay = money - units(paid);
    insert(db, 'selfPayment', { salesNo, duePay, canPay, timeOut: hours(hoursLeft) });
  });
}

/** Paid at the door: in rounded cash, by two ways, from a member's card; the last was delivered already. */
const atTheDoor: (LeftSale & { ways: Record<string, number>; isDone?: true })[] = [
  { goods: [[RICE, 1, 59.93]], gainsLoss: units(-0.03), ways: { cash: 59.9 } },
  { goods: [[ROLLS, 2]], ways: { cash: 20, unionpay: 33.8 } },
  { memberId: 'm80000002', goods: [[MILK, 12]], ways: { memberpay: 42 } },
  { goods: [[MILK, 4]], ways: { cash: 14 }, isDone: true },
];

export function addDoorOrders(db: Db): void {
  atTheDoor.forEach((sale, place) => {
    const salesNo = `DF000${place + 1}`;
    if (isKnown(db, salesNo)) return;
    const { ways, isDone } = sale;
    addSale(db, salesNo, sale, isDone ? 1 : 0);
    const pays = Object.entries(ways).map(([payType, money]) => ({ payType, payMoney: units(money) }));
    const payWay = JSON.stringify(
      Object.fromEntries(pays.map(({ payType, payMoney }) => [payType, payMoney])),
    );
    addPayLines(db, salesNo, waysOfPaying({ payWay, combinationPay: true, due: 0 }));
    insert(db, 'doorOrder', {
      homeId: `PS000${place + 1}`,
      salesNo,
      deliveryStatus: isDone ? 'Done' : 'Sending',
      paysJson: JSON.stringify(pays),
    });
  });
}
