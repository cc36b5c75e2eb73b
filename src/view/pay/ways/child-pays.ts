/** A parent pay way, such as vouchers, is paid through its child ways, each with an amount of its own. */
import type { ShopPayWay } from '@/core/application';
import { warnInPassing } from '@/core/screen/passing-notice';
import type { Money } from '@/services/money';
import type { PayDialog } from '../pay-screen';
import { toPay } from '../received-money';
import { enterPart, setParts, sumOf } from './pay-parts';

/** An amount of 0 takes a child way out. Returns the reason when the shop allows no further one. */
export function enterChildMoney(
  pay: PayDialog,
  parent: ShopPayWay,
  { key, name }: ShopPayWay['child'][number],
  money: Money,
): string | null {
  const { state, screen } = pay;
  const parts = state.parts[parent.type] ?? [];
  const others = parts.filter((part) => part.key !== key);
  const text = screen.ways.childrenTooMuch;
  const most = text ? Math.max(0, toPay(pay) - sumOf(others)) : money;
  if (text && money > most) warnInPassing(text);
  const useMoney = Math.min(money, most);
  if (!useMoney) {
    setParts(state, parent, others);
    return null;
  }
  const mostKinds = Number(parent.ext4 ?? 0);
  if (mostKinds > 0 && others.length >= mostKinds) return `该支付方式仅支持${mostKinds}种组合`;
  enterPart(state, parent, { key, name, useMoney, most: null, record: { key, name } });
  return null;
}
