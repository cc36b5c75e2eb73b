/** What members have taken on credit before, and what was repaid of it since, or left open. */
import dayjs from 'dayjs';
import type { MsMemberOnlineRecharge } from '@/backend/contract/account-changes';
import { type Db, first, insert } from '../database';
import { sum, units } from '../money';
import { logChange } from '../records/members/account-log';
import { DOCUMENT, openChange } from '../records/members/top-ups';
import type { PayLine } from '../records/payments/pay-lines';
import { charge } from '../records/payments/payment-provider';
import { addPayLines } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';
import { SHOP } from './address';
import { insertPastDocument, pastDate, pastLine } from './past-document';

const CUSTOMER = 'm80000023';
const BOOK = 'book-12';

interface CreditSale {
  daysAgo: number;
  /**
   * Bar codes are looked up in the catalogue by `pastLine`, which takes the shelf's price, so each
   * one has to exist there.
   */
  goods: [barCode: string, units: number][];
  /** In yuan, in cash the day after. */
  repaid?: number;
}

/** "KD0001", "KD0002", … */
const creditSales: CreditSale[] = [
  {
    daysAgo: 12,
    repaid: 88.9,
    goods: [
      ['6999010300016', 1],
      ['6999010300023', 1],
    ],
  },
  { daysAgo: 5, goods: [['6999020300020', 2]] },
  {
    daysAgo: 2,
    goods: [
      ['6999020100019', 5],
      ['6999020200023', 1],
    ],
  },
];

/**
 * Counts from the place in the list: place 0 gives "KD0001", place 2 gives "KD0003".
 * `leftRepayments` names its sales by these numbers, so new credit sales belong at the end of the
 * list.
 */
const numbered = (letters: string, place: number): string => letters + String(place + 1).padStart(4, '0');

/**
 * For a payment on credit `info4` carries the id of the member's book; cash leaves it empty.
 */
const lineOf = (payWay: string, payMoney: number, info4 = ''): PayLine => ({
  payWay,
  payMoney,
  info4,
  payName: '',
  info1: '',
  openCardOfficeName: '',
});

/** Credit sales are written when somebody first asks for them, so that they are as old as they say. */
export function fetchCreditSales(db: Db): void {
  // The first sale stands for all of them. That holds because they are written in one transaction:
  // either every one is there or none.
  if (first(db, `select salesNo from sale where salesNo = 'KD0001'`)) return;
  db.transaction(() => addCreditSales(db))();
}

/**
 * For each sale the document comes first, then its payment, then the repayment, which looks up
 * both of them in the database.
 */
function addCreditSales(db: Db): void {
  const till = { tillCode: `${SHOP.shopCode}900`, cashierId: 'op-1001', completed: 1 as const };
  creditSales.forEach(({ daysAgo, goods, repaid = 0 }, place) => {
    const salesNo = numbered('KD', place);
    const salesDate = pastDate(daysAgo, '10:20:00');
    const lines = goods.map(([barCode, count]) => pastLine(db, barCode, count));
    const realPay = sum(lines.map(({ totalPrice }) => totalPrice));
    const document = { ...till, salesNo, salesDate, memberId: CUSTOMER, kind: 'sales' };
    insertPastDocument(db, { ...document, info: { realPay, memberId: CUSTOMER }, lines });
    addPayLines(db, salesNo, [lineOf('membercredit', realPay, BOOK)]);
    // `repaid` is 0 where none is given, so the sales still owed get no repayment document.
    if (repaid) addPastRepayment(db, { salesNo, memberId: CUSTOMER, bookId: BOOK, yuan: repaid });
  });
}

interface PastRepayment {
  /** The sale that was paid by the book. */
  salesNo: string;
  memberId: string;
  bookId: string;
  yuan: number;
}

/** Repaid in cash, on the day after the sale. What the book owes is already without it. */
export function addPastRepayment(db: Db, { salesNo: sold, memberId, bookId, yuan }: PastRepayment): void {
  // Expects the sale to have exactly one pay line, as `first` takes a single row. Its `payId` is
  // what the repayment refers to as the order. If sale or pay line is missing, the destructuring
  // throws.
  const { salesDate, orderId } = first<{ salesDate: string; orderId: string }>(
    db,
    'select salesDate, payId as orderId from payLine join sale using (salesNo) where salesNo = ?',
    sold,
  )!;
  const money = units(yuan);
  const salesNo = `HK${sold}`;
  // A sale of twelve days ago at 10:20 is repaid eleven days ago at 10:20. The sale must be at
  // least a day old, otherwise the repayment would lie ahead of now.
  const paidAt = dayjs(salesDate).add(1, 'day').format('YYYY-MM-DD HH:mm:ss');
  insertPastDocument(db, {
    salesNo,
    kind: DOCUMENT,
    salesDate: paidAt,
    memberId,
    completed: 1,
    tillCode: `${SHOP.shopCode}900`,
    cashierId: 'op-1001',
    info: { realPay: money },
    lines: [],
  });
  addPayLines(db, salesNo, [lineOf('cash', money)]);
  insert(db, 'creditRepayment', { salesNo, orderId, money, guideId: 'op-2001' });
  // Negative, since a repayment lowers what the book owes. The entry is dated like the document,
  // not at the moment of writing.
  logChange(db, { memberId, bookId, salesNo, operType: '7', own: -money, createDate: paidAt });
}

/** The second sale was repaid by phone and nobody noticed; of the third the customer has paid nothing. */
const leftRepayments = [
  { salesNo: 'KD0002', payWay: 'wxpay', code: '130000000000000000' },
  { salesNo: 'KD0003', payWay: 'alipay', code: '280000000000000091' },
];

/** Repayments that were left open today, written when somebody first asks for them. */
export function addLeftRepayments(shop: Shop): void {
  const { db } = shop;
  // Looks for the number of the first entry in `leftRepayments`, which the record carries as
  // `acctRepaymentBillId`. If that entry changes, this pattern has to change with it, or the
  // repayments are written again.
  if (first(db, `select id from accountPayment where recordJson like '%KD0002%'`)) return;
  db.transaction(() => {
    for (const { salesNo, payWay, code } of leftRepayments) {
      // The credit sales must have been written before, by `fetchCreditSales`; this function
      // doesn't call it, and without the pay line the destructuring throws.
      const { payId: orderId, payMoney } = first<{ payId: string; payMoney: number }>(
        db,
        'select payId, payMoney from payLine where salesNo = ?',
        salesNo,
      )!;
      const record: MsMemberOnlineRecharge = {
        id: BOOK,
        acctBookDefId: BOOK,
        acctDefId: BOOK,
        acctBookId: '6',
        acctBookName: '通用信用卡',
        acctRepaymentBillId: salesNo,
        acctRepaymentOrderId: orderId,
        memberId: CUSTOMER,
        payType: '0',
        payWay,
        balance: payMoney,
        rechargeAmount: payMoney,
        giftBalance: 0,
        realPayMoney: payMoney,
        changeMoney: 0,
        guideId: null,
        remarks: null,
        combinationPay: false,
        rfCardNo: null,
        rfCardSeq: null,
        receivePaymentDefList: [],
        ticketInfoList: '[]' as MsMemberOnlineRecharge['ticketInfoList'],
      };
      const payment = { payWay, payMoney, info1: 'recharge', info3: CUSTOMER };
      // The names cross over here: the `payId` of the opened change is the provider's `reqsn`, and
      // `onlineSalesPayId` is his `payId`.
      const { payId: reqsn, onlineSalesPayId: payId } = openChange(shop, payment, record);
      const asked = { reqsn, payId, payWay, trxamt: payMoney / 100, authcode: code };
      // The cast silences the compiler, so a field that `charge` comes to need is not reported as
      // missing here.
      charge(db, asked as Parameters<typeof charge>[1]);
    }
  })();
}
