/** Goods of a finished sale come back to the shop, to be fetched later. */
import type {
  LineForDeposit,
  MadeDeposit,
  SaleForDeposit,
  SaleForDepositDetail,
  SentDeposit,
} from '@/backend/contract/deposit';
import type { ReturnLine } from '@/backend/contract/returns';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { NOT_TO_BE_LEFT } from '../../example-shop/goods';
import { hasArrived, isGoodsLine, unitsOf } from '../deliveries/delivered-units';
import { billWith, unitsOnBills } from '../deliveries/units-on-bills';
import { takeFromShelf } from '../goods/catalogue';
import { memberById } from '../members/members';
import { left, RETURNABLE, returnsOf, type SoldRow, soldLinesLeft, soldRow } from '../returns/returned-sales';
import { rowsOf, type SalesSearch } from '../sales/sales-list';
import { headerOf } from '../sales/sales-records';
import type { DocumentInfo } from '../sales/settlement';
import { deadlineOf, depositLines } from './deposit-lines';
import { takeCodesBack } from './deposited-codes';
import { leaveInShop } from './deposits';

/** Their members' addresses come along: goods may be brought there. */
export const salesForDeposit = (db: Db, search: SalesSearch & { tillCode: string }): SaleForDeposit[] =>
  rowsOf(db, { ...search, finished: true, kinds: RETURNABLE }).map((row) => ({
    ...headerOf(row),
    address: row.memberId ? memberById(db, row.memberId).address : '',
  }));

/** Units that were sent home, by the line of the sale. */
function sentUnits(db: Db, row: SoldRow): (line: ReturnLine) => number {
  const info: DocumentInfo = JSON.parse(row.infoJson);
  // Read once here, so that asking for each line costs no further query.
  const onBills = unitsOnBills(db);
  // The two sources don't overlap: deliverableLines offers nothing of a sale that has
  // sendHomeFlag, so its units are counted from its own lines.
  return (line) => (info.sendHomeFlag ? unitsOf(info, line) : (onBills.get(line.id) ?? 0));
}

/** Goods that have arrived aren't on their way: the customer can bring them back to the shop. */
const unitsOnTheWay = (db: Db, row: SoldRow): ReturnType<typeof sentUnits> =>
  hasArrived(billWith(db, row.salesNo) ?? row) ? () => 0 : sentUnits(db, row);

/**
 * Where and how the sale's newest deposit is to be fetched, given along with the sale. Before the
 * first deposit there is none, and the fields are simply absent.
 */
interface LastChoice {
  pickType: '0' | '1';
  desShopType: string;
  desShopValue: string;
}

export function saleForDeposit(db: Db, salesNo: string): SaleForDepositDetail {
  const row = soldRow(db, salesNo);
  const before = new Map<string, number>();
  // Deposits name goods and not lines of the sale, so their units are summed by goods before they
  // are dealt out again.
  for (const { goodsId, units } of depositLines(db, { documentNo: salesNo }))
    before.set(goodsId, (before.get(goodsId) ?? 0) + units);
  const sent = sentUnits(db, row);
  const takenBack = codesTakenBack(db, salesNo);
  const goodssalesDetail = soldLinesLeft(db, row).map((line): LineForDeposit => {
    // Each line takes as much as it can hold and leaves the rest to the next of the same goods: 5
    // deposited units over lines of 3 and 4 give 3 and 2.
    const hasDepositNum = Math.min(before.get(line.goodsId) ?? 0, line.salesNumber);
    before.set(line.goodsId, (before.get(line.goodsId) ?? 0) - hasDepositNum);
    const refundSecurityList = takenBack.filter(({ goodsId }) => goodsId === line.goodsId);
    // sendNumber counts goods that have arrived as well, unlike the check in depositSale, which
    // only holds back those on their way.
    return { ...line, hasDepositNum, sendNumber: sent(line), depositNumber: 0, refundSecurityList };
  });
  const last = first<LastChoice>(
    db,
    `select pickType, desShopType, desShopValue from deposit where documentNo = ? order by rowid desc limit 1`,
    salesNo,
  );
  return { goodssales: { ...headerOf(row), ...last }, goodssalesDetail, goodsCount: 0 };
}

/** What came back of a sale, to stay in the shop or for good. */
export function codesTakenBack(db: Db, salesNo: string) {
  const deposited = all<{ codesJson: string }>(
    db,
    'select codesJson from deposit where documentNo = ?',
    salesNo,
  );
  const returned = returnsOf(db, salesNo).map(
    ({ infoJson }) => JSON.parse(infoJson).goodsSalesDetailSecurityList,
  );
  // The codes are grouped in an object; the groups are flattened and each entry is marked with how
  // it came back. Where no codes were noted, the list is empty.
  const rowsOf = (codes: SentDeposit['goodsSalesDetailSecurityList'], orderType: string) =>
    Object.values(codes ?? {})
      .flat()
      .map((row) => ({ ...row, orderType }));
  return [
    ...deposited.flatMap(({ codesJson }) => rowsOf(JSON.parse(codesJson), 'deposit')),
    ...returned.flatMap((codes) => rowsOf(codes, 'refund')),
  ];
}

/** Why the customer has no such units to leave; null when he has. */
function unitsRefusal(line: ReturnLine, units: number, onTheWay: number): string | null {
  const { goodsName, kindCode = '', depositPojo } = line;
  // The kind of goods is judged before the number, so goods that can't be left at all aren't
  // answered with a highest number.
  if (!isGoodsLine(line)) return `${goodsName}不能寄存`;
  if (kindCode.startsWith(NOT_TO_BE_LEFT)) return '生鲜商品不能寄存';
  // With 6 units not returned, 2 already in the shop and 1 on its way, 3 can be left. Zero,
  // negative and broken numbers are refused with the same message.
  const atHand = left(line) - (depositPojo?.depositNumber ?? 0) - onTheWay;
  return Number.isInteger(units) && units > 0 && units <= atHand
    ? null
    : `${goodsName}最多可以寄存${atHand}件`;
}

export const depositSale = (db: Db, sale: SentDeposit, lines: LineForDeposit[]): MadeDeposit =>
  db
    .transaction(() => {
      // The sale is read anew inside the immediate transaction, so its state can't change between
      // the checks and the writes, and a refusal at any step undoes all.
      const row = soldRow(db, sale.salesNo);
      if (!row.completed) throw new Refusal('该销售单尚未付款，不能寄存');
      // A deposit belongs to a member, whose id is handed to leaveInShop below.
      if (!row.memberId) throw new Refusal('该销售单没有会员，不能寄存');
      const sold = soldLinesLeft(db, row);
      const onTheWay = unitsOnTheWay(db, row);
      // Only zeros are passed over. Negative numbers stay in, so that unitsRefusal can turn them
      // down instead of their being dropped silently.
      const staying = lines.filter(({ depositNumber = 0 }) => depositNumber !== 0);
      if (staying.length === 0) throw new Refusal('请输入寄存数量');
      for (const { id, depositNumber = 0 } of staying) {
        // Units are judged by the sale's own line as stored, found by its id; a line that isn't in
        // the sale is refused.
        const line = sold.find((each) => each.id === id);
        const refusal = line ? unitsRefusal(line, depositNumber, onTheWay(line)) : '不是该销售单的商品';
        if (refusal) throw new Refusal(refusal);
      }
      const goods = staying.map(({ goodsId, depositNumber: units = 0, dealPrice }) => ({
        goodsId,
        units,
        dealPrice,
      }));
      const salesNo = leaveInShop(db, {
        documentNo: row.salesNo,
        memberId: row.memberId,
        goods,
        pickUp: sale,
      });
      // Taking a negative number puts the units back on the shelf, as the goods are in the shop
      // again.
      for (const { goodsId, units } of goods) takeFromShelf(db, goodsId, -units);
      const codes = sale.goodsSalesDetailSecurityList ?? {};
      takeCodesBack(db, row.salesNo, codes);
      // codesTakenBack reads this column later to tell which codes came back with a deposit; an
      // empty object is stored where none were sent.
      change(db, 'update deposit set codesJson = ? where depositNo = ?', JSON.stringify(codes), salesNo);
      // leaveInShop gives only the number, so the date is read from the row it has just written.
      const { depositDate } = first<{ depositDate: string }>(
        db,
        'select depositDate from deposit where depositNo = ?',
        salesNo,
      )!;
      // printPickDate is the last day for fetching, without the time: a deposit of 2024-05-01
      // shows 2024-05-31, 30 days on.
      return {
        salesNo,
        salesDate: depositDate,
        printPickDate: deadlineOf({ depositDate }).slice(0, 10),
        salesDepositDetailList: staying.map((line) => ({ ...line, depositNumber: line.depositNumber ?? 0 })),
      };
    })
    .immediate();
