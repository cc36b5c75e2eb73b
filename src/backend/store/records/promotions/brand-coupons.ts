/** Coupons that pay for the goods of one brand. */
import type { BrandCoupon } from '@/backend/contract/brand-coupon-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { sum } from '../../money';
import type { PayLine } from '../payments/pay-lines';
import { costOf, spread } from '../payments/pay-shares';

interface Row {
  couponCode: string;
  couponName: string;
  couponType: string;
  brandId: string;
  money: number;
}

/** The member's unused coupons of a type that pay for something in the cart, each with its share of every line. */
export function brandCouponsFor(
  db: Db,
  { memberId, brandType }: { memberId: string; brandType: string },
  lines: SalesGoodsLine[],
): BrandCoupon[] {
  const coupons = all<Row>(
    db,
    `select * from brandCoupon where memberId = ? and brandType = ? and salesNo = '' order by couponCode`,
    memberId,
    brandType,
  );
  return coupons.flatMap(({ couponCode, couponName, couponType, brandId, money }) => {
    const covered = lines.filter((line) => line.brandId === brandId && costOf(line) > 0);
    const costs = covered.map(costOf);
    const couponAmount = Math.min(money, sum(costs));
    const shares = spread(couponAmount, costs);
    const allocationDetails = covered.map(({ indexId = '', goodsId }, place) => ({
      identification: indexId,
      goodsId,
      allocatedDiscountAmount: shares[place]!,
    }));
    const coupon = { idValue: couponCode, couponCode, couponName, couponType, couponAmount };
    return couponAmount > 0 ? [{ ...coupon, allocationDetails }] : [];
  });
}

export const freeBrandCoupons = (db: Db, salesNo: string): void => {
  change(db, `update brandCoupon set salesNo = '' where salesNo = ?`, salesNo);
};

/** A saved sale holds the coupons that pay for it, and lets go those of an earlier way of paying. */
export function holdBrandCoupons(db: Db, salesNo: string, lines: PayLine[]): void {
  freeBrandCoupons(db, salesNo);
  for (const { payWay, info4, payMoney } of lines) {
    if (payWay !== 'brand_coupon' || payMoney <= 0) continue;
    const held = change(
      db,
      `update brandCoupon set salesNo = ? where couponCode = ? and salesNo = '' and money >= ?`,
      salesNo,
      info4,
      payMoney,
    );
    if (held === 0) throw new Refusal('品牌券已使用或金额不符，请重新选择');
  }
}

/** An unpaid sale still holds the coupons that are to pay for it. */
export function checkHeldCoupons(db: Db, salesNo: string): void {
  const lost = first(
    db,
    `select info4 from payLine where salesNo = ? and payWay = 'brand_coupon'
       and not exists (select 1 from brandCoupon where couponCode = info4 and brandCoupon.salesNo = payLine.salesNo)`,
    salesNo,
  );
  if (lost) throw new Refusal('品牌券已失效或已被使用，请取消订单后重新销售');
}
