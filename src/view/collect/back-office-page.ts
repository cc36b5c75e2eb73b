/** Pages of the chain's back office open in the system's own browser, already logged in. */
import { ask } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { sendToShell } from '@/core/shell';

export function openIframePage(path: string): void {
  const token = ask(['com.qom.pos.login.LoginControl', 'loginQom'], { alert: true })?.access_token;
  if (!token) return;
  const joint = path.includes('?') ? '&' : '?';
  const address = `${setting('qomHomePage')}/admin${path}${joint}qom_token=${encodeURIComponent(token)}`;
  sendToShell('open-qomwindow', address);
}
