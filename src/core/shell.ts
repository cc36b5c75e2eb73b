/** The channels between the page and the main process. In a plain browser nobody listens. */
export type ShellChannel =
  | 'ready-to-show'
  | 'open-userwindow'
  | 'open-qomwindow'
  | 'close-main-window'
  | 'relaunch-main-window'
  | 'maximize-main-window'
  | 'minimize-main-window'
  | 'install-pos';

/** What the automatic updater reports. */
export interface UpdaterMessage {
  text: string;
  code: 'checked' | 'valid' | 'invalid' | 'error' | 'loading' | 'install';
  pro?: { percent: number };
}

declare global {
  interface Window {
    /** Put there by the main process. */
    tillShell?: (channel: ShellChannel, payload?: unknown) => void;
  }
}

export const inShell = (): boolean => typeof window !== 'undefined' && window.tillShell !== undefined;

export function sendToShell(channel: ShellChannel, payload?: unknown): void {
  if (inShell()) window.tillShell?.(channel, payload);
}

/** The main process hands its reports to the page as events of this name. */
export const updaterEvent = 'till-updater-message';

export function onUpdaterMessage(handle: (message: UpdaterMessage) => void): void {
  window.addEventListener(updaterEvent, (event) => handle((event as CustomEvent<UpdaterMessage>).detail));
}
