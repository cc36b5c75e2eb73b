/** The shop's rule names other ways for money that can't go back as it came. */
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import type { ShopPayWay } from '@/core/application';
import { moneyText } from '@/services/money';
import { isGroupPay } from '@/services/payments/pay-ways';
import { isOnline } from '@/view/pay/ways/pay-way-choice';
import { isOpen, isParent, mayTake, type Planning, wayOf } from './money-back';
import { lock, offer, type PlanDraft, put, say } from './plan-draft';

interface Substitutes {
  usable: ShopPayWay[];
  chosen: ShopPayWay;
}

/**
 * Online ways can't take another's money: over them only a payment of this very sale goes back. Nor can ways with child
 * pays, which would have to say which.
 */
function substitutesFor({ money, shop, hasMember }: Planning, payWay: string): Substitutes | null {
  const entry = shop.rule?.goodsSalesPayConfigDetailList.findLast((each) => each.payWay === payWay);
  if (!entry || (isGroupPay(payWay) && money.isFull)) return null;
  const takers = shop.ways.filter(
    (way) => isOpen(way) && !isOnline(way) && !isParent(way) && mayTake(way.type, hasMember),
  );
  const named = entry.useReturnPayWay.split(',');
  const usable = takers.filter(({ type }) => named.includes(type));
  const chosen = takers.findLast(({ type }) => type === entry.defaultReturnPayWay) ?? usable[0];
  return chosen ? { usable, chosen } : null;
}

/** False: the rule names no way that can take the money. */
export function substitute(draft: PlanDraft, planning: Planning, line: GoodsSalesPay): boolean {
  const { rules, free } = planning;
  const found = rules.byShopRule ? substitutesFor(planning, line.payWay) : null;
  if (!found) return false;
  const { usable, chosen } = found;
  const isChoice = usable.length > 1;

  const way = wayOf(planning, line);
  if (way) {
    const where = isChoice && free ? '默认退回为' : '只能退回为';
    const amount = moneyText(line.payMoney);
    const text = `原支付方式【${way.name}】不可原路退款，${where}【${chosen.name}】，退款金额${amount}`;
    say(draft, text, isChoice || rules.barred === 'remainder' ? ';' : '；');
  }

  const taker = put(draft, planning, chosen.type, line.payMoney);
  if (chosen.type === 'cash') draft.roundsCash = true;
  if (!isChoice) taker.atLeast += line.payMoney;
  if (isChoice && free) for (const { type } of usable) offer(draft, type);
  else lock(draft, chosen.type);
  return true;
}
