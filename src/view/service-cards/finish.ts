/** What follows a use of a card once the store has it: records, slips and notices. None of them undoes it. */
import type { ServiceWriteOffResult } from '@/backend/contract/service-cards';
import { attempt } from '@/core/attempt';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { fileProof } from '@/global/member-proof/proofs';
import { member as notifyMember } from '@/services/people/notifications';
import { printAlike } from '@/view/slips/print-alike';
import { isPeriodCard } from './fitting-cards';
import type { FoundCards } from './found-cards';
import { balanceAfter, isMoneyCard, oneUse, type WriteOff } from './write-off-amounts';
import { amountText, usedSlip, useNotice } from './write-off-slip';

/** A use as it was sent, with what its slip and its notice need, also after a restart. */
export interface SentUse extends Pick<FoundCards, 'halves' | 'notifies'> {
  writeOff: WriteOff;
}

/** The store's answer; `info` is in its own words. */
export type ToldUse = Partial<ServiceWriteOffResult> & { info?: string };

/** The result of a use, worked out from what was sent. */
export function resultOf(writeOff: WriteOff): ServiceWriteOffResult {
  const { card, member } = writeOff;
  const { serviceNo, cardName, cardTypeNo, cardPayType, expireTime, totalAmountBalance } = card;
  const after = balanceAfter(writeOff);
  return {
    serviceNo,
    cardName,
    cardTypeNo,
    cardPayType,
    expireTime,
    serviceSeqNo: '--',
    totalAmountBalance: isPeriodCard(card)
      ? totalAmountBalance
      : isMoneyCard(writeOff)
        ? after
        : after / oneUse,
    memberId: member.id,
    memberNo: member.no,
    msName: member.name,
    msMobile: member.mobile,
  };
}

/** Returns what was done, as the cashier reads it until the next customer. */
export function finishWriteOff({ writeOff, halves, notifies }: SentUse, told: ToldUse | null): string {
  const { revokes, member, quantity, card, copies } = writeOff;
  const own = resultOf(writeOff);
  // Where the store's answer names no owner, the slip names none.
  const result = told ? { ...own, memberId: undefined, ...told } : own;
  attempt('凭证', () => printAlike(usedSlip(writeOff, result, halves), copies));
  attempt('认证记录', () => {
    if (!setting('memberUseServiceCheck').includes('POS_')) return;
    const business = { businessNo: result.salesNo ?? '', businessDate: result.salesDate };
    fileProof(member, { ...business, businessType: revokes ? 'revokeService' : 'useService' });
  });
  attempt('通知', () => {
    const { msMobile = member.mobile } = result;
    if (notifies && msMobile)
      notifyMember(msMobile, 'serviceCardAmountChange', useNotice(writeOff, result, halves));
  });
  tellInPassing(revokes ? '服务撤销成功！' : told?.info || '服务核销成功！');
  if (isPeriodCard(card)) return `${card.cardName}\n已登记使用`;
  const balance = result.totalAmountBalance * (result.cardPayType === 'M' ? 1 : oneUse);
  const [amount, left] = [quantity, balance].map((figure) =>
    amountText(result, figure, figure % oneUse !== 0),
  );
  return `${card.cardName}\n${revokes ? '已撤销' : '已核销'} ${amount}，剩余 ${left}`;
}
