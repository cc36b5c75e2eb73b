/** A member's coupons of a brand pay for its goods. The store works out what each pays, and for which lines. */

import { toJson } from '@/backend/contract';
import type { BrandCoupon, ChosenBrandCoupon } from '@/backend/contract/brand-coupon-controller';
import { BRAND_COUPONS } from '@/backend/contract/classes';
import type { ShopPayWay } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import type { PayDialog } from '@/view/pay/pay-screen';
import { dueNow } from '@/view/pay/received-money';
import { payWithCoupon } from '@/view/pay/ways/pay-way-choice';
import { saleInfo } from '../sale-info';
import type { Sale, SalesGoodsLine } from '../sale-state';

/** The lines as this payment has them, each with the key by which the store names it. */
const keyed = ({ payable, state }: PayDialog): (SalesGoodsLine & { indexId: string })[] =>
  payable.lines(state.bargain).map((line) => ({ ...line, indexId: line.indexId || line.id }));

/** The coupons to choose from, or why the store names none. */
export function queryAllocateShoppingCoupons(
  sale: Sale,
  pay: PayDialog,
  brandType: string,
): BrandCoupon[] | string {
  const member = pay.payable.member();
  if (!member) return '请输入会员！';
  const query = {
    memberId: member.id,
    brandType,
    exchangePayMoney: sale.returned?.exchange?.handedBack?.credit ?? 0,
    salesPointAmount: pay.state.points?.money ?? 0,
    gainsLoss: dueNow(pay).gainsLoss,
  };
  const answer = answerTo([
    BRAND_COUPONS,
    'queryAllocateShoppingCoupons',
    toJson(query),
    toJson(saleInfo(sale)),
    toJson(keyed(pay)),
  ]);
  return answer.end === 'done' ? (answer.data ?? []) : refusalIn(answer);
}

/** Pays with the coupon in place of all ways chosen before. Null, or why not: then nothing has changed. */
export function confirmBrandCoupon(
  pay: PayDialog,
  way: ShopPayWay,
  brandType: string,
  coupon: BrandCoupon | undefined,
): string | null {
  if (!coupon) return '请选择品牌券';
  const { allocationDetails = [], couponCode, couponName, couponAmount } = coupon;
  if (allocationDetails.length === 0) return '当前品牌券分摊数据不存在';
  if (allocationDetails.some(({ goodsId }) => !goodsId)) return '当前品牌券分摊商品未匹配到商品信息';
  const shares = keyed(pay).flatMap(({ id, indexId, goodsId }) => {
    const share = allocationDetails.find(({ identification }) => identification === indexId);
    if (!share) return [];
    const payMoney = share.allocatedDiscountAmount;
    const detail = { payWay: way.type, goodsId, info2: id, payMoney, info3: brandType, info4: couponCode };
    return [{ id, goodsSalesPayDetailList: [detail] }];
  });
  const record: ChosenBrandCoupon = { ...coupon, key: brandType, payWay: 'brand_coupon' };
  const part = { key: brandType, name: couponName, useMoney: couponAmount, most: couponAmount, record };
  payWithCoupon(pay, way, part, shares);
  return null;
}
