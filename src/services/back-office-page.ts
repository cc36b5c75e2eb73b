/** Pages of the chain's back office open in the system's own browser, already logged in. */
import { LOGIN } from '@/backend/contract/classes';
import { ask } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { sendToShell } from '@/core/shell';

/** The address of a page, with what it is to know. */
export function officeAddress(path: string, parameters: Record<string, string>): string {
  const joint = path.includes('?') ? '&' : '?';
  return `${setting('qomHomePage')}/admin${path}${joint}${new URLSearchParams(parameters)}`;
}

export function openIframePage(path: string, parameters: Record<string, string> = {}): void {
  const token = ask([LOGIN, 'loginQom'], { alert: true })?.access_token;
  if (token) sendToShell('open-qomwindow', officeAddress(path, { ...parameters, qom_token: token }));
}

/** `messageParam` is that of the notice: a mark, then the change's id, number and type. */
export function openIframePageChgPriceNotice(path: string, messageParam: string): void {
  const [, chgId = '', chgNo = '', chgType = ''] = messageParam.split('|');
  openIframePage(path, { oprType: 'detail', chgId, chgType, chgNo });
}
