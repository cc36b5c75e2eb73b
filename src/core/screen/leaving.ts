import { onBeforeRouteLeave } from 'vue-router';
import { app } from '../application';
import { agreesTo } from './message-boxes';

/** What was entered goes with the screen: whoever leaves it is asked, whichever way he takes. */
export function askBeforeLeaving(hasEntered: () => boolean): void {
  const question = {
    title: '确认离开当前页面吗？',
    text: '已经录入的内容不会保留',
    kind: 'warning',
    confirm: '离开',
    cancel: '继续录入',
    cancelFirst: true,
  } as const;
  onBeforeRouteLeave(() => !app.currentUser || !hasEntered() || agreesTo(question));
}
