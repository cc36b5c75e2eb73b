/** Notices that the store sends to members. Nobody waits for them, and their failures only reach the log. */
import type { MethodArguments } from '@/backend/contract';
import { nodeAjaxLater } from '@/core/calls/backend';
import { setting } from '@/core/settings';

/** The store first has to finish what the notice is about. */
const storeSettles = 2000;

/** About coupons given or used. */
export function memberTicket(
  ...notice: MethodArguments<'com.qom.pos.promotion.GoodsTicketService', 'memberTicket'>
): void {
  const [memberId, , noticeType, parameters] = notice;
  if (!setting('enableNotificationTicket') || !memberId || !noticeType || !parameters) return;
  setTimeout(() => {
    nodeAjaxLater(
      ['com.qom.pos.promotion.GoodsTicketService', 'memberTicket', ...notice],
      (reply, failure) => {
        if (failure) console.error('通知发送失败', failure);
        else console.log('通知', reply?.info);
      },
    );
  }, storeSettles);
}
