/** What was typed, but not entered: a scanner types on behind it, or a key leads elsewhere. */
import { onBeforeUnmount } from 'vue';
import { listenToKeys } from './keys';
import { scannedCode } from './scans';
import { isCovered } from './uncovered';

/** What stood in the field before the code that ends now; empty where that came alone. */
export function typedBefore(text: string): string {
  const code = scannedCode();
  return code && text.endsWith(code) ? text.slice(0, -code.length) : '';
}

/**
 * Tells a field whether a key leads the cursor away now. A box or dialog only borrows it, Escape gives up what was typed,
 * and a cart that goes with a key takes it along: it was its customer's.
 */
export function leavingByKey(): () => boolean {
  let key = '';
  const forget = () => {
    key = '';
  };
  listenToKeys({
    place: 'always',
    keys: {},
    otherKeys(event) {
      key = event.key;
      // The browser moves the cursor itself, and only after all have seen the key.
      if (key === 'Tab') setTimeout(forget);
      else queueMicrotask(forget);
      return false;
    },
  });
  onBeforeUnmount(forget);
  return () => !isCovered.value && key !== '' && key !== 'Escape';
}
