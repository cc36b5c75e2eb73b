/** All that differs between the sale of a paid membership and its renewal. */
import type { SuperMemberSaleType } from '@/backend/contract/ms-super-member-util';

interface MembershipKind {
  /** What is told, and done with vouchers that bring coupons. */
  act: '购买' | '续费';
  /** Each member has grades of his own, beside what he has already. Otherwise all are for everybody. */
  gradesOfMember: boolean;
  /** Another screen may have left the mobile of its member. */
  takesLeft: boolean;
  /** What the provider is told is paid. */
  purpose: string;
  /** As what its member's proof is filed. */
  proof: string;
  slip: { title: string; namesMemberId: boolean };
  /** Where the store is told apart from the rest whether the change goes to his card. */
  sendsChangeToCard: boolean;
  done: string;
  /** It ends at the cashier's screen. */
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
