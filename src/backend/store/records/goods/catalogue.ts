/** The goods of the shop: found by a scan, by a name, or page by page. */
import type { GoodsBrand, GoodsKind, GoodsPageCondition } from '@/backend/contract/goods-base-utils';
import type { GoodsBaseRecord, SalesGoodsLine } from '@/backend/contract/goods-record';
import { Refusal, unlessEmpty } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { codeFields, readLabel } from './security-codes';

/** How many goods a part of a name may find; more are for the paged search. */
const MOST_HITS = 200;

/**
 * Ends after the joins so that goodsWhere can add its rule. The left joins keep goods that have no
 * known brand or kind.
 */
const RECORD = `
  select goods.id as goodsId, goods.id, goods.no, goods.barCode, goods.goodsName, goods.goodsName as goodsFullName,
    goods.articleNo, goods.unitName as unit, goods.spec, goods.kindCode, goods.quantity, goods.salesPrice,
    goods.memberPrice1 as memberPrice, goods.memberPrice1, goods.memberPrice2, goods.memberPrice3,
    goods.specialPricesJson, goods.gradePricesJson, goods.manageMode,
    goods.securityCodeFlag, goods.useSrmFlag, goods.specialBottomCode,
    goods.allowDiscount, goods.allowGift as exField1, goods.mainWay,
    goods.brandId, brand.brandName, goods.kindCode as kindId, goodsKind.kindName
  from goods
  left join brand on brand.id = goods.brandId
  left join goodsKind on goodsKind.kindCode = goods.kindCode`;

/**
 * The two JSON texts exist only on the database row; goodsWhere unpacks them and leaves them out
 * of its records.
 */
interface Row extends GoodsBaseRecord {
  specialPricesJson: string;
  gradePricesJson: string;
}

/**
 * The rule is put into the SQL unchanged and only the values are bound. Fields from
 * specialPricesJson are spread last, so they replace columns of the same name.
 */
const goodsWhere = (db: Db, rule: string, ...values: (string | number)[]): GoodsBaseRecord[] =>
  all<Row>(db, `${RECORD} ${rule}`, ...values).map(({ specialPricesJson, gradePricesJson, ...goods }) => ({
    ...goods,
    ...JSON.parse(specialPricesJson),
    msSuperMemberGradeGoodsList: unlessEmpty(JSON.parse(gradePricesJson)),
  }));

/**
 * Makes wildcards in the text count as plain characters: 50%_ becomes %50\%\_%. The query must say
 * escape '\' or the backslashes would be matched too.
 */
export const containing = (text: string) => `%${text.replace(/[\\%_]/g, '\\$&')}%`;

/** A code hits exactly; only a text that is no code of ours is looked for in the names. */
export function findGoods(db: Db, condition: string, goodsId: string): GoodsBaseRecord[] {
  const byCode = goodsWhere(db, 'where goods.barCode = ? or goods.no = ?', condition, condition);
  // The first list with a hit wins: the goods' own code, then a box code, then a label. The name
  // search runs only when all three are empty.
  const hits =
    [byCode, boxes(db, condition), byLabel(db, condition)].find((found) => found.length > 0) ??
    goodsWhere(
      db,
      `where goods.goodsName like ? escape '\\' order by goods.goodsName limit ${MOST_HITS}`,
      containing(condition),
    );
  // Narrows the hits already chosen. If a code belongs to other goods, the result is empty and the
  // names aren't tried.
  return goodsId ? hits.filter((goods) => goods.goodsId === goodsId) : hits;
}

/**
 * A box stands for several units of one goods: a box code with 12 units gives that goods with
 * salesNumber 12.
 */
function boxes(db: Db, barCode: string): GoodsBaseRecord[] {
  const box = first<{ goodsId: string; barCodeType: string; units: number }>(
    db,
    'select * from boxCode where barCode = ?',
    barCode,
  );
  if (!box) return [];
  const { barCodeType, units: salesNumber } = box;
  return goodsWhere(db, 'where goods.id = ?', box.goodsId).map((goods) => ({
    ...goods,
    barCodeType,
    salesNumber,
  }));
}

/** A maker's label tells the goods, and which piece of them it is. */
function byLabel(db: Db, text: string): GoodsBaseRecord[] {
  const label = readLabel(text);
  if (!label) return [];
  // Goods without the securityCodeFlag are still found by the label, but get no code fields.
  return goodsWhere(db, 'where goods.barCode = ?', label.barCode).map((goods) => ({
    ...goods,
    ...(goods.securityCodeFlag && codeFields(goods, label.code)),
  }));
}

/**
 * A column name can't be bound as a value, so only names from this set may reach the order by
 * text.
 */
const SORTABLE = new Set([
  'goodsName',
  'no',
  'barCode',
  'articleNo',
  'salesPrice',
  'memberPrice',
  'quantity',
  'brandName',
  'kindName',
]);

/**
 * Pages count from 0: page 2 of size 20 skips 40 rows.
 */
export function goodsPage(db: Db, condition: GoodsPageCondition, page: number, size: number) {
  const { goodsName, barCode, articleNo, brandIds = [], kindIds = [], orders = [] } = condition;
  // Each entry is an SQL test followed by the values for its question marks. Keeping them together
  // makes the values come out in the order of the tests.
  const tests: [string, ...string[]][] = [];
  if (goodsName) tests.push([`goods.goodsName like ? escape '\\'`, containing(goodsName)]);
  if (barCode) tests.push([`goods.barCode like ? escape '\\'`, containing(barCode)]);
  if (articleNo) tests.push([`goods.articleNo like ? escape '\\'`, containing(articleNo)]);
  // The array of question marks turns into text with commas, so two ids give in (?,?). An empty
  // list is skipped, as it would match nothing.
  if (brandIds.length > 0) tests.push([`goods.brandId in (${brandIds.map(() => '?')})`, ...brandIds]);
  if (kindIds.length > 0) tests.push([`goods.kindCode in (${kindIds.map(() => '?')})`, ...kindIds]);
  const where = tests.length > 0 ? `where ${tests.map(([test]) => test).join(' and ')}` : '';
  const values = tests.flatMap(([, ...given]) => given);
  // Unknown columns are dropped without a refusal, and any direction but 'desc' counts as
  // ascending.
  const order = orders
    .filter(({ column }) => SORTABLE.has(column))
    .map(({ column, asc }) => `${column} ${asc === 'desc' ? 'desc' : 'asc'}`);

  // Counts over goods without the joins, so the tests may name only columns of goods.
  const { count } = first<{ count: number }>(db, `select count(*) as count from goods ${where}`, ...values)!;
  // Name and id come last in the order so that equal rows keep their places and none shows up
  // twice or gets lost between pages.
  const list = goodsWhere(
    db,
    `${where} order by ${[...order, 'goods.goodsName', 'goods.id'].join(', ')} limit ? offset ?`,
    ...values,
    size,
    page * size,
  );
  return { count, list };
}

/**
 * An empty name becomes %% and finds every brand that has a name.
 */
export function brandPage(db: Db, name: string, page: number, size: number) {
  const named = `from brand where brandName like ? escape '\\'`;
  const { count } = first<{ count: number }>(db, `select count(*) as count ${named}`, containing(name))!;
  const list = all<GoodsBrand>(
    db,
    `select id, brandName ${named} order by brandName limit ? offset ?`,
    containing(name),
    size,
    page * size,
  );
  return { count, list };
}

/** Above the kinds at the top. */
const ROOT = '1';

/** The kinds whose own or lower names hold the text. */
export function kindList(db: Db, name: string): GoodsKind[] {
  const kinds = all<{ kindCode: string; kindName: string }>(db, 'select * from goodsKind order by kindCode');
  const named = kinds.filter(({ kindName }) => kindName.includes(name));
  // A kind's code begins with the code of the kind above it. If only 0102 is named, 01 is kept
  // too, so the tree has no gaps; its parent is found by cutting two characters, and 01, which
  // leaves nothing, hangs under ROOT.
  return kinds
    .filter(({ kindCode }) => named.some((kind) => kind.kindCode.startsWith(kindCode)))
    .map(({ kindCode, kindName }) => ({
      id: kindCode,
      kindName,
      parentKindId: kindCode.slice(0, -2) || ROOT,
    }));
}

/**
 * For callers that can't go on without the goods: it refuses where stockOf and warehouseStock
 * answer 0.
 */
export function goodsById(db: Db, id: string): GoodsBaseRecord {
  const [goods] = goodsWhere(db, 'where goods.id = ?', id);
  if (!goods) throw new Refusal('商品不存在');
  return goods;
}

export const stockOf = (db: Db, goodsId: string): number =>
  first<{ quantity: number }>(db, 'select quantity from goods where id = ?', goodsId)?.quantity ?? 0;

export const warehouseStock = (db: Db, goodsId: string): number =>
  first<{ units: number }>(db, 'select warehouseQuantity as units from goods where id = ?', goodsId)?.units ??
  0;

/** The lines with a mark on the goods that points may pay for. */
export const withPointMarks = (db: Db, lines: SalesGoodsLine[]): SalesGoodsLine[] =>
  lines.map((line) => {
    // Goods that aren't found get the mark false.
    const goods = first<{ pointsPay: number }>(db, 'select pointsPay from goods where id = ?', line.goodsId);
    return { ...line, pointDeductionCfg: goods?.pointsPay === 1 };
  });

/**
 * Names are compared whole, and an unknown one gives an empty id.
 */
export const goodsIdByName = (db: Db, goodsName: string): string =>
  first<{ id: string }>(db, 'select id from goods where goodsName = ?', goodsName)?.id ?? '';

/**
 * Subtracts in the database itself, so no quantity read earlier can be written back. Negative
 * units raise the stock.
 */
export function takeFromShelf(db: Db, goodsId: string, units: number): void {
  const known = change(db, 'update goods set quantity = quantity - ? where id = ?', units, goodsId);
  if (known === 0) throw new Refusal('商品不存在');
}
