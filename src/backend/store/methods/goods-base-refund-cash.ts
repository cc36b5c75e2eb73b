/*
 * Tells whether the rebate a sale earned can still be taken back from the member's rebate balance.
 */
import type { GoodsBaseRefundCash } from '@/backend/contract/goods-base-refund-cash';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Reply } from '../answer';
import { YUAN } from '../money';
import { rebateOf } from '../records/returns/rebates';
import type { Shop } from '../records/shop/shop';

const yuan = (money: number) => (money / YUAN).toFixed(2);

export const goodsBaseRefundCash = ({ db }: Shop): Answering<GoodsBaseRefundCash> => ({
  refundCash: (header) => {
    // A sale without a rebate, or a missing book, counts as 0.
    const { earned = 0, book } = rebateOf(db, fromJson(header).salesNo ?? '') ?? {};
    const held = book?.balance ?? 0;
    // An equal balance suffices: 500 earned against 500 held answers '0', against 499 '2'.
    return earned > held
      ? new Reply(`该单返利${yuan(earned)}元，会员返利余额${yuan(held)}元，不足扣回，请先充值返利`, {
          info: '2',
        })
      : new Reply(null, { info: '0' });
  },
});
