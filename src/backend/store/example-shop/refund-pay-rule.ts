import type { RefundPayRule } from '@/backend/contract/returns';
import { type Db, first } from '../database';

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

export function refundPayRule(db: Db): RefundPayRule | null {
  const parameter = first<{ itemValue: string }>(
    db,
    'select itemValue from parameter where itemKey = ?',
    REFUND_RULE,
  );
  return parameter?.itemValue === 'true' ? rule : null;
}
