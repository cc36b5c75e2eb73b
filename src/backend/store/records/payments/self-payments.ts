/** Sales that are closed at the till, and paid by their customers alone. */
import dayjs from 'dayjs';
import type { SelfPayOrder, SelfPayQrcode } from '@/backend/contract/outside-orders';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { change, type Db, first } from '../../database';
import { qrPicture } from '../../qr-picture';
import type { PayLine } from './pay-lines';

/** Minutes that the customer has to pay, and seconds that he takes once he has seen his codes. */
const PATIENCE = 120;
const PAYS_AFTER = 6;

/**
 * A sale without a `self_pay` line gets no row, and `withSelfPayment` then hands it back
 * unchanged. `insert or ignore` skips a row that breaks a uniqueness rule of the table, so the
 * amount and deadline already stored aren't overwritten.
 */
export function awaitSelfPayment(db: Db, salesNo: string, lines: PayLine[]): void {
  const due = lines.filter(({ payWay }) => payWay === 'self_pay');
  if (due.length === 0) return;
  // Written with the largest unit first and at a fixed width, so that comparing texts compares
  // times, as `mayPay` does with this value.
  const timeOut = dayjs().add(PATIENCE, 'minute').format('YYYY-MM-DD HH:mm:ss');
  const money = due.reduce((sum, { payMoney }) => sum + payMoney, 0);
  change(
    db,
    'insert or ignore into selfPayment (salesNo, duePay, timeOut) values (?, ?, ?)',
    salesNo,
    money,
    timeOut,
  );
}

/** Whoever was shown his codes has paid a little later. */
export const settleSelfPayments = (db: Db): void => {
  // Codes shown at 10:00:00 count as paid from the first call at 10:00:06 on, and `paidAt` is the
  // time of that call. Without `shownAt <> ''`, rows never shown would be settled too, because
  // empty text sorts before every time.
  const before = dayjs().subtract(PAYS_AFTER, 'second').format('YYYY-MM-DD HH:mm:ss');
  change(
    db,
    `update selfPayment set paidAt = ? where paidAt = '' and shownAt <> '' and shownAt <= ?`,
    dateTimeText(),
    before,
  );
};

interface Row {
  duePay: number;
  timeOut: string;
  canPay: number;
  shownAt: string;
  paidAt: string;
}

const rowOf = (db: Db, salesNo: string): Row | undefined =>
  first<Row>(db, 'select * from selfPayment where salesNo = ?', salesNo);

const DUE = '0';
const PAID = '1';

/**
 * The comparison is strict: at the second of `timeOut` itself, payment is no longer possible.
 */
const mayPay = ({ canPay, paidAt, timeOut }: Row): boolean =>
  canPay === 1 && paidAt === '' && timeOut > dateTimeText();

export function withSelfPayment(db: Db, sale: SelfPayOrder): SelfPayOrder {
  const row = rowOf(db, sale.salesNo);
  if (!row) return sale;
  // The whole amount moves from due to paid at once. With a `duePay` of 30, an unpaid row gives 30
  // due and 0 paid, a paid one 0 and 30, and `selfGoodsFee` is 30 in both.
  const { duePay, paidAt, timeOut } = row;
  const { freightPrice = 0, freightDiscount = 0 } = sale;
  const isPaid = paidAt !== '';
  return {
    ...sale,
    selfPayStatus: isPaid ? PAID : DUE,
    selfPayDuePay: isPaid ? 0 : duePay,
    selfPayRealPay: isPaid ? duePay : 0,
    selfPayDate: paidAt,
    selfPayCanPay: mayPay(row),
    selfPayChannel: isPaid ? '0' : '',
    selfGoodsFee: duePay,
    selfFreightFee: 0,
    freightRealPrice: freightPrice - freightDiscount,
    selfTimeOut: timeOut,
  };
}

export function selfPayCodes(db: Db, salesNo: string): SelfPayQrcode {
  const row = rowOf(db, salesNo);
  if (!row || !mayPay(row)) throw new Refusal('该订单当前不能付款');
  // Only the first showing is stamped, so asking for the codes again doesn't postpone the payment
  // that `settleSelfPayments` enters.
  change(
    db,
    `update selfPayment set shownAt = ? where salesNo = ? and shownAt = ''`,
    dateTimeText(),
    salesNo,
  );
  const code = (place: string) => qrPicture(`https://pay.example/${place}/${salesNo}`);
  return { payQrCodeMinApp: code('mini'), payQrCodeCashier: code('desk'), qomselfpayo2oflag: 'true' };
}
