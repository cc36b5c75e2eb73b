/** Why a card can't be used or given back. A question that the store refuses stops nobody. */
import { MEMBERS, SERVICE_CARDS, SERVICES } from '@/backend/contract/classes';
import type { ServiceCard } from '@/backend/contract/service-cards';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { heard } from '@/core/calls/silent-store';
import { type BoxOptions, showBox, warn } from '@/core/screen/message-boxes';
import { isPeriodCard } from './fitting-cards';

type Reason = (card: ServiceCard) => BoxOptions | null;

export const noPeriodBack: BoxOptions = { title: '期卡暂不支持撤销操作！', kind: 'warning' };

const forPeriod: Reason = (card) => (isPeriodCard(card) ? noPeriodBack : null);

const outOfHours: Reason = ({ memberCardTypeId }) => {
  const answer = heard(answerTo([SERVICES, 'checkCardTypeUseTimeFlag', memberCardTypeId]));
  const told = answer.end === 'done' ? answer.data : null;
  return told?.checkFlag === false ? { text: told.reason, kind: 'warning' } : null;
};

/** Only a card for a period has a limit to its uses, each day and in all. */
const usedUp =
  (
    limit: 'limitDayCount' | 'limitAllCount',
    method: 'queryServiceCardDayCount' | 'queryServiceCardAllCount',
    title: string,
  ): Reason =>
  (card) => {
    if (!isPeriodCard(card) || !card[limit]) return null;
    const answer = heard(answerTo([SERVICES, method, card.serviceNo]));
    const uses = Number((answer.end === 'done' && answer.data) || 0);
    return uses >= Number(card[limit]) ? { title, kind: 'warning' } : null;
  };

/** Where a question fails, the cashier reads why, and goes on. */
function toldIfFailed<D>(asked: Answer<D>): Extract<Answer<D>, { end: 'done' }> | null {
  const answer = heard(asked);
  if (answer.end === 'done') return answer;
  warn(refusalIn(answer), { kind: 'error' });
  return null;
}

const warning = (text: string): BoxOptions => ({ title: '操作提示', text, kind: 'warning' });

const onlyElsewhere =
  (purpose: 'use' | 'ret', text: string): Reason =>
  ({ memberCardTypeId, officeId }) => {
    const call = [SERVICE_CARDS, 'isAllowCurrentShop', memberCardTypeId, officeId, purpose] as const;
    return toldIfFailed(answerTo(call))?.info === 'notallow' ? warning(text) : null;
  };

const REPAID = '3';

const onCredit: Reason = ({ serviceSalesNo }) => {
  const credit = toldIfFailed(answerTo([MEMBERS, 'isCreditPay', serviceSalesNo]))?.data;
  if (!credit || credit.status === REPAID) return null;
  return warning('使用信用卡支付购买的服务卡必须先按单还款完才可退卡！');
};

const usedElsewhere = onlyElsewhere('use', '该服务卡仅限指定门店使用，当前门店不可用！');

/** In the order in which they are asked. */
const reasons = {
  use: [
    outOfHours,
    usedElsewhere,
    usedUp('limitDayCount', 'queryServiceCardDayCount', '当前卡每天的使用次数已满'),
    usedUp('limitAllCount', 'queryServiceCardAllCount', '当前卡总的使用次数已满'),
  ],
  takeUseBack: [forPeriod, usedElsewhere],
  giveBack: [onCredit, onlyElsewhere('ret', '该服务卡仅限在指定门店退卡，当前门店不能进行退卡操作！')],
};

/** True: the cashier reads the first reason against it, and the others aren't asked. */
export function isRefused(purpose: keyof typeof reasons, card: ServiceCard): boolean {
  let refusal: BoxOptions | null = null;
  for (const reason of reasons[purpose]) refusal ??= reason(card);
  if (refusal) showBox(refusal);
  return refusal !== null;
}
