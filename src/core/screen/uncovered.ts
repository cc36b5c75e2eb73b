/** Whether anything lies over the screen shown: what would open by itself waits for it. */
import { computed, watch } from 'vue';
import { busyOverlay } from './busy-overlay';
import { openDialogs } from './dialogs';
import { messageBoxes } from './message-boxes';

export const isCovered = computed(
  () => messageBoxes.length > 0 || openDialogs.length > 0 || busyOverlay.shown,
);

/** Resolves as soon as it holds. */
export const until = (holds: () => boolean): Promise<void> =>
  new Promise((done) => {
    if (holds()) done();
    else watch(holds, () => done(), { once: true });
  });

export const uncovered = (): Promise<void> => until(() => !isCovered.value);

/** Puts the cursor elsewhere once nothing lies over the screen: a dialog that goes gives it back first. */
export async function focusOnceUncovered(focus: () => void): Promise<void> {
  await uncovered();
  setTimeout(focus);
}

let uncoveredAt = Number.NEGATIVE_INFINITY;
watch(
  isCovered,
  () => {
    uncoveredAt = performance.now();
  },
  { flush: 'sync' },
);

const timeToRead = 1000;

/** An impatient second press was meant for what has just gone from the screen. */
export const isJustUncovered = (): boolean => performance.now() - uncoveredAt < timeToRead;

/** Resolves when the screen has been uncovered long enough to be read. */
export async function untilRead(): Promise<void> {
  while (isCovered.value || isJustUncovered()) {
    await uncovered();
    await new Promise((resolve) => setTimeout(resolve, uncoveredAt + timeToRead - performance.now()));
  }
}
