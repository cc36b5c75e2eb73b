/** Saved sales, as they are read back. */
import type { LastPrintData, StoredSaleDetail } from '@/backend/contract/goods-base-utils';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { GoodsSales, GoodsSalesPay, UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SoldLine } from '@/backend/contract/settlement';
import { Refusal } from '../answer';
import { all, type Db, first } from '../database';
import { memberById } from './members';
import type { DocumentInfo } from './settlement';

/**
 * The two cashier names come from the join in `withCashier`. They are null when no operator has
 * the `cashierId`.
 */
export interface StoredRow {
  salesNo: string;
  kind: string;
  salesDate: string;
  memberId: string;
  cashierId: string;
  cashierNo: string | null;
  cashierName: string | null;
  infoJson: string;
  linesJson: string;
}

/**
 * A kind that isn't listed here, a plain sale or a return for instance, gets an empty channel in
 * `headerOf`.
 */
const CHANNELS: Record<string, string> = { deposit: 'DEPOSIT', partDeposit: 'DEPOSIT', phone: 'PHONE' };

/**
 * Delivery details are stored as free JSON, so whatever isn't text becomes an empty string.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/**
 * Columns of the row give number, date and people; `infoJson` gives the money and the delivery.
 * Sums that weren't saved fall back on `realPay`: with only a `realPay` of 5000, received and due
 * are 5000 too, while change and discount are 0. The fallback is for null or undefined alone, so a
 * saved 0 stays 0.
 */
export function headerOf(row: StoredRow): GoodsSales {
  const info: DocumentInfo = JSON.parse(row.infoJson);
  const delivery = info.saveSendParams ?? {};
  return {
    salesNo: row.salesNo,
    salesDate: row.salesDate,
    createDate: row.salesDate,
    salesType: row.kind === 'return' ? '2' : '1',
    salesChannelId: CHANNELS[row.kind] ?? '',
    isSendHomeFlag: info.sendHomeFlag ? 'Y' : 'N',
    memberId: row.memberId,
    guideId: info.guideId ?? null,
    cashierId: row.cashierId,
    cashierNo: row.cashierNo ?? '',
    cashierName: row.cashierName ?? '',
    realPay: info.realPay,
    receivedMoney: info.receivedMoney ?? info.realPay,
    returnChange: info.returnChange ?? 0,
    gainsLoss: info.gainsLoss ?? 0,
    duePay: info.duePay ?? info.realPay,
    discount: info.discount ?? 0,
    remarks: info.remarks ?? '',
    receivePersonName: textOf(delivery.linkPerson),
    receivePersonMoblie: textOf(delivery.linkTele),
    wholeAdress: textOf(delivery.wholeAdress),
  };
}

/** Kinds whose records tell all that their receipts show. */
const REPRINTABLE = ['sales', 'deposit', 'partDeposit', 'phone', 'return'];

/**
 * The left join keeps sales whose cashier has no operator row. Callers append their own `where`,
 * so nothing may follow the join here.
 */
export const withCashier = `
  select sale.*, operator.no as cashierNo, operator.name as cashierName
  from sale left join operator on operator.id = sale.cashierId`;

export function storedSale(db: Db, salesNo: string): StoredSaleDetail {
  const row = first<StoredRow>(db, `${withCashier} where salesNo = ?`, salesNo);
  // An unknown number and a kind that can't be reprinted, such as an exchange, get the same
  // refusal.
  if (!row || !REPRINTABLE.includes(row.kind)) throw new Refusal('单据不存在');
  return { goodssales: headerOf(row), goodssalesDetail: JSON.parse(row.linesJson) };
}

/** The last sale that the till completed. */
export function lastPrintData(db: Db, tillCode: string): LastPrintData | null {
  // Of sales with the same `salesDate` the one inserted last wins. `rowid` needs its table name,
  // since both joined tables have one.
  const row = first<StoredRow>(
    db,
    `${withCashier} where tillCode = ? and completed = 1
     order by salesDate desc, sale.rowid desc limit 1`,
    tillCode,
  );
  if (!row) return null;
  // Unlike `storedSale`, this doesn't refuse other kinds: they are returned with `networkFlag`
  // false.
  return {
    networkFlag: REPRINTABLE.includes(row.kind),
    goodssales: headerOf(row),
    goodssalesDetail: JSON.parse(row.linesJson),
    msMember: row.memberId ? memberById(db, row.memberId) : {},
  };
}

const saleRow = (db: Db, salesNo: string) =>
  first<StoredRow>(db, 'select * from sale where salesNo = ?', salesNo);

/**
 * An unknown number gives an empty list, not a refusal.
 */
export function soldLines(db: Db, salesNo: string): SoldLine[] {
  return JSON.parse(saleRow(db, salesNo)?.linesJson ?? '[]');
}

/** The delivery of a sale, which bears its number; nothing when the customer took the goods along. */
export function deliveryOfSale(db: Db, salesNo: string): SendGoodsOrder | null {
  const row = saleRow(db, salesNo);
  const sale = row && headerOf(row);
  // A sale that doesn't exist ends here as well, because `sale` is then empty and its flag can't
  // be 'Y'.
  if (sale?.isSendHomeFlag !== 'Y') return null;
  const { receivePersonName, receivePersonMoblie, wholeAdress, remarks } = sale;
  return {
    id: `S${salesNo}`,
    deliveryMode: 'shop',
    receivePersonName,
    receivePersonMoblie,
    wholeAdress,
    remarks,
  };
}

/**
 * Also used in a join with `sale`, so a column of the same name there would make the query
 * ambiguous.
 */
const PAY_LINE = 'payWay, payMoney, payName, info1, info4, exField1, openCardOfficeName';

export const payLinesOfSale = (db: Db, salesNo: string): GoodsSalesPay[] =>
  all<GoodsSalesPay>(db, `select ${PAY_LINE} from payLine where salesNo = ? order by rowid`, salesNo);

/**
 * `createDate` is the date of the sale, as the join brings it in, not a time of the payment
 * itself.
 */
export const unfinishedPayLines = (db: Db, salesNo: string): UnfinishedPayLine[] =>
  all<UnfinishedPayLine>(
    db,
    `select ${PAY_LINE}, payId as id, tradeId as info2, salesDate as createDate
     from payLine join sale using (salesNo) where salesNo = ? order by payLine.rowid`,
    salesNo,
  );

/**
 * A card emptied by the payment has balance 0 and is still listed; lines with no saved balance are
 * left out.
 */
export const giftCardsOfSale = (db: Db, salesNo: string) =>
  all<{ cardNo: string; realTimeBalance: number }>(
    db,
    `select info4 as cardNo, cardBalance as realTimeBalance
     from payLine where salesNo = ? and cardBalance is not null order by rowid`,
    salesNo,
  );

/** The document that came of another one, by its place in the header, and was left unpaid. */
export const unpaidSaleOf = (
  db: Db,
  origin: 'oriExchangeGoodsSales.salesNo',
  value: string,
): string | undefined =>
  first<{ salesNo: string }>(
    db,
    'select salesNo from sale where completed = 0 and cancelled = 0 and json_extract(infoJson, ?) = ? order by rowid desc',
    ...[`$.${origin}`, value],
  )?.salesNo;

/**
 * A count gives one row even when nothing matches, so the result is 0 and the `!` holds. Cancelled
 * sales count too.
 */
export const countSales = (db: Db, salesNo: string): number =>
  first<{ sales: number }>(db, 'select count(*) as sales from sale where salesNo = ?', salesNo)!.sales;

/** What a member earned by a sale, and what he has now. */
export function pointsAfter(db: Db, salesNo: string, memberId: string) {
  // `insertReturn` saves points with a minus, so a return that took 30 back gives a `curPoint` of
  // -30.
  const sale = first<{ points: number }>(db, 'select points from sale where salesNo = ?', salesNo);
  return {
    curPoint: sale?.points ?? 0,
    remainPointTotal: memberById(db, memberId).remainPointAmount ?? 0,
  };
}
