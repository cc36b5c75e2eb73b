/** Where the money of a refund goes. In: how the sale was paid, and the shop's settings. Out: entries and notices. */
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import type { ShopPayWay } from '@/core/application';
import { type Money, moneyText } from '@/services/money';
import { isMembersMoney } from '@/services/payments/pay-ways';
import type { PayWayKey } from '@/view/pay/payable';
import { isOnline } from '@/view/pay/ways/pay-way-choice';
import {
  giftIn,
  isBarred,
  isCardLike,
  isCoupon,
  isOpen,
  isParent,
  isPrepaid,
  isRepaidCredit,
  isStillOwed,
  isUntouched,
  type MoneyBack,
  mayTake,
  mustGoBack,
  neverWasMoney,
  newPlanning,
  onlineReminder,
  type Planning,
  type ShopRefunds,
  takesBackAlways,
  tradeOf,
  wayOf,
} from './money-back';
import {
  lock,
  newDraft,
  offer,
  offerCashAndCard,
  open,
  type PlanDraft,
  put,
  type RefundPlan,
  say,
} from './plan-draft';
import { planOneWay } from './plan-one-way';
import type { RefundEntry } from './refund';
import { bringTo, newEntry, wayName } from './refund-entries';
import type { RouteRules } from './route-rules';
import { substitute } from './substitutes';

export function planRefund(money: MoneyBack, rules: RouteRules, shop: ShopRefunds): RefundPlan {
  const planning = newPlanning(money, rules, shop);
  const [line] = money.lines;
  const isSingle = money.isWhole && money.lines.length === 1 && !isParent(wayOf(planning, line!));
  return isSingle ? planOneWay(planning, line!) : planWays(planning);
}

type Destination = 'back' | 'cash' | 'standIn' | 'remainder';

function destinationOf(planning: Planning, line: GoodsSalesPay): Destination {
  const { rules } = planning;
  const way = wayOf(planning, line);
  if (isCoupon(way)) return 'back';
  if (isBarred(planning, line)) return rules.barred;
  if (isCardLike(line) || (rules.prepaidAsCards && isPrepaid(planning, line))) {
    if (!rules.cardsFollowTheirWay || isOpen(way)) return 'cash';
    return way ? 'standIn' : rules.barred;
  }
  const creditMoves = rules.mixedCreditMoves && line.payWay === 'membercredit';
  if (creditMoves || isPrepaid(planning, line) || isRepaidCredit(planning, line)) return 'standIn';
  if (takesBackAlways(planning, line) || isOpen(way)) return 'back';
  return way ? 'standIn' : rules.barred;
}

function planWays(planning: Planning): RefundPlan {
  const { money } = planning;
  const draft = newDraft();
  const moved: GoodsSalesPay[] = [];
  const remaining: GoodsSalesPay[] = [];
  for (const line of money.lines) {
    if (isUntouched(line)) continue;
    const to = destinationOf(planning, line);
    if (to === 'back') giveBack(draft, planning, line);
    else if (!substitute(draft, planning, line)) {
      moved.push(line);
      if (to === 'remainder') remaining.push(line);
      else moveLine(draft, planning, line, to === 'cash');
      // Money that became cash stays cash where the cashier may change nothing.
      if (to !== 'cash' || planning.free) draft.offersMore = true;
    }
  }
  // The dialog needs a way to show, also when nothing is taken from any.
  if (remaining.length > 0 || money.lines.some(isUntouched)) moveRemainder(draft, planning, remaining);
  // Rounding of earlier parts was cash, and the other ways give back what they had brought.
  bringTo(draft.entries, money.total, 'cash');
  offerMore(draft, planning);
  tellMoved(draft, planning, moved);
  return draft;
}

const cardTakes = ({ shop, hasMember }: Planning): boolean => hasMember && (shop.toCard || shop.cardFirst);

/** The way that takes the money of a closed one. */
const standIn = (planning: Planning): PayWayKey => {
  const { rules, shop, hasMember } = planning;
  const isCard = (rules.cardStandsIn && cardTakes(planning)) || (hasMember && shop.standIn === 'memberpay');
  return isCard ? 'memberpay' : 'cash';
};

interface Moved {
  gift?: Money;
  /** As cash it isn't rounded. */
  keepsFen?: boolean;
  /** The cashier may change it on the day of the sale too. */
  staysOpen?: boolean;
}

function move(draft: PlanDraft, planning: Planning, way: PayWayKey, money: Money, moved: Moved = {}): void {
  const { gift = 0, keepsFen = false, staysOpen = false } = moved;
  // Whatever was given to the member is paid out with the rest when it can't stay on his card.
  put(draft, planning, way, money, { gift: way === 'memberpay' ? gift : 0 });
  if (way === 'cash' && !keepsFen) draft.roundsCash = true;
  if (planning.free) {
    open(draft, way);
    offerCashAndCard(draft, planning);
  } else if (!staysOpen) lock(draft, way);
}

function moveLine(draft: PlanDraft, planning: Planning, line: GoodsSalesPay, isCard: boolean): void {
  const { rules, shop } = planning;
  const way = isCard ? 'cash' : standIn(planning);
  move(draft, planning, way, line.payMoney, {
    keepsFen: isCard && rules.keepsFenOfCards,
    // Where refunds don't go to the member's card, only what was paid in advance stays there.
    staysOpen: way === 'memberpay' && !shop.toCard && !isPrepaid(planning, line),
  });
}

function moveRemainder(draft: PlanDraft, planning: Planning, lines: GoodsSalesPay[]): void {
  const sum = (amounts: Money[]) => amounts.reduce((one, other) => one + other, 0);
  const way = cardTakes(planning) ? 'memberpay' : 'cash';
  move(draft, planning, way, sum(lines.map(({ payMoney }) => payMoney)), { gift: sum(lines.map(giftIn)) });
  draft.offersMore = true;
}

/** Cash and card are locked on the day of the sale, the others only where the shop forces them. */
const changeable = ['cash', 'memberpay'];
const neverChanged = ['membercredit', 'in_ticket_pay', 'pointpay', 'self_pay'];

function giveBack(draft: PlanDraft, planning: Planning, line: GoodsSalesPay): void {
  const { rules, free } = planning;
  const { payWay, payMoney } = line;
  const way = wayOf(planning, line);
  const entry = isParent(way) ? putChild(draft, planning, line, way!) : putBack(draft, planning, line);
  if (!entry.paidBack) return;

  if (isStillOwed(planning, line) || neverWasMoney(planning, line)) entry.locked = true;
  if (mustGoBack(planning)) {
    entry.atLeast += payMoney;
    lock(draft, payWay);
    return;
  }
  if (neverChanged.includes(payWay) || (changeable.includes(payWay) && !free)) lock(draft, payWay);
  else if (changeable.includes(payWay)) open(draft, payWay);
  const mayMove = { cash: free, memberpay: free && rules.byShopRule, membercredit: false }[payWay] ?? true;
  if (mayMove) draft.offersMore = true;
  // The member's book may have expired since.
  if (payWay !== 'membercredit' && free) offerCashAndCard(draft, planning);
}

function putBack(draft: PlanDraft, planning: Planning, line: GoodsSalesPay): RefundEntry {
  const { payWay, payMoney, payName: name, info3 = '', info4 } = line;
  if (payWay === 'pointpay') {
    const points = Math.abs(Number(info3));
    return put(draft, planning, payWay, payMoney, { name: '积分抵现', points });
  }
  if (isMembersMoney(payWay))
    return put(draft, planning, payWay, payMoney, { name, part: info4, gift: giftIn(line) });
  if (!isOnline(wayOf(planning, line))) return put(draft, planning, payWay, payMoney, { name });

  say(draft, onlineReminder(payMoney));
  return put(draft, planning, payWay, payMoney, { name, trade: tradeOf(planning, line) });
}

/** Each child pay stands for itself. What coupons paid is sent along, and never goes back. */
function putChild(
  { entries, couponNotes }: PlanDraft,
  { rules, shop }: Planning,
  { payWay, payMoney, info3: couponCode = '', info4: part }: GoodsSalesPay,
  way: ShopPayWay,
): RefundEntry {
  const name = shop.childName(part, way.ext3 ?? '');
  const isFirst = entries.every((entry) => entry.way !== payWay);
  const entry = newEntry(payWay, name, payMoney, {
    part,
    couponCode: rules.keepsAllCouponCodes || isFirst ? couponCode : '',
    paidBack: !isCoupon(way),
  });
  if (isCoupon(way)) couponNotes.push(`${name}支付金额:${Number(moneyText(payMoney))},不可退！`);
  entries.push(entry);
  return entry;
}

/** Ways without an amount that the cashier may choose, and what he may not touch. */
function offerMore(draft: PlanDraft, { rules, shop, hasMember }: Planning): void {
  const { entries, offered, locks } = draft;
  // The member's card stands beside his books.
  const hasEntry = (way: PayWayKey) =>
    entries.some((entry) => entry.way === way && (way !== 'memberpay' || entry.part === ''));
  const isOffline = (way: PayWayKey) =>
    mayTake(way, hasMember) &&
    shop.ways.some((each) => each.type === way && isOpen(each) && each.onlineType === 'offOnline');
  if (draft.offersMore && rules.anyOtherWay)
    for (const way of shop.offline) if (hasEntry(way) || isOffline(way)) offer(draft, way);
  for (const way of offered) if (!hasEntry(way)) entries.push(newEntry(way, wayName(shop.ways, way), 0));
  for (const entry of entries) {
    const isLocked = rules.byShopRule && locks.get(entry.way) === true;
    entry.locked ||= isLocked || entry.way === 'pointpay' || !entry.paidBack;
    entry.atLeast = Math.min(entry.atLeast, entry.money);
  }
}

const inCash = '不支持原路退款，只能退现金';
const cashOrCard = '不支持原路退款，只能退到会员卡或现金';
const closed = '已关闭，不支持原路退款，只能退到会员卡或现金';

function tellMoved(draft: PlanDraft, planning: Planning, lines: GoodsSalesPay[]): void {
  const { anyOtherWay, mixedCreditMoves } = planning.rules;
  const wordsOf = (line: GoodsSalesPay) => {
    if (!anyOtherWay && destinationOf(planning, line) === 'cash') return inCash;
    return isOpen(wayOf(planning, line)) ? cashOrCard : closed;
  };
  // Where credit always goes another way, the cashier isn't told so.
  const told = lines.filter(({ payWay }) => !(mixedCreditMoves && payWay === 'membercredit'));
  for (const words of [inCash, cashOrCard, closed]) {
    const ways = told.filter((line) => wordsOf(line) === words);
    const names = new Set(ways.map((line) => `【${wayOf(planning, line)?.name ?? line.payName}】`));
    if (names.size > 0) say(draft, `原支付方式:${[...names].join('、')}${words}`);
  }
}
