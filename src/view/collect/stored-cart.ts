/** A cart that the store has kept comes back as it was: member, prices and lines. */
import { MEMBERS } from '@/backend/contract/classes';
import type { HeldSale, HeldSaleHeader } from '@/backend/contract/held-sale';
import type { Member } from '@/backend/contract/member';
import type { PromotionEntry } from '@/backend/contract/promotion';
import { app } from '@/core/application';
import { answerTo, silentStore } from '@/core/calls/backend';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { asServed, setMsMember } from '@/services/people/current-member';
import { findUser } from '@/services/people/operator-names';
import { shiftAccountByLevel } from './cart/line-pricing';
import { combinedRelease, couponRelease, isPromoted, promotionRelease, release } from './cart/releases';
import { refreshStock } from './checkout/stock-at-settle';
import { recalledSale } from './held-sales/held-sale';
import { replaceCart } from './held-sales/replace-cart';
import { repriceCart } from './member/member-change';
import { type Sale, type SalesGoodsLine, saleGuide } from './sale-state';

export interface StoredCart {
  held: HeldSale;
  memberId: string;
  /** The promotion list as it was chosen. */
  promotions: PromotionEntry[] | null;
  /** What comes beside the lines: the number of the held sale and its activity, or the order with its advance. */
  tmpSalesId?: string;
  beside: Partial<Sale>;
  /** How the cashier is told of what no longer holds. */
  name: '解挂' | '商品预售出单';
}

/** False: the member can't be read now. The cart stays in the store, and nothing has changed. */
export async function putInPlace(
  sale: Sale,
  { held, memberId, promotions, tmpSalesId = '', beside }: StoredCart,
): Promise<boolean> {
  const member = memberId ? await memberOf(memberId) : null;
  if (member === undefined) return false;
  const isServed = app.msMember?.id === memberId && sale.cameWith?.memberId !== memberId;
  const cameWith = { memberId: isServed ? '' : memberId, guideId: held.goodssales.guideId };
  replaceCart(sale, { ...recalledSale(tmpSalesId, held, promotions), ...beside, cameWith });
  if (held.goodssalesDetail.some(({ quantity }) => quantity === undefined)) refreshStock(sale);
  takeMember(sale, memberId, member, held.goodssales);
  takeGuides(sale, held.goodssales);
  runIfOffered('checkGoodsMemberJoint');
  return true;
}

/**
 * A refusal may mean that there is no such member any more, or that the store is busy: the cashier decides. Null: the
 * sale goes on without him; undefined: it doesn't.
 */
async function memberOf(memberId: string): Promise<Member | null | undefined> {
  const answer = answerTo([MEMBERS, 'queryMsMemberByMemberId', memberId]);
  if (answer.end === 'done' && answer.data) return answer.data;
  if (answer.end === 'unknown') {
    showBox({ text: silentStore, kind: 'error' });
    return undefined;
  }
  const reason = (answer.end === 'refused' && answer.info) || '不存在此会员,请重新输入或新建会员！';
  const text = `${reason}\n不带会员继续，将导致所有已选促销和优惠券取消，商品按零售价结算。`;
  const buttons = { confirm: '不带会员继续', cancel: '返回', cancelFirst: true } as const;
  return (await agreesTo({ title: '没有读取到会员', text, kind: 'warning', ...buttons })) ? null : undefined;
}

/** The member comes with his sale, and with the standing for which it was priced. */
function takeMember(
  sale: Sale,
  memberId: string,
  member: Member | null,
  { superMemberId, exField6 }: HeldSaleHeader,
): void {
  const keepsPrices = true;
  if (member) {
    const standing = { superMemberId: superMemberId ?? undefined, levelId: exField6 };
    setMsMember(asServed(member, false, standing), { keepsPrices });
    // Once their promotion goes, the goods cost what they do at his present level.
    shiftAccountByLevel(sale, sale.salesGoodsList, { apply: false });
  } else if (!memberId && app.msMember) {
    // The cart was stored without a member: whoever is served now buys it.
    const ordinary = { ...app.msMember, superMemberId: undefined, superInstanceId: undefined };
    setMsMember(ordinary, { keepsPrices, proved: app.isCheckedByQryMode });
    repriceCart(sale, isAgreedOn);
  } else if (memberId) {
    // The sale's own member is missing. It must not go to the one who was served before, nor keep prices, promotions or
    // coupons that were for its own.
    setMsMember(null, { keepsPrices });
    repriceCart(sale);
    release(sale, combinedRelease, null);
  }
}

/** Goods that promotions, coupons or the cashier have priced cost the same, whoever buys them. */
const isAgreedOn = (line: SalesGoodsLine): boolean =>
  isPromoted(line) || Boolean(line.manualDiscount || line.inTicketFlag);

function takeGuides(sale: Sale, { guideId }: HeldSaleHeader): void {
  if (setting('shopContainer')) {
    const lines = sale.salesGoodsList;
    for (const id of new Set(lines.map((line) => line.guideId))) {
      const guide = findUser(id);
      if (!guide) continue;
      for (const line of lines)
        if (line.guideId === id) Object.assign(line, { guideNo: guide.no, guideName: guide.name });
    }
    return;
  }
  const guide = findUser(guideId);
  if (guide) sale.guide = saleGuide(guide);
}

/** Marks of the backend for promotions that no longer hold, in the order in which the cashier is told. */
const lapses = [
  ['promotionTicketPackageCouponExpired', '有促销失效'],
  ['checkUsePromLimit', '有促销参与次数已达到总次数限制'],
  ['promotionTicketPackageExpired', '有促销失效'],
  ['promotionExpired', '有促销失效'],
  ['promotion_member_consume_cnt', '有促销规则包含会员累积消费次数'],
  ['promotion_member_consume_cnt_num', '有促销规则限制会员次数'],
  ['promotion_brand_new_cust', '有品牌新客促销不再满足条件'],
] as const;

/** Promotions and coupons that were for another level, or have lapsed, are taken off, and the cashier is told. */
export async function releaseWhatNoLongerHolds(
  sale: Sale,
  { held, memberId, name }: StoredCart,
): Promise<void> {
  const { exField6: level, superMemberId } = held.goodssales;
  const member = memberId ? app.msMember : null;
  // Promotions and coupons have gone with the member already.
  if (memberId && !member) return;
  const takePromotionsOff = (reason: string) => release(sale, promotionRelease, { reason, noCancel: true });
  if (member && level && level !== member.levelId) await takePromotionsOff('会员等级改变');
  if (member && superMemberId && superMemberId !== member.superMemberId)
    await takePromotionsOff('超级会员级别变更');
  if (held.ticketCheckedNot) {
    const text = `当前${name}商品中有券无法使用，所有已选优惠券取消，请重新选择优惠券`;
    await showBox({ text, kind: 'warning' }).answer;
    release(sale, couponRelease, null);
  }
  for (const [mark, reason] of lapses) if (held[mark]) await takePromotionsOff(`当前${name}商品中${reason}`);
}
