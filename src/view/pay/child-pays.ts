/** A parent pay way, such as vouchers, is paid through its child ways, each with an amount of its own. */
import type { ShopPayWay } from '@/core/application';
import type { Money } from '@/services/money';
import type { PayDialog } from './pay-screen';

/** Takes one more child pay; gives the reason when the shop allows no further one. */
export function addChildPay(
  { state }: PayDialog,
  parent: ShopPayWay,
  { key, name }: ShopPayWay['child'][number],
): string | null {
  const lines = state.ext3PayList[parent.type] ?? [];
  if (lines.some((line) => line.key === key)) return null;
  const most = Number(parent.ext4 ?? 0);
  if (most > 0 && lines.length >= most) return `该支付方式仅支持${most}种组合`;
  state.ext3PayList[parent.type] = [...lines, { key, name, useMoney: 0 }];
  return null;
}

export function enterChildMoney({ state }: PayDialog, parent: ShopPayWay, key: string, money: Money): void {
  const lines = (state.ext3PayList[parent.type] ?? []).map((line) =>
    line.key === key ? { ...line, useMoney: money } : line,
  );
  keepLines(state, parent, lines);
}

export function removeChildPay({ state }: PayDialog, parent: ShopPayWay, key: string): void {
  keepLines(
    state,
    parent,
    (state.ext3PayList[parent.type] ?? []).filter((line) => line.key !== key),
  );
}

/** The parent's amount is always the sum of its lines. */
function keepLines(
  state: PayDialog['state'],
  parent: ShopPayWay,
  lines: PayDialog['state']['ext3PayList'][string],
) {
  state.ext3PayList[parent.type] = lines;
  state.payMoney[parent.type] = lines.reduce((sum, line) => sum + line.useMoney, 0);
}
