/** Tells a member by SMS which coupons a saved business used, and that it gave him new ones. */
import { memberTicket } from '@/services/people/notifications';

export function dealMemberTicketSms(
  memberId: string,
  businessType: string,
  /** "Y" when the business gave coupons. */
  isSendTicket: string | undefined,
  documentNo: string,
  usedCoupons: { ticketId?: unknown }[] = [],
): void {
  try {
    const used = ['sales', 'service'].includes(businessType)
      ? usedCoupons.flatMap(({ ticketId }) => (ticketId ? `,${ticketId}` : [])).join('')
      : '';
    if (used) memberTicket(memberId, businessType, 'use', used);
    if (isSendTicket === 'Y') memberTicket(memberId, businessType, 'send', documentNo);
  } catch (failure) {
    console.error('券短信出错', failure);
  }
}
