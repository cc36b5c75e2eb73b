/** Money that members have put onto their accounts before: paid in each way in which it can go back, or left open. */
import type { MsMemberOnlineRecharge, MsMemberOnlineRefund } from '@/backend/contract/account-changes';
import { dateTimeText } from '../clock';
import { change, type Db, first, insert } from '../database';
import { units } from '../money';
import { type LogRow, logChange } from '../records/members/account-log';
import { addTicket } from '../records/members/members';
import { DOCUMENT, openChange } from '../records/members/top-ups';
import { waysOfPaying } from '../records/payments/pay-lines';
import { charge } from '../records/payments/payment-provider';
import { addPayLines } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';
import { SHOP } from './address';
import { addTrades, insertPastDocument, pastDate } from './past-document';

interface PastTopUp {
  memberId: string;
  /**
   * Left out, the change is logged with an empty `bookId`.
   */
  bookId?: string;
  daysAgo: number;
  /** In yuan, by each way. */
  paid: Record<string, number | { key: string; name: string; useMoney: number }[]>;
  /**
   * In yuan. It raises the logged balance but stays out of the `realPay` of the document.
   */
  gift?: number;
  /** What the account held already. */
  before?: number;
  /** Coupons that came with it; the first was used since. */
  coupons?: string[];
}

/**
 * The order counts: the place gives the document number, and `addLeftRefund` looks for CZ0003, the
 * third entry, as a top-up paid by alipay alone. Put new entries at the end.
 */
const pastTopUps: PastTopUp[] = [
  { memberId: 'm80000001', daysAgo: 1, paid: { cash: 200 } },
  { memberId: 'm80000002', daysAgo: 0, paid: { wxpay: 1000 }, gift: 100 },
  // Alipay takes no money back on a later day.
  { memberId: 'm80000004', daysAgo: 1, paid: { alipay: 300 }, before: 50.5 },
  {
    memberId: 'm80000007',
    daysAgo: 0,
    paid: { cash: 300, wxpay: 300, in_ticket_pay: [{ key: 'staff', name: '员工福利券', useMoney: 200 }] },
    gift: 50,
  },
  {
    memberId: 'm80000010',
    daysAgo: 3,
    paid: { unionpay: 120 },
    gift: 30,
    coupons: ['满50减5元券', '满50减5元券'],
  },
  { memberId: 'm80000013', bookId: 'book-5', daysAgo: 2, paid: { cash: 300 }, gift: 20 },
];

/** Past top-ups are written when somebody first asks for an account, so that they are as old as they say. */
export function addPastTopUps(db: Db): void {
  // The first number can stand for all of them, because they are written in one transaction:
  // either every top-up is there or none.
  if (first(db, `select salesNo from sale where salesNo = 'CZ0001'`)) return;
  db.transaction(() => {
    for (const [place, topUp] of pastTopUps.entries()) addPastTopUp(db, topUp, place);
  })();
}

/**
 * Writes the document first, then its pay lines and trades, then the entry in the account log, and
 * last the coupons, which need the id of that entry.
 */
function addPastTopUp(db: Db, topUp: PastTopUp, place: number): void {
  const { memberId, bookId = '', daysAgo, paid, before = 0, coupons = [] } = topUp;
  // Places count from 0, so the third entry, at place 2, becomes CZ0003.
  const salesNo = `CZ${String(place + 1).padStart(4, '0')}`;
  const salesDate = pastDate(daysAgo);
  // Turns yuan into units but keeps the shape: a plain number stays a number, and a list of
  // vouchers keeps the key and name of each part.
  const inUnits = Object.entries(paid).map(([way, money]) => [
    way,
    typeof money === 'number'
      ? units(money)
      : money.map((part) => ({ ...part, useMoney: units(part.useMoney) })),
  ]);
  const ways = JSON.stringify(Object.fromEntries(inUnits));
  const lines = waysOfPaying({ payWay: ways, combinationPay: true, due: 0 });
  // What was paid over all ways together, without the gift. It is summed from the pay lines, as
  // `due` is passed as 0.
  const own = lines.reduce((sum, { payMoney }) => sum + payMoney, 0);
  insertPastDocument(db, {
    salesNo,
    kind: DOCUMENT,
    salesDate,
    memberId,
    completed: 1,
    info: { realPay: own },
    lines: [],
    tillCode: `${SHOP.shopCode}900`,
    cashierId: 'op-1001',
  });
  addPayLines(db, salesNo, lines);
  addTrades(db, salesNo, salesDate);
  const gift = units(topUp.gift ?? 0);
  // The balance after this top-up: for CZ0003 the 50.5 yuan from before, plus what was paid, plus
  // no gift.
  const balance = units(before) + own + gift;
  const moved = { memberId, bookId, salesNo, own, gift, balance, createDate: salesDate };
  const { id } = logChange(db, { ...moved, operType: '7' });
  // Here `salesNo` takes the id of the log entry, not the CZ number. Each coupon is worth 5 yuan,
  // whatever its name.
  const given = coupons.map((name) => addTicket(db, memberId, name, { money: units(5), salesNo: id }));
  // Without coupons `given` is empty and nothing is marked.
  if (given[0]) change(db, 'update memberTicket set used = 1 where no = ?', given[0]);
}

interface LeftPayment {
  memberId: string;
  payWay: string;
  yuan: number;
  /** On the customer's phone. */
  code: string;
  /** At the shop's second till. */
  elsewhere?: true;
}

/** One was paid and nobody noticed, another never. */
const leftPayments: LeftPayment[] = [
  { memberId: 'm80000001', payWay: 'wxpay', yuan: 100, code: '130000000000000000' },
  { memberId: 'm80000002', payWay: 'alipay', yuan: 200, code: '280000000000000091' },
  { memberId: 'm80000011', payWay: 'wxpay', yuan: 300, code: '130000000000000000', elsewhere: true },
];

/**
 * What the records of top-ups and of the refund have in common; each adds its member, way of
 * paying, amounts and `payType`.
 */
const opened = {
  guideId: null,
  remarks: null,
  acctBookId: '',
  acctDefId: '',
  acctBookName: '会员卡',
  combinationPay: false,
  ticketInfoList: '[]' as MsMemberOnlineRecharge['ticketInfoList'],
};

/** Payments that were left open today, written when somebody first asks for them. */
export function addLeftPayments(shop: Shop): void {
  const { db, tillCode } = shop;
  // No payment starts with this id: `addLeftRefund` sets it as the last step of the same
  // transaction, so finding it means that all of them were written.
  if (first(db, `select id from accountPayment where id = 'left'`)) return;
  db.transaction(() => {
    for (const { memberId, payWay, yuan, code, elsewhere } of leftPayments) {
      const balance = units(yuan);
      const record: MsMemberOnlineRecharge = {
        ...opened,
        memberId,
        payWay,
        balance,
        giftBalance: 0,
        payType: '0',
        rfCardNo: null,
        rfCardSeq: null,
        receivePaymentDefList: [],
      };
      // A copy with the other till's code, so that the payment is opened there while `shop` itself
      // stays as it is.
      const till = elsewhere ? { ...shop, tillCode: `${tillCode}2` } : shop;
      const payment = { payWay, payMoney: balance, info1: 'recharge', info3: memberId };
      const { payId: reqsn, onlineSalesPayId: payId } = openChange(till, payment, record);
      // `trxamt` is counted from yuan, not from units: 100 yuan become 10000.
      charge(db, { reqsn, payId, payWay, trxamt: yuan * 100, authcode: code } as Parameters<
        typeof charge
      >[1]);
    }
    // Needs the past top-ups in the books already, since it refunds CZ0003.
    addLeftRefund(shop);
  })();
}

/** A refund that the provider has made after the till had stopped asking. */
function addLeftRefund(shop: Shop): void {
  const { db } = shop;
  const topUp = first<LogRow>(db, `select * from accountLog where salesNo = 'CZ0003'`)!;
  const { tradeId, payId } = first<{ tradeId: string; payId: string }>(
    db,
    `select tradeId, payId from payLine where salesNo = 'CZ0003'`,
  )!;
  const { memberId, own, id: oriLogId, salesNo: oriSalesNo } = topUp;
  // The refund mirrors the top-up with a negative amount, and the `ori` fields point back to its
  // log entry, document, pay line and trade.
  const record: MsMemberOnlineRefund = {
    ...opened,
    memberId,
    payWay: 'alipay',
    balance: -own,
    giftBalance: 0,
    payType: '1',
    oriLogId,
    oriSalesNo,
    oriPayId: payId,
    oriTrxid: tradeId,
  };
  const payment = { payWay: 'alipay', payMoney: -own, info1: 'recharge', info3: memberId };
  const { payId: refundNo, onlinePayId } = openChange(shop, payment, record);
  const createdAt = dateTimeText();
  // The amount is positive here, unlike in the record, and `refundNo` is the `payId` that
  // `openChange` gave.
  insert(db, 'tradeRefund', { refundNo, tradeId, amount: own / 100, state: 'hangsThenDone', createdAt });
  // Has to stay the last step: this id is what `addLeftPayments` looks for before it writes
  // anything.
  change(db, `update accountPayment set id = 'left' where id = ?`, onlinePayId);
}
