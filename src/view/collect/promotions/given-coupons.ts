/** Coupons that the sale gives: the cashier may change what they will be worth. */

import { toJson } from '@/backend/contract';
import { COUPONS } from '@/backend/contract/classes';
import type { GiftedCoupon } from '@/backend/contract/goods-package-controller';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { promotionRelations, type Sale } from '../sale-state';
import { couponsTogether } from './promotion-result';

/** By class, those of promotions and packages together. */
export const sendtickList = ({ promotions, packageGifts }: Sale): { name: string; info: GiftedCoupon }[] =>
  Object.entries(couponsTogether(promotions.tickClassMap, packageGifts.combinationTicketPackageMap)).map(
    ([name, info]) => ({ name, info }),
  );

export interface GivenCoupon {
  name: string;
  /** As it came from the store, which may read more of it than the till does. */
  info: GiftedCoupon;
  money: number;
}

/** What can be changed: a coupon without an amount of its own is worth what the sale comes to. */
export const couponsToEdit = (sale: Sale): GivenCoupon[] =>
  sendtickList(sale).map(({ name, info }) => ({
    name,
    info,
    money: info.money ?? (info.moneyMode === '1' ? sale.totals.totalPrice : 0),
  }));

/** While the store doesn't agree, the coupons are worth what they were. */
export function changeTickListMoneyFun(sale: Sale, coupons: GivenCoupon[]): void {
  const answer = answerTo([
    COUPONS,
    'changeTickListMoney',
    toJson(coupons.map(({ name, info, money }) => ({ name, ...info, money }))),
    toJson(promotionRelations(sale)),
  ]);
  const relations = answer.end === 'done' ? answer.data?.goodsPromotionRelation : undefined;
  if (!relations) {
    const text = ['促销赠券信息为空', refusalIn(answer)].filter(Boolean).join('\n');
    showBox({ text, kind: 'error' });
    return;
  }
  const { promotions, packageGifts } = sale;
  const ofPackages = new Set(packageGifts.combinationPackageRelations.map(({ promotionId }) => promotionId));
  const isOfPackage = ({ promotionId }: { promotionId: string }) => ofPackages.has(promotionId);
  packageGifts.combinationPackageRelations = relations.filter(isOfPackage);
  if (promotions.gpRelations) promotions.gpRelations = relations.filter((relation) => !isOfPackage(relation));
  for (const { name, money } of coupons)
    for (const map of [promotions.tickClassMap, packageGifts.combinationTicketPackageMap]) {
      const coupon = map?.[name];
      if (coupon) coupon.money = money;
    }
}
