/** How much discount the back office lets a shop and its operators grant by hand. */
import { GOODS } from '@/backend/contract/classes';
import type { BargainingRecord } from '@/backend/contract/goods-base-utils';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { warnInPassing } from '@/core/screen/passing-notice';
import { fen, moneyText } from '../money';

/** One line, the whole bill, customer relations, or the rounding-off of the bill. */
export type DiscountType = 'goods' | 'order' | 'guest' | 'zero';

interface DiscountedLine {
  salesNumber: number;
  /** For each unit. */
  disValue?: number | '';
  /** Who granted the discount, and the bargaining account that bears it. */
  discountUserId?: string;
  discountAccountId?: string;
}

export interface DiscountWish {
  discountType: DiscountType;
  /** For each unit when a line is selected. */
  beforeDiscountValue: number;
  discountValue: number;
  discountUserId: string;
  /** The lines whose discounts use up the same credit: the one that is discounted now isn't among them. */
  goodsList: DiscountedLine[];
  selectGoods?: Pick<DiscountedLine, 'salesNumber'>;
}

export type DiscountVerdict =
  { status: true; id: string; value: number } | { status: false; type: 'error'; message: string };

/**
 * Undefined where these limits don't govern this kind of discount, or the store doesn't tell them: then the operator's
 * own limit counts, and selling goes on.
 */
export function checkDisValue(wish: DiscountWish): DiscountVerdict | undefined {
  const { discountUserId, discountType } = wish;
  const answer = answerTo([GOODS, 'queryGoodsDiscountPrice', discountUserId, discountType]);
  if (answer.end === 'refused') warn(refusalIn(answer), { kind: 'error' });
  if (answer.end === 'unknown') warnInPassing('未能核对折扣额度');
  const limits = answer.end === 'done' ? answer.data : null;
  return limits?.discussType?.split(',').includes(wish.discountType) ? judge(wish, limits) : undefined;
}

const refusal = (discount: number, reason: string): DiscountVerdict => ({
  status: false,
  type: 'error',
  message: `本次的折扣金额是${moneyText(discount)}元，${reason}`,
});

/** A shortfall of one fen passes: it comes from rounding. */
export function judge(wish: DiscountWish, limits: BargainingRecord): DiscountVerdict {
  const { discountType, selectGoods } = wish;
  const ofLine = discountType === 'goods' || discountType === 'guest';
  const discount = wish.discountValue * (ofLine ? (selectGoods?.salesNumber ?? 1) : 1);

  if (discountType !== 'zero') {
    const most = getMinDisValue(ofLine ? 'goods' : 'order', wish, limits);
    const measure = ofLine ? '单品' : '订单';
    if (most < discount)
      return refusal(discount, `该门店${measure}最大折扣额度是${moneyText(most)}元，请重新输入折扣金额`);
  }

  const budget = remainingBudget(wish, limits);
  if (budget <= 0) return { status: false, type: 'error', message: '已无折扣额度，无法折扣' };
  if (discount > budget + fen) return refusal(discount, `剩余折扣额度是${moneyText(budget)}元，折扣额度不足`);
  return { status: true, id: limits.id, value: budget };
}

/** The largest discount that the limits allow: a missing amount allows none. */
function getMinDisValue(
  type: 'goods' | 'order',
  { beforeDiscountValue, selectGoods }: DiscountWish,
  limits: BargainingRecord,
): number {
  const ofUnit = Math.round(beforeDiscountValue - beforeDiscountValue * (limits[`${type}RateLimit`] ?? 0));
  const byRate = type === 'goods' ? ofUnit * (selectGoods?.salesNumber ?? 1) : ofUnit;
  return Math.min(limits[`${type}AmountLimit`] ?? 0, byRate);
}

/**
 * What operator and shop may still grant, less the discounts in the cart that are not saved yet. A discount on the
 * whole bill replaces those.
 */
function remainingBudget(wish: DiscountWish, limits: BargainingRecord): number {
  const { discountType, discountUserId, goodsList } = wish;
  let { userCreditLimitBalance: operator, shopCreditLimitBalance: shop } = limits;
  for (const line of discountType === 'order' ? [] : goodsList) {
    if (line.discountAccountId !== limits.id) continue;
    const granted = Number(line.disValue ?? 0) * line.salesNumber;
    shop -= granted;
    if (line.discountUserId === discountUserId) operator -= granted;
  }
  return Math.min(operator, shop);
}
