import type { MemberBook } from './ms-member-utils';

/** A member as the store backend describes him. */
export interface Member {
  /** @vital */
  id: string;
  /** His card number. */
  no?: string;
  name?: string;
  mobile?: string;
  /** Encrypted, with his mobile for an account name. */
  password?: string;
  /** "0": frozen. */
  status?: string;
  /** "1": barred from buying goods. */
  exField31?: string;
  /** The face by which he is known. */
  exField23?: string;
  /** Set when he was found by his dynamic code, which proves him. */
  dtmMember?: unknown;
  createDate?: string;
  address?: string;
  /** With his street in `address`; keys of the shop's list of places. */
  provinceNo?: string;
  cityNo?: string;
  district?: string;
  /** His children, where his service cards are asked for. */
  babylist?: { babyName?: string | null }[];
  levelId?: string;
  levelName?: string;
  /** "00" for a potential member. */
  typeId?: string;
  /** When above 0 it counts as his level. */
  loyaltyMultiple?: number;
  /** What his card holds: paid in, given to him, and in his further books. */
  balance?: number;
  exchangeBalance?: number;
  acctBalance?: number;
  /** Missing when they couldn't be loaded. */
  remainPointAmount?: number;
  /** All that he has earned so far. */
  totalPointAmount?: number;
  /** The guide who won the member. */
  salesmanId?: string;
  /** The guide to whom the member belongs. */
  exField10?: string;
  /** The paid membership: its state, grade and card. Who has all three, has one. */
  superMemberStatus?: string;
  superMemberId?: string;
  superInstanceId?: string;
  gradeName?: string;
  superMemberLevel?: string;
  /** Points pay for members who have the last of these and one of the others; the first needs the membership in use. */
  superMemberLevelCfg?: unknown;
  normalMemberLevelCfg?: unknown;
  memberTypeIdCfg?: unknown;
  /** What his card may pay of one sale, and from which sale on; as on his books. */
  singleLimitType?: string | null;
  singleLimitValue?: number | null;
  singleFullMoney?: number | null;
  /** The books into which he can pay, while a screen needs them. */
  acctBookDefList?: MemberBook[];
  /** How many coupons he has. */
  ticketCount?: number;
  /** His coupons, with their marks while the cart uses them. */
  msMemberTicket?: { no: string; hasUse?: boolean; checked?: boolean }[];
  /** He has proved himself before his coupons were shown. */
  isCheckedFlag?: boolean;
}
