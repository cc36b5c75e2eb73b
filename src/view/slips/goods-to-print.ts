/** The goods lines of a sale as every receipt shows them. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { setting } from '@/core/settings';
import { numbersFirst } from '@/printing/content/slip-text';
import { isShopBag } from '@/services/goods/codes';
import { costOf } from '@/services/goods/goods-cost';
import type { Money } from '@/services/money';

/** Several coupons on one line may each be worth something else. */
type PrintedLine = SalesGoodsLine & { amount?: Money };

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
  const heads = onePerClass<PrintedLine>(priced, (head, line) => {
    const amount = (head.amount ?? costOf([head])) + costOf([line]);
    return { ...head, salesNumber: head.salesNumber + line.salesNumber, totalPrice: amount, amount };
  });
  return { goodsList: numbersFirst(heads).map(([, line]) => line), gwdTotalPrice };
}

/** Where the shop wants that, coupons of one class share a line. Nothing else has a class. */
export function onePerClass<Line extends { classId?: string }>(
  lines: Line[],
  join: (head: Line, line: Line) => Line,
): Map<string, Line> {
  const merges = setting('isCouponMerge');
  const heads = new Map<string, Line>();
  for (const [place, line] of lines.entries()) {
    const key = (merges && line.classId) || `line ${place}`;
    const head = heads.get(key);
    heads.set(key, head ? join(head, line) : line);
  }
  return heads;
}
