/** What escapes the screens: logged always, and shown when it was thrown for the operator to read. */
import { type BoxKind, showBox } from './message-boxes';

/** Thrown by a screen to say something to the operator. */
export interface ToldException {
  message: string;
  type: BoxKind;
}

export function handleException(exception: unknown, cause?: unknown): void {
  const { message, type } = (exception ?? {}) as Partial<ToldException>;
  console.error(`============= Exception ${message} -- ${type} =============`);
  console.error(exception, cause ?? '');
  if (type && message) showBox({ title: message, kind: type });
}

export function catchEscapedExceptions(page: Window): void {
  page.addEventListener('error', (event) => handleException(event.error ?? event.message));
  page.addEventListener('unhandledrejection', (event) => handleException(event.reason));
}
