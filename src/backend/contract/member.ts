/** A member as the store backend describes him. */
export interface Member {
  id: string;
  no?: string;
  name?: string;
  mobile?: string;
  address?: string;
  levelId?: string;
  levelName?: string;
  /** "00" for a potential member. */
  typeId?: string;
  /** When above 0 it counts as his level. */
  loyaltyMultiple?: number;
  remainPointAmount?: number;
  /** The guide who won the member. */
  salesmanId?: string;
  /** The guide to whom the member belongs. */
  exField10?: string;
  /** The paid membership. */
  superMemberId?: string;
  superInstanceId?: string;
  /** His coupons, with their marks while the cart uses them. */
  msMemberTicket?: { no: string; hasUse?: boolean; checked?: boolean }[];
  [key: string]: unknown;
}
