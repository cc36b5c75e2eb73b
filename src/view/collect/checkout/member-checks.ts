/** What a sale takes from its member must be his to give: stored value, coupons, the prices of his paid membership. */

import { toJson } from '@/backend/contract';
import { MEMBERSHIPS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { unpaidDocuments } from '@/services/coupons/coupon-checks';
import { setMsMember } from '@/services/people/current-member';
import { ticketIdList } from '../coupons/coupon-lines';
import { renewGoodsCards, useAcctBookFlag } from '../goods-cards/goods-cards';
import { type Sale, sellsGoods } from '../sale-state';
import { type CartCheck, type Stop, told } from './cart-check';

/** Cards that were worked out for another cart are shown with their new amounts before anybody pays. */
export const goodsCardsCover: CartCheck = (sale) => {
  if (!useAcctBookFlag(sale)) return null;
  const outcome = renewGoodsCards(sale);
  const cards = sale.storedValue.msAcctBookList;
  // Only null lets the sale go on. An empty stop holds it without a box of its own.
  if (outcome === 'unknown') return {};
  if (outcome === 'renewed' && cards.length > 0) return { opens: () => runOperation('showGoodsCards') };
  // A balance equal to the amount is enough. If several cards fall short, the last one is named.
  const short = cards.findLast(({ totalBalance, goodsMoney }) => totalBalance < goodsMoney);
  return short ? told('', `储值卡:(${short.name})，超出余额使用，请进行充值操作！`) : null;
};

/**
 * Without coupons, or with the setting on, nothing is asked. Otherwise each press asks anew, and a
 * call that fails counts as no unpaid documents.
 */
export const couponsAreFree: CartCheck = (sale) => {
  const coupons = setting('posTicketUseBoolean') ? '' : ticketIdList(sale);
  if (!coupons) return null;
  const held = unpaidDocuments(coupons, sale.mode === 'service' ? 'service' : 'goods');
  const text = '被使用的优惠券在未支付的单据中应用，请先取消订单再用券。 ';
  return held.length > 0 ? told('', text) : null;
};

/** A paid membership gives its prices only up to a certain amount in each period. */
export const membershipCovers: CartCheck = (sale) => {
  const { msMember, superMemberId, superInstanceId } = app;
  // Held in a constant so that the early return also proves to TypeScript that msMember is there
  // for the call below.
  const isAsked = msMember && superMemberId && superInstanceId && !setting('superMsLevelPriceOpen');
  if (!isAsked || !sellsGoods(sale)) return null;
  const answer = answerTo([
    MEMBERSHIPS,
    'validateSuperMemberBalance',
    msMember.id,
    superInstanceId,
    toJson(sale.salesGoodsList),
  ]);
  // Unlike the coupon check, a missing answer stops the sale here, and superMemberChecked stays as
  // it was.
  if (answer.end !== 'done') return { ...told('操作提示', refusalIn(answer)), keepsGuard: true };
  const { superPriceTotal = 0, outLimit } = answer.data ?? {};
  sale.superMemberChecked = Number(superPriceTotal) > 0;
  if (outLimit === undefined || outLimit === null) return null;
  // Total and limit are not compared here. With a limit of 50, a total of 59.8 stops the sale and
  // a total of 0 passes; a limit of 0 stops it whatever the total.
  const isExceeded = Number(outLimit) === 0 || Number(superPriceTotal) !== 0;
  return isExceeded ? withoutMembership(sale, outLimit, superPriceTotal) : null;
};

const withoutMembership = (sale: Sale, left: number, total: number): Stop => ({
  box: {
    title: `超级会员本期剩余额度为：${left}元，当前消费额度为：${total}元，超出额度范围，不能享受超级会员价`,
    text: '是否继续操作',
    kind: 'warning',
    cancel: '取消',
  },
  async goesOn() {
    sale.superMemberChecked = false;
    // The member is copied without his membership, not changed in place. Once the copy is set,
    // membershipCovers returns null on the next run, so the question isn't repeated.
    const ordinary = { ...app.msMember!, superMemberId: undefined, superInstanceId: undefined };
    setMsMember(ordinary, { proved: app.isCheckedByQryMode });
    return true;
  },
});
