/**
 * Another member is served, or nobody any more. The whole cart gets his prices at once; what else hangs on him comes
 * when they can be read, one after the other.
 */
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { messageBoxes, showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { painted } from '@/core/screen/painted';
import { uncovered } from '@/core/screen/uncovered';
import { msMemberCreditRemind } from '@/global/credit-reminder';
import { isSameBuyer, type MemberChange, refreshMsMember } from '@/services/current-member';
import { offerMemberFaces } from '@/view/members/member-faces';
import { joined } from '../cart/cart-lines';
import type { Buyer } from '../cart/goods-prices';
import { automaticPriceCall, currentBuyer, warnOfLevel } from '../cart/line-pricing';
import { chosenFor, guideRules, resetDiscountFn, resetTicketDiscountFn } from '../cart/releases';
import { newHandOver, newStoredValue, type Sale, type SalesGoodsLine, sellsGoods } from '../sale-state';
import { mayBeDiscounted, pricedFor, withDiscount, withKnownDiscount } from './member-prices';

/** An Enter too many after his number must not answer what opens by itself. In milliseconds. */
const patience = 600;

export async function memberChanged(sale: Sale, change: MemberChange): Promise<void> {
  const { before, now, keepsPrices } = change;
  // After a logout the cart goes too.
  if (!app.currentUser) return;
  const isOther = !isSameBuyer(before, now);
  if (isOther) renewContext(sale, change);
  if (isOther && !keepsPrices) repriceCart(sale);

  await painted();
  const isServed = () => app.msMember?.id === now?.id;
  if (isOther && !keepsPrices && isServed()) await releaseWhatLostItsGround(sale, change);
  if (!now || !isServed()) return;
  refreshMsMember();
  // Who fetches a sale, or has only changed, has been asked before.
  if (keepsPrices || before?.id === now.id) return;
  await new Promise((passed) => setTimeout(passed, patience));
  const activities = () => runIfOffered('checkGoodsMemberJoint');
  for (const offer of [activities, offerMemberFaces, msMemberCreditRemind]) {
    await uncovered();
    if (isServed()) await offer(now);
  }
}

/** Deposits, points, books and activities are a member's own. A deposit that waited for its first member goes on. */
function renewContext(sale: Sale, { before, now, keepsPrices }: MemberChange): void {
  if (sellsGoods(sale) && !sale.returned?.sale) sale.goodsMember = now && { ...now };
  for (const line of sale.salesGoodsList)
    if (line.activityFlag) Object.assign(line, { activityFlag: undefined, activityDto: undefined });
  sale.storedValue = newStoredValue();
  if (keepsPrices) return;
  sale.promotions.usedPointAmount = 0;
  if (before && before.id !== now?.id) sale.handOver = newHandOver();
}

/** All lines change together: none is priced for one customer while another is for the next. */
export function repriceCart(sale: Sale): void {
  if (sale.salesGoodsList.length === 0 || !sellsGoods(sale) || sale.returned?.sale) return;
  const buyer = currentBuyer();
  if (buyer.member) warnOfLevel(buyer.member);
  const lines = sale.salesGoodsList.map((line) => pricedFor(line, buyer));
  const priced =
    (sale.mode !== 'return' && withAutomaticPrices(sale, lines, buyer)) ||
    lines.map((line) => withKnownDiscount(line, buyer));
  for (const [place, line] of sale.salesGoodsList.entries()) Object.assign(line, priced[place]);

  const { promotions, coupons } = chosenFor(sale);
  if (promotions || coupons) return;
  const merged = joined(sale.salesGoodsList, guideRules());
  if (merged.length < sale.salesGoodsList.length) sale.salesGoodsList = merged;
}

/** When the store falls silent, nobody waits for it line after line: the whole cart does without its answers. */
function withAutomaticPrices(sale: Sale, lines: SalesGoodsLine[], buyer: Buyer): SalesGoodsLine[] | null {
  const refusals = new Set<string>();
  const priced: SalesGoodsLine[] = [];
  for (const line of lines) {
    const answer = mayBeDiscounted(line) ? answerTo(automaticPriceCall(sale, line)) : null;
    if (answer?.end === 'unknown') {
      tellOfSilence();
      return null;
    }
    if (answer?.end === 'refused') refusals.add(answer.info || '请求失败');
    if (answer?.end === 'done') priced.push(withDiscount(line, answer.data?.autoDiscountGoods ?? {}));
    else priced.push(answer ? withKnownDiscount(line, buyer) : line);
  }
  if (refusals.size > 0) showBox({ title: '操作提示', text: [...refusals].join('\n'), kind: 'error' });
  return priced;
}

/** A lookup without an answer has said so already. */
function tellOfSilence(): void {
  if (messageBoxes.length > 0) return;
  const prices = app.msMember ? '会员等级价' : '零售价';
  const text = `请求失败：未能核对自动促销，商品暂按${prices}计价。重新输入会员，可再次计价。`;
  showBox({ title: '操作提示', text, kind: 'error' });
}

/** Before a lookup the cashier has let go what he had chosen. A member may also change by himself, or elsewhere. */
async function releaseWhatLostItsGround(sale: Sale, { before, now }: MemberChange): Promise<void> {
  if (sale.mode === 'return') return;
  const { promotions, coupons } = chosenFor(sale);
  if (!now && (promotions || coupons)) await resetTicketDiscountFn(sale, '删除会员信息', true);
  else if (before && promotions) await resetDiscountFn(sale, '修改会员信息时', true);
}
