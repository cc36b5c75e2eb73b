/** All that differs between the sale of a paid membership and its renewal. */
import type { SuperMemberSaleType } from '@/backend/contract/ms-super-member-util';

interface MembershipKind {
  /** The word for it, in texts and for vouchers that bring coupons. */
  act: '购买' | '续费';
  /** The grades depend on the member and on what he has already. Otherwise everybody can have all of them. */
  gradesOfMember: boolean;
  /** Another screen may have left the mobile of its member. */
  takesLeft: boolean;
  /** What the payment is for, as the provider is told. */
  purpose: string;
  /** The kind of business under which the member's proof is filed. */
  proof: string;
  slip: { title: string; namesMemberId: boolean };
  /** The store is told in a field of its own whether the change goes to the member's card. */
  sendsChangeToCard: boolean;
  done: string;
  /** Afterwards the till goes back to the cashier's screen. */
  leaves: boolean;
}

export const membershipKinds: Record<SuperMemberSaleType, MembershipKind> = {
  sale: {
    act: '购买',
    gradesOfMember: false,
    takesLeft: true,
    purpose: '超级会员销售订单',
    proof: 'supermember',
    slip: { title: '超级会员购买凭证', namesMemberId: true },
    sendsChangeToCard: true,
    done: '收款成功',
    leaves: false,
  },
  manualRenew: {
    act: '续费',
    gradesOfMember: true,
    takesLeft: false,
    purpose: '超级会员续费订单',
    proof: 'supermemberManualRenew',
    slip: { title: '超级会员续费凭证', namesMemberId: false },
    sendsChangeToCard: false,
    done: '续费成功',
    leaves: true,
  },
};
