/** How lines of the cart meet, merge and change. Lines in, lines or figures out. */
import { setting } from '@/core/settings';
import { returnable } from '@/view/returns/return-lines';
import { isGuidePerLine, mayHaveGuide } from '../guides/guide-rules';
import { isClickSendGoods, type Sale, type SalesGoodsLine } from '../sale-state';
import { ordersOn, withOrder } from '../scan-to-buy/orders-in-cart';

type Goods = Pick<SalesGoodsLine, 'goodsId' | 'barCode'>;

/** Some goods have no barcode, or share it with others; and a box of them has one of its own. */
export const isSameGoods = (one: Goods, other: Goods): boolean =>
  one.goodsId === other.goodsId && one.barCode === other.barCode;

/** Where the goods would join the cart: the first equal line, or -1. */
export function findEqualLine(lines: readonly SalesGoodsLine[], goods: SalesGoodsLine): number {
  const perLine = isGuidePerLine();
  return lines.findIndex(
    (line) =>
      isSameGoods(line, goods) &&
      line.dealPrice === goods.dealPrice &&
      (!perLine || (line.guideNo ?? '') === (goods.guideNo ?? '')) &&
      (line.goodsPackageId ?? '') === (goods.goodsPackageId ?? '') &&
      (!goods.ticketId || line.ticketId === goods.ticketId) &&
      !isClickSendGoods(line),
  );
}

/** Gifts, coupons and what they cover stand for themselves: what one line has must not fall to another. */
const standsAlone = (line: SalesGoodsLine): boolean =>
  line.ispromotion === '1' ||
  Boolean(line.ticketFlag || line.ticketId || line.inTicketFlag || line.inPromotion);

/** Lines with one key are the same goods at the same price. An agreed price may be the usual one by chance. */
const equalityOf = (line: SalesGoodsLine, perLine: boolean): string =>
  JSON.stringify([
    line.goodsId,
    line.barCode,
    line.dealPrice,
    line.goodsPackageId ?? '',
    perLine ? (line.guideNo ?? '') : '',
    Boolean(line.smgGoodsPrice),
    line.manualDiscount || '',
  ]);

/** The other line's units, and the scan-to-buy orders that brought them, go over to this one. */
function joinLine(line: SalesGoodsLine, other: SalesGoodsLine): void {
  line.salesNumber += other.salesNumber;
  line.checked ||= other.checked;
  for (const order of ordersOn(other)) Object.assign(line, withOrder(line, order));
}

/** For each line the one that it has become a part of: itself, or the first that is equal. The first ones are changed. */
export function joinedInto(lines: readonly SalesGoodsLine[]): SalesGoodsLine[] {
  const perLine = isGuidePerLine();
  const firsts = new Map<string, SalesGoodsLine>();
  return lines.map((line) => {
    if (standsAlone(line)) return line;
    const key = equalityOf(line, perLine);
    const first = firsts.get(key);
    if (first) joinLine(first, line);
    else firsts.set(key, line);
    return first ?? line;
  });
}

type GuideFields = Pick<SalesGoodsLine, 'guideId' | 'guideNo' | 'guideName' | 'exField2'>;

/** The guide fields that a new line takes from the sale's guide or from the last line that has one. */
export function inheritedGuide(
  lines: readonly SalesGoodsLine[],
  goods: SalesGoodsLine,
  salesmanId: string,
): GuideFields {
  if (salesmanId) return { guideId: salesmanId };
  const last = lines.findLast((line) => line.guideId);
  if (!setting('shopContainer') || goods.guideId || !last || !mayHaveGuide(goods)) return {};
  const sibling = isGuidePerLine() && lines.some((line) => isSameGoods(line, goods));
  const { guideId, guideNo, guideName, exField2 } = last;
  return sibling ? { exField2 } : { guideId, guideNo, guideName, exField2 };
}

/** A typed quantity: whole and at least 1. */
export function cleanQuantity(typed: unknown): number {
  const quantity = Math.trunc(Number(typed));
  return quantity > 0 ? quantity : 1;
}

/** One unit more or less, or undefined when the line stays as it is. Stock is not looked at here. */
export function steppedQuantity(
  line: SalesGoodsLine,
  step: 1 | -1,
  { mode, returned }: Sale,
): number | undefined {
  if (mode !== 'return') {
    const quantity = line.salesNumber + step;
    return quantity >= 1 ? quantity : undefined;
  }
  if (line.ticketFlag || returned?.scale === 'FULL') return undefined;
  const quantity = (line.salesReturnNo ?? 0) + step;
  const least = returned?.sale ? 0 : 1;
  const most = returned?.sale ? returnable(line) : Number.POSITIVE_INFINITY;
  return quantity >= least && quantity <= most ? quantity : undefined;
}

/** Which line is chosen after the one at `position` has gone; undefined for an empty list. */
export const chosenAfterRemoval = <T>(left: readonly T[], position: number): T | undefined =>
  left[Math.max(position - 1, 0)];

/** Packages and promotions say how many of their goods there are; undefined where the cashier may change it. */
export function countRefusal(line: SalesGoodsLine): string | undefined {
  if (line.goodsPackageId) return '包商品不可编辑';
  return line.ispromotion === '1' && !isClickSendGoods(line) ? '赠品不可编辑' : undefined;
}

/** Why a line can't be stepped by keys or touch, or undefined when it can. */
export function editRefusal(line: SalesGoodsLine, { mode, returned }: Sale): string | undefined {
  const refusal = countRefusal(line);
  if (refusal) return refusal;
  if (line.ticketFlag) return '优惠券不可编辑';
  if (mode === 'return' && (line.depositPojo?.depositNumber ?? 0) > 0)
    return `寄存商品不允许通过键盘修改${returned?.exchange ? '换货' : '退货'}数量`;
  return undefined;
}
