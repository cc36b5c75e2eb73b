/** How the program ends when it can't go on, or starts anew. */
import { showBox } from '../screen/message-boxes';
import { sendToShell } from '../shell';

/** A program that still runs after so many milliseconds doesn't start again by itself. */
export const timeToRelaunch = 7000;

/** Asks for a relaunch after so many milliseconds, and the operator for one by hand when none has come. */
export function relaunchProgram(after = 0): void {
  setTimeout(() => sendToShell('relaunch-main-window'), after);
  setTimeout(() => showBox({ title: '操作提示', text: '自动重启POS失败，请手动重启' }), timeToRelaunch);
}

/** The till can't go on. The box stays, busy, until the window is gone. */
export function closeProgram(title: string, text: string): void {
  const onConfirm = () => sendToShell('close-main-window');
  showBox({ title, text, kind: 'error', staysOpen: true, onConfirm });
}
