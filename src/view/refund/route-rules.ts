/** What the screens that pay money back decide differently about its ways. */
import { setting } from '@/core/settings';
import { type Refund, returnedLines } from './refund';

/** Where money goes that doesn't go back as it came: at once to the stand-in, or with all that remains at the end. */
type Elsewhere = 'standIn' | 'remainder';

/** In each of them money goes back as it came, over every way that is open and not barred. */
export interface RouteRules {
  /** The shop's own rule counts: forced ways, ways that take another's place, and locks. */
  byShopRule: boolean;
  /** Gift cards and the like become cash. Once their way is closed the stand-in takes their money. */
  cardsFollowTheirWay: boolean;
  /** Advances, exchanged goods and what the customer had paid himself count as such cards. */
  prepaidAsCards: boolean;
  /** Credit that the member has paid off: his book wouldn't give him anything. */
  repaidCreditMoves: boolean;
  /** Money of an open way over which it can't go back, or of one that the shop has deleted. */
  barred: Elsewhere;
  /** The shop may bar any way for returns of a part (`ext11`). */
  partsMayBeBarred: boolean;
  /** The member's card stands in wherever refunds may go there. */
  cardStandsIn: boolean;
  /** Cash and card are locked, unless the shop lets the cashier change them on a later day. */
  lockedOnTheDay: boolean;
  /** The first amount of a way stays as it is; only sums are rounded to the fen. */
  keepsFirstAmount: boolean;
  /** Each coupon of a way keeps its code, or only the first one. */
  keepsAllCouponCodes: boolean;
  /**
   * Money that can't go back as it came may go any way that the shop allows. Otherwise it is paid in cash or to the
   * member's card, and the cashier reads so.
   */
  anyOtherWay: boolean;
  /** For a document that was paid one way the member's card can stand in, also where other refunds don't go there. */
  standsInAlways: boolean;
  /** Credit that paid beside other ways goes to the stand-in. */
  mixedCreditMoves: boolean;
  /** What was paid one way is paid in cash, unless the cashier gives it back as it came. */
  opensOnCash: boolean;
  /** What gift cards had paid beside other ways becomes cash to the fen. */
  keepsFenOfCards: boolean;
  /** The payment may have been made for an earlier sale: then the provider knows it by that sale's numbers. */
  mayBePaidBefore: boolean;
}

const whole: RouteRules = {
  byShopRule: false,
  cardsFollowTheirWay: false,
  prepaidAsCards: false,
  repaidCreditMoves: true,
  barred: 'standIn',
  partsMayBeBarred: false,
  cardStandsIn: false,
  lockedOnTheDay: false,
  keepsFirstAmount: true,
  keepsAllCouponCodes: false,
  anyOtherWay: true,
  standsInAlways: false,
  mixedCreditMoves: false,
  opensOnCash: false,
  keepsFenOfCards: false,
  mayBePaidBefore: true,
};

const part: RouteRules = {
  ...whole,
  cardsFollowTheirWay: true,
  prepaidAsCards: true,
  repaidCreditMoves: false,
  barred: 'remainder',
  partsMayBeBarred: true,
  cardStandsIn: true,
  keepsFirstAmount: false,
};

const byShopRule = { byShopRule: true, keepsAllCouponCodes: true };
const wholeByShopRule = { ...whole, ...byShopRule, repaidCreditMoves: false, lockedOnTheDay: true };
/** What was ordered or delivered is paid back as a whole, and without goods. */
const ofDocument = { anyOtherWay: false, keepsFenOfCards: true, mayBePaidBefore: false };
const order = { ...whole, ...ofDocument, standsInAlways: true };

export const routeRules = {
  whole,
  wholeByShopRule,
  part,
  partByShopRule: { ...part, ...byShopRule },
  order,
  orderByShopRule: { ...wholeByShopRule, ...ofDocument },
  freight: { ...order, prepaidAsCards: true, mixedCreditMoves: true },
} satisfies Record<string, RouteRules>;

const units = (numbers: (number | undefined)[]): number =>
  numbers.reduce<number>((sum, number) => sum + Math.trunc(Number(number ?? 0)), 0);

/** Every unit that was sold comes back now. */
export const isWhole = (refund: Pick<Refund, 'scale' | 'lines'>): boolean =>
  refund.scale !== 'PART' &&
  units(returnedLines(refund).map(({ salesReturnNo }) => salesReturnNo)) >=
    units(refund.lines.map(({ salesNumber }) => salesNumber));

/** Goods that come back over the counter. */
export const goodsRoutes = (refund: Refund, shopHasRule: boolean): RouteRules => {
  if (isWhole(refund)) return shopHasRule ? routeRules.wholeByShopRule : routeRules.whole;
  return shopHasRule ? routeRules.partByShopRule : routeRules.part;
};

export const orderRoutes = (_: Refund, shopHasRule: boolean): RouteRules =>
  shopHasRule ? routeRules.orderByShopRule : routeRules.order;

/** Freight goes back the same way whatever rule the shop has for its goods. */
export const freightRoutes = (): RouteRules => ({
  ...routeRules.freight,
  opensOnCash: setting('isDefaultRefundCashPayType'),
});
