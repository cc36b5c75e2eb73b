/** Who has bought which paid membership. */
import dayjs from 'dayjs';
import { change, type Db, first, insert } from '../database';
import { units } from '../money';
import { addTicket } from '../records/members/members';
import { ticketsByNo } from '../records/promotions/member-tickets';
import { addPayLines } from '../records/sales/settlement';
import { OTHER_SHOP, SHOP } from './address';
import { GRADES } from './grades';
import { addTrades, insertPastDocument, pastDate } from './past-document';
import { TICKET_TERMS } from './tickets';

interface Sold {
  memberId: string;
  /**
   * A key of GRADES. An unknown one throws as soon as its price or months are read.
   */
  grade: string;
  /**
   * Left out, the purchase is of today.
   */
  daysAgo?: number;
  /** In yuan; the rest was paid in cash. */
  paid?: Record<string, number>;
  /**
   * In yuan, in place of the grade's own limit: CJ0002 gets 50 where grade-1 would give 10000.
   */
  consumeLimit?: number;
  rewardsUsed?: number;
  /**
   * A key of TICKET_TERMS; a name that isn't there takes nothing off the price.
   */
  coupon?: string;
  refundedBy?: string;
  otherShop?: true;
  /** Nobody has paid, or a phone has and nobody noticed. */
  unpaid?: 'nobody' | 'unnoticed';
}

/** "CJ0001", "CJ0002", … The second has nearly used up what he may buy on it. */
const sold: Sold[] = [
  { memberId: 'm80000006', grade: 'grade-1' },
  {
    memberId: 'm80000014',
    grade: 'grade-1',
    consumeLimit: 50,
    rewardsUsed: 2,
    paid: { unionpay: 200 },
  },
  { memberId: 'm80000012', grade: 'grade-1', daysAgo: 400 },
  { memberId: 'm80000009', grade: 'grade-3', daysAgo: 5, refundedBy: 'CJT0001' },
  { memberId: 'm80000021', grade: 'grade-1', daysAgo: 5, coupon: '悦享年卡抵20元券' },
  { memberId: 'm80000022', grade: 'grade-2', daysAgo: 3, otherShop: true },
  { memberId: 'm80000003', grade: 'grade-3', paid: { wxpay: 58 }, unpaid: 'nobody' },
  { memberId: 'm80000004', grade: 'grade-1', paid: { wxpay: 298 }, unpaid: 'unnoticed' },
];

/**
 * Both the membership and its sale take their number from the place in the list, so they match as
 * long as both walk the same list. A new entry belongs at the end, or the later numbers shift.
 */
const numberOf = (place: number) => `CJ${String(place + 1).padStart(4, '0')}`;
const moneyOff = ({ coupon = '' }: Sold): number => TICKET_TERMS[coupon]?.money ?? 0;
/**
 * The ticket's money is subtracted after the price has gone through units(), so TICKET_TERMS must
 * hold it in that same measure.
 */
const paidFor = (sale: Sold): number => units(GRADES[sale.grade]!.price) - moneyOff(sale);

export function addMemberships(db: Db): void {
  sold.forEach((sale, place) => {
    const { memberId, grade: superMemberId, daysAgo = 0, rewardsUsed = 0, refundedBy = '', unpaid } = sale;
    const { months, atOnce, consumeLimit } = GRADES[superMemberId]!;
    // Day.js objects don't change, so adding the months below leaves the start as it was. CJ0003
    // began 400 days ago for 12 months and so ended about five weeks ago.
    const begins = dayjs().subtract(daysAgo, 'day');
    const dateTime = 'YYYY-MM-DD HH:mm:ss';
    // Unpaid sales give no membership, but they keep their place and thus their number.
    if (unpaid) return;
    // The instance id is built from the member alone, so a member can stand in the list just once.
    // For grade-2, which isn't atOnce, both dates stay empty.
    insert(db, 'membership', {
      superInstanceId: `year-card-${memberId}`,
      memberId,
      superMemberId,
      rewardsUsed,
      refundedBy,
      salesNo: numberOf(place),
      paid: paidFor(sale),
      startDate: atOnce ? begins.format(dateTime) : '',
      endDate: atOnce ? begins.add(months, 'month').format(dateTime) : '',
      consumeLimit: units(sale.consumeLimit ?? consumeLimit),
    });
  });
}

/** Past purchases are written when somebody first asks for them, so that they are as old as they say. */
export function fetchMembershipSales(db: Db): void {
  // The first number stands for the whole list. That holds because the transaction writes all of
  // the sales or none, so a failure halfway leaves the next call free to try again.
  if (first(db, 'select salesNo from sale where salesNo = ?', numberOf(0))) return;
  db.transaction(() => {
    for (const [place, sale] of sold.entries()) addSale(db, place, sale);
  })();
}

function addSale(db: Db, place: number, sale: Sold): void {
  const salesNo = numberOf(place);
  const { memberId, grade: superMemberId, daysAgo = 0, coupon, otherShop, unpaid } = sale;
  // The place sets the minute, from 08:10 for the first to 08:17 for the eighth, which keeps the
  // sales of one day in order.
  const salesDate = pastDate(daysAgo, `08:${10 + place}:00`);
  const realPay = paidFor(sale);
  const ticketNo = coupon && addTicket(db, memberId, coupon, { money: moneyOff(sale) });
  // The ticket has to exist and be marked as used before the document below reads it back into its
  // info.
  if (ticketNo) change(db, 'update memberTicket set usedBy = ?, used = 1 where no = ?', salesNo, ticketNo);
  insertPastDocument(db, {
    salesNo,
    kind: 'supermember',
    cashierId: 'op-1001',
    memberId,
    salesDate,
    completed: unpaid ? 0 : 1,
    tillCode: `${(otherShop ? OTHER_SHOP : SHOP).shopCode}900`,
    info: {
      memberId,
      guideId: 'op-2001',
      realPay,
      oriPay: units(GRADES[superMemberId]!.price),
      superMemberSalesType: 'sale',
      goodsTicket: ticketNo ? ticketsByNo(db, [ticketNo])[0] : null,
    },
    lines: [{ superMemberId }],
  });
  const paid = Object.entries(sale.paid ?? {}).map(([payWay, yuan]) => [payWay, units(yuan)] as const);
  // Cash fills what the named ways leave open. For CJ0002 that is 298 - 200 = 98 yuan; for CJ0007
  // it is 0, and no cash line is written.
  const inCash = realPay - paid.reduce((sum, [, money]) => sum + money, 0);
  const ways = inCash > 0 ? [...paid, ['cash', inCash] as const] : paid;
  const plain = { payName: '', info1: '', info4: '', openCardOfficeName: '' };
  const lines = ways.map(([payWay, payMoney]) => ({ ...plain, payWay, payMoney }));
  addPayLines(db, salesNo, lines);
  // Both unpaid kinds have pay lines and an uncompleted document; the trades are what sets this
  // one apart.
  if (unpaid === 'unnoticed') addTrades(db, salesNo, salesDate, false);
}
