import { onBeforeRouteLeave } from 'vue-router';
import { app } from '../application';
import { agreesTo } from './message-boxes';

const agreesToDrop = (title: string, confirm: string): Promise<boolean> =>
  agreesTo({
    title,
    text: '已经录入的内容不会保留',
    kind: 'warning',
    confirm,
    cancel: '继续录入',
    cancelFirst: true,
  });

/** What was entered goes with the screen: whoever leaves it is asked, whichever way he takes. */
export function askBeforeLeaving(hasEntered: () => boolean): void {
  onBeforeRouteLeave(() => !app.currentUser || !hasEntered() || agreesToDrop('确认离开当前页面吗？', '离开'));
}

/** The same for another record that would take the place of the one at hand. */
export async function askBeforeReplacing(hasEntered: boolean, open: () => unknown): Promise<boolean> {
  const agrees = !hasEntered || (await agreesToDrop('确认打开其他记录吗？', '打开'));
  if (agrees) open();
  return agrees;
}

/** The same for a dialog. */
export async function askBeforeClosing(hasEntered: boolean, close: () => void): Promise<void> {
  if (!hasEntered || (await agreesToDrop('确认关闭吗？', '关闭'))) close();
}
