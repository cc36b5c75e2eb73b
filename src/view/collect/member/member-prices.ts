/** What the lines of the cart cost another buyer, before the store takes anything off by itself. */
import type { AutoDiscountGoods } from '@/backend/contract/goods-sales-controller';
import { automaticPrice, type Buyer, pricedByLevel, priceForBuyer } from '../cart/goods-prices';
import { isClickSendGoods, type SalesGoodsLine } from '../sale-state';

/** Gifts and coupons cost everybody the same, until the cashier lets them go. */
const hasPriceOfBuyer = (line: SalesGoodsLine): boolean =>
  line.ispromotion !== '1' && !isClickSendGoods(line) && !line.ticketFlag && !line.ticketId;

/** The store names the automatic discounts of each buyer anew. */
export const withDiscount = (line: SalesGoodsLine, discount: AutoDiscountGoods): SalesGoodsLine => ({
  ...line,
  ...{ autoDiscount: undefined, autoDisPromId: undefined, memberLevelPriceMap: undefined },
  ...(line.autoDiscount && { promotionShare: undefined }),
  ...(line.autoPackageDis ? { inPromotion: undefined } : {}),
  ...discount,
});

/** While the store doesn't answer, a discount that the line has tells its price for each kind of buyer. */
export const withKnownDiscount = (line: SalesGoodsLine, buyer: Buyer): SalesGoodsLine => ({
  ...line,
  dealPrice: automaticPrice(line, buyer),
});

/** A member who comes ends a manual discount; one who leaves takes a scan-to-buy price with him too. */
export function pricedFor(line: SalesGoodsLine, buyer: Buyer): SalesGoodsLine {
  if (!hasPriceOfBuyer(line)) return line;
  const { member } = buyer;
  if (!member) return withoutMember(line);
  const priced = pricedByLevel(line, { ...buyer, member });
  if (line.smgGoodsPrice) return priced;
  const dealPrice = priceForBuyer(priced, buyer);
  return { ...priced, dealPrice, oriDealPrice: line.oriDealPrice === undefined ? undefined : dealPrice };
}

function withoutMember(line: SalesGoodsLine): SalesGoodsLine {
  const dealPrice = line.oriSalesPrice ?? line.salesPrice;
  if (!line.smgGoodsPrice && !line.manualDiscount)
    return { ...line, dealPrice, oriDealPrice: line.oriDealPrice === undefined ? undefined : dealPrice };
  return {
    ...line,
    dealPrice,
    ...{ smgGoodsPrice: undefined, manualDiscount: '', disValue: '', oriDealPrice: undefined },
    remarks: undefined,
  };
}

/** What is sold at a fixed price, or shares in a chosen promotion, gets no automatic discount. */
export const mayBeDiscounted = (line: SalesGoodsLine): boolean =>
  hasPriceOfBuyer(line) &&
  !line.normalPrice &&
  (line.promotionShare !== '1' || Boolean(line.autoDiscount || line.autoPackageDis));
