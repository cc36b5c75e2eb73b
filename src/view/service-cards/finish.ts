/** What follows a use of a card or its refund once the store has it: records, slips and notices. None of them undoes it. */
import type { ServiceWriteOffResult } from '@/backend/contract/service-cards';
import { attempt } from '@/core/attempt';
import { showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { fileProof } from '@/global/member-proof/proofs';
import { moneyText } from '@/services/money';
import { member as notifyMember } from '@/services/people/notifications';
import { printAlike } from '@/view/slips/print-alike';
import { type CardRefund, nameOfWay, refundVoucher } from './card-refund';
import { isPeriodCard } from './fitting-cards';
import type { FoundCards } from './found-cards';
import { usesBefore, type WriteOffEnd } from './send-write-off';
import { oneUse } from './write-off-amounts';
import { amountText, useNotice, useVoucher } from './write-off-voucher';

/** Gives what was done, as the cashier reads it until the next customer. */
export function finishWriteOff(
  { writeOff, result, info }: Extract<WriteOffEnd, { end: 'done' }>,
  { halves, notifies }: Pick<FoundCards, 'halves' | 'notifies'>,
): string {
  const { revokes, member, quantity, card, copies } = writeOff;
  attempt('凭证', () => printAlike(useVoucher(writeOff, result, halves), copies));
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
  tellInPassing(revokes ? '服务撤销成功！' : info || '服务核销成功！');
  if (isPeriodCard(card)) return `${card.cardName}\n已登记使用`;
  const balance = result.totalAmountBalance * (result.cardPayType === 'M' ? 1 : oneUse);
  const [amount, left] = [quantity, balance].map((figure) =>
    amountText(result, figure, figure % oneUse !== 0),
  );
  return `${card.cardName}\n${revokes ? '已撤销' : '已核销'} ${amount}，剩余 ${left}`;
}

/** The till has died after the press: nobody has seen whether the card was used. */
export function tellUsesBefore(): void {
  const told = usesBefore().map(({ writeOff: { card, member, revokes }, isDone }) => {
    const what = `${member.name ?? ''} ${card.cardName} ${card.serviceNo}`;
    const done = `已${revokes ? '撤销' : '核销'}，凭证可在消费记录中补打`;
    return `${what}：${isDone ? done : '没有登记，可以重新操作'}`;
  });
  if (told.length > 0) showBox({ title: '上次操作中断', text: told.join('\n'), kind: 'warning' });
}

/** The money still has to be counted out. */
export function finishRefund(refund: CardRefund, told: Partial<ServiceWriteOffResult> | null): void {
  attempt('凭证', () => printAlike(refundVoucher(refund, told), refund.copies));
  const text = `退款 ${moneyText(refund.money)}（${nameOfWay(refund.payWay)}）`;
  showBox({ title: '操作成功', text, kind: 'success' });
}
