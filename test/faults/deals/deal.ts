import type { Db } from '@/backend/store/sqlite.mjs';
import type { SentOnce } from '@/services/sent-once';
import type { openCheckout } from '@/view/collect/checkout/checkout-fixture';

export type Shop = ReturnType<typeof openCheckout>;

/**
 * Something that a customer gets, and that the store must not book twice. Each deal comes in two: `other` is of the
 * same kind, for the same customer.
 */
export interface Deal {
  /** How the deal waits for an answer. */
  // biome-ignore lint/suspicious/noExplicitAny: each has its own.
  once?: SentOnce<any, any>;
  /** For a deal that the till keeps elsewhere: the cashier sees to what still waits. Gives how much stays. */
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
   * Opens the screen, and gives a press up to the last Enter, which tells what the cashier has read: "done" where he
   * takes it for done. Null: the store shows that there is nothing to do any more.
   */
  open(shop: Shop, which: 'this' | 'other'): (() => Promise<string>) | null;
  /** How often `this` stands in the books, and how often `other` does. */
  booked(db: Db): [number, number];
}
