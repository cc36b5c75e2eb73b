/*
 * Finds stored sales and shapes them into lists, single documents and sums of goods. Searches
 * share one function: its query narrows by state, kind, shop, date, till, cashier and number, then
 * members, guides and goods are compared in memory, the latter two because they sit in the
 * documents' JSON. The limit is applied after that, so it counts matches. Single documents are
 * looked up by their number instead and refused if their kind can't be reprinted; their lines then
 * get ids and the units that came back.
 */
import type { GoodsSales } from '@/backend/contract/sales-record';
import type {
  GoodsSalesDetail,
  SoldBy,
  SoldGoods,
  StoredReturnDetail,
  StoredSaleDetail,
} from '@/backend/contract/stored-sales';
import { Refusal } from '../../answer';
import { all, type Db, first } from '../../database';
import { OTHER_SHOP } from '../../example-shop/address';
import { holds } from '../../search';
import { deliveriesOf } from '../deliveries/deliveries';
import { ticketsOfSale } from '../members/members';
import { checkNoExchange } from '../returns/exchanges';
import { type SoldRow, unitsBack } from '../returns/returned-sales';
import {
  EXCHANGE_RETURN,
  headerOf,
  headersWithPeople,
  paidAmounts,
  REPRINTABLE,
  RETURN,
  type StoredRow,
  withPeople,
} from './sales-records';

/** What every list of sales is searched by; what is empty doesn't narrow it. */
export interface SalesSearch {
  /**
   * Any part of the sale's number; blanks around it are ignored.
   */
  text: string;
  member: string;
  goods: string;
  /** Days or moments. */
  begin: string;
  end: string;
  atMost: number;
}

interface ListFilter extends SalesSearch {
  /** Empty for the whole shop. */
  tillCode?: string;
  /**
   * Matches the guide of the sale or of any one of its lines.
   */
  guideId?: string;
  cashierId?: string;
  finished: boolean;
  /**
   * Written into the query's text, not bound as values, so they have to be the code's own names of
   * kinds.
   */
  kinds: readonly string[];
  /** Only what was sold there. */
  otherShop?: boolean;
}

/**
 * A selection without linesJson will do only if neither goods nor a guide is asked for, as both
 * filters read the lines.
 */
export function rowsOf(db: Db, filter: ListFilter, selected = withPeople): SoldRow[] {
  const {
    kinds,
    otherShop = false,
    tillCode = '',
    text,
    member,
    goods,
    guideId = '',
    cashierId = '',
    begin,
    end,
    finished,
    atMost,
  } = filter;
  // The '~' sorts after digits, blanks and colons, so a bare day as the end takes in all its
  // hours, and 14:05 takes in 14:05:59. An empty begin is below every date and needs no test.
  return all<SoldRow>(
    db,
    `${selected}
     where cancelled = 0 and completed = ? and kind in ('${kinds.join("', '")}')
       and (tillCode like '${OTHER_SHOP.shopCode}%') = ${Number(otherShop)}
       and salesDate >= ? and (? = '' or salesDate <= ? || '~')
       and (? = '' or tillCode = ?) and (? = '' or sale.cashierId = ?) and instr(salesNo, ?) > 0
     order by salesDate desc, sale.rowid desc`,
    finished ? 1 : 0,
    begin,
    end,
    end,
    tillCode,
    tillCode,
    cashierId,
    cashierId,
    text.trim(),
  )
    .filter((row) => !member || holds(member, row.memberNo, row.memberName, row.memberMobile))
    .filter((row) => !guideId || guidesOf(row).includes(guideId))
    .filter((row) => !goods || linesOf(row).some((line) => isGoodsOf(line, goods)))
    .slice(0, atMost);
}

/**
 * Parses anew at each call, and throws for a row that was selected without its linesJson.
 */
const linesOf = ({ linesJson }: StoredRow): GoodsSalesDetail[] => JSON.parse(linesJson);

export const isGoodsOf = ({ barCode, no, goodsName }: GoodsSalesDetail, text: string) =>
  holds(text, barCode, String(no ?? ''), goodsName);

const guidesOf = (row: StoredRow): unknown[] => [
  JSON.parse(row.infoJson).guideId,
  ...linesOf(row).map(({ guideId }) => guideId),
];

/** As lists show them. */
export const salesHeaders = (db: Db, filter: ListFilter): GoodsSales[] =>
  rowsOf(db, filter, filter.goods || filter.guideId ? withPeople : headersWithPeople).map(headerOf);

/**
 * The kinds come after the spread, so a filter can't widen them.
 */
export const salesRows = (db: Db, filter: Omit<ListFilter, 'kinds'>): SoldRow[] =>
  rowsOf(db, { ...filter, kinds: REPRINTABLE });

/**
 * Looks by number alone, paid or not. A document of another kind gets the same answer as a number
 * that doesn't exist.
 */
function storedRow(db: Db, salesNo: string): SoldRow {
  checkNoExchange(db, salesNo);
  const row = first<SoldRow>(db, `${withPeople} where salesNo = ?`, salesNo);
  if (!row || !REPRINTABLE.includes(row.kind)) throw new Refusal('单据不存在');
  return row;
}

/** Each line with its id and what has come back of it. */
export function detailsOf(db: Db, row: SoldRow): GoodsSalesDetail[] {
  // Counts by place in the stored lines, so their order has to stay as it is. For a return the
  // list is empty, and each line falls back to 0.
  const back = row.kind === RETURN ? [] : unitsBack(db, row);
  // A line without an id gets one from its place, counted from 1: the second line of S7 becomes
  // S7-2. It stays the same at each reading.
  return linesOf(row).map(({ inTicketFlag, shareTicketMoney = 0, ...line }, place) => ({
    ...line,
    exField14: inTicketFlag ? String(shareTicketMoney) : '',
    id: line.id ?? `${row.salesNo}-${place + 1}`,
    returnToltalNum: back[place] ?? 0,
  }));
}

/**
 * Only the first delivery is shown, or null if there is none.
 */
export function storedSale(db: Db, salesNo: string): StoredSaleDetail {
  const row = storedRow(db, salesNo);
  const goodssalesDetail = detailsOf(db, row);
  const useTicketFlag = goodssalesDetail.some(({ ticketFlag }) => ticketFlag);
  return {
    goodssales: { ...headerOf(row), useTicketFlag },
    goodssalesDetail,
    salesPayAmountList: paidAmounts(db, salesNo),
    preSalesOrder: JSON.parse(row.infoJson).preSalesOrder ?? null,
    salesHomeInfo: deliveriesOf(row)[0] ?? null,
    giftCouponsCount: 0,
    ticketTotalNumber: ticketsOfSale(db, salesNo).length,
  };
}

export function storedReturn(db: Db, salesNo: string): StoredReturnDetail {
  const row = storedRow(db, salesNo);
  return { goodsSalesDetailList: detailsOf(db, row), salesPayAmountList: paidAmounts(db, salesNo) };
}

interface SoldFilter
  extends Pick<ListFilter, 'tillCode' | 'member' | 'goods' | 'cashierId' | 'guideId' | 'begin' | 'end'> {
  salesNo: string;
  by: SoldBy;
}

/** What was sold, without what came back: line by line, or summed by kinds. */
export function soldGoods(db: Db, { salesNo, by, ...filter }: SoldFilter): SoldGoods[] {
  // The fixed values come last and override the filter. The limit is so high that nothing is cut
  // off, since sums need every row.
  const asked = {
    ...filter,
    text: salesNo,
    finished: true,
    atMost: Number.MAX_SAFE_INTEGER,
    kinds: [...REPRINTABLE, 'exchange', EXCHANGE_RETURN],
  };
  // The search keeps a whole sale if one line matches, so the lines are filtered again: a sale of
  // tea and soap gives only its tea when tea is asked for.
  const lines = rowsOf(db, asked).flatMap((row) =>
    linesOf(row)
      .filter((line) => !filter.goods || isGoodsOf(line, filter.goods))
      .map((line) => ({ row, line })),
  );
  if (by === 'sales')
    return lines.map(({ row, line }) => ({
      salesNo: row.salesNo,
      salesDate: row.salesDate,
      goodsName: line.goodsName,
      barCode: line.barCode,
      dealPrice: line.dealPrice,
      salesNumber: line.salesNumber,
      totalPrice: moneyOf(line),
      cashierName: row.cashierName ?? '',
      guideName: row.guideName ?? '',
      msName: row.memberName ?? '',
    }));
  return byKind(db, lines, by);
}

/**
 * Units can be fractions, so each line is rounded by itself: 1299 times 0.35 is 454.65 and counts
 * as 455. Lines and sums by kind thus agree.
 */
const moneyOf = ({ dealPrice, salesNumber }: GoodsSalesDetail) => Math.round(dealPrice * salesNumber);

/** The code of a second-level kind begins with that of its first-level kind. */
const FIRST_LEVEL = 2;

function byKind(db: Db, lines: { line: GoodsSalesDetail }[], by: 'one' | 'two'): SoldGoods[] {
  const names = new Map(
    all<{ kindCode: string; kindName: string }>(db, 'select kindCode, kindName from goodsKind').map(
      ({ kindCode, kindName }) => [kindCode, kindName],
    ),
  );
  // Keyed by name, not code: kinds of the same name are summed together, as are all whose code
  // isn't known.
  const sums = new Map<string, SoldGoods>();
  for (const { line } of lines) {
    // For 'one' the code 0203 is cut to 02; for 'two' the end is undefined and the code stays
    // whole.
    const code = String(line.kindCode ?? '').slice(0, by === 'one' ? FIRST_LEVEL : undefined);
    const kindName = names.get(code) ?? '其他';
    const sum = sums.get(kindName) ?? { kindName, salesNumber: 0, totalPrice: 0 };
    // Coupons are no pieces, but their money still counts in the total below.
    sum.salesNumber += line.ticketFlag ? 0 : line.salesNumber;
    sum.totalPrice += moneyOf(line);
    sums.set(kindName, sum);
  }
  // The kind with the highest total comes first.
  return [...sums.values()].sort((one, other) => other.totalPrice - one.totalPrice);
}
