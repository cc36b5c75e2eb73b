import { openDialogs } from './dialogs';

/** One run at a time, from the press to the answer, and none behind a dialog. `refused`: another press comes meanwhile. */
export function oneAtATime(refused = () => {}) {
  let isRunning = false;
  return async (action: () => Promise<unknown>): Promise<void> => {
    if (isRunning) refused();
    if (isRunning || openDialogs.length > 0) return;
    isRunning = true;
    try {
      await action();
    } finally {
      isRunning = false;
    }
  };
}
