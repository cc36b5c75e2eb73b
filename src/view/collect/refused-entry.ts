/** Why Enter in the entry field has added nothing, whatever the screen sells. */
import { app } from '@/core/application';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import type { Cashier } from './cashier';

/** Shows the reason in a box, and keeps it beside the entry field. Nobody waits for the cashier to read it. */
export function refuse({ screen }: Cashier, box: BoxOptions, read = () => {}): void {
  screen.notice = box.text || box.title || '';
  showBox(box).answer.then(read);
}

/** False: the shop sells to members only, and the cashier goes on in the member's field. */
export function mayBuy(cashier: Cashier): boolean {
  if (!setting('isMustMemberSales') || app.msMember) return true;
  const box = { title: '操作提示', text: '请先输入会员', kind: 'warning' } as const;
  refuse(cashier, box, () => runIfOffered('resetAccount'));
  return false;
}
