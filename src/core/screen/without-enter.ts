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
 * Tells a field whether a hand leads the cursor away now, by a key or by a press into another field. A box or dialog only
 * borrows it, Escape gives up what was typed, and a cart that goes with a key takes it along: it was its customer's.
 */
export function leavingByHand(): () => boolean {
  let isLed = false;
  const forget = () => {
    isLed = false;
  };
  /** The browser moves the cursor itself, and only after all have seen the key or press. */
  const leadsInTurn = () => {
    isLed = true;
    setTimeout(forget);
  };
  listenToKeys({
    place: 'always',
    keys: {},
    otherKeys({ key }) {
      isLed = key !== 'Escape';
      if (key === 'Tab') leadsInTurn();
      else queueMicrotask(forget);
      return false;
    },
  });
  document.addEventListener('mousedown', leadsInTurn, { capture: true });
  onBeforeUnmount(() => {
    document.removeEventListener('mousedown', leadsInTurn, { capture: true });
    forget();
  });
  return () => !isCovered.value && isLed;
}
