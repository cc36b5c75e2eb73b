/** Deposits as the till lists them, and one with its lines. */
import type { DepositOrder, DepositOrderDetail, DepositOrderLine } from '@/backend/contract/deposit';
import { Refusal } from '../../answer';
import { all, change, type Db } from '../../database';
import { SHOP } from '../../example-shop/address';
import { sum } from '../../money';
import { holds } from '../../search';
import { goodsById } from '../goods/catalogue';
import { type DepositLine, deadlineOf, depositLines, isForThisShop, left } from './deposit-lines';
import { namedLike, picksOfDeposit } from './pick-ups';

/**
 * The member is joined loosely, so a deposit without a known member is still read, with its member
 * fields null.
 */
interface Row extends Pick<DepositOrder, 'memberId' | 'memberNo' | 'msName' | 'msMobile' | 'memberStatus'> {
  depositNo: string;
  depositDate: string;
  pickType: '0' | '1';
  desShopType: string;
  desShopValue: string;
  remarks: string;
  /**
   * 1 where the deposit's document is an online order, else 0. It goes out as salesType, on which
   * unprepare relies.
   */
  isPrepared: number;
}

/** The online shop's orders wait here too, once their goods are put aside. */
const rows = (db: Db): Row[] =>
  all<Row>(
    db,
    `select deposit.*, member.no as memberNo, name as msName, mobile as msMobile, status as memberStatus,
       exists (select 1 from outsideOrder where salesNo = documentNo) as isPrepared
     from deposit left join member on member.id = memberId order by depositDate desc, deposit.rowid desc`,
  );

function statusOf(lines: DepositLine[]): DepositOrder['salesStatus'] {
  // Asked first, since goods that are all gone may have been fetched, returned or both: 5 units
  // with 3 picked and 2 returned give '1'. A deposit without lines gives '1' as well.
  if (lines.every((line) => left(line) === 0)) return '1';
  // Only fetched units make a deposit begun; 2 of 5 returned and none fetched is still '0'.
  return lines.some(({ picked }) => picked > 0) ? '3' : '0';
}

/**
 * realPay is the worth of all units on the lines and doesn't fall as they are fetched. salesType
 * and salesStatus are derived here and not stored with the deposit.
 */
const orderOf = (
  { depositNo, depositDate, isPrepared, ...row }: Row,
  lines: DepositLine[],
): DepositOrder => ({
  ...row,
  salesNo: depositNo,
  salesDate: depositDate,
  salesType: String(isPrepared),
  realPay: sum(lines.map(({ units, dealPrice }) => units * dealPrice)),
  salesStatus: statusOf(lines),
  depositShopName: SHOP.shopName,
  exField9: deadlineOf({ depositDate }),
});

interface DepositSearch {
  goods: string;
  text: string;
  /**
   * Compared exactly; unlike goods and text, an empty one doesn't stand for all.
   */
  status: string;
  /** Fetched here, or in other shops alone. */
  isForHere: boolean;
  begin: string;
  /**
   * Compared as plain text with nothing appended, so it must bear the time of day for the whole
   * last day to count.
   */
  end: string;
  atMost: number;
}

/** The newest first. */
export function depositOrders(db: Db, search: DepositSearch): DepositOrder[] {
  const { goods, text, status, isForHere, begin, end, atMost } = search;
  // Read once for all deposits and shared out below, which spares a query for each of them.
  const known = depositLines(db);
  return rows(db)
    .filter(({ depositDate }) => depositDate >= begin && depositDate <= end)
    .filter(
      ({ depositNo, memberNo, msName, msMobile }) =>
        !text || holds(text, depositNo, memberNo, msName, msMobile),
    )
    .flatMap((row) => {
      const lines = known.filter(({ depositNo }) => depositNo === row.depositNo);
      // The place of pick-up belongs to the deposit, so its lines agree on it and one is enough to
      // tell. A deposit without lines fits neither choice and isn't listed.
      const isWanted =
        lines.some((line) => isForThisShop(line) === isForHere) &&
        (!goods || lines.some(({ goodsId }) => namedLike(db, goodsId, goods)));
      return isWanted ? [orderOf(row, lines)] : [];
    })
    .filter(({ salesStatus }) => salesStatus === status)
    .slice(0, atMost);
}

export function depositOrder(db: Db, depositNo: string): DepositOrderDetail {
  const row = rows(db).find((each) => each.depositNo === depositNo);
  if (!row) throw new Refusal('寄存单不存在');
  const lines = depositLines(db).filter((line) => line.depositNo === depositNo);
  return {
    goodssales: orderOf(row, lines),
    goodssalesDetail: lines.map((line) => lineOf(db, line)),
    goodssalesPick: picksOfDeposit(db, depositNo),
  };
}

/**
 * The line's id and price come after the goods' own fields and so replace them. What is left is
 * salesNumber less pickNumber and returnToltalNum; units in pickingNumber still count as left.
 */
const lineOf = (
  db: Db,
  { id, goodsId, units, dealPrice, picked, picking, returned }: DepositLine,
): DepositOrderLine => ({
  ...goodsById(db, goodsId),
  id,
  dealPrice,
  salesNumber: units,
  totalPrice: units * dealPrice,
  pickNumber: picked,
  pickingNumber: picking,
  returnToltalNum: returned,
});

/** The pick-ups that happened together with the last one. */
export function lastPicks(db: Db, depositNo: string) {
  const picks = picksOfDeposit(db, depositNo);
  // The last entry's number picks out its whole group. Without any pick-ups the result is empty.
  return picks.filter(({ pickNo }) => pickNo === picks.at(-1)?.pickNo);
}

/** The day of the oldest goods that still wait. */
export function firstDepositDay(db: Db): string {
  // The lines come oldest first, so the first with units left has the day; with nothing left the
  // result is empty.
  return (
    depositLines(db)
      .find((line) => left(line) > 0)
      ?.depositDate.slice(0, 10) ?? ''
  );
}

/** An online order is given up: its goods are for sale again. */
export function unprepare(db: Db, depositNo: string): void {
  const order = depositOrder(db, depositNo).goodssales;
  // Refused once something was fetched or nothing is left. As a deposit without lines has status
  // '1', a second call is refused too.
  if (order.salesType !== '1' || order.salesStatus !== '0') throw new Refusal('该单据不能取消备货');
  // The deposit itself stays; without lines it drops out of depositOrders.
  change(db, 'delete from depositLine where depositNo = ?', depositNo);
}
