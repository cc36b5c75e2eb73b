/** What the store says against a card before it is used or given back. A question that the store refuses stops nobody. */
import { MEMBERS, SERVICE_CARDS } from '@/backend/contract/classes';
import type { ServiceCard } from '@/backend/contract/service-cards';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { heard } from '@/core/calls/silent-store';
import { warn } from '@/core/screen/message-boxes';

const elsewhere = {
  use: '该服务卡仅限指定门店使用，当前门店不可用！',
  ret: '该服务卡仅限在指定门店退卡，当前门店不能进行退卡操作！',
};

/** Where a question fails, the cashier reads why, and goes on. */
function toldIfFailed<D>(asked: Answer<D>): Extract<Answer<D>, { end: 'done' }> | null {
  const answer = heard(asked);
  if (answer.end === 'done') return answer;
  warn(refusalIn(answer), { kind: 'error' });
  return null;
}

export function isAllowCurrentShop(
  { memberCardTypeId, officeId }: ServiceCard,
  purpose: keyof typeof elsewhere,
): boolean {
  const call = [SERVICE_CARDS, 'isAllowCurrentShop'] as const;
  const answer = toldIfFailed(answerTo([...call, memberCardTypeId, officeId, purpose]));
  if (answer?.info !== 'notallow') return true;
  warn(elsewhere[purpose]);
  return false;
}

const REPAID = '3';

/** True: the card was bought on credit that isn't repaid yet, and can't be given back. */
export function isCreditPay({ serviceSalesNo }: ServiceCard): boolean {
  const credit = toldIfFailed(answerTo([MEMBERS, 'isCreditPay', serviceSalesNo]))?.data;
  if (!credit || credit.status === REPAID) return false;
  warn('使用信用卡支付购买的服务卡必须先按单还款完才可退卡！');
  return true;
}
