/** What the goods query found, made ready for the cart. */

import { machineTax } from '@/core/start/registration';
import type { OrderLine } from '../cart/add-to-cart';
import type { GoodsBaseRecord, SalesGoodsLine } from '../sale-state';
import { withOrder } from '../scan-to-buy/orders-in-cart';

/** The order or the package that brings goods which nobody scanned one by one. */
export interface GoodsSource {
  order?: OrderLine & { goodsId: string };
  package?: { goodsId: string; packageId: string; packageName: string };
}

/** A hit as a line that isn't in the cart yet. A box or case code brings its units along. */
export const lineFromHit = (hit: GoodsBaseRecord & Partial<SalesGoodsLine>): SalesGoodsLine => ({
  ...hit,
  salesNumber: hit.salesNumber ?? 1,
  dealPrice: hit.salesPrice,
  totalPrice: hit.salesPrice,
  oriSLevelMmberPrice: hit.memberPrice,
  plainMemberPrice: hit.plainMemberPrice ?? hit.memberPrice,
});

/** The line with the marks of its order or package. */
export function withSource(line: SalesGoodsLine, { order, package: pack }: GoodsSource): SalesGoodsLine {
  const marked = order ? { ...line, ...withOrder(line, order) } : line;
  if (!pack) return marked;
  const { packageId, packageName } = pack;
  const named = (name: string) => (packageName ? `[${packageName}]-${name}` : name);
  return {
    ...marked,
    goodsPackageId: packageId,
    goodsPackageName: packageName,
    goodsName: named(line.goodsName),
    ...(line.goodsFullName && { goodsFullName: named(line.goodsFullName) }),
  };
}

export const isBoxCode = ({ barCodeType = '' }: GoodsBaseRecord): boolean =>
  ['boxbarcode', 'casebarcode'].includes(barCodeType);

/** A box or case stands for the pieces in it, whatever count was typed before its code. */
export const unitsMeant = (
  goods: GoodsBaseRecord & { salesNumber?: number },
  count?: number,
): number | undefined => (isBoxCode(goods) ? goods.salesNumber : count);

/** The goods' invoicing attribute is another one than the till's. */
export const isInvoicedElsewhere = (goods: GoodsBaseRecord): boolean =>
  machineTax() !== '' && goods.exField3 !== machineTax();

/** Whether a till that sells only goods of its own attribute may sell these. */
export const isSoldHere = (goods: GoodsBaseRecord): boolean =>
  !isInvoicedElsewhere(goods) || goods.exField1 === 'nomust';

type Sortable = string | number | null | undefined;

/** Orders values as the choice dialog does: nothing counts as 0, numbers stand before texts. */
export function compareValues(one: Sortable, other: Sortable): number {
  const [a, b] = [one || 0, other || 0];
  if (typeof a !== typeof b) return typeof a < typeof b ? -1 : 1;
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
