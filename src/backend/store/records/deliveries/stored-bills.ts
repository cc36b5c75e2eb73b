/** The bills of all deliveries: each names its freight, and how that was paid. */
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { all, type Db } from '../../database';
import { holds } from '../../search';
import type { SoldRow } from '../returns/returned-sales';
import { withPeople } from '../sales/sales-records';
import type { DocumentInfo } from '../sales/settlement';
import { sentDateOf } from './delivered-units';
import { deliveriesOf, ownFreight } from './deliveries';
import { BILL_KINDS, isBill, takeOutIdOf } from './units-on-bills';

/**
 * Either a bill of its own kind or a sale with sendHomeFlag that bears its freight itself; isBill
 * tells which, and the amounts are read differently for each.
 */
export interface BillRow extends SoldRow {
  /** Of a bill that was paid: its delivery was given up. */
  cancelled: number;
}

export interface BillSearch {
  /**
   * Looked for in every value of the finished entry, so it is applied after the rows are mapped.
   * Empty finds all.
   */
  text: string;
  member: string;
  /** Days or moments. */
  begin: string;
  /**
   * A bare day takes in its last moment: billRows appends '~', which sorts after a space and the
   * digits, so '2024-05-01~' lies behind '2024-05-01 23:59:59'. Empty becomes '9999~', which is no
   * bound.
   */
  end: string;
  atMost: number;
}

/** A bill that was cancelled unpaid isn't listed. */
const IS_BILL = `
  (kind in (${BILL_KINDS}) and (cancelled = 0 or completed = 1)
   or json_extract(infoJson, '$.sendHomeFlag') = 1 and completed = 1 and cancelled = 0)`;

/** The newest first. */
export function billRows(db: Db, { member, begin, end }: Omit<BillSearch, 'text' | 'atMost'>): BillRow[] {
  return all<BillRow>(
    db,
    `select * from (${withPeople} where ${IS_BILL})
     where coalesce(json_extract(infoJson, '$.sentDate'), salesDate) between ? and ? || '~'
     order by coalesce(json_extract(infoJson, '$.sentDate'), salesDate) desc`,
    begin,
    end || '9999',
  ).filter((row) => !member || holds(member, row.memberNo, row.memberName, row.memberMobile));
}

export function billRow(db: Db, id: string): BillRow | undefined {
  // Behind the bill of a sale's own delivery stands its sale.
  const own = id.replace(/^S(.*\d)[B-Z]?$/, '$1');
  // Both numbers are asked for, since a bill is stored under its own id and a sale without the S
  // and the letter: 'S1001B' also asks for '1001'. The id reckoned from the row then decides, so
  // 'S1001' finds nothing once that sale's delivery has become 'S1001B'.
  return all<BillRow>(db, `${withPeople} where salesNo in (?, ?) and ${IS_BILL}`, id, own).find(
    (row) => takeOutIdOf(row) === id,
  );
}

/** Freight, coupons, and what was charged after cash rounding. */
export function freightOf(row: Pick<SoldRow, 'kind' | 'infoJson'>) {
  const info: DocumentInfo = JSON.parse(row.infoJson);
  const { price, discount } = isBill(row)
    ? { price: info.freightPrice ?? 0, discount: info.freightDiscount ?? 0 }
    : ownFreight(info);
  // A bill's realPay already holds its rounding: 12.40 less 2 with a gainsLoss of -0.40 is 10. For
  // a sale only the freight less its coupons is reckoned.
  return { price, discount, charged: isBill(row) ? info.realPay : price - discount };
}

function takeOutOf(row: BillRow): GoodsTakeOut {
  const info: DocumentInfo = JSON.parse(row.infoJson);
  const { price, discount, charged } = freightOf(row);
  // Money given back on a sale isn't told as the freight's, so a sale shows zeros here. On a bill
  // returnChange is negative: -8 with 3 transferred to the member leaves 5 as change.
  const { returnMemberMoney: transferMoney = 0, gainsLoss = 0, returnChange = 0 } = isBill(row) ? info : {};
  // Where several deliveries hang on one row, the first gives the receiver and address.
  const [delivery] = deliveriesOf(row);
  return {
    id: takeOutIdOf(row),
    status: row.cancelled ? 'cancel' : 'finish',
    payStatus: row.completed ? '1' : '0',
    createDate: sentDateOf(row),
    memberId: row.memberId,
    memberNo: row.memberNo ?? '',
    memberName: row.memberName ?? '',
    memberMobile: row.memberMobile ?? '',
    dueFreight: price,
    discountMoney: discount,
    realFreight: charged,
    gainsLoss,
    returnChange: Math.max(0, -returnChange - transferMoney),
    transferMoney,
    salesMemberPoint: isBill(row) ? info.salesMemberPoint : 0,
    remarks: info.remarks ?? '',
    receivePersonName: delivery?.receivePersonName ?? '',
    receivePersonMoblie: delivery?.receivePersonMoblie ?? '',
    wholeAdress: delivery?.wholeAdress ?? '',
  };
}

/**
 * The cut to atMost comes last, so that it counts the bills that fit and not the rows that were
 * read.
 */
export const takeOutList = (
  db: Db,
  billNo: string,
  { text, atMost, ...search }: BillSearch,
): GoodsTakeOut[] =>
  billRows(db, search)
    .map(takeOutOf)
    .filter((bill) => !billNo || bill.id === billNo)
    .filter((bill) => !text || holds(text, ...Object.values(bill).map(String)))
    .slice(0, atMost);
