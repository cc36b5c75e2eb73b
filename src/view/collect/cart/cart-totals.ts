/** What the cart costs: figures of the lines first, then of the whole. */
import type { ReturnLine } from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { isShopBag } from '@/services/goods/codes';
import { isWhole } from '@/view/refund/route-rules';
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

/**
 * The fields of a line that follow from its others after any change. All that they depend on is read here at once, also
 * where it makes no difference: a watcher would miss the change of what wasn't read.
 */
export function settledFields(
  line: SalesGoodsLine,
  returnMode: boolean,
  { posGwdBarcode }: TotalRules,
): Partial<SalesGoodsLine> {
  const { salesPrice, dealPrice, salesNumber, salesReturnNo = 0, disValue, manualDiscount } = line;
  const isBag = !line.ticketId && isShopBag(posGwdBarcode, line.barCode);
  const price = isBag ? 0 : dealPrice;
  const sold = line.ticketFlag ? 1 : salesNumber;
  const hasNoDiscount = line.normalPrice || (isBag && !isClickSendGoods(line));
  return {
    salesNumber: sold,
    dealPrice: price,
    totalPrice: price * (returnMode ? salesReturnNo : sold),
    disValue: line.normalPrice || isBag ? '' : disValue,
    manualDiscount: hasNoDiscount ? '' : manualDiscount,
    ...(isBag && { printPrice: salesPrice }),
  };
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

/** The sale that is exchanged whole is worth what was paid for it. A part of a sale is worth what its lines cost. */
export function exchangedWhole({ mode, returned, salesGoodsList }: Sale): GoodsSales | null {
  const lines = salesGoodsList as ReturnLine[];
  return mode === 'return' && returned?.exchange && isWhole({ ...returned, lines }) ? returned.sale : null;
}

/** The totals of a sale whose lines are settled. */
export function cartTotals(sale: Sale, { moneyscale }: TotalRules): CartTotals {
  const { mode } = sale;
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
  return {
    totalPrice: rounded(exchangedWhole(sale)?.realPay ?? price),
    totalCount: count,
    totalOldPrice: retail / moneyscale,
  };
}
