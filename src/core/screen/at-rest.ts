/** What opens by itself waits for a moment in which the cashier types nothing: his next key would answer it unread. */
import { isField, isMarked } from './focus';
import { uncovered } from './uncovered';

/** So long after the last key, in milliseconds. */
const pause = 1000;

/** When and where the last key was struck. */
let last = { at: Number.NEGATIVE_INFINITY, field: null as HTMLInputElement | null };

/** Sees every key. */
export function followTyping({ target }: Event): void {
  last = { at: performance.now(), field: isField(target as Element) ? (target as HTMLInputElement) : null };
}

/** The cursor is still where the cashier typed, and the text isn't entered yet: his next key would go on with it. */
const isHalfTyped = ({ field } = last): boolean =>
  field !== null && field.value !== '' && field.matches(':focus') && !isMarked(field);

/** Resolves as soon as nothing lies over the screen, and nobody types. */
export async function atRest(): Promise<void> {
  for (;;) {
    await uncovered();
    const left = last.at + pause - performance.now();
    if (left <= 0 && !isHalfTyped()) return;
    await new Promise((passed) => setTimeout(passed, Math.max(left, pause / 4)));
  }
}
