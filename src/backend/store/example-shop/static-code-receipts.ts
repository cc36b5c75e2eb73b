import dayjs from 'dayjs';
import { type Db, insert } from '../database';
import { units } from '../money';

/** Days ago, yuan received, yuan left, and the mobile of a customer who is known. */
const receipts: [number, number, number, string?][] = [
  [0, 88, 88],
  [0, 50, 50, '13900000013'],
  [1, 30, 30, '13900000001'],
  [3, 200, 45.5],
  [5, 66, 0],
  [25, 120, 120],
  [35, 20, 20],
];

/** Money for the fixed QR code: fresh, partly used and used up, and some that has waited too long. */
export function addStaticCodeReceipts(db: Db): void {
  receipts.forEach(([days, received, left, memberMobile = ''], index) => {
    const time = dayjs().subtract(days, 'day');
    insert(db, 'staticCodeReceipt', {
      id: `SK${String(index + 1).padStart(4, '0')}`,
      channelOrderNo: `42000${time.format('YYYYMMDD')}${String(index + 1).padStart(6, '0')}`,
      memberMobile,
      receiveMoney: units(received),
      surplusSettlementMoney: units(left),
      receiveTime: time.format('YYYY-MM-DD HH:mm:ss'),
    });
  });
}
