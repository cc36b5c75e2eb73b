/** Whether the shop's stock lets a quantity be sold, and the words when it doesn't. */
import { setting } from '@/core/settings';
import { moneyscale } from '@/services/money';
import type { SalesGoodsLine } from '../sale-state';

type Stocked = Pick<SalesGoodsLine, 'kindCode' | 'manageMode' | 'quantity'>;

/** The goods' kind begins with one of these. */
export const isKindListed = (goods: Pick<Stocked, 'kindCode'>, kinds: readonly string[]): boolean =>
  kinds.some((kind) => goods.kindCode?.startsWith(kind));

/** Goods whose stock the shop doesn't manage. */
export const isStockFree = (goods: Pick<Stocked, 'manageMode'>): boolean => Number(goods.manageMode) === 2;

/** Units beyond the stock, for units that are still to be handed over. */
export const unitsShort = (units: number, stock: number): number => Math.max(units - Math.max(stock, 0), 0);

/** Whether so many units can't be handed over from the shop's stock and may not be sold either. */
export const isShort = (goods: Stocked, units: number): boolean =>
  !setting('negativeStockFlag') &&
  !isStockFree(goods) &&
  !isKindListed(goods, setting('negativeSalesLimitByKind')) &&
  unitsShort(units, goods.quantity) > 0;

/** What a refused quantity falls back to. */
export function quantityInStock(line: SalesGoodsLine): number {
  if (setting('noShopStockSetOne')) return 1;
  return line.quantity > 0 ? line.quantity : line.depositNumber || line.salesNumber;
}

const yuan = (amount: number) => amount / moneyscale();

export const describeGoods = (goods: SalesGoodsLine): string =>
  `商品条码:${goods.barCode}\r\n${goods.goodsName}\r\n\r\n` +
  `零售价: ${yuan(goods.salesPrice)} 会员价: ${yuan(goods.memberPrice)}`;

export const stockRefusal = (stock: number, showStock: boolean): string =>
  showStock ? `库存不足! 当前数量：${stock}` : '库存不足!';

export const depositOffer = (stock: number, sold: number, picked: number, toDeposit: number): string =>
  `所选商品库存不足不能售卖，库存数量为 ${stock} ，销售数量为 ${sold}` +
  `${picked > 0 ? ` ，已经提货数量为 ${picked}` : ''} ，是否寄存商品数量 ${toDeposit}`;
