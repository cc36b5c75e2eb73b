/** A held sale comes back into the cart as it was: member, prices and lines. */
import type { HeldSale, HeldSaleHeader, HeldSaleRow } from '@/backend/contract/held-sale';
import type { Member } from '@/backend/contract/member';
import type { PromotionEntry } from '@/backend/contract/promotion';
import { app } from '@/core/application';
import { ask, formatErrorInfo, nodeAjax } from '@/core/calls/backend';
import { localStorageH2 } from '@/core/calls/large-value-store';
import { showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { asServed, queryMsMemberById, setMsMember } from '@/services/current-member';
import { couponRelease, promotionRelease, release } from '../cart/releases';
import type { Cashier } from '../cashier';
import { readQuantityForm } from '../goods/scanned-code';
import { addSeveral, findSeveral, tellWhatIsMissing } from '../goods/several-goods';
import { repriceCart } from '../member/member-change';
import { endSale } from '../sale-endings';
import type { Sale } from '../sale-state';
import { heldSaleKind, isPromoted, recalledSale } from './held-sale';
import { mayReplaceCart } from './replace-cart';

/** `recalled` is called as soon as the cart has changed; questions about the sale may follow. */
export async function recallSale(cashier: Cashier, row: HeldSaleRow, recalled: () => void): Promise<void> {
  const { sale } = cashier;
  const text = '购物车中现有的商品将被清除，需要保留时请先挂单。';
  if (!(await mayReplaceCart(sale, text))) return;
  const answer = askFor(row.id);
  if ('held' in answer) {
    const member = row.memberId ? queryMsMemberById(row.memberId) : null;
    if (member === undefined) {
      showBox({ text: '请求失败', kind: 'error' });
      return;
    }
    putInPlace(cashier, row, answer.held, member);
    recalled();
    await releaseWhatNoLongerHolds(sale, answer.held);
    return;
  }
  showBox({ text: answer.refusal || '请求失败', kind: 'error' });
  if (answer.codes.length === 0) return;
  endSale(sale, 'recall');
  recalled();
  const { found, refusals } = await findSeveral(
    cashier,
    answer.codes.map((code) => readQuantityForm(code) ?? { condition: code }),
  );
  const outcome = await addSeveral(cashier, found);
  tellWhatIsMissing([...refusals, ...outcome.refusals]);
}

/** The held sale, or why not, with the codes of the goods that are to be scanned in its place. */
type Answer = { held: HeldSale } | { refusal: string; codes: string[] };

function askFor(id: string): Answer {
  let answer: Answer = { refusal: '', codes: [] };
  nodeAjax(['com.qom.pos.goods.GoodsBaseUtils', 'queryTempGoodsSalesDetailBySalesId', id], {
    success: ({ data, info }) => {
      answer = data ? { held: data } : { refusal: formatErrorInfo(info), codes: [] };
    },
    error: ({ data, info }) => {
      answer = { refusal: formatErrorInfo(info), codes: Array.isArray(data) ? data.map(String) : [] };
    },
    unreachable: (failure) => console.error(failure),
  });
  return answer;
}

function putInPlace(
  { sale }: Cashier,
  { id, memberId }: HeldSaleRow,
  held: HeldSale,
  member: Member | null,
): void {
  const { goodssales: header, preSalesActivity } = held;
  endSale(sale, 'recall', {
    ...recalledSale(id, held, isPromoted(held) ? promotionsOf(id) : []),
    ...(preSalesActivity && {
      preSalesActivity: { ...preSalesActivity, activityType: heldSaleKind(sale) },
    }),
  });
  takeMember(sale, memberId, member, header);
  takeGuides(sale, header);
  runIfOffered('checkGoodsMemberJoint');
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
  } else if (!memberId && app.msMember) {
    // Who fetches a sale without a member buys it as it is.
    const ordinary = { ...app.msMember, superMemberId: undefined, superInstanceId: undefined };
    setMsMember(ordinary, { keepsPrices, proved: app.isCheckedByQryMode });
  } else if (memberId) {
    // The sale must not go to the member who was there before, nor at prices that nobody has.
    setMsMember(null, { keepsPrices });
    repriceCart(sale);
    showBox({ text: '不存在此会员,请重新输入或新建会员！', kind: 'error' });
  }
}

/** The promotion list as it was chosen; it may have been lost, which only the log tells. */
function promotionsOf(id: string): PromotionEntry[] | null {
  try {
    return JSON.parse(localStorageH2.getItem(id));
  } catch {
    console.error('销售单解挂之后，促销缓存数据[promotionshowList]丢失!');
    return null;
  }
}

function takeGuides(sale: Sale, { guideId }: HeldSaleHeader): void {
  const guideOf = (id: string | undefined) =>
    id ? ask(['com.qom.pos.login.LoginControl', 'queryUser', id], { unreachable: console.error }) : null;
  if (setting('shopContainer')) {
    for (const line of sale.salesGoodsList) {
      const guide = guideOf(line.guideId);
      if (guide) Object.assign(line, { guideNo: guide.no, guideName: guide.name });
    }
    return;
  }
  const guide = guideOf(guideId);
  if (!guide) return;
  const { id, no, name } = guide;
  sale.guide = { inputStaff: `[${no}]${name}`, salesmanId: id, staffNo: no, staffName: name };
}

/** Marks of the backend for promotions that no longer hold, in the order in which the cashier is told. */
const lapses = [
  ['promotionTicketPackageCouponExpired', '当前解挂商品中有促销失效'],
  ['checkUsePromLimit', '当前解挂商品中有促销参与次数已达到总次数限制'],
  ['promotionTicketPackageExpired', '当前解挂商品中有促销失效'],
  ['promotionExpired', '当前解挂商品中有促销失效'],
  ['promotion_member_consume_cnt', '当前解挂商品中有促销规则包含会员累积消费次数'],
  ['promotion_member_consume_cnt_num', '当前解挂商品中有促销规则限制会员次数'],
  ['promotion_brand_new_cust', '当前解挂商品中有品牌新客促销不再满足条件'],
] as const;

/** Promotions and coupons that were chosen for another level, or have lapsed meanwhile, go with the cashier's knowledge. */
async function releaseWhatNoLongerHolds(sale: Sale, held: HeldSale): Promise<void> {
  const { exField6: level, superMemberId } = held.goodssales;
  const member = held.goodssales.memberId ? app.msMember : null;
  const takePromotionsOff = (reason: string) => release(sale, promotionRelease, { reason, noCancel: true });
  if (member && level && level !== member.levelId) await takePromotionsOff('会员等级改变');
  if (member && superMemberId && superMemberId !== member.superMemberId)
    await takePromotionsOff('超级会员级别变更');
  if (held.ticketCheckedNot) {
    const text = '当前解挂商品中有券无法使用，所有已选优惠券取消，请重新选择优惠券';
    await showBox({ text, kind: 'warning' }).answer;
    release(sale, couponRelease, null);
  }
  for (const [mark, reason] of lapses) if (held[mark]) await takePromotionsOff(reason);
}
