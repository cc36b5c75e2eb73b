/** How lines of the cart meet, merge and change. Lines in, lines or figures out. */
import { isClickSendGoods, type Sale, type SalesGoodsLine } from '../sale-state';

/** How the shop credits guides: one for each sale, or one for each line. */
export interface GuideRules {
  shopContainer: boolean;
  posIdenticalPriceGoodsSupportDifferentSalesGuid: boolean;
  isAllowPromotionGoodsGuide: boolean;
  isAllowTicketGoodsGuide: boolean;
}

/** Lines of equal goods and price stay apart when their guides differ. */
export const isGuidePerLine = (rules: GuideRules): boolean =>
  rules.shopContainer && rules.posIdenticalPriceGoodsSupportDifferentSalesGuid;

export const mayHaveGuide = (line: SalesGoodsLine, rules: GuideRules): boolean =>
  !(line.ispromotion && !rules.isAllowPromotionGoodsGuide) &&
  !(line.ticketFlag && !rules.isAllowTicketGoodsGuide);

/** Where the goods would join the cart: the first equal line, or -1. */
export function findEqualLine(
  lines: readonly SalesGoodsLine[],
  goods: SalesGoodsLine,
  rules: GuideRules,
): number {
  const perLine = isGuidePerLine(rules);
  return lines.findIndex(
    (line) =>
      line.barCode === goods.barCode &&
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
    ...[line.barCode, line.dealPrice, line.goodsPackageId ?? '', perLine ? (line.guideNo ?? '') : ''],
    ...[Boolean(line.smgGoodsPrice), line.manualDiscount || ''],
  ]);

/** The other line's units, and the scan-to-buy orders that brought them, go over to this one. */
export function joinLine(line: SalesGoodsLine, other: SalesGoodsLine): void {
  line.salesNumber += other.salesNumber;
  line.checked ||= other.checked;
  for (const entry of (other.smgInfoStr ?? '').split(',')) {
    const cut = entry.lastIndexOf('_');
    const order = { salesId: entry.slice(0, cut), salesNumber: Number(entry.slice(cut + 1)) };
    if (cut > 0) Object.assign(line, withOrder(line, order));
  }
}

/** For each line the one that it has become a part of: itself, or the first that is equal. The first ones are changed. */
export function joinedInto(lines: readonly SalesGoodsLine[], rules: GuideRules): SalesGoodsLine[] {
  const perLine = isGuidePerLine(rules);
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
  rules: GuideRules,
): GuideFields {
  if (salesmanId) return { guideId: salesmanId };
  const last = lines.findLast((line) => line.guideId);
  if (!rules.shopContainer || goods.guideId || !last || !mayHaveGuide(goods, rules)) return {};
  const sibling = isGuidePerLine(rules) && lines.some((line) => line.barCode === goods.barCode);
  const { guideId, guideNo, guideName, exField2 } = last;
  return sibling ? { exField2 } : { guideId, guideNo, guideName, exField2 };
}

/** Adds a scan-to-buy order to the orders on a line; one that is there already counts once. */
export function withOrder(
  line: Pick<SalesGoodsLine, 'smgInfoStr' | 'smgInfoNumber'>,
  order: { salesId?: string; salesNumber?: number } | undefined,
): Pick<SalesGoodsLine, 'smgInfoStr' | 'smgInfoNumber'> {
  const { smgInfoStr = '', smgInfoNumber = 0 } = line;
  const units = Math.trunc(Number(order?.salesNumber ?? 0));
  if (!order?.salesId || !(units > 0)) return { smgInfoStr, smgInfoNumber };
  const entry = `${order.salesId}_${units}`;
  if (smgInfoStr.split(',').includes(entry)) return { smgInfoStr, smgInfoNumber };
  return { smgInfoStr: `${smgInfoStr}${entry},`, smgInfoNumber: Number(smgInfoNumber) + units };
}

/** A typed quantity: whole and at least 1. */
export function cleanQuantity(typed: unknown): number {
  const quantity = Math.trunc(Number(typed));
  return quantity > 0 ? quantity : 1;
}

/** Units that may still be taken back of a sold line. */
export const returnable = (line: SalesGoodsLine): number => line.salesNumber - (line.returnToltalNum ?? 0);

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

/** Why a line can't be changed by keys or touch, or undefined when it can. */
export function editRefusal(line: SalesGoodsLine, { mode, returned }: Sale): string | undefined {
  if (line.goodsPackageId) return '包商品不可编辑';
  if (line.ispromotion === '1' && !isClickSendGoods(line)) return '赠品不可编辑';
  if (line.ticketFlag) return '优惠券不可编辑';
  if (mode === 'return' && (line.depositPojo?.depositNumber ?? 0) > 0)
    return `寄存商品不允许通过键盘修改${returned?.exchange ? '换货' : '退货'}数量`;
  return undefined;
}
