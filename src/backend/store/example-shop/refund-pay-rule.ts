import type { RefundPayRule } from '@/backend/contract/returns';
import type { Db } from '../database';
import { parameterValue } from '../records/shop/parameters';

/** Switches the shop's rule on. */
export const REFUND_RULE = 'posRefundPayRule';

/** Each way takes its money back, unless it stands here: then the customer gets it another way. */
const rule: RefundPayRule = {
  goodsSalesPayConfig: { backtrackMode: '1' },
  goodsSalesPayConfigDetailList: [
    { payWay: 'unionpay', useReturnPayWay: 'unionpay,cash', defaultReturnPayWay: 'unionpay' },
    { payWay: 'citypay', useReturnPayWay: 'unionpay,transfer', defaultReturnPayWay: 'transfer' },
  ],
};

export const refundPayRule = (db: Db): RefundPayRule | null =>
  parameterValue(db, REFUND_RULE) === 'true' ? rule : null;
