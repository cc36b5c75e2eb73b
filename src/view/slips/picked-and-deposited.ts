/** What the customer of a released pre-sale order has fetched already, and what stays in the shop for him. */
import type { DepositDetail, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { PrintGoodsLine } from '@/printing/content/print-data';

export interface PickedOrder {
  goodsPickedList?: { goodsId: string; pickNumber: number }[];
}

/** Units of a goods that stay in the shop. */
export type UnitsLeft = Pick<DepositDetail, 'goodsId' | 'depositNumber'>;

type PickedLine = SalesGoodsLine & Required<Pick<PrintGoodsLine, 'pickNumber' | 'depositingNumber'>>;

/** Goods that stand on several lines fill these in their order. */
export function fillPickAndDepositNumber(
  { goodsPickedList = [] }: PickedOrder,
  lines: SalesGoodsLine[],
  staying: UnitsLeft[],
): PickedLine[] {
  const picked = unitsByGoods(goodsPickedList, ({ pickNumber }) => pickNumber);
  const deposited = unitsByGoods(staying, ({ depositNumber }) => depositNumber);

  /** Takes up to so many units out of what is left of the goods. */
  function take(from: Map<string, number>, goodsId: string, room: number): number {
    const left = from.get(goodsId) ?? 0;
    const taken = Math.max(0, Math.min(left, room));
    from.set(goodsId, left - taken);
    return taken;
  }

  return lines.map((line) => {
    const { goodsId, salesNumber, dealPrice } = line;
    const known = line.pickNumber || 0;
    const isPicked = dealPrice >= 0 && picked.has(goodsId);
    const pickNumber = isPicked ? take(picked, goodsId, Math.min(known || salesNumber, salesNumber)) : known;
    const depositingNumber = take(deposited, goodsId, salesNumber - pickNumber);
    return { ...line, pickNumber, depositingNumber };
  });
}

function unitsByGoods<T extends { goodsId: string }>(list: T[], units: (of: T) => number) {
  const known = new Map<string, number>();
  for (const each of list) known.set(each.goodsId, (known.get(each.goodsId) ?? 0) + units(each));
  return known;
}
