/** Lines as they stand without the promotions or coupons that the cashier had chosen for the cart. */

import { isClickSendGoods, type SalesGoodsLine } from '../sale-state';
import type { Buyer } from './goods-prices';

/** What the goods costs its buyer when nothing is taken off. */
function basePrice(line: SalesGoodsLine, { member }: Buyer): number {
  if (line.smgGoodsPrice) return line.oriDealPrice ?? line.dealPrice;
  return (member ? line.oriSMmberPrice : line.oriSalesPrice) ?? line.dealPrice;
}

const priceWithMembership = (line: SalesGoodsLine, buyer: Buyer): number =>
  (buyer.superMemberId && !line.smgGoodsPrice && line.superSalesPrice) || basePrice(line, buyer);

/** Gift lines go, unless they may stay as sold goods. Gifts given by hand are left alone. */
export function withoutPromotions(lines: readonly SalesGoodsLine[], buyer: Buyer): SalesGoodsLine[] {
  return lines.flatMap((line) => {
    if (isClickSendGoods(line)) return [line];
    const gift = line.ispromotion === '1';
    if (gift && !line.recoveryFlag) return [];
    const promoted = gift || line.inPromotion || line.autoDiscount;
    const free: SalesGoodsLine = {
      ...line,
      promotionShare: undefined,
      sharePromMoney: undefined,
      inPromotionId: undefined,
      inPromotion: undefined,
      notRestorePrice: promoted ? undefined : true,
    };
    if (line.proNormalPriceFlag) {
      free.proNormalPriceFlag = undefined;
      if (!line.ticketNormalPrice) free.normalPrice = undefined;
    }
    if (!promoted) return [free];
    Object.assign(free, { ispromotion: '', manualDiscount: '', disValue: '' });
    if (gift) return [{ ...free, dealPrice: basePrice(line, buyer) }];
    if (line.oriDealPrice === undefined) return [free];
    return [
      {
        ...free,
        autoDiscount: undefined,
        autoDisPromId: undefined,
        dealPrice: priceWithMembership(line, buyer),
      },
    ];
  });
}

/** Coupon lines go; the lines that they stood on get their price back. */
export function withoutCoupons(lines: readonly SalesGoodsLine[], buyer: Buyer): SalesGoodsLine[] {
  return lines
    .filter((line) => !line.ticketFlag && !line.ticketId)
    .map((line) => {
      if (!line.inTicketFlag || isClickSendGoods(line)) return line;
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
      const pricedByOthers =
        (line.normalPrice && !line.ticketNormalPrice) ||
        (line.goodsPackageId && line.promotionShare === '1') ||
        line.ispromotion === '1' ||
        line.inPromotion;
      if (pricedByOthers) return free;
      const discounted = line.manualDiscount || line.autoDiscount;
      const price = discounted ? (line.oriDealPrice ?? line.dealPrice) : priceWithMembership(line, buyer);
      return { ...free, dealPrice: price };
    });
}
