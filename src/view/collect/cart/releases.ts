/**
 * Promotions and coupons hold for one cart, one member and one way of selling. Before any of them changes, what no
 * longer holds is let go: the lines are freed, equal ones join, and the store prices what is left.
 */

import { toRaw } from 'vue';
import { toJson } from '@/backend/contract';
import { COUPONS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { agreesTo, warn } from '@/core/screen/message-boxes';
import { withOwnIds } from '@/view/pay/payable';
import { freedServices, type ServiceRelease, usesCoupon, withOneChosen } from '../modes/released-services';
import { holdsPromotion } from '../modes/service-figures';
import { goodsPackageSendTicketListFun } from '../packages/package-gifts';
import {
  isClickSendGoods,
  newCoupons,
  newHandOver,
  newPromotions,
  type Sale,
  type SalesGoodsLine,
} from '../sale-state';
import { joinedInto } from './cart-lines';
import { currentBuyer, withAutomaticPrices } from './line-pricing';
import { freed, type ReleaseRules, readyToPrice, withoutCoupon } from './released-lines';
import { replaceLines, takeStoreLines } from './store-lines';

export type { ReleaseRules };

/** The change rules the chosen promotions out, but the coupons may fit the new cart too. */
export const promotionRelease: ReleaseRules = {
  promotions: 'chosenAndAutomatic',
  coupons: 'recheck',
  manualDiscounts: 'dropPromoted',
  merge: 'andPrice',
  deposits: 'dropSingle',
  goes: '所有已选优惠促销',
};

/**
 * Neither promotions nor coupons outlive the change. A new way of selling uses this too, without a question and after
 * the switch, so that the lines get the new prices.
 */
export const combinedRelease: ReleaseRules = {
  promotions: 'chosen',
  coupons: 'drop',
  manualDiscounts: 'keep',
  merge: 'andPrice',
  deposits: 'drop',
  goes: '所有已选促销和优惠券',
};

export const couponRelease: ReleaseRules = {
  promotions: 'keep',
  coupons: 'drop',
  manualDiscounts: 'keep',
  merge: 'no',
  deposits: 'keep',
  goes: '所有已选优惠券',
};

/**
 * A package leaves with its goods. Promotions go only when the cart has some; else nothing changes for other goods. No
 * coupon stays alone.
 */
export function packageRemoval({ salesGoodsList }: Sale, goodsPackageId: string): ReleaseRules {
  const isPromoted = salesGoodsList.some((line) => line.inPromotion || line.promotionShare === '1');
  const hasOthers = salesGoodsList.some((line) => line.goodsPackageId !== goodsPackageId && !line.ticketFlag);
  return {
    goodsPackageId,
    promotions: isPromoted ? 'chosenAndAutomatic' : 'keep',
    coupons: hasOthers ? (isPromoted ? 'recheck' : 'keep') : 'drop',
    manualDiscounts: 'keep',
    merge: isPromoted ? 'andPrice' : 'no',
    deposits: 'drop',
    goes: '所关联包商品以及优惠促销',
  };
}

/** Goods that are about to get a discount by hand get no other one from the store. */
export const beforeDiscount = (rules: ReleaseRules): ReleaseRules => ({
  ...rules,
  promotions: 'chosenAndAutomatic',
  merge: 'only',
});

interface ReleaseQuestion {
  /** The change for which promotions or coupons have to go: the question begins with it. */
  reason: string;
  /** It has happened already: the cashier is only told. */
  noCancel?: boolean;
}

interface Released {
  /** The line that has taken the place of a former one, also after a merge. */
  lineFor(former: SalesGoodsLine): SalesGoodsLine | undefined;
}

/** For a change that nothing had to make way for: each line has stayed itself. */
const asItWas = (sale: Sale): Released => ({
  lineFor: (former) => sale.salesGoodsList.find((line) => toRaw(line) === toRaw(former)),
});

/**
 * Works on the sale at hand, or on a copy of it whose lines are copies too. Null: the cashier keeps what he has.
 * Otherwise the cart is free for the change; without a question it is so when the call returns.
 */
export async function release(
  sale: Sale,
  rules: ReleaseRules,
  question: ReleaseQuestion | null,
): Promise<Released | null> {
  if (sale.salesGoodsList.length === 0) return asItWas(sale);
  if (question && !(await agreed(sale, rules, question))) return null;
  return letGo(sale, rules);
}

async function agreed(sale: Sale, rules: ReleaseRules, question: ReleaseQuestion): Promise<boolean> {
  const deposits =
    rules.deposits !== 'keep' && sale.handOver.depositList.length > 0 ? '，且将会清空单品寄存数量' : '';
  return agreesTo({
    title: '操作提示',
    text: `${question.reason}，将导致${rules.goes}取消${deposits}`,
    kind: 'warning',
    cancel: question.noCancel ? undefined : '取消',
    noEscape: question.noCancel || rules.promotions !== 'keep',
  });
}

function letGo(sale: Sale, rules: ReleaseRules): Released {
  const before = chosenFor(sale);
  const buyer = currentBuyer();
  const former = sale.salesGoodsList;
  const free = former.map((line) => {
    const left = freed(line, rules, buyer);
    return left && { ...(rules.merge === 'andPrice' ? readyToPrice(left, buyer) : left) };
  });
  const left = free.filter((line) => line !== null);
  const joined = rules.merge === 'no' ? left : joinedInto(left);
  const firsts = [...new Set(joined)];
  const priced = rules.merge === 'andPrice' ? withAutomaticPrices(sale, firsts) : firsts;

  // Each line goes on as the record that it was.
  const records = firsts.map((line, place) =>
    Object.assign(former[free.indexOf(line)] as SalesGoodsLine, priced[place]),
  );
  const recordOf = new Map(left.map((line, place) => [line, records[firsts.indexOf(joined[place]!)]]));
  const places = new Map(former.map((line, place) => [toRaw(line), recordOf.get(free[place]!)]));
  replaceLines(sale, records);
  forget(sale, rules);
  if (rules.coupons === 'recheck') recheckCoupons(sale);
  goodsPackageSendTicketListFun(sale);
  noteReleased(sale, before);
  return { lineFor: (line) => asItWas(sale).lineFor(places.get(toRaw(line)) ?? line) };
}

/** Of what was chosen `before`, the payment names what has gone. */
export function noteReleased(sale: Sale, before: Chosen): void {
  const now = chosenFor(sale);
  const { promotions, coupons } = sale.released;
  sale.released = {
    promotions: promotions || (before.promotions && !now.promotions),
    coupons: coupons || (before.coupons && !now.coupons),
  };
}

/** Null: the customer has all that was chosen for him. */
export function releasedText({ released: { promotions, coupons } }: Sale): string | null {
  if (!promotions && !coupons) return null;
  const { goes } = promotions ? (coupons ? combinedRelease : promotionRelease) : couponRelease;
  return `${goes}已取消，可重新选择`;
}

/** What belongs to the whole sale goes with the lines that it came from. */
function forget(sale: Sale, { promotions, coupons, deposits }: ReleaseRules): void {
  if (promotions !== 'keep') sale.promotions = newPromotions();
  if (coupons === 'drop') sale.coupons = newCoupons();
  if (deposits === 'drop') {
    const { delivery, wantedBy } = sale.handOver;
    sale.handOver = { ...newHandOver(), delivery, wantedBy };
  }
  if (deposits === 'dropSingle') sale.handOver = { ...sale.handOver, depositList: [] };
}

/** The store says what the coupons take off the changed cart. Unless it does they go: used up for nothing is worse. */
function recheckCoupons(sale: Sale): void {
  if (!sale.salesGoodsList.some((line) => line.ticketFlag)) return;
  const lines = toJson(withOwnIds(sale.salesGoodsList));
  const answer = answerTo([COUPONS, 'validateTicketsByGoods', app.msMember?.id ?? '', lines]);
  if (answer.end === 'done') {
    if (answer.data?.length) takeStoreLines(sale, answer.data);
    else console.error('validateTicketsByGoods: no lines for a cart with goods');
    return;
  }
  letGo(sale, couponRelease);
  const reason = answer.end === 'refused' ? refusalIn(answer) : `${refusalIn(answer)}，未能核对优惠券`;
  warn(`${reason}，已选优惠券已取消，可重新选择`);
}

/** One coupon is given back, by its number; the others stay. */
export function giveCouponBack(sale: Sale, ticketNo: string): void {
  const left = withoutCoupon(sale.salesGoodsList, ticketNo, currentBuyer());
  const records = sale.salesGoodsList.filter(
    (line, place) => left[place] && Object.assign(line, left[place]),
  );
  replaceLines(sale, records);
}

/** A promotion that the cashier chose has priced or brought the line. */
export const isPromoted = (line: SalesGoodsLine): boolean =>
  !isClickSendGoods(line) &&
  (line.ispromotion === '1' || Boolean(line.inPromotion && !line.autoDiscount && !line.autoPackageDis));

interface Chosen {
  promotions: boolean;
  coupons: boolean;
}

/**
 * Whether the cashier has chosen promotions and coupons; what the store takes off by itself doesn't count. Some
 * promotions only give something with the sale, and leave no trace on goods that have an automatic discount too.
 */
export function chosenFor({ salesGoodsList, promotions }: Sale): Chosen {
  const lines = salesGoodsList.filter((line) => !isClickSendGoods(line));
  return {
    promotions: Boolean(promotions.gpRelations?.length) || lines.some(isPromoted),
    coupons: lines.some((line) => line.inTicketFlag || line.ticketFlag),
  };
}

/**
 * Without a reason nobody is asked, and all is done when the call returns. About promotions the cashier is only told,
 * about coupons he is asked. False: he keeps them.
 */
export async function releaseServices(
  sale: Sale,
  goes: ServiceRelease,
  reason: string | null,
): Promise<boolean> {
  const isTold = goes === 'promotions';
  const rules = isTold ? promotionRelease : couponRelease;
  if (reason !== null && !(await agreed(sale, rules, { reason, noCancel: isTold }))) return false;
  const chosen = chosenForServices(sale);
  if (chosen) sale.released = { ...sale.released, [chosen]: true };
  sale.salesServiceList = withOneChosen(freedServices(sale.salesServiceList, goes));
  if (isTold) sale.promotions = newPromotions();
  sale.coupons = newCoupons();
  return true;
}

/** What was chosen for the services on the list; null for nothing. */
export function chosenForServices({ salesServiceList, promotions }: Sale): ServiceRelease | null {
  if (salesServiceList.length === 0) return null;
  if (promotions.gpRelations?.length || holdsPromotion(salesServiceList)) return 'promotions';
  return salesServiceList.some(usesCoupon) ? 'coupons' : null;
}

/** Asks once, for whatever the cashier has chosen. */
export async function releaseChosen(sale: Sale, question: ReleaseQuestion): Promise<Released | null> {
  const ofServices = sale.mode === 'service' ? chosenForServices(sale) : null;
  if (ofServices) return (await releaseServices(sale, ofServices, question.reason)) ? asItWas(sale) : null;
  const { promotions, coupons } = chosenFor(sale);
  if (promotions) return release(sale, coupons ? combinedRelease : promotionRelease, question);
  return coupons ? release(sale, couponRelease, question) : asItWas(sale);
}

/** Lets go whatever the change of this line would make wrong. */
export async function releaseFor(
  sale: Sale,
  line: SalesGoodsLine,
  reasons: { promotion: string; coupon: string },
): Promise<Released | null> {
  if (line.inPromotion) {
    const rules = line.inTicketFlag ? combinedRelease : promotionRelease;
    return release(sale, rules, { reason: reasons.promotion });
  }
  return line.inTicketFlag ? release(sale, couponRelease, { reason: reasons.coupon }) : asItWas(sale);
}
