/** The goods lines of a sale as every receipt shows them. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { setting } from '@/core/settings';
import { numbersFirst } from '@/printing/content/slip-text';
import { isShopBag } from '@/services/goods/codes';

/** Shopping bags cost nothing in the sale, but print with the price that they have. */
export function goodsToPrint(lines: SalesGoodsLine[]) {
  const bags = setting('posGwdBarcode');
  let gwdTotalPrice = 0;
  const priced = lines.map((line) => {
    const { printPrice = 0, salesNumber } = line;
    if (!isShopBag(bags, line.barCode)) return line;
    gwdTotalPrice += printPrice * salesNumber;
    return { ...line, salesPrice: printPrice, dealPrice: printPrice };
  });
  return { goodsList: setting('isCouponMerge') ? onePerClass(priced) : priced, gwdTotalPrice };
}

/** Coupons of one class share a line; goods have no class. */
function onePerClass(lines: SalesGoodsLine[]): SalesGoodsLine[] {
  const heads = new Map<string, SalesGoodsLine>();
  for (const [place, line] of lines.entries()) {
    const key = line.classId || `line ${place}`;
    const head = heads.get(key);
    const salesNumber = line.salesNumber + (head?.salesNumber ?? 0);
    const totalPrice = line.totalPrice + (head?.totalPrice ?? 0);
    heads.set(key, { ...(head ?? line), salesNumber, totalPrice });
  }
  return numbersFirst(heads).map(([, line]) => line);
}
