/**
 * What escapes the screens: logged always. The cashier reads of it when it was thrown for him to read, and when it has
 * ended something that he pressed.
 */
import type { App } from 'vue';
import { followPresses, isAwaited } from './awaited';
import { endLeftBusy } from './busy-overlay';
import { type BoxKind, type BoxOptions, messageBoxes, showBox } from './message-boxes';

/** Thrown by a screen to say something to the operator. */
export interface ToldException {
  message: string;
  type: BoxKind;
}

/** The press may have failed after the store had done its work, over the slip for instance. */
export const broken: BoxOptions = {
  title: '操作可能没有完成，可以继续使用',
  text: '如果刚才在收款、退款或提交单据，请先查看记录，确认没有成功再重做。',
  kind: 'warning',
};

function handleException(exception: unknown, cause: unknown = '', endsPress = false): void {
  const { message, type } = (exception ?? {}) as Partial<ToldException>;
  console.error(`============= Exception ${message} -- ${type} =============`);
  console.error(exception, cause);
  if (type && message) tellOnce({ title: message, kind: type });
  else if (endsPress) tellOnce(broken);
}

/** A scanner presses many keys, and each may fail. */
function tellOnce(box: BoxOptions): void {
  if (!messageBoxes.some(({ title }) => title === box.title)) showBox(box);
}

function pressFailed(exception: unknown, from?: string): void {
  endLeftBusy();
  handleException(exception, from, true);
}

/** Runs what a key does. Undefined when it has failed; a promise may do so later. */
export function runPress(press: () => unknown): unknown {
  try {
    const end = press();
    if (end instanceof Promise) end.catch((exception) => pressFailed(exception));
    return end;
  } catch (exception) {
    pressFailed(exception);
    return undefined;
  }
}

/** Vue says where an exception comes from: in words, or by a number in the built program. */
const inHandler = /event handler$|#runtime-[56]$/;
const inWatcher = /^watcher|#runtime-[234]$/;

export function catchScreenExceptions(screens: App): void {
  screens.config.errorHandler = (exception, _, from) => {
    if (inHandler.test(from)) pressFailed(exception, from);
    else handleException(exception, from, !inWatcher.test(from) && isAwaited());
  };
}

/** For what Vue doesn't catch. What a timer throws belongs to no press; a promise that nobody handles may. */
export function catchEscapedExceptions(page: Window): void {
  followPresses(page);
  page.addEventListener('error', (event) => handleException(event.error ?? event.message));
  page.addEventListener('unhandledrejection', (event) => handleException(event.reason, '', isAwaited()));
}
