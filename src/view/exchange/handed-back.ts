/** Goods that a customer has handed back for others, valued and checked. Nothing of it is changed any more. */
import type { Money } from '@/services/money';
import type { Refund } from '@/view/refund/refund';
import type { TakenBack } from './taken-back';

/** What the cashier calls the money for goods that were handed back. Gift cards go back with them, and may be worth more. */
export const handedBackName = (credit: Money): string => (credit < 0 ? '礼品卡扣回' : '退货抵扣');

export interface HandedBack {
  /** The sale with all its lines and the units of each that come back, their codes, the guide and the member. */
  refund: Refund;
  /** What pays for the new goods; below 0 when gift cards that go back too are worth more than the goods. */
  credit: Money;
  takenBack: TakenBack;
}
