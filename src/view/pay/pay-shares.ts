/** What books and points pay for each line of the goods. It belongs to the payment: the cart never sees it. */
import type { GoodsSalesPayDetail, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { PayDialogState } from './pay-dialog-state';
import type { PayDialog } from './pay-screen';
import type { PayWayKey } from './payable';

/** The goods as they are paid: copies that go to the store. */
export function sharedLines({ payable, state }: PayDialog): SalesGoodsLine[] {
  const shares = new Map(state.shares.lines.map((line) => [line.id, line.goodsSalesPayDetailList]));
  return payable.lines().map((line) => ({ ...line, goodsSalesPayDetailList: shares.get(line.id) }));
}

/** The way pays nothing any more. */
export function dropShares({ shares }: PayDialogState, payWay: PayWayKey): void {
  const others = (details: GoodsSalesPayDetail[]) => details.filter((share) => share.payWay !== payWay);
  shares.freight = others(shares.freight);
  shares.lines = shares.lines.map(({ id, goodsSalesPayDetailList }) => ({
    id,
    goodsSalesPayDetailList: others(goodsSalesPayDetailList),
  }));
}

/** What the way pays for goods and freight together. */
export const sharedMoney = ({ shares }: PayDialogState, payWay: PayWayKey): number =>
  [...shares.freight, ...shares.lines.flatMap((line) => line.goodsSalesPayDetailList)].reduce(
    (sum, share) => (share.payWay === payWay ? sum + share.payMoney : sum),
    0,
  );
