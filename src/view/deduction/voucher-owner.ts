/** Whose vouchers are shown, and what he can have now. */
import { VOUCHERS } from '@/backend/contract/classes';
import type { DeductionTicketClass } from '@/backend/contract/deduction-ticket-service';
import { askStore } from '@/view/records/ask-store';

export interface VoucherOwner {
  /** Where no member was found, the text that was typed: the store may have vouchers for it. */
  memberId: string;
  usable: DeductionTicketClass[];
  notUsable: DeductionTicketClass[];
  /** The store hasn't told what he has. */
  isUntold?: boolean;
}

export const nobody: VoucherOwner = { memberId: '', usable: [], notUsable: [] };

const nothing = { goodsTicketClassifyList: [], goodsTicketClassifyNotUseList: [] };

/** The owner with the vouchers that he has now; without any where the store doesn't tell. */
export function ownerOf(memberId: string): VoucherOwner {
  const found = askStore(null, [VOUCHERS, 'queryDeductionTickets', memberId], (data) => data ?? nothing);
  return {
    memberId,
    isUntold: found === null,
    usable: found?.goodsTicketClassifyList ?? [],
    notUsable: found?.goodsTicketClassifyNotUseList ?? [],
  };
}
