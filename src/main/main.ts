/** The main process: what owns the windows and keeps the page host alive. It knows nothing of sales. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { ShellChannel, UpdaterMessage } from '@/core/shell';
import { findBrowser, oldestEngine } from '../../scripts/browser.mjs';
import { findFolders } from '../../scripts/till-folders.mjs';
import { automaticUpdater, feedAddress } from './automatic-updater';
import { becomeFirst } from './first-till';
import { closeToOthers, openFolders, readRecord } from './folders';
import { installPlanned } from './installation';
import { openLog } from './log';
import { endWithReason } from './no-start';
import { openInBrowser, startAgain, startInstaller } from './other-programs';
import { keepPageHost } from './page-host';
import { recordedVersions } from './recorded-versions';
import type { MainWindow, WindowsOptions } from './till-windows';
import { type Notice, updateInit } from './update-step';
import { updatesFolder } from './updates';

/** Milliseconds without a sign of life after which an update server is given up: somebody waits for the till. */
const patience = 5000;
/**
 * Milliseconds that `leave` allows the window and the page host together for closing; after that
 * it goes on without them.
 */
const timeToClose = 3000;

/** The program's folder: this file lies in its `resources/till/node`. */
const program = join(import.meta.dirname, '../../..');
const { version } = JSON.parse(readFileSync(join(program, 'package.json'), 'utf8')) as { version: string };
const folders = findFolders(program, process.env);
const logFile = join(folders.data, 'main.log');
/**
 * Nothing touches the file until something is logged, so this can stand before `openFolders` has
 * made the folder.
 */
const log = openLog(logFile);

const withWindows = !process.argv.includes('--serve');

const pageHost = (handlers: { onReady(address: string): void; onFailure(): void }) =>
  keepPageHost({
    script: join(import.meta.dirname, 'host.js'),
    environment: {
      ...process.env,
      TILL_ROOT: program,
      TILL_PAGE: join(import.meta.dirname, '../page'),
      TILL_VERSION: version,
      TILL_CONFIG: folders.config,
      TILL_DATA: folders.data,
    },
    // A till served without windows may run beside the one with windows, and must not take its port.
    portFile: join(folders.data, withWindows ? 'port' : 'port-without-windows'),
    log,
    ...handlers,
  });

/** Without windows: any browser may open the page. */
function serve(): void {
  // `onReady` comes again after each restart of the host; the address is printed only when it has
  // changed.
  let told = '';
  const stop = pageHost({
    onReady(address) {
      if (address !== told) console.log(`The till is open at ${address}`);
      told = address;
    },
    onFailure: () => console.error(`The till does not start; ${logFile} says why.`),
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => stop().then(() => process.exit(0)));
  }
}

/**
 * The order protects the files: first the place as the only till is taken, then planned updates
 * are put in place, and only then does `updateInit` get the means to open a window or start the
 * host.
 */
async function openWindows(): Promise<void> {
  let opened: Promise<MainWindow> | undefined;
  let stopHost: (() => Promise<void>) | undefined;
  let address = '';
  /** The page at `address` has opened, and goes on when its host is started again. */
  let living = false;
  let lookedForUpdates = false;
  let leaving = false;

  const report = (failure: unknown) => log(failure);
  // Does nothing while no window has been asked for. Failures end in the log, so callers need
  // neither wait nor catch.
  const inWindow = (act: (window: MainWindow) => Promise<unknown>) => opened?.then(act).catch(report);

  // While this till is leaving, the answer is false and no proof is sent, so a later start isn't
  // made to end in favour of a till that is going itself.
  const letGo = await becomeFirst(folders.data, log, () => {
    if (!leaving) inWindow((window) => window.show());
    return !leaving;
  });
  if (!letGo) process.exit(0);

  async function leave(next?: () => Promise<void>): Promise<never> {
    // Two boxes may ask for a new start; two tills would open.
    if (leaving) return new Promise(() => {});
    leaving = true;
    // A window or host that was never started counts as settled at once, and a failed close of one
    // doesn't cut short the wait for the other.
    const closed = Promise.allSettled([opened?.then((window) => window.close()), stopHost?.()]);
    await Promise.race([closed, wait(timeToClose)]);
    // Only now: the next till needs the browser profile and the port.
    letGo?.();
    // If the next program can't be started, that is logged and this one ends all the same.
    await next?.().catch(report);
    process.exit(0);
  }

  // An update that fails is logged and missing from the answer, so the start goes on.
  const installed = installPlanned(updatesFolder(folders), folders.config, (reason) =>
    log('文件更新失败:', reason),
  );
  // This process still runs the old files.
  if (installed.includes('upgradeFile')) await leave(startAgain);

  const sendStatus = (message: UpdaterMessage) => inWindow((window) => window.send(message));
  const updater = automaticUpdater({
    folders,
    version,
    patience,
    log,
    sendStatus,
    quitAndInstall: (installer) => leave(() => startInstaller(installer)),
  });

  const channels: Record<ShellChannel, (payload: unknown) => unknown> = {
    'ready-to-show': () => {
      living = true;
      inWindow((window) => window.show());
      updater.offerAgain();
    },
    'open-userwindow': createCopyWindow,
    'open-qomwindow': (page) => openInBrowser(page).catch(report),
    'close-main-window': () => leave(),
    'relaunch-main-window': () => leave(startAgain),
    'maximize-main-window': () => inWindow((window) => window.toggleFullScreen()),
    'minimize-main-window': () => inWindow((window) => window.minimise()),
    'install-pos': (agreed) => (agreed === true ? updater.installNow() : updater.wait()),
  };

  // A function, so that a window opened again looks for the browser and reads the recorded
  // versions anew.
  const windowOptions = (): WindowsOptions => ({
    engine: findBrowser() ?? '',
    profile: join(folders.data, 'browser'),
    developerTools: recordedVersions(folders.config)?.devlope_de === true,
    log,
    onMessage: (channel, payload) => channels[channel](payload),
    onCrash: loadPage,
    // `opened` is cleared first, because `loadPage` would otherwise get the lost window back from
    // `openWindow`.
    onLost() {
      opened = undefined;
      log('The main window was closed from outside and is opened again');
      loadPage();
    },
  });

  const openWindow = () => {
    // Keeping the promise and not the window lets calls that come during the opening share it, so
    // two callers don't open two windows.
    opened ??= import('./till-windows')
      .then(({ openMainWindow }) => openMainWindow(windowOptions()))
      .then(refuseOldEngine)
      .catch((failure) => endWithReason('收银系统的窗口打不开，也许它已经打开', failure, log));
    return opened;
  };

  /** An old engine would show half of the till, or nothing. */
  async function refuseOldEngine(window: MainWindow): Promise<MainWindow> {
    const { engineVersion } = window;
    // This check is part of `opened`, so whoever waits for the window gets it only when its engine
    // is new enough.
    if (engineVersion >= oldestEngine) return window;
    log(`The browser engine is too old: ${engineVersion}`);
    await window.ask({
      title: 'POS收银系统',
      message: '浏览器版本过低，收银系统无法启动',
      detail: `当前版本 ${engineVersion}，需要 ${oldestEngine} 或更高版本。请更新 Edge 或 Chrome 后重新启动`,
      button: '关闭POS',
    });
    await window.close();
    process.exit(1);
  }

  async function loadPage(): Promise<void> {
    try {
      // From here until the page reports 'ready-to-show', a host that fails may show the notice,
      // and one that gets ready has the page loaded again.
      living = false;
      const window = await openWindow();
      await window.load(address);
      // Crashes, lost windows and new addresses all lead through here again, but updates are
      // looked for once in a process. The mark is set before the check, so a failed check isn't
      // repeated either.
      if (lookedForUpdates) return;
      lookedForUpdates = true;
      await updater.check(feedAddress(folders));
    } catch (failure) {
      // The address holds the page's key.
      log('Exception Starting', String(failure).replace(/\?key=[\w-]+/, ''));
    }
  }

  async function createWindow(): Promise<void> {
    // `stopHost` also marks that the host is running: a second call, for instance after an
    // uncaught exception, changes nothing.
    if (stopHost) return;
    const begun = performance.now();
    stopHost = pageHost({
      onReady(ready) {
        // A host started again under the same address serves the page that is already open, so
        // that page is left as it is.
        if (living && ready === address) return;
        address = ready;
        loadPage();
      },
      // Say the page is open, its host dies, and the next host dies before serving: `living` is
      // still true, so no notice covers the page.
      onFailure: () => living || inWindow(sayThatNothingStarts),
    });
    // The host is starting meanwhile. If it is ready first, its `loadPage` waits for this same
    // opening.
    await openWindow();
    log(`createWindow:\n${Math.round(performance.now() - begun)}`);
  }

  async function sayThatNothingStarts(window: MainWindow): Promise<void> {
    const notice: Notice = {
      title: 'POS收银系统',
      message: '收银系统启动失败，正在重试...',
      detail: `日志：${logFile}`,
      button: '关闭POS',
    };
    // The notice goes away by itself when the page can be loaded after all.
    const closes = await window.ask(notice).then(
      () => true,
      () => false,
    );
    // Only an answered notice ends the till; when `ask` rejects, the retries go on.
    if (closes) await leave();
  }

  /** Opens the customer display, unless it is open. */
  function createCopyWindow() {
    // Only the path is replaced, so the port and the key in the query go along to the display.
    const display = new URL(address);
    display.pathname = wantsAdverts() ? 'newCopyIndex.html' : 'copyIndex.html';
    return inWindow((window) => window.openDisplay(display.href));
  }

  // With this listener Node doesn't end the process on an uncaught exception.
  process.on('uncaughtException', (failure) => {
    log('Exception Starting', failure);
    createWindow();
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => leave());
  // Exit listeners can do only synchronous work; the log is written synchronously, so this line
  // still gets there.
  process.on('exit', () => log('pos退出'));

  await updateInit({
    folders,
    version,
    patience,
    log,
    // Notices use the window that the page is loaded into later.
    show: async (notice) => (await openWindow()).ask(notice),
    createWindow,
  });
}

function wantsAdverts(): boolean {
  try {
    // Only a real `true` counts; the text 'true' or a missing entry gives the plain display, as an
    // unreadable record does.
    return readRecord(folders.config, 'config').isCopyShowAdvert === true;
  } catch (failure) {
    log(`read[config]error---${failure}`);
    return false;
  }
}

try {
  openFolders(folders);
} catch (failure) {
  // This doesn't return, so the lines below it are reached only without windows.
  if (withWindows) await endWithReason('收银系统无法启动：磁盘已满，或数据文件夹不能写入', failure, log);
  console.error(`The till does not start: it can't write into ${folders.data}.`, String(failure));
  process.exit(1);
}
// Needs the folders to exist, so it comes after `openFolders`.
closeToOthers(folders, log);
log('App starting...');
if (withWindows) await openWindows();
else serve();
