/** What the customer loses with goods that he hands back. It can't pay for the new ones. */
import type { PromotionAcctBook } from '@/backend/contract/returns';
import type { Money } from '@/services/money';
import {
  checkRefund,
  pointsCheck,
  type pointsTexts,
  promotionBooksCheck,
  rebateCheck,
  type returnButtons,
} from '@/view/refund/opening-checks';
import type { KnownFacts, Refund, RefundCheck } from '@/view/refund/refund';

export interface TakenBack {
  /** What a rebate had given. */
  rebate: Money;
  points: number;
  /** Stored value that promotions had given, by the member's books. */
  books: { acctBookId: string; giftAmount: Money }[];
  /** The same as the store wants it back. */
  promotionAcctBookList: PromotionAcctBook[];
}

/** The cashier is asked in the words of what he is doing. */
export interface TakenBackTexts {
  rebate: typeof returnButtons;
  /** Above the books that would fall below 0. */
  books: string;
  /** Null: nobody asks for points. */
  points: typeof pointsTexts | null;
}

/** Rebate, stored value and points, in this order. `afterRebate`: what else has to be settled once the rebate is. */
export const takenBackChecks = (texts: TakenBackTexts, afterRebate: RefundCheck[] = []): RefundCheck[] => [
  rebateCheck(texts.rebate),
  ...afterRebate,
  promotionBooksCheck(texts.books),
  ...(texts.points ? [pointsCheck(texts.points)] : []),
];

/** How the sale was paid doesn't matter: no money goes back over its ways, and no points either. */
export const checkReturned = (refund: Refund, checks: RefundCheck[]) => checkRefund(refund, checks, () => []);

export const takenBackOf = ({ rebate, points, promotionBooks }: KnownFacts): TakenBack => ({
  rebate: rebate?.earned ?? 0,
  points,
  books: promotionBooks.shown.map(({ acctBookId, giftAmount }) => ({ acctBookId, giftAmount })),
  promotionAcctBookList: promotionBooks.sent,
});
