/** What a release leaves of a line. Lines in, copies out. */
import { isClickSendGoods, type SalesGoodsLine } from '../sale-state';
import {
  automaticPrice,
  type Buyer,
  hasPriceOfBuyer,
  priceForBuyer,
  withoutAutomaticDiscount,
} from './goods-prices';

/** What goes when a cart changes, and what becomes of the rest. Each kind of change has its record in `releases.ts`. */
export interface ReleaseRules {
  /** The promotions that the cashier chose, and what the store takes off by itself, which it is asked for anew. */
  promotions: 'chosen' | 'chosenAndAutomatic' | 'keep';
  /** They go, or the store works out what they take off the changed cart, or nobody touches them. */
  coupons: 'drop' | 'recheck' | 'keep';
  /** A discount that was given by hand on promoted goods. */
  manualDiscounts: 'dropPromoted' | 'keep';
  /** Lines that have become equal join, and the store prices them anew. */
  merge: 'andPrice' | 'only' | 'no';
  /** Goods that stay in the shop are taken along again: single ones, or the whole order too. */
  deposits: 'dropSingle' | 'drop' | 'keep';
  /** Leaves with all its goods. */
  goodsPackageId?: string;
  /** What the cashier is told of it. */
  goes: string;
}

/** A price that the cashier gave or the customer was promised: no release changes it. */
const isAgreed = (line: SalesGoodsLine): boolean => Boolean(line.smgGoodsPrice || line.manualDiscount);

const agreedPrice = (line: SalesGoodsLine): number => line.oriDealPrice ?? line.dealPrice;

/** What the goods cost their buyer when nothing is taken off; a store's answer may have changed their other prices. */
const ownPrice = (line: SalesGoodsLine, buyer: Buyer): number =>
  priceForBuyer(
    {
      ...line,
      salesPrice: line.oriSalesPrice ?? line.salesPrice,
      memberPrice: line.oriSMmberPrice ?? line.memberPrice,
    },
    buyer,
  );

/** The line without what goes; null when it goes itself. Gifts given by hand are left alone. */
export function freed(line: SalesGoodsLine, rules: ReleaseRules, buyer: Buyer): SalesGoodsLine | null {
  if (rules.goodsPackageId && line.goodsPackageId === rules.goodsPackageId) return null;
  if (isClickSendGoods(line)) return line;
  if (line.ticketFlag || line.ticketId) return rules.coupons === 'drop' ? null : line;
  const free = rules.promotions === 'keep' ? line : withoutPromotions(line, rules, buyer);
  if (!free || rules.coupons !== 'drop' || !line.inTicketFlag) return free;
  return withoutCoupons(free, buyer, hasPackagePrice(line));
}

/** A package has a price of its own, which only the store knows. */
const hasPackagePrice = ({ goodsPackageId, promotionShare, autoPackageDis }: SalesGoodsLine): boolean =>
  Boolean(goodsPackageId) && (promotionShare === '1' || Boolean(autoPackageDis));

/** Gifts go, unless they may stay as sold goods. */
function withoutPromotions(line: SalesGoodsLine, rules: ReleaseRules, buyer: Buyer): SalesGoodsLine | null {
  const isGift = line.ispromotion === '1';
  if (isGift && !line.recoveryFlag) return null;
  const isAutomatic = Boolean(line.autoDiscount) && rules.promotions === 'chosenAndAutomatic';
  const free: SalesGoodsLine = {
    ...line,
    inPromotion: undefined,
    inPromotionId: undefined,
    promotionShare: undefined,
    sharePromMoney: undefined,
  };
  if (line.proNormalPriceFlag) {
    free.proNormalPriceFlag = undefined;
    if (!line.ticketNormalPrice) free.normalPrice = undefined;
  }
  if (!isGift && !line.inPromotion && !isAutomatic) return free;
  if (isGift) free.ispromotion = '';
  // The store won't be asked about these lines again, so its automatic discounts go too.
  if (isAutomatic && rules.merge !== 'andPrice') Object.assign(free, withoutAutomaticDiscount);
  if (rules.manualDiscounts === 'dropPromoted') Object.assign(free, { manualDiscount: '', disValue: '' });
  return line.autoPackageDis && line.goodsPackageId ? free : atFormerPrice(free, buyer);
}

/** Until the store is asked, an automatic discount takes off what it is known to. */
function atFormerPrice(line: SalesGoodsLine, buyer: Buyer): SalesGoodsLine {
  if (isAgreed(line)) return { ...line, dealPrice: agreedPrice(line) };
  const dealPrice = automaticPrice({ ...line, dealPrice: ownPrice(line, buyer) }, buyer);
  return { ...line, dealPrice, oriDealPrice: undefined };
}

function withoutCoupons(line: SalesGoodsLine, buyer: Buyer, hasOtherPrice: boolean): SalesGoodsLine {
  const free: SalesGoodsLine = {
    ...line,
    inTicketFlag: undefined,
    ticketUseTimes: undefined,
    inTicketDisFlag: undefined,
    shareTicketMoney: undefined,
    ticketPojoList: undefined,
    ticketNormalPrice: undefined,
  };
  if (line.ticketNormalPrice) free.normalPrice = undefined;
  if (hasOtherPrice || free.normalPrice || line.ispromotion === '1' || line.inPromotion) return free;
  if (line.autoDiscount && !isAgreed(line))
    return { ...free, dealPrice: line.oriDealPrice ?? automaticPrice(free, buyer) };
  return atFormerPrice(free, buyer);
}

/** Before the store is asked, lines go back to their buyer's own price, so that equal goods are equal lines. */
export function readyToPrice(line: SalesGoodsLine, buyer: Buyer): SalesGoodsLine {
  const isHeld = !hasPriceOfBuyer(line) || line.normalPrice || line.goodsPackageId || isAgreed(line);
  return isHeld ? line : { ...line, dealPrice: ownPrice(line, buyer) };
}

/**
 * One coupon is given back: its line goes, its share comes off the goods, and goods without another coupon cost again
 * what they cost before.
 */
export function withoutCoupon(
  lines: readonly SalesGoodsLine[],
  ticketNo: string,
  buyer: Buyer,
): (SalesGoodsLine | null)[] {
  const shares = lines.map(({ ticketPojoList }) =>
    ticketPojoList?.find((share) => share.ticketNo === ticketNo),
  );
  const ticketId = shares.find(Boolean)?.ticketId;
  return lines.map((line, place) => {
    if (line.ticketFlag)
      return line.ticketNo === ticketNo || (ticketId && line.ticketId === ticketId) ? null : line;
    const share = shares[place];
    if (!share) return line;
    const ticketPojoList = line.ticketPojoList!.filter((other) => other !== share);
    if (ticketPojoList.length === 0) return withoutCoupons(line, buyer, hasPackagePrice(line));
    const shareTicketMoney = (line.shareTicketMoney ?? 0) - Math.abs(share.ticketShareMoney);
    return { ...line, ticketPojoList, shareTicketMoney };
  });
}
