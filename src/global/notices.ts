/** The shop's notices: asked for at a fixed interval, shown in the header until they are read. */

import { reactive } from 'vue';
import { GLOBAL } from '@/backend/contract/classes';
import type { NoticeMessage } from '@/backend/contract/global';
import { nodeAjaxLater } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { saveData } from '@/core/stored-records';

export const notices = reactive({
  notice_list: [] as NoticeMessage[],
  /** Some have not been looked at. */
  hasNewMessage: false,
  /** The newest one stands in the header. */
  showNewMessage: false,
  listOpen: false,
});

const stored = 'base_message_list';

export function getMessage(): void {
  const count = setting('isGetMessageNumber');
  nodeAjaxLater([GLOBAL, 'getNoticeMsg', count], (reply) => {
    if (reply?.result === 'success') takeNotices(reply.data ?? []);
  });
}

export function takeNotices(received: NoticeMessage[]): void {
  if (received.length === 0) {
    localStorage.removeItem(stored);
    return;
  }
  const known: NoticeMessage[] = JSON.parse(localStorage.getItem(stored) ?? '[]');
  if (!isNews(received, known)) return;
  if (setting('posPreSalesPlay') && received.some(announcesPickUp(known[0]))) setTimeout(playNotice);
  saveData({ type: 'localStorage', name: stored, data: received });
  Object.assign(notices, { notice_list: received, hasNewMessage: true, showNewMessage: true });
}

/** The newest notice comes first. */
function isNews(received: NoticeMessage[], known: NoticeMessage[]): boolean {
  const marks = ([newest]: NoticeMessage[]) => [newest?.createTime, newest?.id, newest?.message].join('\n');
  return received.length !== known.length || marks(received) !== marks(known);
}

/** A customer comes for what he has ordered, and nobody has heard of it yet. */
const announcesPickUp =
  (known?: NoticeMessage) =>
  ({ message, createTime, id }: NoticeMessage) =>
    message.includes('线上提货订单') && (!known || createTime > known.createTime || id > known.id);

/** The browser plays no sound in a page that nobody has touched yet: then the notice stays silent. */
function playNotice(): void {
  new Audio(`/adverts/config/audio/pre_tips_voice.m4a${location.search}`).play().catch(() => {});
}

export function openMessage(): void {
  Object.assign(notices, { hasNewMessage: false, showNewMessage: false, listOpen: true });
}

export function closeMessage(): void {
  notices.showNewMessage = false;
}
