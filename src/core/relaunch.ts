import { showBox } from './message-boxes';
import { sendToShell } from './shell';

/** Asks for a relaunch after so many milliseconds, and the operator for one by hand when none has come. */
export function relaunchProgram(after = 0): void {
  setTimeout(() => sendToShell('relaunch-main-window'), after);
  setTimeout(() => showBox({ title: '操作提示', text: '自动重启POS失败，请手动重启' }), 7000);
}
