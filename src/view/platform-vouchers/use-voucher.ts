/** Leads to the screen where a customer uses what he got for a voucher. */
import type { GroupVerifyResult } from '@/backend/contract/third-platform-group-utils';
import { leave, openScreen } from '@/core/screen/navigation';
import { openCardsOfSale } from '@/view/service-cards/cards-of-sale';
import type { SentVoucher } from './redeem-voucher';

const screens: Record<string, string> = {
  service: '/collect/index?model=serviceModel',
  super: '/supermember/index',
};

/** What can be used now, with the words for it; null for goods. */
export function useOf(
  { member }: SentVoucher,
  { entityType, sendTicketList = [], serviceCardList = [] }: GroupVerifyResult,
): { text: string; open(): unknown } | null {
  const [card] = serviceCardList;
  if (entityType === 'S' && card)
    return {
      text: '使用服务卡',
      open: () => openCardsOfSale({ mobile: card.msMobile, salesNo: card.serviceSalesNo }),
    };
  if (entityType !== 'T') return null;
  return {
    text: '使用优惠券',
    open() {
      leave('verifyMobile', member.mobile ?? '');
      return openScreen(screens[sendTicketList[0]?.classifyMode ?? ''] ?? '/collect/index');
    },
  };
}
