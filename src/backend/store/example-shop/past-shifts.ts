import dayjs from 'dayjs';
import type { TakingsDetail } from '@/backend/contract/goods-shift-cycle-utils';
import { all, type Db, first, insert } from '../database';
import { units } from '../money';
import { payLines } from '../records/payments/pay-lines';
import { addPayLines, nextSalesNo } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';
import { addTrades, insertPastDocument, pastDate, pastLine } from './past-document';
import { fetchPastSales } from './past-sales';

/** A cashier who went home yesterday without handing over his takings. */
export const FORGETFUL = 'op-1002';

const MILK = '6999010100043';
const RICE = '6999010300016';
const OIL = '6999010300023';
const DETERGENT = '6999020300020';

interface PastShift {
  daysAgo: number;
  cashierId: string;
  status: string;
  /** Way of paying, barcode and units; in yuan the change that went to a member's card. */
  sales: [string, string, number, number?][];
  /** In yuan, where it isn't what was taken. */
  counted?: Record<string, number>;
  /** At the shop's second till. */
  elsewhere?: true;
}

const pastShifts: PastShift[] = [
  {
    daysAgo: 1,
    cashierId: FORGETFUL,
    status: '0',
    sales: [
      ['cash', RICE, 5, 0.5],
      ['wxpay', DETERGENT, 1],
      ['alipay', MILK, 12],
      ['unionpay', OIL, 2],
    ],
  },
  { daysAgo: 1, cashierId: 'op-1001', status: '1', elsewhere: true, sales: [['cash', MILK, 20]] },
  {
    daysAgo: 2,
    cashierId: FORGETFUL,
    status: '3',
    counted: { cash: 100 },
    sales: [
      ['cash', RICE, 2],
      ['wxpay', MILK, 10],
    ],
  },
  { daysAgo: 3, cashierId: 'op-1001', status: '2', sales: [['cash', OIL, 1]] },
  { daysAgo: 4, cashierId: 'op-1001', status: '4', elsewhere: true, sales: [['unionpay', RICE, 3]] },
  {
    daysAgo: 5,
    cashierId: 'op-1001',
    status: '5',
    counted: { unionpay: 150 },
    sales: [['unionpay', OIL, 1]],
  },
];

/** Earlier shifts come into the books when somebody first asks for them, so they are as old as they say. */
export function addPastShifts(db: Db, tillCode: string): void {
  if (first(db, 'select id from shiftCycle where cashierId = ?', FORGETFUL)) return;
  db.transaction(() => {
    for (const shift of pastShifts) addPastShift(db, tillCode, shift);
    for (const sale of unpaidSales(tillCode)) addPastSale(db, { ...sale, unpaid: true });
  })();
}

/** Sales that nobody has paid: one of the other till, and one whose shift has handed over its takings. */
const unpaidSales = (tillCode: string): PastSale[] => [
  {
    machineId: `${tillCode}2`,
    cashierId: 'op-1001',
    salesDate: pastDate(0),
    payWay: 'wxpay',
    barCode: RICE,
    count: 1,
    toMemberCard: 0,
  },
  {
    machineId: tillCode,
    cashierId: 'op-1001',
    salesDate: pastDate(3, '11:20:00'),
    payWay: 'alipay',
    barCode: OIL,
    count: 1,
    toMemberCard: 0,
  },
];

function addPastShift(db: Db, tillCode: string, shift: PastShift): void {
  const { daysAgo, cashierId, status, sales, counted = {}, elsewhere } = shift;
  const machineId = elsewhere ? `${tillCode}2` : tillCode;
  const day = dayjs().subtract(daysAgo, 'day');
  const at = (time: string) => `${day.format('YYYY-MM-DD')} ${time}`;
  const taken: Record<string, number> = {};
  for (const [payWay, barCode, count, toCard = 0] of sales)
    taken[payWay] = addPastSale(db, {
      machineId,
      cashierId,
      salesDate: at('10:30:00'),
      payWay,
      barCode,
      count,
      toMemberCard: units(toCard),
    });
  const isOpen = status === '0';
  const endTime = isOpen ? '' : at('21:30:00');
  const rows = payWayNames(db).map(
    ({ itemKey, itemName }): TakingsDetail => ({
      payType: itemKey,
      payName: itemName,
      remarks: '',
      other: false,
      able: 'true',
      payMoney: itemKey in counted ? units(counted[itemKey]!) : (taken[itemKey] ?? 0),
    }),
  );
  insert(db, 'shiftCycle', {
    id: `${machineId}${day.format('YYMMDD')}01`,
    machineId,
    cashierId,
    status,
    beginTime: at('08:30:00'),
    endTime,
    payTime: endTime,
    bankId: isOpen ? '' : 'bank-1',
    rowsJson: isOpen ? null : JSON.stringify(rows),
  });
}

const payWayNames = (db: Db) =>
  all<{ itemKey: string; itemName: string }>(
    db,
    `select itemKey, itemName from parameter
     where groupName = 'qom-shop.pay.type' and itemValue = 'true' order by rowid`,
  );

/** A list that begins before today also shows past shifts, and one of the whole shop the other till's sales. */
export function fetchSalesSince({ db, tillCode }: Shop, begin: string, thisTill = false): void {
  if (!thisTill) fetchPastSales(db);
  if (begin < dayjs().format('YYYY-MM-DD')) addPastShifts(db, tillCode);
}

interface PastSale {
  machineId: string;
  cashierId: string;
  salesDate: string;
  payWay: string;
  barCode: string;
  count: number;
  toMemberCard: number;
  unpaid?: true;
}

/** Gives what was paid for it. */
function addPastSale(db: Db, sale: PastSale): number {
  const { machineId, cashierId, salesDate, payWay, barCode, count, toMemberCard, unpaid } = sale;
  const line = pastLine(db, barCode, count);
  const realPay = line.totalPrice;
  const salesNo = nextSalesNo(db, salesDate);
  insertPastDocument(db, {
    salesNo,
    kind: 'sales',
    tillCode: machineId,
    cashierId,
    salesDate,
    memberId: toMemberCard > 0 ? 'm80000001' : '',
    completed: unpaid ? 0 : 1,
    info: { realPay, receivedMoney: realPay + toMemberCard },
    lines: [line],
  });
  addPayLines(
    db,
    salesNo,
    payLines({ payWay, combinationPay: false, due: realPay, change: 0, toMemberCard }),
  );
  if (!unpaid) addTrades(db, salesNo, salesDate);
  return realPay;
}
