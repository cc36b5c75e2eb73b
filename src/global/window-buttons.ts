/** The window's own buttons in the header. Outside the desktop shell there is no window to work on. */
import { app } from '@/core/application';
import { type BackendReply, formatErrorInfo, nodeAjax } from '@/core/calls/backend';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { inShell, sendToShell } from '@/core/shell';

export const maximizePos = (): void => sendToShell('maximize-main-window');
export const minimizePos = (): void => sendToShell('minimize-main-window');
export const openTwoScr = (): void => sendToShell('open-userwindow', true);

/** Asks, lets the backend finish its work, and closes the program. */
export async function closePos(): Promise<void> {
  if (!inShell()) return;
  if (setting('closePos') && app.salesGoodsList.length > 0) {
    showBox({ title: '提示', text: '购物车有商品，删除所有商品后 才能正常退出', kind: 'error' });
    return;
  }
  const closes = await agreesTo({
    title: '确认关闭POS系统吗？',
    kind: 'warning',
    confirm: '立即关闭',
    cancel: '取消',
  });
  if (!closes) return;
  const answered = ({ result, info }: Partial<BackendReply>) => {
    if (result === 'success') sendToShell('close-main-window');
    else keepRunning(formatErrorInfo(info));
  };
  nodeAjax(
    ['com.qom.common.config.Global', 'stopCheck'],
    { success: answered, error: answered, unreachable: () => keepRunning() },
    {
      openloading: true,
      text: '请稍侯，正在检查数据，检查完成后自动退出，请勿强制关闭POS或电脑',
      cover: true,
    },
  );
}

function keepRunning(reason?: string): void {
  showBox({ title: '操作提示', text: reason || '请求失败', kind: 'error' });
}
