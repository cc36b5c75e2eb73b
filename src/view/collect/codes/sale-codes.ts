/** The codes of the goods in the cart: a row for each unit, whichever lines the units stand on. */
import { toRaw } from 'vue';
import { setting } from '@/core/settings';
import {
  type CodedUnits,
  type CodePlace,
  type CodeRules,
  firstCodeFault,
  goodsRules,
} from '@/view/codes/code-faults';
import { type CodedGoods, fieldsOf, missingCodes, noCode, rowsFor } from '@/view/codes/code-rows';
import { unitsOf } from '../cart/cart-totals';
import type { Cashier } from '../cashier';
import { isOfSale, type Sale, type SalesGoodsLine, type SecurityCodeRow, sellsGoods } from '../sale-state';

interface CodedInCart {
  /** The first line of the goods. */
  line: SalesGoodsLine;
  all: number;
  /** What stays in the shop gets its codes when it is picked up. */
  needed: number;
}

/** The goods whose pieces need codes, by goods id. */
export function codedInCart({ salesGoodsList, mode, handOver }: Sale): Map<string, CodedInCart> {
  const goods = new Map<string, CodedInCart>();
  const isOff = mode === 'return' && setting('refundNeedBottomCode') === 'nocheck';
  if (!setting('isSecurityCodeFlag') || isOff) return goods;
  for (const line of salesGoodsList) {
    if (fieldsOf(line).length === 0) continue;
    const all = unitsOf(line, mode === 'return') + (goods.get(line.goodsId)?.all ?? 0);
    goods.set(line.goodsId, { line: goods.get(line.goodsId)?.line ?? line, all, needed: all });
  }
  for (const { goodsId, depositNumber } of handOver.depositList) {
    const deposited = goods.get(goodsId);
    if (deposited) deposited.needed -= depositNumber;
  }
  if (handOver.isDeposit) for (const coded of goods.values()) coded.needed = 0;
  return goods;
}

/** The code rows for the screen, which follows their changes. */
export const shownRows = ({ codes }: Sale, goodsId: string): SecurityCodeRow[] =>
  codes.salesGoodsDetailExtendListData[goodsId] ?? [];

/** The code rows as they are stored, to be put back with changes. */
export const storedRows = ({ codes }: Sale, goodsId: string): SecurityCodeRow[] =>
  toRaw(codes.salesGoodsDetailExtendListData)[goodsId] ?? [];

/** Units that still lack a code, by goods id. */
export const lackingUnits = (sale: Sale): Map<string, number> =>
  new Map(
    [...codedInCart(sale)].map(([goodsId, { needed }]) => [
      goodsId,
      missingCodes(shownRows(sale, goodsId), needed),
    ]),
  );

/** The store has to look at changed codes before the payment. */
export function putRows(sale: Sale, goodsId: string, rows: SecurityCodeRow[]): void {
  const others = toRaw(sale.codes.salesGoodsDetailExtendListData);
  sale.codes = {
    salesGoodsDetailExtendListData: { ...others, [goodsId]: rows },
    verifyBottonCodeFlag: true,
  };
}

/** The code on the label of goods that have just joined the cart goes into a row. */
export function takeScannedCode(sale: Sale, goods: CodedGoods): void {
  const coded = codedInCart(sale).get(goods.goodsId);
  if (coded) putRows(sale, goods.goodsId, rowsFor(goods, coded.all, storedRows(sale, goods.goodsId)));
}

/** After every change of the cart, or of what stays in the shop. Goods that have left take their rows along. */
export function followUnits(sale: Sale, goods: Map<string, CodedInCart>): void {
  if (!setting('isSecurityCodeFlag')) return;
  const before = toRaw(sale.codes.salesGoodsDetailExtendListData);
  const rows: typeof before = {};
  for (const [goodsId, { line, all }] of goods)
    rows[goodsId] = rowsFor({ ...line, ...noCode }, all, before[goodsId] ?? []);
  if (
    Object.keys({ ...before, ...rows }).some((goodsId) => before[goodsId]?.length !== rows[goodsId]?.length)
  )
    sale.codes = { salesGoodsDetailExtendListData: rows, verifyBottonCodeFlag: true };
  for (const line of sale.salesGoodsList) {
    const coded = goods.get(line.goodsId);
    if (coded) line.securityItemFlag = missingCodes(shownRows(sale, line.goodsId), coded.needed) === 0;
  }
}

/** Opens the dialog for these goods, after those that are being asked for. */
export function askForCodes({ sale, screen }: Cashier, goodsId: string, at?: CodePlace): void {
  const isWanted = screen.wantedCodes.some((wanted) => wanted.goodsId === goodsId);
  if (!isWanted && !sale.handOver.isDeposit && codedInCart(sale).has(goodsId))
    screen.wantedCodes.push({ goodsId, at });
}

/** The coded goods as the checks take them; null where nobody asks for codes. */
export function codesToCheck(sale: Sale): CodedUnits[] | null {
  if (!sellsGoods(sale) || !setting('isSecurityCodeFlag') || sale.handOver.isDeposit) return null;
  return [...codedInCart(sale)].map(([goodsId, { line, all, needed }]) => ({
    goodsId,
    goodsName: line.goodsName,
    securityCodeFlag: line.securityCodeFlag,
    rows: shownRows(sale, goodsId),
    needed,
    mayLack: isOfSale(sale) ? 'isKnown' : needed < all ? 'staysHere' : undefined,
  }));
}

const incomplete: Record<string, string> = {
  '1': '存在序列号和防伪码填写不完整',
  '2': '存在识别序列号或防伪码填写不完整',
};

/** The codes are checked once more when the money is there, with shorter texts. */
const inFewerWords: CodeRules = {
  ...goodsRules,
  words: {
    ...goodsRules.words,
    lacking: ({ goodsName, securityCodeFlag = '' }) => `商品[${goodsName}]${incomplete[securityCodeFlag]}`,
  },
};

/** Null when each piece that leaves the shop has its codes. */
export const codeFault = (sale: Sale): string | null =>
  firstCodeFault(codesToCheck(sale) ?? [], inFewerWords)?.text ?? null;
