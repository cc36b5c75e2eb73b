/** Whether somebody waits for what happens now: he has just pressed something, or stands before the busy overlay. */
import { watch } from 'vue';
import { busyOverlay } from './busy-overlay';

/** What a press has begun without the busy overlay is mostly over within so many milliseconds. */
const soon = 300;

let lastTurn = Number.NEGATIVE_INFINITY;

/** A call to the store may hold up the press itself for long: the time counts from its end. */
function noteTurn(): void {
  lastTurn = Number.POSITIVE_INFINITY;
  setTimeout(() => {
    lastTurn = performance.now();
  });
}

export function followPresses(page: Window): void {
  for (const press of ['keydown', 'click']) page.addEventListener(press, noteTurn, { capture: true });
}

watch(() => busyOverlay.shown, noteTurn, { flush: 'sync' });

export const isAwaited = (): boolean => busyOverlay.shown || performance.now() - lastTurn < soon;
