/**
 * The till updates itself: at the login screen where that takes a restart, with the script package while the operator
 * works. Nobody who sells is interrupted.
 */

import { reactive } from 'vue';
import { DATA_SYNC } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerLater } from '@/core/calls/backend';
import { hostLater } from '@/core/host';
import { atRest } from '@/core/screen/at-rest';
import { showBusy } from '@/core/screen/busy-overlay';
import { agreesTo, warn } from '@/core/screen/message-boxes';
import { inShell } from '@/core/shell';
import { relaunchProgram, timeToRelaunch } from '@/core/start/program-end';
import { installUpgrade, upgradePanel } from '@/core/start/upgrade-panel';

const renewal = reactive({
  underWay: false,
  /** What the operator is told, once there is time, about the restart that an update waits for. */
  restartText: '',
});

const pause = (milliseconds: number) => new Promise((passed) => setTimeout(passed, milliseconds));

/** Milliseconds that a silent server may hold up a login. The next opening begins with the updates left over. */
const longEnough = 5000;
const unreached = 'base_update_unreached';

const isRenewing = () => renewal.underWay || upgradePanel.blocksLogin || upgradePanel.manualBusy;

/**
 * One at a time: the restart after one update would cut off another. None in a plain browser, where nobody starts the
 * till again. Tells how many were tried.
 */
async function renewing(...updates: (() => Promise<void>)[]): Promise<number> {
  if (!inShell()) return 0;
  renewal.underWay = true;
  const begun = performance.now();
  let tried = 0;
  for (const update of updates) {
    tried++;
    try {
      await update();
    } catch (failure) {
      console.error('文件更新失败:', failure);
      if (performance.now() - begun > longEnough) break;
    }
  }
  renewal.underWay = false;
  return tried;
}

/** Runs at each opening of the login screen, and is over when somebody may log in. */
export async function renewAtLogin(): Promise<void> {
  if (isRenewing()) return;
  if (upgradePanel.installerWaits) {
    installUpgrade();
    return;
  }
  const kinds = ['upgradeFile', 'downloadFile'] as const;
  const inTurn = localStorage.getItem(unreached) === kinds[1] ? kinds.toReversed() : kinds;
  const tried = await renewing(...inTurn.map((kind) => () => renewBehindOverlay(kind)));
  localStorage.setItem(unreached, inTurn[tried] ?? '');
  renewing(downloadJar);
}

const upgrading = '系统优化升级，请稍等! ';

async function renewBehindOverlay(kind: 'upgradeFile' | 'downloadFile'): Promise<void> {
  if (!(await hostLater().dueUpdate(kind))) return;
  const isPackage = kind === 'upgradeFile';
  let end = () => {};
  const tell = (text: string) => {
    const former = end;
    end = showBusy(text, true);
    former();
  };
  tell(isPackage ? `${upgrading}\n正在下载文件!` : '系统正在更新，请稍等!');
  let isFetching = true;
  const follow = async () => {
    while (isFetching) {
      const { received, total } = await hostLater().updateProgress();
      if (isFetching && received > 0)
        tell(`${upgrading}正在下载文件，下载进度：${progressText(received, total)}`);
      await pause(500);
    }
  };
  if (isPackage) follow().catch((failure) => console.error(failure));
  try {
    await hostLater().fetchUpdate(kind);
    isFetching = false;
    // Whoever has logged in meanwhile works on; the next login screen installs it.
    if (app.currentUser) return;
    if (isPackage) tell(`${upgrading}\n文件下载完成，正在更新!更新完成后自动重启POS`);
    if ((await putInPlace(kind)) !== 'all') return;
    relaunchProgram();
    await pause(timeToRelaunch);
  } finally {
    isFetching = false;
    end();
  }
}

const progressText = (received: number, total: number) =>
  total > 0 ? `${((received * 100) / total).toFixed(2)}%` : `${(received / 1024 / 1024).toFixed(2)}MB`;

async function putInPlace(kind: 'upgradeFile' | 'downloadFile') {
  try {
    return await hostLater().installUpdate(kind);
  } catch (failure) {
    warn('文件路径错误，请联系客服处理', { kind: 'error' });
    throw failure;
  }
}

async function downloadJar(): Promise<void> {
  if (!(await hostLater().dueUpdate('jarFile'))) return;
  await hostLater().fetchUpdate('jarFile');
  await hostLater().installUpdate('jarFile');
  offerRestart('POS系统有重要信息更新!!!\n 请关闭POS系统,重新启动登录,谢谢!');
}

/** Runs after each login, with what the service centre offers now. */
export async function downloadAsyncAsar(): Promise<void> {
  while (isRenewing()) await pause(1000);
  await renewing(async () => {
    await hostLater().fetchUpdateConfig();
    if (!(await hostLater().dueUpdate('asarFile'))) {
      await answerLater([DATA_SYNC, 'setRestartPosTypeValueFalse', 'ASAR', 'false']);
      console.log('not need download asar！');
      return;
    }
    const loading = await answerLater([DATA_SYNC, 'getRestartPosDownloadValue']);
    if (loading.end !== 'done' || loading.data) {
      console.log('asar downloading！');
      return;
    }
    try {
      await hostLater().fetchUpdate('asarFile');
      await hostLater().installUpdate('asarFile');
    } catch (failure) {
      console.error('js升级失败', failure);
      await answerLater([DATA_SYNC, 'setRestartPosDownloadValueFalse']);
      return;
    }
    const prompt = await answerLater([DATA_SYNC, 'setRestartPosTypeValueFalse', 'ASAR', 'true']);
    const told = prompt.end === 'done' && typeof prompt.data === 'string' && prompt.data;
    offerRestart(told || '系统优化升级完成，请及时重启POS，不重启将会影响部分业务功能的使用!');
  });
}

export const offerInstallation = () => offerRestart('POS升级包已下载完成，重启后自动安装新版本!');

/**
 * Waits until nobody sells, and asks once for all that waits for a restart. Enter, which a cashier presses all day,
 * leaves the till running.
 */
async function offerRestart(text: string): Promise<void> {
  const isPending = renewal.restartText !== '';
  renewal.restartText = text;
  if (isPending) return;
  do {
    await pause(1000);
    await atRest();
  } while (!isIdle());
  const restarts = await agreesTo({
    title: '温馨提示',
    text: renewal.restartText,
    kind: 'warning',
    confirm: '重启',
    cancel: '暂不重启',
    cancelFirst: true,
    noEscape: true,
  });
  renewal.restartText = '';
  if (!restarts) return;
  if (upgradePanel.installerWaits) installUpgrade();
  else relaunchProgram();
}

/** At the login, or at the cashier's with nothing begun: other screens hold what nobody has saved yet. */
const isIdle = () =>
  !isRenewing() &&
  app.canSales &&
  app.salesGoodsList.length === 0 &&
  (!app.currentUser || location.hash.startsWith('#/collect/index'));
