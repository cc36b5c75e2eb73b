/** Notices that the store sends to members. Nobody waits for them, and their failures only reach the log. */

import { type MethodArguments, toJson } from '@/backend/contract';
import { COMMON, COUPONS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { type BackendReply, nodeAjaxLater } from '@/core/calls/backend';
import { setting } from '@/core/settings';

const logged = (reply: BackendReply | null, failure: Error | null): void => {
  if (failure) console.error('通知发送失败', failure);
  else console.log('通知', reply?.info);
};

/** About the member's account. The notice code names the template that the parameters fill. */
export function member(mobile: string, noticeCode: string, parameters: Record<string, unknown>): void {
  if (!setting('enableNotification')) return;
  nodeAjaxLater([COMMON, 'posNotice', mobile, noticeCode, toJson(parameters)], logged);
}

/** What the notices say of the shop. */
export function namedShop() {
  const { shopCode: shopNo = '', shopName } = app.currentUser ?? {};
  const name = shopName || '门店';
  return { shopNo, shopName: name, YK_SHOP_NAME_FOR_SMS: name };
}

/** The store first has to finish what the notice is about. */
const storeSettles = 2000;

/** About coupons given or used. */
export function memberTicket(...notice: MethodArguments<typeof COUPONS, 'memberTicket'>): void {
  const [memberId, , noticeType, parameters] = notice;
  if (!setting('enableNotificationTicket') || !memberId || !noticeType || !parameters) return;
  setTimeout(() => {
    nodeAjaxLater([COUPONS, 'memberTicket', ...notice], logged);
  }, storeSettles);
}
