/** What books and points pay for each line of the goods. It belongs to the payment: the cart never sees it. */
import type { GoodsSalesPayDetail, LineShares, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Money } from '@/services/money';
import type { PayDialogState, PayShares } from '../pay-dialog-state';
import type { PayDialog } from '../pay-screen';
import type { PayWayKey } from '../payable';
import { dueNow } from '../received-money';

/** The goods as they are paid: copies that go to the store. */
export const sharedLines = ({ payable, state }: PayDialog): SalesGoodsLine[] =>
  payable.lines(state.bargain, state.shares.lines);

interface ToShare {
  lines: SalesGoodsLine[];
  goods: Money;
  freight: Money;
}

/** Over what the store shares a payment: the goods with their freight, or a freight alone. Null: over neither. */
export function toShare(pay: PayDialog): ToShare | null {
  const { total } = dueNow(pay);
  const lines = sharedLines(pay);
  if (pay.screen.books?.sells === 'freight') return { lines, goods: 0, freight: total };
  const { freight, freightDiscount } = pay.payable.due(pay.state.bargain);
  return lines.length > 0 ? { lines, goods: total, freight: freight - freightDiscount } : null;
}

/**
 * The store has shared anew what a way pays. What it doesn't name goes on being paid as it was, but not by that way: it
 * would count twice.
 */
export function takeShares(
  state: PayDialogState,
  payWay: PayWayKey,
  { lines, freight, leftForPoints }: Pick<PayShares, 'lines'> & Partial<PayShares>,
): void {
  dropShares(state, payWay);
  const named = new Set(lines.map(({ id }) => id));
  const { shares } = state;
  state.shares = {
    lines: [...shares.lines.filter(({ id }) => !named.has(id)), ...lines],
    freight: freight ?? shares.freight,
    leftForPoints: leftForPoints ?? shares.leftForPoints,
  };
}

/** Where books pay, the store's answer leaves out coupons, which go on paying for their lines. */
export const besideCoupons = ({ shares }: PayDialogState, lines: LineShares[]): LineShares[] =>
  lines.map(({ id, goodsSalesPayDetailList }) => {
    const before = shares.lines.find((line) => line.id === id)?.goodsSalesPayDetailList ?? [];
    const coupons = before.filter(({ payWay }) => payWay === 'brand_coupon');
    return { id, goodsSalesPayDetailList: [...coupons, ...goodsSalesPayDetailList] };
  });

/** The way pays nothing any more. */
export function dropShares({ shares }: PayDialogState, payWay: PayWayKey): void {
  const others = (details: GoodsSalesPayDetail[]) => details.filter((share) => share.payWay !== payWay);
  if (payWay === 'memberpay') delete shares.leftForPoints;
  shares.freight = others(shares.freight);
  shares.lines = shares.lines.map(({ id, goodsSalesPayDetailList }) => ({
    id,
    goodsSalesPayDetailList: others(goodsSalesPayDetailList),
  }));
}

const paidBy = (details: GoodsSalesPayDetail[], payWay: PayWayKey): Money =>
  details.reduce((sum, share) => (share.payWay === payWay ? sum + share.payMoney : sum), 0);

/** What the way pays for the goods, as far as it was shared over them. */
export const sharedOverGoods = ({ shares }: PayDialogState, payWay: PayWayKey): Money =>
  paidBy(
    shares.lines.flatMap((line) => line.goodsSalesPayDetailList),
    payWay,
  );

/** What the way pays for goods and freight together. */
export const sharedMoney = (state: PayDialogState, payWay: PayWayKey): Money =>
  paidBy(state.shares.freight, payWay) + sharedOverGoods(state, payWay);
