import type { Member } from '@/backend/contract/member';
import type { Money } from '@/services/money';

/** "cash", "memberpay", "card_pay", … */
export type PayWayKey = string;

export interface AmountDue {
  /** What cash rounding works on: the goods, less what the member's goods cards pay for them. */
  exact: Money;
  /** Added after rounding. */
  freight: Money;
  freightDiscount: Money;
  /** Paid before: the advance on a pre-sale order, or the goods taken back in an exchange. */
  credit: Money;
}

/** What is paid. Its amounts are asked for at every use: freight and coupons change while the dialog is open. */
export interface Payable {
  due(): AmountDue;
  /** The member of this business, not the till's current one. */
  member(): Member | null;
}
