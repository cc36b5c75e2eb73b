/** Which of a line's many prices its buyer pays. Lines and buyer in, a priced copy of the line out. */
import type { AutoDiscountGoods } from '@/backend/contract/goods-sales-controller';
import { isClickSendGoods, type Member, type SalesGoodsLine } from '../sale-state';

export interface Buyer {
  member: Member | null;
  /** The member's paid membership; empty without one. */
  superMemberId: string;
  shopId: string;
  /** Holders of the paid membership are priced by their member level. */
  superMsLevelPriceOpen: boolean;
}

type Price = number | null | undefined;

/** 0 is a price here. */
const given = (price: Price): price is number => typeof price === 'number';
const above0 = (price: Price): price is number => given(price) && price !== 0;

/** The deal price before any automatic discount. */
export function priceForBuyer(line: SalesGoodsLine, { member, superMemberId }: Buyer): number {
  if (!member) return line.salesPrice;
  return superMemberId && given(line.superSalesPrice) ? line.superSalesPrice : line.memberPrice;
}

/** The deal price of a line whose automatic discount names a price for each kind of buyer. */
export function automaticPrice(line: SalesGoodsLine, buyer: Buyer): number {
  const prices = line.memberLevelPriceMap;
  if (!line.autoDiscount || !prices) return line.dealPrice;
  const { member } = buyer;
  const inTurn = [
    prices.unlimited,
    ...(member
      ? [buyer.superMsLevelPriceOpen ? undefined : prices.super, prices[member.levelId ?? '']]
      : [prices.nonMember]),
  ];
  return inTurn.find(above0) ?? line.dealPrice;
}

const levelForm = /^[a-z]*(\d*)$/i;

export const isLevelReadable = (level: string): boolean => levelForm.test(level);

/** What counts as the member's level when prices are chosen. */
export const priceLevel = (member: Member): string =>
  (member.loyaltyMultiple ?? 0) > 0 ? String(member.loyaltyMultiple) : (member.levelId ?? '');

/** The price for the member's level. Goods without one cost each member the same, whatever the one before him paid. */
function levelPrice(line: SalesGoodsLine, member: Member): number | undefined {
  const digits = levelForm.exec(priceLevel(member))?.[1];
  const prices = line as unknown as Record<string, Price>;
  const ofLevel = digits === undefined ? undefined : prices[`memberPrice${digits}`];
  const special = digits === '1' ? line.specialMsPrice : prices[`specialMsPrice${digits}`];
  if (line.specialMsPriceFlag && above0(special)) return special;
  if (given(ofLevel)) return ofLevel;
  return line.specialMsPrice ?? line.memberPrice1 ?? line.plainMemberPrice ?? undefined;
}

/** The price for the buyer's paid membership at this shop: the entry that names both goes before all others. */
function superMemberPrice(line: SalesGoodsLine, { superMemberId, shopId }: Buyer): number | undefined {
  const entries = line.msSuperMemberGradeGoodsList ?? [];
  const wanted = [
    [superMemberId, shopId],
    ['', shopId],
    [superMemberId, ''],
    ['', ''],
  ];
  for (const [grade, shop] of wanted) {
    const entry = entries.find(
      (price) => (price.superMemberId ?? '') === grade && (price.officeId ?? '') === shop,
    );
    if (entry) return entry.superSalesPrice;
  }
  return undefined;
}

export const withoutAutomaticDiscount = {
  autoDiscount: undefined,
  autoDisPromId: undefined,
  promotionShare: undefined,
};

/**
 * The line re-priced for the member's level. Without `apply` only the prices that it remembers are renewed.
 * Lines that a promotion has put up for choice (`offered`) keep their deal price.
 */
export function pricedByLevel(
  line: SalesGoodsLine,
  buyer: Buyer & { member: Member },
  { apply = true, offered = false } = {},
): SalesGoodsLine {
  const priced = { ...line };
  if (isClickSendGoods(line) && !offered) return priced;

  const { superMemberId } = buyer;
  if (superMemberId && line.msSuperMemberGradeGoodsList?.length)
    priced.superSalesPrice = superMemberPrice(line, buyer);

  const ofLevel = levelPrice(line, buyer.member);
  if (given(ofLevel)) {
    priced.oriSLevelMmberPrice = ofLevel;
    priced.oriSMmberPrice = ofLevel;
  }
  if (!apply) return priced;

  const charge = (price: number) => {
    if (offered) return;
    priced.dealPrice = price;
    priced.manualDiscount = '';
    priced.disValue = '';
  };
  const setMemberPrice = (price: number) => {
    priced.memberPrice = price;
    charge(price);
  };

  const hasSuperPrice = given(priced.superSalesPrice);
  if (given(ofLevel)) {
    if (superMemberId && hasSuperPrice) charge(priced.memberPrice);
    else setMemberPrice(ofLevel);
  } else if (given(priced.oriSLevelMmberPrice)) setMemberPrice(priced.oriSLevelMmberPrice);

  if (hasSuperPrice && !superMemberId && priced.promotionShare !== '1') {
    const former = priced.oriSLevelMmberPrice ?? priced.oriSMmberPrice;
    if (given(former)) setMemberPrice(former);
  }
  if (superMemberId && given(priced.superSalesPrice) && priced.superSalesPrice < priced.dealPrice) {
    if (priced.autoDiscount) Object.assign(priced, withoutAutomaticDiscount);
    if (!offered) priced.dealPrice = priced.superSalesPrice;
  }
  if (line.smgGoodsPrice && !offered) priced.dealPrice = line.dealPrice;
  return priced;
}

/** Gifts and coupons cost everybody the same, until the cashier lets them go. */
export const hasPriceOfBuyer = (line: SalesGoodsLine): boolean =>
  line.ispromotion !== '1' && !line.ticketFlag && !line.ticketId;

/** What is sold at a fixed or agreed price, or shares in a chosen promotion, gets no automatic discount. */
export const mayBeDiscounted = (line: SalesGoodsLine): boolean =>
  hasPriceOfBuyer(line) &&
  !line.normalPrice &&
  !line.smgGoodsPrice &&
  !line.manualDiscount &&
  (line.promotionShare !== '1' || Boolean(line.autoDiscount || line.autoPackageDis));

/** The store names the automatic discounts of each buyer anew. */
export const withDiscount = (line: SalesGoodsLine, discount: AutoDiscountGoods): SalesGoodsLine => ({
  ...line,
  autoDiscount: undefined,
  autoDisPromId: undefined,
  memberLevelPriceMap: undefined,
  ...(line.autoDiscount && { promotionShare: undefined }),
  ...(line.autoPackageDis ? { inPromotion: undefined } : {}),
  ...discount,
});

/** While the store doesn't answer, a discount that the line has tells its price for each kind of buyer. */
export const withKnownDiscount = (line: SalesGoodsLine, buyer: Buyer): SalesGoodsLine =>
  mayBeDiscounted(line) ? { ...line, dealPrice: automaticPrice(line, buyer) } : line;
