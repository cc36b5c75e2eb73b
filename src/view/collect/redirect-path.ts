/** The way from the cashier screen to others. Whatever way is taken, the sale at hand is kept at the leaving. */
import { app } from '@/core/application';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { redirectPath as openScreen } from '@/global/global-controller';

export function redirectPath(address: string, whole?: unknown): void {
  if (address === '/pay/sale-data' && !setting('posSalesIsSalesMenu')) return;
  if (address === '/pay/recharge' && !app.msMember)
    showBox({ title: '操作提示', text: '请先输入会员', kind: 'error' });
  else openScreen(address, whole);
}
