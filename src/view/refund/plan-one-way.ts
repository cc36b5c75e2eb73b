/** A sale that was paid one way goes back one way: as it came, or in cash or to the member's card. */
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import { type Money, moneyText } from '@/services/money';
import { isGroupPay, isMembersMoney } from '@/services/payments/pay-ways';
import type { PayWayKey } from '@/view/pay/payable';
import { isOnline } from '@/view/pay/ways/pay-way-choice';
import {
  giftIn,
  isBarred,
  isCardLike,
  isOpen,
  isPrepaid,
  isRepaidCredit,
  mayTake,
  mustGoBack,
  neverWasMoney,
  onlineReminder,
  type Planning,
  type ShopRefunds,
  takesBackAlways,
  tradeOf,
  wayOf,
} from './money-back';
import type { RefundPlan } from './plan-draft';
import { newEntry, pointsFor, wayName } from './refund-entries';

/**
 * The whole total is placed on one entry, and the other ways the cashier may switch to follow with
 * nothing on them. routeOf decides whether the money goes back as it came, and wordsOf explains it
 * when it doesn't.
 */
export function planOneWay(planning: Planning, line: GoodsSalesPay): RefundPlan {
  const { money, rules, shop, hasMember } = planning;
  const route = routeOf(planning, line);
  const to = { back: line.payWay, cash: 'cash', standIn: standIn(planning) }[route];
  const staysOnItsWay = to === line.payWay;
  const part = staysOnItsWay && isMembersMoney(to) ? line.info4 || '' : '';
  const name = part ? line.payName : wayName(shop.ways, to, staysOnItsWay ? line.payName : '');
  // A floor equal to the total keeps money that must go back from being moved elsewhere. Points
  // are worked out only where points are what goes back.
  const planned = newEntry(to, name, money.total, {
    part,
    // What never was money doesn't go back another way.
    locked: to === 'self_pay' || (staysOnItsWay && neverWasMoney(planning, line)),
    atLeast: route === 'back' && mustGoBack(planning) ? money.total : 0,
    points: to === 'pointpay' ? pointsFor(money.total, Math.abs(Number(line.info3 ?? 0)), line.payMoney) : 0,
    trade: isOnline(shop.ways.find(({ type }) => type === to)) ? tradeOf(planning, line) : null,
  });
  // The gift share can't exceed what is returned, and own and gift together make up the money.
  // With a gift of 300,000 and 200,000 going back, all of it is gift and own is 0.
  planned.gift = Math.min(giftIn(line), planned.money);
  planned.own = planned.money - planned.gift;
  const message = wordsOf(planning, line, route, to);
  // The entry stands alone here, so the cashier has nothing to switch to.
  if (planned.locked || (route === 'cash' && !rules.anyOtherWay)) return onePlan(shop, planned, [], message);
  const takers = route !== 'back' && rules.anyOtherWay ? anyWay : cashAndCard;
  const plan = onePlan(shop, planned, takers(shop, hasMember), message);
  // Both lists of takers contain cash, so there is an entry to receive the total, and moving it
  // loses nothing.
  if (rules.opensOnCash)
    for (const entry of plan.entries) entry.money = entry.way === 'cash' ? money.total : 0;
  return plan;
}

/** Goods without a sale are paid for in cash, unless the cashier chooses another way that the shop allows. */
export function planWithoutSale(total: Money, hasMember: boolean, shop: ShopRefunds): RefundPlan {
  const cash = newEntry('cash', wayName(shop.ways, 'cash'), total);
  return onePlan(shop, cash, anyWay(shop, hasMember), '');
}

const cashAndCard = ({ toCard }: ShopRefunds, hasMember: boolean): PayWayKey[] =>
  toCard && hasMember ? ['cash', 'memberpay'] : ['cash'];

/** Where the money doesn't go back as it came, all that the shop allows. */
const anyWay = (shop: ShopRefunds, hasMember: boolean): PayWayKey[] => [
  ...cashAndCard(shop, hasMember),
  ...shop.offline.filter(
    (way) =>
      mayTake(way, hasMember) &&
      shop.ways.some((each) => each.type === way && isOpen(each) && !isOnline(each)),
  ),
];

function onePlan(
  shop: ShopRefunds,
  planned: ReturnType<typeof newEntry>,
  others: PayWayKey[],
  message: string,
): RefundPlan {
  // The shop's offline ways may name one twice. The planned way isn't repeated, unless it is a
  // single book of the member: then the way without a book is offered beside it. For such a book
  // on memberpay, cash and memberpay both follow; without the book only cash does.
  const more = [...new Set(others)].filter((way) => way !== planned.way || planned.part !== '');
  const entries = [planned, ...more.map((way) => newEntry(way, wayName(shop.ways, way), 0))];
  return { isSingle: true, entries, message, couponNotes: [], roundsCash: planned.way === 'cash' };
}

type Route = 'back' | 'cash' | 'standIn';

/**
 * The first rule that fits wins, so the order counts: card-like and prepaid money becomes cash
 * even where its way is open. A group order returned in full goes back even if its way is closed
 * or barred; a part of it must pass the last test.
 */
function routeOf(planning: Planning, line: GoodsSalesPay): Route {
  const isGroupOrder = isGroupPay(line.payWay) && planning.money.isFull;
  if (isCardLike(line) || isPrepaid(planning, line)) return 'cash';
  if (isRepaidCredit(planning, line)) return 'standIn';
  if (takesBackAlways(planning, line) || isGroupOrder) return 'back';
  return isOpen(wayOf(planning, line)) && !isBarred(planning, line) ? 'back' : 'standIn';
}

/**
 * The member's card needs a member, a plan that doesn't open on cash, leave from the shop or the
 * rules, and the shop's own choice of it. If one is lacking, it is cash.
 */
function standIn({ rules, shop, hasMember }: Planning): PayWayKey {
  const mayBeCard = hasMember && !rules.opensOnCash && (shop.toCard || rules.standsInAlways);
  return mayBeCard && shop.standIn === 'memberpay' ? 'memberpay' : 'cash';
}

/** What the cashier has to know about money that doesn't go back as it came, or tell his customer. */
function wordsOf(planning: Planning, line: GoodsSalesPay, route: Route, to: PayWayKey): string {
  const { money, rules } = planning;
  const { anyOtherWay, opensOnCash } = rules;
  const way = wayOf(planning, line);
  const taker = to === 'cash' ? '现金' : '会员卡';
  const amount = moneyText(money.total);
  if (route === 'back')
    return isOnline(way) && !anyOtherWay && !opensOnCash ? onlineReminder(money.total) : '';
  // Comes before the questions about the way itself, so self-service money gets this text whether
  // its way is open or closed.
  if (line.payWay === 'self_pay' && !anyOtherWay)
    return `请提醒客户:【自助付款】订单客户已付款，本单金额:${amount}使用【${taker}】退回给客户`;
  // The way still works but can't take this money back, so the text names it; below, the way is
  // closed.
  if (isOpen(way)) {
    const only = route === 'cash' ? '现金' : '会员卡或现金';
    const where = anyOtherWay
      ? `已默认退回到【${taker}】，可以修改退回为其它可选支付方式`
      : `只能退到${only}`;
    return `原支付方式【${way!.name}】不支持原路退款，${where}`;
  }
  if (isOnline(way))
    return `请提醒客户:原在线支付方式已关闭，本单在线支付金额:${amount}已累加到${taker}里退回给客户`;
  const byDefault = route === 'standIn' && anyOtherWay ? '默认' : '';
  return `请提醒客户:原支付方式已关闭，本单金额:${amount}${byDefault}使用【${taker}】退回给客户`;
}
