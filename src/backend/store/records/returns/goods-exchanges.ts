/**
 * Goods exchanged for others, without money. For its sale such an exchange is a return that pays nothing back; what was
 * given instead leaves the shelf, or stays in the shop where the old goods were still there.
 */
import type {
  ExchangedLine,
  ExchangeHeader,
  ExchangeToPrint,
  GoodsExchangeOrder,
  GoodsExchangeOrderLine,
  LineToExchange,
  Substitute,
} from '@/backend/contract/goods-exchange-utils';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { ReturnLine } from '@/backend/contract/returns';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { sum } from '../../money';
import { holds } from '../../search';
import { codesTakenBack } from '../deposits/deposit-sale';
import { leaveInShop } from '../deposits/deposits';
import { containing, goodsById, stockOf } from '../goods/catalogue';
import { codesOf, isSoldBy, useUpCodes } from '../goods/security-codes';
import { isGoods } from '../payments/paid-lines';
import { rowsOf, type SalesSearch } from '../sales/sales-list';
import { GOODS_EXCHANGE, headerOf, type StoredRow, withPeople } from '../sales/sales-records';
import { insertSale, moveGoods } from '../sales/settlement';
import type { Shop } from '../shop/shop';
import { checkNotOnItsWay, left, RETURNABLE, type SoldRow, soldLinesLeft, soldRow } from './returned-sales';

/**
 * Lines that aren't goods are filtered out first, so a sale with nothing else left counts as 0 and
 * drops out of salesToExchange.
 */
const unitsLeft = (db: Db, row: SoldRow): number => sum(soldLinesLeft(db, row).filter(isGoods).map(left));

/**
 * Sales whose goods have all come back are dropped after the search, so the list can be shorter
 * than its limit. The tips are the first non-empty ones among the sales that remain, or undefined.
 */
export function salesToExchange(
  db: Db,
  search: Omit<SalesSearch, 'goods' | 'atMost'> & { tillCode: string },
) {
  // Inside this function the name hides the database helper of the same name. It is spread last
  // below, so these values win over whatever the search brings under the same keys.
  const all = { goods: '', atMost: 2000, finished: true, kinds: RETURNABLE };
  const rows = rowsOf(db, { ...search, ...all }).filter((row) => unitsLeft(db, row) > 0);
  const tips = rows
    .map(({ infoJson }): string | undefined => JSON.parse(infoJson).exchangeTips)
    .find(Boolean);
  return { goodssales: rows.map(headerOf), tips };
}

/** Behind the id of a line whose goods are still in the shop. */
const IN_SHOP = '-J';

/** Of each goods line what the customer has, and apart from it what is still in the shop for him. */
function linesToExchange(db: Db, row: SoldRow): LineToExchange[] {
  // Read once for the whole sale; each line then picks the codes of its own goods, so two lines of
  // the same goods show the same ones.
  const takenBack = codesTakenBack(db, row.salesNo);
  return soldLinesLeft(db, row)
    .filter(isGoods)
    .flatMap((line): LineToExchange[] => {
      const { id, goodsId, goodsName, barCode, dealPrice, salesPrice, salesNumber } = line;
      // These flags come from the catalogue as it is now, while name, bar code and prices are
      // those of the sale.
      const { securityCodeFlag, useSrmFlag, specialBottomCode } = goodsById(db, goodsId);
      const inShop = line.depositPojo?.depositNumber ?? 0;
      const common = {
        goodsId,
        goodsName,
        barCode,
        dealPrice,
        salesPrice,
        salesNumber,
        securityCodeFlag,
        useSrmFlag,
        specialBottomCode,
        goodsSalesDetailSecurityList: line.goodsSalesDetailSecurityList?.filter(({ securityCode = '' }) =>
          isSoldBy(db, goodsId, securityCode, row.salesNo),
        ),
        refundSecurityList: takenBack.filter((code) => code.goodsId === goodsId),
      };
      // With 3 units left of which 1 is in the shop, the customer's part allows 2 and the shop's
      // part 1. The two need different codes, because exchangeGoods finds a part again by its
      // tempCode alone.
      const parts = [
        { tempCode: id, type: 'sales', allowExchangeNum: left(line) - inShop },
        { tempCode: id + IN_SHOP, type: 'deposit', allowExchangeNum: inShop },
      ];
      // A part without units is dropped, except the customer's part of a line that has nothing in
      // the shop. So a line whose units have all come back is still shown, with 0 to exchange.
      return parts
        .filter(({ type, allowExchangeNum }) => allowExchangeNum > 0 || (type === 'sales' && inShop === 0))
        .map((part) => ({ ...common, ...part }));
    });
}

/**
 * The kind is checked here because a number can be asked for directly, without passing the filter
 * of salesToExchange.
 */
export function saleToExchange(db: Db, salesNo: string) {
  const row = soldRow(db, salesNo);
  if (!RETURNABLE.includes(row.kind) || !row.completed) throw new Refusal('该单据不能换货');
  const exchangeDetailList = linesToExchange(db, row);
  const depositFlag = exchangeDetailList.some(({ type }) => type === 'deposit');
  return { exchangeDetailList, depositFlag, goodssales: headerOf(row) };
}

/**
 * Goods can replace each other when they share a group, and goods of a group match themselves too.
 * The placeholders take the id of the sold goods first, then the bar code pattern.
 */
const ALLOWED = `from exchangeGoods as sold join exchangeGoods as given using (groupName) join goods on goods.id = given.goodsId
  where sold.goodsId = ? and barCode like ? escape '\\'`;

/**
 * A count without grouping gives one row even when nothing matches, so the result is there to
 * read.
 */
export const countSubstitutes = (db: Db, goodsId: string, text: string): number =>
  first<{ size: number }>(db, `select count(*) as size ${ALLOWED}`, goodsId, containing(text))!.size;

/**
 * Pages count from 1: page 3 of 20 skips 40 rows. The order by bar code keeps the pages from
 * overlapping.
 */
export const substitutes = (db: Db, goodsId: string, text: string, page: number, size: number) =>
  all<{ id: string }>(
    db,
    `select goods.id ${ALLOWED} order by barCode limit ? offset ?`,
    goodsId,
    containing(text),
    size,
    (page - 1) * size,
  ).map(({ id }) => goodsById(db, id));

/** One more unit; goods that are there already count up. */
export function addSubstitute(db: Db, barCode: string, line: ExchangedLine): Substitute[] {
  const goods = substitutes(db, line.goodsId, barCode, 1, 1)[0];
  if (goods?.barCode !== barCode) throw new Refusal(`${barCode}不能用来换${line.goodsName}`);
  // Both numbers are taken as the line brings them; exchangeGoods works out afresh what is allowed
  // before it stores anything.
  if (line.currentExchangeAmount >= line.allowExchangeNum) throw new Refusal('换货数量超过可换数量！');
  const { goodsId: newGoodsId, goodsName: name, securityCodeFlag, useSrmFlag, specialBottomCode } = goods;
  const chosen = line.goodsSalesExchangeDetailList;
  const same = chosen.find((each) => each.newGoodsId === newGoodsId);
  // Stock must cover the units chosen on this line and the new one: with 2 chosen, 3 are needed.
  // Units of the same goods on other lines are only added up in checkExchange.
  checkStock(db, newGoodsId, (same?.exNum ?? 0) + 1);
  const fresh = { newGoodsId, name, barCode, securityCodeFlag, useSrmFlag, specialBottomCode, exNum: 1 };
  // A new list is built and the one in the line stays as it was, so the caller has to take over
  // the result.
  return same
    ? chosen.map((each) => (each === same ? { ...each, exNum: each.exNum + 1 } : each))
    : [...chosen, fresh];
}

/**
 * Goods with manageMode 2 pass whatever their stock. For others, stock equal to the units is
 * enough.
 */
function checkStock(db: Db, goodsId: string, units: number): void {
  const { goodsName, manageMode } = goodsById(db, goodsId);
  if (Number(manageMode) !== 2 && stockOf(db, goodsId) < units) throw new Refusal(`${goodsName}库存不足`);
}

/**
 * Number makes counts that arrive as text add up as numbers. checkExchange still refuses them,
 * since Number.isInteger is false for text.
 */
const unitsOf = ({ goodsSalesExchangeDetailList }: Pick<ExchangedLine, 'goodsSalesExchangeDetailList'>) =>
  sum(goodsSalesExchangeDetailList.map(({ exNum }) => Number(exNum)));

/**
 * Relies on allowExchangeNum being right, so exchangeGoods replaces it with its own count before
 * calling this.
 */
export function checkExchange(db: Db, lines: ExchangedLine[]): void {
  // Units of each new goods over all lines. Two lines that take 2 each of the same goods need 4,
  // which a stock of 3 would seem to cover if each line were looked at alone.
  const wanted = new Map<string, number>();
  for (const line of lines) {
    if (unitsOf(line) > line.allowExchangeNum) throw new Refusal(`${line.goodsName}换货数量超过可换数量！`);
    for (const { newGoodsId, exNum } of line.goodsSalesExchangeDetailList) {
      // The sum above isn't enough: 3 and -1 would pass as 2 units.
      if (!(Number.isInteger(exNum) && exNum > 0)) throw new Refusal('换货数量不正确');
      if (countSubstitutes(db, line.goodsId, goodsById(db, newGoodsId).barCode) === 0)
        throw new Refusal(`${goodsById(db, newGoodsId).goodsName}不能用来换${line.goodsName}`);
      wanted.set(newGoodsId, (wanted.get(newGoodsId) ?? 0) + exNum);
    }
  }
  for (const [goodsId, units] of wanted) checkStock(db, goodsId, units);
}

type Codes = Record<string, SecurityCodeRow[]>;

interface Exchange {
  header: ExchangeHeader;
  lines: ExchangedLine[];
  guideId: string;
  memberId: string;
}

/** Each unit is exchanged once: what the till believes to be left doesn't count. */
export const exchangeGoods = (shop: Shop, { header, lines, guideId, memberId }: Exchange): string =>
  shop.db
    .transaction(() => {
      const { db } = shop;
      const { salesNo: returnOf, goodsSalesDetailSecurityList: codes = {} } = header;
      const row = soldRow(db, returnOf);
      checkNotOnItsWay(db, returnOf);
      // Read within the immediate transaction, which holds the write lock from its start, so no
      // other connection can change what is left before the exchange is stored.
      const open = linesToExchange(db, row);
      const moving = lines
        .filter((line) => unitsOf(line) > 0)
        .map((line) => {
          // A line that isn't found among the open ones may exchange 0 units. As it has more than
          // 0 here, checkExchange refuses it.
          const allowExchangeNum =
            open.find(({ tempCode }) => tempCode === line.tempCode)?.allowExchangeNum ?? 0;
          return { ...line, allowExchangeNum };
        });
      if (moving.length === 0) throw new Refusal('没有选择换货商品');
      checkExchange(db, moving);
      checkCodes(db, returnOf, codes);

      // With realPay 0 the exchange takes nothing from the money that later returns of the sale
      // may give back. Units in goodsOut are those leaving the shelf: 2 exchanged units are -2 of
      // the old goods and +2 of the new in all. Lines still in the shop are left out, as
      // leaveInShop records their new goods.
      const sale = insertSale(shop, {
        kind: GOODS_EXCHANGE,
        requestId: `${GOODS_EXCHANGE}-${crypto.randomUUID()}`,
        info: { memberId, guideId, realPay: 0, goodsSalesDetailSecurityList: codes },
        lines: moving.map((line) => returned(line, soldLinesLeft(db, row))),
        goodsOut: moving.filter(isWithCustomer).flatMap((line) => [
          { goodsId: line.goodsId, units: -unitsOf(line) },
          ...line.goodsSalesExchangeDetailList.map(({ newGoodsId, exNum }) => ({
            goodsId: newGoodsId,
            units: exNum,
          })),
        ]),
        payWay: '',
        combinationPay: false,
      });
      // There is no payment to wait for, so it is completed at once. The lists and the printout
      // read the old sale's number from returnOf.
      change(db, 'update sale set returnOf = ?, completed = 1 where salesNo = ?', returnOf, sale.salesNo);
      moveGoods(db, sale, 1);
      // The delete goes by the code alone, so checkCodes must already have refused codes that this
      // sale didn't sell.
      for (const { code } of codesOf(codes)) change(db, 'delete from soldCode where code = ?', code);
      for (const { goodsBaseSecurityList } of moving) useUpCodes(db, sale.salesNo, goodsBaseSecurityList);
      // New goods for these are kept under the number of the exchange, one entry for each goods
      // chosen, at the deal price of the old line or 0 without one.
      const staying = moving.filter((line) => !isWithCustomer(line));
      if (staying.length > 0)
        leaveInShop(db, {
          documentNo: sale.salesNo,
          memberId,
          goods: staying.flatMap(({ goodsSalesExchangeDetailList, dealPrice = 0 }) =>
            goodsSalesExchangeDetailList.map(({ newGoodsId: goodsId, exNum: units }) => ({
              goodsId,
              units,
              dealPrice,
            })),
          ),
        });
      return sale.salesNo;
    })
    .immediate();

const isWithCustomer = ({ type }: LineToExchange): boolean => type !== 'deposit';

function checkCodes(db: Db, salesNo: string, codes: Codes): void {
  // Without codes there is nothing to refuse, so goods can be exchanged without naming any.
  const stranger = codesOf(codes).find(({ goodsId, code }) => !isSoldBy(db, goodsId, code, salesNo));
  if (stranger) throw new Refusal(`不是该销售单售出的商品：${stranger.code}`);
}

/** A line that came back, as returns have it. */
function returned(line: ExchangedLine, sold: ReturnLine[]) {
  // Both parts of a line lead back to the same sold line: without the ending, their ids are equal.
  // It is found because checkExchange has refused lines that aren't open.
  const id = line.tempCode.replace(IN_SHOP, '');
  const units = unitsOf(line);
  return {
    ...sold.find((each) => each.id === id)!,
    salesReturnNo: units,
    salesNumber: -units,
    totalPrice: 0,
    depositReturnNo: isWithCustomer(line) ? 0 : units,
    goodsSalesExchangeDetailList: line.goodsSalesExchangeDetailList,
  };
}

/**
 * Taken from what returned builds, so writing and reading agree. Rows stored earlier keep their
 * old shape when that function changes.
 */
type StoredLine = ReturnType<typeof returned>;

/**
 * The kind is part of the condition, so the number of an ordinary sale is refused as well.
 */
const exchangeRow = (db: Db, exchangeNo: string): StoredRow => {
  const row = first<StoredRow>(
    db,
    `${withPeople} where kind = '${GOODS_EXCHANGE}' and salesNo = ?`,
    exchangeNo,
  );
  if (!row) throw new Refusal('换货单不存在');
  return row;
};

const storedLines = ({ linesJson }: StoredRow): StoredLine[] => JSON.parse(linesJson);

/**
 * Each old line is followed by what was given for it: 2 units exchanged for one each of two goods
 * print as -2, 1 and 1. The total counts only what came back, here 2.
 */
export function exchangeToPrint(db: Db, exchangeNo: string): ExchangeToPrint & { exchangeNo: string } {
  const row = exchangeRow(db, exchangeNo);
  const lines = storedLines(row);
  return {
    exchangeNo,
    salesNo: row.returnOf ?? '',
    salesDate: row.salesDate,
    exNum: sum(lines.map(({ salesReturnNo }) => salesReturnNo)),
    goodsSaleList: lines.flatMap(({ goodsName, articleNo, barCode, salesReturnNo, ...line }) => [
      {
        goodsName: `退 ${goodsName}`,
        goodsCode: articleNo,
        barCode,
        salesNumber: -salesReturnNo,
        dealPrice: 0,
      },
      ...line.goodsSalesExchangeDetailList.map(({ name, newGoodsId, exNum }) => {
        // Only the name of the new goods is printed as stored; article number and bar code are
        // looked up in the catalogue.
        const { articleNo: goodsCode, barCode } = goodsById(db, newGoodsId);
        return { goodsName: `换 ${name}`, goodsCode, barCode, salesNumber: exNum, dealPrice: 0 };
      }),
    ]),
  };
}

/**
 * The mobile number is matched after the query, so the limit is applied last; a limit in the query
 * could cut off rows that match.
 */
export function exchangeOrders(
  db: Db,
  search: Record<'mobile' | 'salesNo' | 'exchangeNo' | 'begin' | 'end', string> & { atMost: number },
): GoodsExchangeOrder[] {
  // An empty end sets no upper limit. Otherwise '~' is put behind it, which sorts after digits and
  // punctuation, so an end that names just a day takes in the times of that day. Parts of the two
  // numbers are enough to find an exchange.
  const { mobile, salesNo, exchangeNo, begin, end, atMost } = search;
  return all<StoredRow>(
    db,
    `${withPeople} where kind = '${GOODS_EXCHANGE}' and salesDate >= ? and (? = '' or salesDate <= ? || '~')
       and instr(salesNo, ?) > 0 and instr(returnOf, ?) > 0 order by salesDate desc, sale.rowid desc`,
    begin,
    end,
    end,
    exchangeNo,
    salesNo,
  )
    .filter((row) => !mobile || holds(mobile, row.memberMobile))
    .slice(0, atMost)
    .map((row) => ({
      exchageNo: row.salesNo,
      salesNo: row.returnOf,
      guidId: JSON.parse(row.infoJson).guideId,
      memberId: row.memberId,
      exchangeDate: row.salesDate,
      exNum: sum(storedLines(row).map(({ salesReturnNo }) => salesReturnNo)),
    }));
}

/**
 * One row for each new goods, so an old line exchanged for two different goods appears twice.
 * Names and bar codes are those stored with the exchange.
 */
export const exchangeOrderLines = (db: Db, exchangeNo: string): GoodsExchangeOrderLine[] =>
  storedLines(exchangeRow(db, exchangeNo)).flatMap(({ goodsName, barCode, goodsSalesExchangeDetailList }) =>
    goodsSalesExchangeDetailList.map(({ name: newGoodsName, barCode: newBarCode, exNum }) => ({
      exchangeNo,
      goodsName,
      barCode,
      newGoodsName,
      newBarCode,
      exNum,
    })),
  );
