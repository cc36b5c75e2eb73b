import { spawn } from 'node:child_process';
import {
  type Browser,
  launch,
  type Page,
  type ScreenInfo,
  type Target,
  type WindowBounds,
} from 'puppeteer-core';
import { type ShellChannel, type UpdaterMessage, updaterEvent } from '@/core/shell';
import { settleProfile } from './browser-profile';
import type { Log } from './log';
import type { Notice } from './update-step';

export interface WindowsOptions {
  /** The program of the browser engine. */
  engine: string;
  /** Holds the engine's profile, and in it what the page stores. */
  profile: string;
  developerTools: boolean;
  log: Log;
  /** The page asks for something. */
  onMessage(channel: ShellChannel, payload: unknown): void;
  /** The page has died and its window shows nothing. */
  onCrash(): void;
  /** The main window is gone though nobody closed it through the page. */
  onLost(): void;
}

export type MainWindow = Awaited<ReturnType<typeof openMainWindow>>;

const coverPage = (title: string) =>
  `data:text/html;charset=utf-8,${encodeURIComponent(`<title>${title}</title>
<body style="margin:0;height:100vh;display:grid;place-content:center;font:20px sans-serif;color:#eaf1f6;background:#13283a">启动中，请稍候...`)}`;
const mainCover = coverPage('POS收银系统');
/** The display opens with this cover: its own address holds the page's key, and everybody can read a command line. */
const displayCover = coverPage('客显');

/** A window exists before its first page has loaded, and that page would wipe out what was set up until then. */
const coverStands = (page: Page) => page.waitForSelector('title');

export async function openMainWindow(options: WindowsOptions) {
  const { engine, profile, developerTools, log } = options;
  try {
    settleProfile(profile, developerTools);
  } catch (failure) {
    log('The settings of the browser engine are as they were', String(failure));
  }
  // The engine refuses to run as root with its sandbox, and warns in each window when it runs without.
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
  const browser = await launch({
    executablePath: engine,
    pipe: true,
    headless: false,
    userDataDir: profile,
    defaultViewport: null,
    // Answers come when the backend has them, and every request reported here would cost the page time.
    protocolTimeout: 0,
    networkEnabled: false,
    ignoreDefaultArgs: ['--enable-automation'],
    args: [
      `--app=${mainCover}`,
      '--window-size=1200,800',
      '--autoplay-policy=no-user-gesture-required',
      ...(developerTools ? ['--auto-open-devtools-for-tabs'] : []),
      ...asRoot,
    ],
    handleSIGHUP: false,
    handleSIGINT: false,
    handleSIGTERM: false,
  });
  const page = (await browser.pages())[0]!;
  await coverStands(page);
  const windowId = await page.windowId();
  const setState = (windowState: WindowBounds['windowState']) =>
    browser.setWindowBounds(windowId, { windowState });
  const isFullScreen = async () => (await browser.getWindowBounds(windowId)).windowState === 'fullscreen';

  let leaving = false;
  let closing = false;
  let displayAsked = false;
  let display: Page | null = null;
  await setState('maximized');
  const teach = async (pupil: Page, manners: () => void) => {
    await pupil.evaluateOnNewDocument(manners);
    await pupil.evaluate(manners);
  };
  await page.exposeFunction('tillShell', options.onMessage);
  if (!developerTools) {
    await teach(page, leaveKeysToTill);
    closeOtherWindows(browser, page, log);
  }
  await teach(page, stayOpen);
  await keepOpen(page, () => leaving);
  const lost = () => {
    if (closing) return;
    closing = true;
    browser.close().catch(() => {});
    options.onLost();
  };
  page.on('error', (failure) => {
    log(failure);
    options.onCrash();
  });
  page.once('close', lost);
  browser.once('disconnected', lost);

  return {
    /** The engine's release. */
    engineVersion: Number(/\/(\d+)/.exec(await browser.version())?.[1]),

    async load(address: string): Promise<void> {
      leaving = true;
      try {
        await page.goto(address, { timeout: 0 });
      } finally {
        leaving = false;
      }
    },

    /** Shows a message in the window and resolves when its button is pressed. */
    ask: (notice: Notice) => page.evaluate(showNotice, notice),

    /** Back from the task bar, before all other windows, with the focus. */
    show: () => page.bringToFront(),

    async toggleFullScreen(): Promise<void> {
      await setState((await isFullScreen()) ? 'normal' : 'fullscreen');
    },

    async minimise(): Promise<void> {
      const fullScreen = await isFullScreen();
      if (fullScreen) await setState('normal');
      await setState('minimized');
      if (!fullScreen) return;
      page
        .evaluate(untilSeen)
        .then(() => setState('fullscreen'))
        .catch((failure) => log(failure));
    },

    async send(message: UpdaterMessage): Promise<void> {
      await page.evaluate(
        (name, detail) => {
          window.dispatchEvent(new CustomEvent(name, { detail }));
        },
        updaterEvent,
        message,
      );
    },

    /** The customer display; only one at a time. */
    async openDisplay(address: string): Promise<boolean> {
      if (displayAsked || display?.isClosed() === false) return false;
      displayAsked = true;
      try {
        const opened = browser.waitForTarget((target) => target.url() === displayCover, { timeout: 10_000 });
        // A second start of the engine hands the address to the first, which opens a plain window for it.
        spawn(engine, [`--user-data-dir=${profile}`, `--app=${displayCover}`, ...asRoot], {
          stdio: 'ignore',
        });
        display = await (await opened).page();
        if (!display) throw new Error('the customer display has no page');
        await coverStands(display);
        if (!developerTools) await teach(display, leaveKeysToTill);
        const { bounds, maximised } = displayPlace(await browser.screens());
        // What is typed and scanned goes on in the till: a new window takes the focus, and so does a moved one.
        const giveBackFocus = async () => maximised && page.bringToFront();
        await giveBackFocus();
        const displayId = await display.windowId();
        await browser.setWindowBounds(displayId, { windowState: 'normal' });
        await browser.setWindowBounds(displayId, bounds);
        if (maximised) await browser.setWindowBounds(displayId, { windowState: 'maximized' });
        await giveBackFocus();
        await display.goto(address);
        return true;
      } finally {
        displayAsked = false;
      }
    },

    /** Closes every window without asking. */
    async close(): Promise<void> {
      closing = true;
      await browser.close();
    },
  };
}

/** Whatever way the browser still finds to open a window of its own, nobody gets to use it. */
function closeOtherWindows(browser: Browser, page: Page, log: Log): void {
  const close = async (target: Target) => {
    const url = target.url();
    const isDisplay = url === displayCover || /^($|about:blank|http:\/\/127\.0\.0\.1:)/.test(url);
    const isWindow = target.type() === 'page' || url.startsWith('devtools:');
    if (!isWindow || target === page.target() || isDisplay) return;
    log(`A window that is not the till's is closed: ${url.slice(0, 50)}`);
    await (await target.asPage()).close();
  };
  const closeQuietly = (target: Target) => close(target).catch((failure) => log(String(failure)));
  browser.on('targetcreated', closeQuietly).on('targetchanged', closeQuietly);
}

/** The customer display stands on the first screen that isn't the cashier's; without one it is a plain window. */
export function displayPlace(
  screens: Pick<ScreenInfo, 'isPrimary' | 'left' | 'top' | 'availWidth' | 'availHeight'>[],
): { bounds: WindowBounds; maximised: boolean } {
  const second = screens.find((screen) => !screen.isPrimary);
  if (!second) return { bounds: { width: 1200, height: 800 }, maximised: false };
  const { left, top, availWidth, availHeight } = second;
  return {
    bounds: { left: left + 50, top: top + 50, width: availWidth, height: availHeight },
    maximised: true,
  };
}

/** The frame's close button asks the page, and the page stays. Only a page that the till itself replaces may go. */
async function keepOpen(page: Page, mayLeave: () => boolean): Promise<void> {
  page.on('dialog', (dialog) => {
    if (dialog.type() === 'beforeunload') (mayLeave() ? dialog.accept() : dialog.dismiss()).catch(() => {});
  });
  const session = await page.createCDPSession();
  // The engine only asks pages in which somebody has already pressed something.
  const press = () =>
    session.send('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {});
  page.on('framenavigated', (frame) => frame === page.mainFrame() && press());
  await press();
}

// The functions below run in the page.

/** The frame's close button has to ask. */
function stayOpen(): void {
  window.addEventListener('beforeunload', (event) => event.preventDefault());
}

/**
 * Keys and menus of the browser mean nothing in a till: with them anybody in front of it would open developer tools,
 * other windows or a task manager. What writes and changes text stays; what the till does with a key does too.
 */
function leaveKeysToTill(): void {
  const writes = (event: KeyboardEvent) => {
    const { key, ctrlKey, altKey, metaKey, shiftKey } = event;
    if (event.getModifierState('AltGraph') || /^(Alt|Control)$/.test(key)) return true;
    // Some scanners hold Alt and type the numbers of their characters.
    if (altKey || metaKey) return altKey && /^\d$/.test(key);
    if (!ctrlKey) return !/^(F\d+|Browser.*|Launch.*)$/.test(key) && !(shiftKey && key === 'Escape');
    return (
      /^(Arrow.*|Home|End|z)$/i.test(key) || (!shiftKey && /^([acvxy ]|Backspace|Delete|Insert)$/i.test(key))
    );
  };
  const prevent = (event: Event) => event.preventDefault();
  const early = { capture: true, passive: false };
  window.addEventListener('keydown', (event) => writes(event) || prevent(event), early);
  window.addEventListener('contextmenu', prevent, early);
  // Ctrl with the wheel zooms, a mouse's side buttons leave the page: nobody could undo that here.
  window.addEventListener('wheel', (event) => event.ctrlKey && prevent(event), early);
  window.addEventListener('mouseup', (event) => event.button > 2 && prevent(event), early);
}

function showNotice({ title, message, detail = '', button }: Notice): Promise<void> {
  document.title = title;
  const box = document.createElement('div');
  box.style.cssText = 'white-space:pre-line;line-height:1.8';
  const heading = document.createElement('h2');
  heading.textContent = message;
  const press = document.createElement('button');
  press.textContent = button;
  press.style.cssText =
    'margin-top:24px;padding:12px 40px;font:inherit;color:#fff;background:#0b7a6b;border:0;border-radius:8px';
  box.append(heading, detail, document.createElement('br'), press);
  document.body.replaceChildren(box);
  press.focus();
  return new Promise((resolve) => {
    press.onclick = () => {
      press.disabled = true;
      box.style.opacity = '0.5';
      resolve();
    };
  });
}

const untilSeen = () =>
  new Promise<void>((resolve) => {
    const look = () => document.hidden || resolve();
    document.addEventListener('visibilitychange', look);
  });
