/** Why Enter in the entry field has added nothing, whatever the screen sells. */
import { watch } from 'vue';
import { app } from '@/core/application';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { warnInPassing } from '@/core/screen/passing-notice';
import { lateCodes, untypeScan } from '@/core/screen/scans';
import { setting } from '@/core/settings';
import type { Cashier } from './cashier';
import { askForMember } from './member/ask-for-member';
import { getBaseList } from './sale-state';

/** Shows the reason in a box, and keeps it beside the entry field. Nobody waits for the cashier to read it. */
export function refuse(
  { screen }: Cashier,
  box: BoxOptions,
  show: (box: BoxOptions) => unknown = showBox,
): void {
  screen.notice = box.text || box.title || '';
  show(box);
}

/** False: the shop sells to members only, and the cashier goes on in the member's field. The code waits for him. */
export function mayBuy(cashier: Cashier): boolean {
  if (!setting('isMustMemberSales') || app.msMember) return true;
  refuse(cashier, { title: '操作提示', text: '请先输入会员', kind: 'warning' }, askForMember);
  cashier.screen.forMember = cashier.screen.barCode;
  return false;
}

/** True: the code waits behind the one in the field, which stays there. */
export function waitsForMember({ screen }: Cashier, code: string): boolean {
  if (!screen.forMember || !code) return false;
  untypeScan();
  screen.barCode = screen.forMember;
  lateCodes.push(code);
  return true;
}

/**
 * Once the member is there all that waits for him joins in its order. Whoever empties the field, or fetches another sale,
 * gives up the goods behind it too: the next customer would pay for them.
 */
export function followAwaitedMember({ sale, screen, focusCode }: Cashier): void {
  watch(
    () => app.msMember,
    () => {
      const { forMember } = screen;
      if (!forMember || !app.msMember) return;
      // His own number was typed among the goods first.
      const { mobile, no } = app.msMember;
      if (forMember !== mobile && forMember !== no) lateCodes.unshift(forMember);
      Object.assign(screen, { forMember: '', barCode: '', notice: '' });
      focusCode();
    },
  );
  watch(
    [() => screen.barCode, () => sale.mode, () => getBaseList(sale).length],
    ([code, mode, lines], [, modeBefore, linesBefore]) => {
      const isSameSale = mode === modeBefore && lines <= linesBefore;
      if (!screen.forMember || (code && isSameSale)) return;
      const dropped = [...(code ? [screen.forMember] : []), ...lateCodes.splice(0)];
      Object.assign(screen, { forMember: '', barCode: '', notice: '' });
      if (dropped.length > 0) warnInPassing(`没有录入 ${dropped.join('、')}`);
    },
    { flush: 'sync' },
  );
}
