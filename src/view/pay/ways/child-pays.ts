/** A parent pay way, such as vouchers, is paid through its child ways, each with an amount of its own. */
import type { ShopPayWay } from '@/core/application';
import type { Money } from '@/services/money';
import type { PayDialog } from '../pay-screen';
import { enterPart, setParts } from './pay-parts';

/** Nothing takes a child pay out. Returns the reason when the shop allows no further one. */
export function enterChildMoney(
  { state }: PayDialog,
  parent: ShopPayWay,
  { key, name }: ShopPayWay['child'][number],
  money: Money,
): string | null {
  const parts = state.parts[parent.type] ?? [];
  const others = parts.filter((part) => part.key !== key);
  if (!money) {
    setParts(state, parent, others);
    return null;
  }
  const most = Number(parent.ext4 ?? 0);
  if (most > 0 && others.length >= most) return `该支付方式仅支持${most}种组合`;
  enterPart(state, parent, { key, name, useMoney: money, most: null, record: { key, name } });
  return null;
}
