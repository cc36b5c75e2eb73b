/** Gift cards that the goods had earned: the return keeps back what they are worth. */
import type { ReturnLine } from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';

/** By line the gift cards that it had earned, each with its worth. */
export type GiftCards = Record<string, Record<string, number>>;
type Line = Pick<ReturnLine, 'id' | 'dealPrice' | 'salesReturnNo'>;

type Kept = Pick<GoodsSales, 'useGiftCouponsCount' | 'useGiftCouponsMoney' | 'useGiftCouponsIds'>;

/** A card that several lines had earned together counts once. Nothing where none is taken back. */
export function clacGiftCoupons(giftCards: GiftCards, lines: readonly Line[]): Kept {
  const earned = lines
    .filter(({ salesReturnNo, dealPrice }) => salesReturnNo > 0 && dealPrice > 0)
    .map(({ id }) => giftCards[id] ?? {});
  const cards: Record<string, number> = Object.assign({}, ...earned);
  const useGiftCouponsIds = Object.keys(cards);
  if (useGiftCouponsIds.length === 0) return {};
  return {
    useGiftCouponsIds,
    useGiftCouponsCount: useGiftCouponsIds.length,
    useGiftCouponsMoney: Object.values(cards).reduce((sum, money) => sum + Number(money), 0),
  };
}

/** Whether the line had earned gift cards, also where it doesn't come back now. */
export const hasEarnedGiftCards = (giftCards: GiftCards, { id }: Pick<Line, 'id'>): boolean =>
  id in giftCards;
