/** The download box: what the automatic updater reports, and the installer that the operator fetches by hand. */
import { reactive } from 'vue';
import { app } from '../application';
import { host, hostLater } from '../host';
import { showBox } from '../screen/message-boxes';
import { onUpdaterMessage, sendToShell, type UpdaterMessage } from '../shell';

const downloading = '升级包正在下载中';

/** The key under which the page keeps where the installer has come from. */
const installerAddress = 'updateExeUrl';

/** Program and store backend are of versions that don't fit each other. */
export interface Mismatch {
  outdated: 'program' | 'backend';
  running: string;
  latest: string;
}

export const upgradePanel = reactive({
  /** While there is one, nobody can log in. */
  mismatch: null as Mismatch | null,
  shown: false,
  status: downloading,
  percent: 0,
  /** The button for the download by hand. */
  manual: false,
  manualBusy: false,
  /** Where the installer fetched by hand lies, once it is there. */
  installer: null as { folder: string; file: string } | null,
  /** While an update downloads nobody logs in. */
  blocksLogin: false,
  /** An installer has come while somebody worked. */
  installerWaits: false,
});

/** `offerLater` asks whoever is logged in, when he has time. */
export function listenToUpdater(offerLater: () => void): void {
  onUpdaterMessage((message) => takeUpdaterMessage(message, offerLater));
}

export function takeUpdaterMessage(message: UpdaterMessage, offerLater: () => void): void {
  if (message.code === 'valid') {
    upgradePanel.shown = true;
    upgradePanel.blocksLogin = true;
  } else if (message.code === 'loading' && message.pro) {
    upgradePanel.percent = Math.round(message.pro.percent);
    upgradePanel.manual = true;
  } else if (message.code === 'error') {
    console.error(message.text);
    // A broken download must not lock the cashier out, nor lie over his buttons: the next start tries again.
    upgradePanel.blocksLogin = false;
    upgradePanel.shown = upgradePanel.manualBusy || upgradePanel.installer !== null;
  } else if (message.code === 'install') {
    upgradePanel.status = '升级包下载完成！';
    if (!app.currentUser) {
      installUpgrade();
      return;
    }
    Object.assign(upgradePanel, { blocksLogin: false, installerWaits: true });
    sendToShell('install-pos', false);
    offerLater();
  }
}

/** Ends the program, which its installer starts anew. */
export function installUpgrade(): void {
  upgradePanel.blocksLogin = true;
  setTimeout(() => {
    sendToShell('install-pos', true);
    const told = { title: '安装提示', text: '程序即将退出，进入安装进程', kind: 'success' } as const;
    const box = showBox({ ...told, confirm: null });
    setTimeout(box.close, 6000);
  }, 500);
}

/** Asked at start, and again at each login until the program has been upgraded. */
export async function offerUpgrade({ outdated, running, latest }: Mismatch): Promise<void> {
  const box = showBox({
    title: outdated === 'program' ? 'POS不是最新版本' : 'POS不是最新版本！',
    text: `需要重新升级版本才能正常运行,目前运行版本是：${running} 最新版本是：${latest}`,
    kind: 'error',
    confirm: '手动升级',
    cancel: '确定',
    staysOpen: true,
  });
  if ((await box.answer) !== 'confirm' && outdated === 'backend') {
    sendToShell('close-main-window');
    return;
  }
  box.close();
  setTimeout(() => {
    // An installer that is on its way, or there, isn't fetched again.
    if (upgradePanel.manualBusy || upgradePanel.installer) upgradePanel.shown = true;
    else initUpdateExe();
  }, 500);
}

/** Fetches the full installer, for an operator who then starts it himself. */
export function initUpdateExe(): void {
  Object.assign(upgradePanel, { shown: true, status: downloading, percent: 0, manualBusy: true });
  try {
    host().startInstallerDownload();
  } catch (failure) {
    giveUp('手动升级出错', failure);
    return;
  }
  const following = setInterval(() => {
    const { received, total, address, file, failure } = host().installerDownload();
    if (address) localStorage.setItem(installerAddress, address);
    if (total > 0) {
      const percent = ((received / total) * 100).toFixed(2);
      upgradePanel.percent = Number(percent);
      upgradePanel.status = `已下载：${percent}% ${megabytes(received)}\r. 文件总共:${megabytes(total)}`;
    } else if (received > 0) {
      upgradePanel.status = `已下载：${megabytes(received)}`;
    }
    if (!file && !failure) return;
    clearInterval(following);
    if (failure) giveUp(failure);
    else Object.assign(upgradePanel, { status: '下载完成！', manualBusy: false, installer: file });
  }, 500);
}

const megabytes = (bytes: number) => `${(bytes / 1024 / 1024).toFixed(2)}MB`;

/** The operator starts the installer himself, when the program has ended. */
export async function updateExeLoading(): Promise<void> {
  try {
    await hostLater().showInstaller(localStorage.getItem(installerAddress) ?? '');
  } catch (failure) {
    console.error('打开文件夹出错', failure);
  }
  sendToShell('close-main-window');
}

/** The operator reads that it failed, and may try again. */
function giveUp(...reasons: unknown[]): void {
  console.error(...reasons);
  Object.assign(upgradePanel, { status: '下载升级包文件失败！', manual: true, manualBusy: false });
}
