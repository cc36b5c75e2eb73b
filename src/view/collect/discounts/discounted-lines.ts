/** Which lines a discount changes, what it is measured against, and what it leaves on them. */
import { setting } from '@/core/settings';
import { isShopBag } from '@/services/goods/codes';
import type { Money } from '@/services/money';
import { unitsOf } from '../cart/cart-totals';
import {
  checkedLine,
  isClickSendGoods,
  type Sale,
  type SalesGoodsLine,
  type ServiceLine,
} from '../sale-state';
import { sumOf } from './bill-discount';
import type { DiscountBase } from './discount-figures';

export interface DiscountedLine {
  line: SalesGoodsLine | ServiceLine;
  name: string;
  base: DiscountBase;
  /** What a unit costs now. */
  now: Money;
  /** The fields that hold a new price of a unit. */
  priced(price: Money, of: 'line' | 'bill'): Partial<SalesGoodsLine & ServiceLine>;
}

/** How the store tells a discount on the line from one on the whole bill. */
const marks = { line: 'DZ', bill: 'ZZ' };

const goodsLine =
  ({ mode, returned }: Sale) =>
  (line: SalesGoodsLine): DiscountedLine => {
    const comesBack = mode === 'return';
    // Goods that come back are worth what they cost.
    const price = comesBack && returned?.sale ? (line.zOriDealPrice ?? line.dealPrice) : line.salesPrice;
    const units = unitsOf(line, comesBack);
    return {
      line,
      name: line.goodsName,
      base: { price, units },
      now: line.dealPrice,
      priced: (dealPrice, of) => ({
        dealPrice,
        oriDealPrice: dealPrice,
        manualDiscount: marks[of],
        disValue: Math.round((line.oriSalesPrice ?? line.salesPrice) - dealPrice),
      }),
    };
  };

const serviceLine = (line: ServiceLine): DiscountedLine => ({
  line,
  name: line.cardName ?? '',
  now: line.transactionPrice,
  base: { price: Math.round(line.price), units: line.cardNumber },
  priced: (transactionPrice, of) => ({
    transactionPrice,
    disFlag: marks[of],
    discountPrice: Math.round(line.price - transactionPrice),
  }),
});

/** Gifts of the cashier and shopping bags cost nothing, whatever the bill comes to. */
const countsInBill = (line: SalesGoodsLine) =>
  !isClickSendGoods(line) && !isShopBag(setting('posGwdBarcode'), line.barCode);

export function discountedLines(sale: Sale, of: 'line' | 'bill'): DiscountedLine[] {
  const chosen = checkedLine(sale);
  if (sale.mode === 'service')
    return sale.salesServiceList.filter(({ checked }) => of === 'bill' || checked).map(serviceLine);
  const lines = of === 'line' ? [chosen!] : sale.salesGoodsList.filter(countsInBill);
  return lines.map(goodsLine(sale)).filter(({ base }) => base.units > 0);
}

export const wholeBase = (lines: readonly DiscountedLine[], of: 'line' | 'bill'): DiscountBase =>
  of === 'line' ? lines[0]!.base : { price: sumOf(lines.map(({ base }) => base)), units: 1 };
