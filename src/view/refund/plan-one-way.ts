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
  type Planning,
  type ShopRefunds,
  takesBackAlways,
  tradeOf,
  wayOf,
} from './money-back';
import type { RefundPlan } from './plan-draft';
import { newEntry, wayName } from './refund-entries';

export function planOneWay(planning: Planning, line: GoodsSalesPay): RefundPlan {
  const { money, shop, hasMember } = planning;
  const { to, message } = routeOf(planning, line);
  const staysOnItsWay = to === line.payWay;
  const part = staysOnItsWay && isMembersMoney(to) ? line.info4 || '' : '';
  const name = part ? line.payName : wayName(shop.ways, to, staysOnItsWay ? line.payName : '');
  const planned = newEntry(to, name, money.total, {
    part,
    // The customer pays such an order himself, and gets his money the same way.
    locked: to === 'self_pay',
    points: to === 'pointpay' ? Math.abs(Number(line.info3 ?? 0)) : 0,
    trade: isOnline(shop.ways.find(({ type }) => type === to)) ? tradeOf(planning, line) : null,
  });
  planned.gift = Math.min(giftIn(line), planned.money);
  planned.own = planned.money - planned.gift;
  const others = message ? anyWay(shop, hasMember) : cashAndCard(shop, hasMember);
  return onePlan(shop, planned, planned.locked ? [] : others, message);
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
  ...shop.offline.filter((way) =>
    shop.ways.some((each) => each.type === way && isOpen(each) && !isOnline(each)),
  ),
];

function onePlan(
  shop: ShopRefunds,
  planned: ReturnType<typeof newEntry>,
  others: PayWayKey[],
  message: string,
): RefundPlan {
  const more = [...new Set(others)].filter((way) => way !== planned.way || planned.part !== '');
  const entries = [planned, ...more.map((way) => newEntry(way, wayName(shop.ways, way), 0))];
  return { isSingle: true, entries, message, couponNotes: [], roundsCash: planned.way === 'cash' };
}

function routeOf(planning: Planning, line: GoodsSalesPay): { to: PayWayKey; message: string } {
  const { money, shop, hasMember } = planning;
  const way = wayOf(planning, line);
  const name = way?.name ?? line.payName;
  const amount = moneyText(money.total);
  const fallback = shop.toCard && shop.standIn === 'memberpay' && hasMember ? 'memberpay' : 'cash';
  const fallbackName = fallback === 'cash' ? '现金' : '会员卡';
  const instead = (to: string) =>
    `原支付方式【${name}】不支持原路退款，已默认退回到【${to}】，可以修改退回为其它可选支付方式`;

  if (isCardLike(line) || isPrepaid(planning, line)) {
    const closed = `请提醒客户:原支付方式已关闭，本单金额:${amount}使用【现金】退回给客户`;
    return { to: 'cash', message: isOpen(way) ? instead('现金') : closed };
  }
  if (isRepaidCredit(planning, line)) return { to: fallback, message: instead(fallbackName) };
  const isGroupOrder = isGroupPay(line.payWay) && money.isFull;
  if (takesBackAlways(line) || isGroupOrder || (isOpen(way) && !isBarred(planning, line)))
    return { to: line.payWay, message: '' };
  if (isOpen(way)) return { to: fallback, message: instead(fallbackName) };
  const closed = isOnline(way)
    ? `请提醒客户:原在线支付方式已关闭，本单在线支付金额:${amount}已累加到${fallbackName}里退回给客户`
    : `请提醒客户:原支付方式已关闭，本单金额:${amount}默认使用【${fallbackName}】退回给客户`;
  return { to: fallback, message: closed };
}
