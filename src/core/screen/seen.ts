/**
 * A press means what its cashier sees. While the page waits for the store it stands still, and what is pressed meanwhile
 * arrives afterwards, when something else may take it.
 */

/** Since when the screen, dialog or box that takes the keys has been there, and whether it has been drawn since. */
let cameUpAt = Number.NEGATIVE_INFINITY;
let isDrawn = true;

let stoodStillUntil = Number.NEGATIVE_INFINITY;

/** Something else takes the keys from now on. */
export function noteChange(): void {
  cameUpAt = performance.now();
  isDrawn = false;
  requestAnimationFrame(() => {
    isDrawn = true;
  });
}

/** The page has waited for an answer: nothing new was drawn before this. */
export function noteStandstill(): void {
  stoodStillUntil = performance.now();
  if (!isDrawn) cameUpAt = stoodStillUntil;
}

/** Pressed before the cashier could see what would take the press now. */
export const isTooEarly = ({ timeStamp }: Pick<Event, 'timeStamp'>): boolean => timeStamp < cameUpAt;

/** Pressed while the page stood still: nobody had seen yet what the press before did. */
export const isBlind = ({ timeStamp }: Event): boolean => timeStamp < stoodStillUntil;
