/** Chosen promotions and coupons hold for one cart only: before it changes, the cashier lets them go. */
import { app } from '@/core/application';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import {
  isClickSendGoods,
  newCoupons,
  newHandOver,
  newPromotions,
  type Sale,
  type SalesGoodsLine,
} from '../sale-state';
import { type GuideRules, joined } from './cart-lines';
import { autoManage, currentBuyer } from './line-pricing';
import { withoutCoupons, withoutPromotions } from './released-lines';

export const guideRules = (): GuideRules => ({
  shopContainer: setting('shopContainer'),
  posIdenticalPriceGoodsSupportDifferentSalesGuid: setting('posIdenticalPriceGoodsSupportDifferentSalesGuid'),
  isAllowPromotionGoodsGuide: setting('isAllowPromotionGoodsGuide'),
  isAllowTicketGoodsGuide: setting('isAllowTicketGoodsGuide'),
});

async function confirmed(text: string, how: BoxOptions = {}): Promise<boolean> {
  const question = showBox({ title: '操作提示', text, kind: 'warning', cancel: '取消', ...how });
  return (await question.answer) === 'confirm';
}

/** Asks, then takes all chosen promotions off the cart. False when the cart stays as it is. */
export async function resetDiscountFn(
  sale: Sale,
  reason = '修改商品数量或者会员信息',
  noCancel = false,
): Promise<boolean> {
  if (sale.salesGoodsList.length === 0) return false;
  if (!(await mayRelease(sale, '优惠促销', reason, noCancel))) return false;
  sale.handOver.depositList = [];
  takePromotionsOff(sale);
  return true;
}

/** With `noCancel` they go in any case: the cashier is only told. */
function mayRelease(sale: Sale, chosen: string, reason: string, noCancel: boolean): Promise<boolean> {
  const depositsToo = sale.handOver.depositList.length > 0 ? '，且将会清空单品寄存数量' : '';
  return confirmed(`${reason}，将导致所有已选${chosen}取消${depositsToo}`, {
    noEscape: true,
    ...(noCancel && { cancel: undefined }),
  });
}

function takePromotionsOff(sale: Sale): void {
  sale.salesGoodsList = mergedAgain(sale, withoutPromotions(sale.salesGoodsList, currentBuyer()));
  sale.promotions = newPromotions();
}

/** Each line is asked for its automatic price anew; those that have become equal join. */
function mergedAgain(sale: Sale, lines: SalesGoodsLine[]): SalesGoodsLine[] {
  try {
    for (const line of lines) if (!isClickSendGoods(line)) autoManage(sale, line);
  } catch (failure) {
    // The others would wait in vain: they keep the price of their buyer.
    console.error(failure);
    showBox({ title: '操作提示', text: '请求失败：未能核对自动促销', kind: 'error' });
  }
  return joined(lines, guideRules());
}

/** Asks once, then takes all chosen promotions and coupons off the cart. */
export async function resetTicketDiscountFn(
  sale: Sale,
  reason = '切换会员或者删除信息',
  noCancel = false,
): Promise<boolean> {
  if (sale.salesGoodsList.length === 0) return false;
  if (!(await mayRelease(sale, '促销和优惠券', reason, noCancel))) return false;
  sale.handOver = newHandOver();
  resetGoodsTicketFn(sale);
  takePromotionsOff(sale);
  return true;
}

/** What the cashier has chosen for this cart; what the store takes off by itself is neither. */
export function chosenFor({ salesGoodsList }: Sale): { promotions: boolean; coupons: boolean } {
  const lines = salesGoodsList.filter((line) => !isClickSendGoods(line));
  return {
    promotions: lines.some(
      (line) => line.ispromotion === '1' || (line.inPromotion && !line.autoDiscount && !line.autoPackageDis),
    ),
    coupons: lines.some((line) => line.inTicketFlag || line.ticketFlag),
  };
}

/** Asks once, for whatever the cashier has chosen. False when he keeps it. */
export async function releaseChosen(sale: Sale, reason: string): Promise<boolean> {
  const { promotions, coupons } = chosenFor(sale);
  if (promotions && coupons) return resetTicketDiscountFn(sale, reason);
  if (promotions) return resetDiscountFn(sale, reason);
  return coupons ? resetTicketsFn(sale, reason) : true;
}

/** Asks, then takes all coupons off the cart. */
export async function resetTicketsFn(sale: Sale, reason = '修改商品数量或者会员信息'): Promise<boolean> {
  if (sale.salesGoodsList.length === 0) return false;
  if (!(await confirmed(`${reason}，将导致所有已选优惠券取消`))) return false;
  resetGoodsTicketFn(sale);
  return true;
}

export function resetGoodsTicketFn(sale: Sale): void {
  sale.salesGoodsList = withoutCoupons(sale.salesGoodsList, currentBuyer());
  sale.coupons = newCoupons();
  freeCoupons();
}

/** The member may use his coupons again. */
export function freeCoupons(): void {
  for (const coupon of app.msMember?.msMemberTicket ?? [])
    Object.assign(coupon, { hasUse: false, checked: false });
}

/** Lets go whatever the change of this line would make wrong. False when the cashier keeps it. */
export async function releaseFor(
  sale: Sale,
  line: SalesGoodsLine,
  reasons: { promotion: string; coupon: string },
): Promise<boolean> {
  if (line.inPromotion) return resetDiscountFn(sale, reasons.promotion);
  if (line.inTicketFlag) return resetTicketsFn(sale, reasons.coupon);
  return true;
}

/** Asks, then takes a goods package out of the cart, and with it what promotions made of its lines. */
export async function delGoodsPackageFn(sale: Sale, reason: string, packageId: string): Promise<boolean> {
  if (!(await confirmed(`${reason}，将导致所关联包商品以及优惠促销取消`))) return false;
  const promoted = sale.salesGoodsList.some((line) => line.inPromotion || line.promotionShare);
  sale.handOver = newHandOver();
  const left = sale.salesGoodsList.filter((line) => line.goodsPackageId !== packageId);
  sale.salesGoodsList = promoted ? mergedAgain(sale, withoutPromotions(left, currentBuyer())) : left;
  sale.promotions = newPromotions();
  return true;
}
