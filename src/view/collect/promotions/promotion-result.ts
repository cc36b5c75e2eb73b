/** What an accepted choice means for the sale, and what the cashier is told of it. Records in, records and texts out. */
import type { GiftedCoupons } from '@/backend/contract/goods-package-controller';
import type { AutoDepositGift, PromotionResult } from '@/backend/contract/promotion';
import type { SalePromotions } from '../sale-state';
import type { Line } from './promotion-business';
import type { PromotionDraft } from './promotion-draft';

/** Gifts of which the shop has too few; `deposits` says how many can wait here for the customer. */
export const shortageText = (gifts: readonly AutoDepositGift[], deposits: boolean): string =>
  gifts
    .map(({ goodsName, barCode, quantity, giftNumber, giftDepositNumber }) => {
      const deposit = deposits ? `，需要自动寄存：${giftDepositNumber}` : '';
      return `[${goodsName}${barCode}]当前库存：${quantity}，赠送：${giftNumber}${deposit}`;
    })
    .join('；\r\n');

/** Stored value that the promotions give, but not in this shop. */
export function storedValueText({ tipsMap }: PromotionResult<Line>): string {
  const named = (lead: string, books: { name: string }[] = []) =>
    books.length > 0 ? [lead + books.map(({ name }) => name).join(',')] : [];
  return [
    ...named('不满足开卡门店的储值卡：', tipsMap?.openList),
    ...named('不满足使用门店的储值卡：', tipsMap?.useList),
  ].join('\r\n');
}

/** All that hangs on the choice, made whole. */
export const promotionsOf = (
  { list, gifts, info }: PromotionDraft,
  result: PromotionResult<Line>,
): SalePromotions => ({
  promotionshowList: list,
  gpRelations: result.goodsPromotionRelation ?? null,
  area_select_goods_list: gifts as SalePromotions['area_select_goods_list'],
  tickClassMap: result.tickClassMap ?? null,
  promotionAcctBook: result.promotionAcctBookList ?? [],
  showPromotionAcctBook: (result.promotionAcctBookList?.length && result.showPromotionAcctBookList) || [],
  usedPointAmount: info.usedPointAmount ?? 0,
});

/** Coupons that promotions and packages give, by class. */
export function couponsTogether(...maps: (GiftedCoupons | null)[]): GiftedCoupons {
  const together: GiftedCoupons = {};
  for (const [name, coupon] of maps.flatMap((map) => Object.entries(map ?? {}))) {
    const sendedNum = Number(together[name]?.sendedNum ?? 0) + Number(coupon.sendedNum);
    together[name] = { ...coupon, ...together[name], sendedNum };
  }
  return together;
}
