/** The window's own buttons in the header. Outside the desktop shell there is no window to work on. */
import { GLOBAL } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { type BackendReply, formatErrorInfo, nodeAjax, silentStore } from '@/core/calls/backend';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { inShell, sendToShell } from '@/core/shell';

export const maximizePos = (): void => sendToShell('maximize-main-window');
export const minimizePos = (): void => sendToShell('minimize-main-window');
export const openTwoScr = (): void => sendToShell('open-userwindow', true);

/** Asks, lets the backend finish its work, and closes the program. */
export async function closePos(): Promise<void> {
  if (!inShell()) return;
  const hasGoods = app.salesGoodsList.length > 0;
  if (setting('closePos') && hasGoods) {
    showBox({ title: '提示', text: '购物车有商品，删除所有商品后 才能正常退出', kind: 'error' });
    return;
  }
  const closes = await agreesTo({
    title: '确认关闭POS系统吗？',
    kind: 'warning',
    confirm: '立即关闭',
    cancel: '取消',
    cancelFirst: hasGoods,
  });
  if (!closes) return;
  const answered = async ({ result, info }: Partial<BackendReply>) => {
    if (result === 'error') warn(formatErrorInfo(info) || '请求失败', { kind: 'error' });
    else if (result === 'success' || (await closesUnchecked())) sendToShell('close-main-window');
  };
  nodeAjax(
    [GLOBAL, 'stopCheck'],
    {
      success: answered,
      // Without any answer `success` runs beside this, and deals with it.
      callback: (reply) => reply && answered(reply),
      error: answered,
      unreachable: () => answered({}),
    },
    {
      openloading: true,
      text: '请稍侯，正在检查数据，检查完成后自动退出，请勿强制关闭POS或电脑',
      cover: true,
    },
  );
}

/** A store that gives no answer can't keep the till from closing. */
const closesUnchecked = () =>
  agreesTo({
    title: silentStore,
    text: '数据可能没有检查完，仍要关闭吗？',
    kind: 'warning',
    confirm: '仍然关闭',
    cancel: '取消',
    cancelFirst: true,
  });
