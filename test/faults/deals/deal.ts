import type { Db } from '@/backend/store/sqlite.mjs';
import type { SentOnce } from '@/services/sent-once';
import type { openCheckout } from '@/view/collect/checkout/checkout-fixture';

export type Shop = ReturnType<typeof openCheckout>;

/**
 * Something that a customer gets, and that the store can't take twice. It comes in two: `other` is of the same kind, for
 * the same customer.
 */
export interface Deal {
  /** As it waits for an answer. */
  // biome-ignore lint/suspicious/noExplicitAny: each has its own.
  once?: SentOnce<any, any>;
  /** Where the till keeps it elsewhere: the cashier sees to what still waits. Gives how much stays. */
  clearUp?(): Promise<number>;
  /** The call that puts it into the store's books. */
  method: string;
  /** Nothing is read from its answer: “success” alone says that it is done. */
  isDoneByWord?: true;
  /** The question by which the till looks for it among the store's records. */
  records?: string;
  /** Parameters that the shop needs for it. */
  parameters?: Record<string, string>;
  /**
   * The screen opens. A press, up to the last Enter, says what the cashier has read of it; "done" counts as such. Null:
   * the store shows that there is nothing to do any more.
   */
  open(shop: Shop, which: 'this' | 'other'): (() => Promise<string>) | null;
  /** How often it stands in the books, and how often the other does. */
  booked(db: Db): [number, number];
}
