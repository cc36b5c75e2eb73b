import type { OnlineStage } from './online-payment';

/** What is known of the money that a customer's phone was asked for. */
type OnlineMoney = 'notTaken' | 'unknown' | 'taken';

/** Null before the first attempt. */
export function onlineMoney(stage: OnlineStage | null): OnlineMoney | null {
  if (!stage) return null;
  if (stage.confirmed) return 'taken';
  if (stage.uncertain) return 'unknown';
  return stage.attempts > 0 ? 'notTaken' : null;
}

/** What the cashier reads about it, and what the next confirmation does. */
export const moneyTexts: Record<OnlineMoney, { note: string; act: string }> = {
  notTaken: { note: '顾客没有被扣款', act: '重新支付' },
  unknown: { note: '还不知道顾客是否已付款，请勿另收现金', act: '查询付款结果' },
  taken: { note: '顾客已付款，请勿再收款', act: '完成入账' },
};
