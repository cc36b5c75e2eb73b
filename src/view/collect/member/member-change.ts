/**
 * Another member is served, or nobody any more. The whole cart gets his prices at once; what else hangs on him comes
 * when they can be read, one after the other.
 */
import { watch } from 'vue';
import { app } from '@/core/application';
import { atRest } from '@/core/screen/at-rest';
import { runIfOffered } from '@/core/screen/operations';
import { painted } from '@/core/screen/painted';
import { shownKeySet } from '@/core/screen/shortcuts';
import { msMemberCreditRemind } from '@/global/credit-reminder';
import { isSameBuyer, type MemberChange, refreshMsMember } from '@/services/people/current-member';
import { offerMemberFaces } from '@/view/members/member-faces';
import { joinedInto } from '../cart/cart-lines';
import { pricedByLevel } from '../cart/goods-prices';
import { currentBuyer, warnOfLevel, withAutomaticPrices } from '../cart/line-pricing';
import {
  chosenFor,
  chosenForServices,
  combinedRelease,
  isPromoted,
  promotionRelease,
  release,
  releaseServices,
} from '../cart/releases';
import { replaceLines } from '../cart/store-lines';
import { priceServices } from '../modes/service-prices';
import { goodsPackageSendTicketListFun } from '../packages/package-gifts';
import {
  isOfSale,
  newHandOver,
  newStoredValue,
  type Sale,
  type SalesGoodsLine,
  sellsGoods,
} from '../sale-state';
import { pricedFor } from './member-prices';

export async function memberChanged(sale: Sale, change: MemberChange): Promise<void> {
  const { before, now, keepsPrices } = change;
  // After a logout the cart goes too.
  if (!app.currentUser) return;
  if (before?.id !== now?.id) Object.assign(sale, { collectContinue: false, isMemberKnown: !keepsPrices });
  const isOther = !isSameBuyer(before, now);
  if (isOther) renewContext(sale, change);
  if (isOther && !keepsPrices) repriceCart(sale, keepsPromotions(change) ? isPromoted : undefined);

  await painted();
  const isServed = () => app.msMember?.id === now?.id;
  if (isOther && !keepsPrices && isServed()) await releaseWhatLostItsGround(sale, change);
  if (!now || !isServed()) return;
  refreshMsMember();
  // A member who came with his sale, or whose data have only changed, has been asked before.
  if (keepsPrices || before?.id === now.id) return;
  const activities = () => runIfOffered('checkGoodsMemberJoint');
  for (const offer of [activities, offerMemberFaces, msMemberCreditRemind]) {
    await atRestHere();
    if (isServed()) await offer(now);
  }
}

/** Another screen may serve somebody else by now: what is asked of this member waits until the cashier is back. */
async function atRestHere(): Promise<void> {
  for (await atRest(); shownKeySet.value !== 'collect'; await atRest())
    await new Promise((back) => watch(shownKeySet, back, { once: true }));
}

/** Deposits, points, books and activities are a member's own. A deposit that waited for its first member goes on. */
function renewContext(sale: Sale, change: MemberChange): void {
  const { before, now, keepsPrices } = change;
  for (const line of sale.salesGoodsList)
    if (line.activityFlag) Object.assign(line, { activityFlag: undefined, activityDto: undefined });
  sale.storedValue = newStoredValue();
  if (keepsPrices) return;
  sale.superMemberChecked = false;
  if (!keepsPromotions(change)) sale.promotions.usedPointAmount = 0;
  if (!before || before.id === now?.id) return;
  sale.handOver = newHandOver();
  if (sale.cameWith) sale.cameWith.memberId = '';
}

/** A member whose level has changed keeps the chosen promotions; one whose paid membership has ended doesn't. */
const keepsPromotions = ({ before, now }: MemberChange): boolean =>
  before !== null && before.id === now?.id && !(before.superMemberId && !now.superMemberId);

/**
 * All lines change together: none is priced for one customer while another is for the next. Lines for which `stays`
 * holds cost what they did, until their promotion or coupon is let go.
 */
export function repriceCart(sale: Sale, stays: (line: SalesGoodsLine) => boolean = () => false): void {
  if (sale.mode === 'service') priceServices(sale);
  if (sale.salesGoodsList.length === 0 || !sellsGoods(sale) || isOfSale(sale)) return;
  const buyer = currentBuyer();
  const { member } = buyer;
  if (member) warnOfLevel(member);
  const lines = sale.salesGoodsList.filter((line) => !stays(line));
  if (member)
    for (const line of sale.salesGoodsList.filter(stays))
      Object.assign(line, pricedByLevel(line, { ...buyer, member }, { offered: true }));
  const priced = withAutomaticPrices(
    sale,
    lines.map((line) => pricedFor(line, buyer)),
  );
  for (const [place, line] of lines.entries()) Object.assign(line, priced[place]);

  const { promotions, coupons } = chosenFor(sale);
  if (!promotions && !coupons) joinEqualLines(sale);
  goodsPackageSendTicketListFun(sale);
}

function joinEqualLines(sale: Sale): void {
  const merged = [...new Set(joinedInto(sale.salesGoodsList))];
  if (merged.length < sale.salesGoodsList.length) replaceLines(sale, merged);
}

/** Before a lookup the cashier was asked already. A member may also change by himself, or on another screen. */
async function releaseWhatLostItsGround(sale: Sale, change: MemberChange): Promise<void> {
  const { before, now } = change;
  if (sale.mode === 'return') return;
  const reason = now ? '修改会员信息时' : '删除会员信息';
  if (sale.mode === 'service' && chosenForServices(sale)) await releaseServices(sale, 'promotions', reason);
  if (!sellsGoods(sale)) return;
  const { promotions, coupons } = chosenFor(sale);
  if (!now && (promotions || coupons)) await release(sale, combinedRelease, { reason, noCancel: true });
  else if (before && promotions && !keepsPromotions(change))
    await release(sale, promotionRelease, { reason, noCancel: true });
}
