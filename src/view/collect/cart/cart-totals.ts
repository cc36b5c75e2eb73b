/** What the cart costs: figures of the lines first, then of the whole. */
import { isShopBag } from '@/services/goods/codes';
import { serviceTotals, settledService } from '../modes/service-figures';
import { type CartTotals, isClickSendGoods, type Sale, type SalesGoodsLine } from '../sale-state';

export interface TotalRules {
  /** Barcodes of shopping bags, between commas. */
  posGwdBarcode: string;
  moneyscale: number;
}

/** The units that a line counts with: those sold, or those taken back now. */
export const unitsOf = (line: SalesGoodsLine, returnMode: boolean): number =>
  returnMode ? (line.salesReturnNo ?? 0) : line.salesNumber;

/** The fields that a line owes to its own state after any change. */
export function settledFields(
  line: SalesGoodsLine,
  returnMode: boolean,
  { posGwdBarcode }: TotalRules,
): Partial<SalesGoodsLine> {
  const isBag = !line.ticketId && isShopBag(posGwdBarcode, line.barCode);
  const fields: Partial<SalesGoodsLine> = {};
  if (line.ticketFlag) fields.salesNumber = 1;
  if (line.normalPrice || isBag) fields.disValue = '';
  if (line.normalPrice || (isBag && !isClickSendGoods(line))) fields.manualDiscount = '';
  if (isBag) Object.assign(fields, { printPrice: line.salesPrice, dealPrice: 0 });
  const units = returnMode ? (line.salesReturnNo ?? 0) : (fields.salesNumber ?? line.salesNumber);
  fields.totalPrice = units * (fields.dealPrice ?? line.dealPrice);
  return fields;
}

/** Amounts are taken to the hundredth of a yuan. */
const rounded = (amount: number) => Math.round(amount / 100) * 100;

interface Part {
  price: number;
  units: number;
}

const sum = (parts: readonly Part[]) => ({
  price: parts.reduce((total, { price, units }) => total + price * units, 0),
  count: parts.reduce((total, { price, units }) => total + (price >= 0 ? units : 0), 0),
});

/** The totals of a sale whose lines are settled. */
export function cartTotals(sale: Sale, { moneyscale }: TotalRules): CartTotals {
  const { mode, returned } = sale;
  if (mode === 'service') {
    const { totalPrice, totalCount } = serviceTotals(sale.salesServiceList.map(settledService));
    return { totalPrice: rounded(totalPrice), totalCount, totalOldPrice: 0 };
  }
  if (mode === 'card') {
    const { price, count } = sum(
      sale.cardGoodsList.map(({ amount }) => ({ price: Number(amount), units: 1 })),
    );
    return { totalPrice: rounded(price), totalCount: count, totalOldPrice: 0 };
  }
  const returnMode = mode === 'return';
  const { price, count } = sum(
    sale.salesGoodsList.map((line) => ({ price: line.dealPrice, units: unitsOf(line, returnMode) })),
  );
  const retail = returnMode
    ? 0
    : sum(sale.salesGoodsList.map((line) => ({ price: line.salesPrice, units: line.salesNumber }))).price;
  const fullReturn = returnMode && returned?.exchange && returned.scale === 'FULL' && returned.sale;
  return {
    totalPrice: rounded(fullReturn ? fullReturn.realPay : price),
    totalCount: count,
    totalOldPrice: retail / moneyscale,
  };
}
