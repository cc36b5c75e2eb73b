/** The shop's notices: asked for at a fixed interval, shown in the header until they are read. */
import { reactive } from 'vue';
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
  nodeAjaxLater(['com.qom.common.config.Global', 'getNoticeMsg', count], (reply) => {
    if (reply?.result === 'success') takeNotices(reply.data ?? []);
  });
}

export function takeNotices(received: NoticeMessage[]): void {
  if (received.length === 0) {
    localStorage.removeItem(stored);
    return;
  }
  if (!isNews(received, JSON.parse(localStorage.getItem(stored) ?? '[]'))) return;
  saveData({ type: 'localStorage', name: stored, data: received });
  Object.assign(notices, { notice_list: received, hasNewMessage: true, showNewMessage: true });
}

/** The newest notice comes first. */
function isNews(received: NoticeMessage[], known: NoticeMessage[]): boolean {
  const marks = ([newest]: NoticeMessage[]) => [newest?.createTime, newest?.id, newest?.message].join('\n');
  return received.length !== known.length || marks(received) !== marks(known);
}

export function openMessage(): void {
  Object.assign(notices, { hasNewMessage: false, showNewMessage: false, listOpen: true });
}

export function closeMessage(): void {
  notices.showNewMessage = false;
}
