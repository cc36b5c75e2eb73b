/** Coupons come onto the cart and leave it. The store works out what they take off; a refusal leaves all as it was. */

import { toJson } from '@/backend/contract';
import { COUPONS } from '@/backend/contract/classes';
import type { MemberTicket, TicketRelations } from '@/backend/contract/member-ticket';
import { app } from '@/core/application';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { costOf } from '@/services/goods/goods-cost';
import { couponsOf, inUseOf } from '@/view/coupons/member-coupons';
import { withOwnIds } from '@/view/pay/payable';
import { choose } from '../cart/add-to-cart';
import { currentBuyer } from '../cart/line-pricing';
import { freed, withoutCoupon } from '../cart/released-lines';
import { couponRelease, giveCouponBack } from '../cart/releases';
import { takeStoreLines } from '../cart/store-lines';
import { saleInfo } from '../sale-info';
import { promotionRelations, type Sale, type SalesGoodsLine } from '../sale-state';
import { couponsInUse, isInUse } from './coupon-lines';

/** What the store reckons with beside the coupon: whose sale it is, what he buys, and the promotions on it. */
const cartFor = (sale: Sale, lines: SalesGoodsLine[]) =>
  [
    toJson(saleInfo(sale)),
    toJson(lines),
    toJson(promotionRelations(sale)),
    sale.mode === 'pre_activity' ? toJson(sale.preSalesActivity) : null,
  ] as const;

function takeCoupons(
  sale: Sale,
  lines: SalesGoodsLine[],
  coupons: SalesGoodsLine[],
  relations: TicketRelations,
): void {
  takeStoreLines(sale, [...lines, ...coupons]);
  Object.assign(sale.coupons.goodsTicketRelationList, relations);
  sale.released.coupons = false;
  choose(sale, sale.salesGoodsList.at(-1));
}

const noData = '没有查找到数据';

/** Why a coupon wasn't used. Whatever the store has worked out, the cart is as it was. */
const notUsed = (answer: Answer<unknown>): string => refusalIn(answer) ?? noData;

/** Null: the coupon has taken off what it is worth. Otherwise why not, and the cart is as it was. */
export function useCoupon(sale: Sale, ticketNo: string): string | null {
  if (isInUse(sale, ticketNo)) return '该优惠券已选择，请勿重复添加！';
  return sale.mode === 'service' ? useOnServices(sale, ticketNo) : useOnGoods(sale, ticketNo);
}

function useOnGoods(sale: Sale, ticketNo: string): string | null {
  const cart = cartFor(sale, withOwnIds(sale.salesGoodsList));
  const answer = answerTo([COUPONS, 'useTicketsByGoods', sale.totals.totalPrice, ticketNo, ...cart]);
  if (answer.end !== 'done') return notUsed(answer);
  const [line] = answer.data?.goodsTicketList ?? [];
  if (!answer.data?.goodsSalesList.length || !line) return noData;
  const { goodsSalesList, goodsTicketRelation } = answer.data;
  takeCoupons(sale, goodsSalesList, [line], { [line.ticketId ?? '']: goodsTicketRelation });
  return null;
}

function useOnServices(sale: Sale, ticketNo: string): string | null {
  const services = sale.salesServiceList.map((line) => ({
    ...line,
    inPromotionFlagS: line.inPromotion ? '1' : '0',
  }));
  const info = toJson(saleInfo(sale));
  const total = sale.totals.totalPrice;
  const answer = answerTo([COUPONS, 'useTicketsByService', total, ticketNo, info, toJson(services)]);
  if (answer.end !== 'done' || !answer.data?.salesServiceList.length) return notUsed(answer);
  const { salesServiceList, goodsTicket, goodsTicketRelation } = answer.data;
  const last = salesServiceList.length - 1;
  sale.salesServiceList = salesServiceList.map((line, place) => ({
    ...line,
    checked: place === last,
  }));
  sale.coupons.goodsTicketRelationList[goodsTicket.ticketId] = goodsTicketRelation;
  sale.coupons.numbers[goodsTicket.ticketId] = ticketNo;
  sale.released.coupons = false;
  return null;
}

/** Null: the coupons are off the cart. Otherwise why not, and it is as it was. */
export function giveBack(sale: Sale, coupons: MemberTicket[]): string | null {
  const left = withoutThem(sale, coupons);
  if (left.some(isHeldByCoupon)) return workOutAnew(sale, left);
  for (const { no } of coupons) giveCouponBack(sale, no);
  return null;
}

/** A coupon may hold its goods at their regular price. */
const isHeldByCoupon = ({ inTicketFlag, ticketNormalPrice }: SalesGoodsLine): boolean =>
  Boolean(inTicketFlag && ticketNormalPrice);

/**
 * Whether a coupon that stays holds the regular price too, only the store knows: it begins from the goods' own prices.
 */
function workOutAnew(sale: Sale, left: SalesGoodsLine[]): string | null {
  const lines = left.map((line) => {
    if (!isHeldByCoupon(line)) return line;
    const { dealPrice, oriDealPrice, normalPrice } = freed(line, couponRelease, currentBuyer())!;
    return { ...line, dealPrice, oriDealPrice, normalPrice, ticketNormalPrice: undefined };
  });
  const answer = answerTo([COUPONS, 'validateTicketsByGoods', app.msMember?.id ?? '', toJson(lines)]);
  if (answer.end === 'unknown') return `${refusalIn(answer)}，未取消优惠券`;
  if (answer.end === 'refused' || !answer.data?.length) return refusalIn(answer) ?? noData;
  takeStoreLines(sale, answer.data);
  return null;
}

/** A copy of the cart without these coupons, as the store takes it. */
const withoutThem = (sale: Sale, coupons: MemberTicket[]): SalesGoodsLine[] =>
  coupons.reduce(
    (lines, { no }) => withoutCoupon(lines, no, currentBuyer()).filter((line) => line !== null),
    withOwnIds(sale.salesGoodsList),
  );

interface Choice {
  chosen: MemberTicket[];
  /** Coupons that were passed over because unpaid documents hold them, and these documents. */
  held: number;
  documents: string[];
}

function chooseCoupons(entry: MemberTicket, count: number): Choice {
  const all = couponsOf(entry);
  const isFree = ({ noPaySalesUse }: MemberTicket) => !noPaySalesUse || setting('posTicketUseBoolean');
  const chosen = all.filter(isFree).slice(0, count);
  const held = chosen.length < count ? all.filter((coupon) => !isFree(coupon)) : [];
  const documents = [...new Set(held.flatMap(({ useSalesId }) => useSalesId || []))];
  return { chosen, documents, held: held.length };
}

/** How a wish for so many coupons ended, and what is told. In part: the text says why not all of them are used. */
interface CountOutcome {
  end: 'done' | 'inPart' | 'refused';
  text: string;
}

/** Which way the count would change, before anybody has to prove himself for it. */
export function countChange(sale: Sale, entry: MemberTicket, count: number): 'none' | 'fewer' | 'more' {
  const used = inUseOf(entry, couponsInUse(sale)).length;
  if (used === count) return 'none';
  return used > count ? 'fewer' : 'more';
}

const usedNow = (count: number) => `批量使用优惠券成功，当前已使用${count}张`;

/** The last ones go first. */
export function useFewer(sale: Sale, entry: MemberTicket, count: number): CountOutcome {
  const refusal = giveBack(sale, inUseOf(entry, couponsInUse(sale)).slice(count));
  if (refusal) return { end: 'refused', text: refusal };
  return { end: 'done', text: count === 0 ? '取消使用优惠券成功' : usedNow(count) };
}

/** Worked out on a copy without the entry's coupons: a refusal leaves those that were used before where they are. */
export function useMore(sale: Sale, entry: MemberTicket, count: number): CountOutcome {
  const { chosen, documents, held } = chooseCoupons(entry, count);
  if (chosen.length === 0)
    return {
      end: 'refused',
      text: `${held}张优惠券被其它未支付订单使用，请先取消订单再用券：${documents.join(', ')}`,
    };
  const lines = withoutThem(sale, inUseOf(entry, couponsInUse(sale)));
  const answer = answerTo([
    COUPONS,
    'batchUseTicketsByGoods',
    costOf(lines),
    chosen.map(({ id }) => id).join(','),
    ...cartFor(sale, lines),
    count,
  ]);
  if (answer.end !== 'done' || !answer.data?.goodsSalesList.length || !answer.data.goodsTicketList.length)
    return { end: 'refused', text: notUsed(answer) };
  const { goodsSalesList, goodsTicketList, goodsTicketRelationMap, errorMsg } = answer.data;
  takeCoupons(sale, goodsSalesList, goodsTicketList, goodsTicketRelationMap);
  const rest = `，剩余优惠券被其它未支付订单使用，请先取消订单再用券：${documents.join(', ')}`;
  const text = held > 0 && !errorMsg ? answer.info + rest : answer.info;
  return { end: held > 0 || errorMsg ? 'inPart' : 'done', text };
}
