import { reactive } from 'vue';

/** The page's one busy overlay. Whoever writes the text last is read; the first to finish hides it. */
export const busyOverlay = reactive({ shown: false, text: '' });

const leadIn = '请稍候，预计需等待';

/** `cover` puts the text in place of the whole line; otherwise it follows the fixed lead-in. */
export function showBusy(text: string, cover = false): void {
  busyOverlay.text = cover ? text : leadIn + text;
  busyOverlay.shown = true;
}

export function hideBusy(): void {
  busyOverlay.shown = false;
}
