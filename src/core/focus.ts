/**
 * Where typing goes when nothing else asks for it. A scanner types into whatever has the focus, so the focus
 * must never rest on a button or on nothing.
 */
let home: (() => void) | null = null;

/** A screen names its main field while it is shown; the returned function takes exactly this one back. */
export function offerHomeFocus(focus: () => void): () => void {
  home = focus;
  return () => {
    if (home === focus) home = null;
  };
}

/** Puts the cursor into the main field of the screen shown. */
export function focusHome(): void {
  home?.();
}

/** After a dialog or box has closed: back to where typing continues, unless something has taken the focus. */
export function focusHomeIfLost(): void {
  const at = document.activeElement;
  if (!at || at === document.body || !at.isConnected) focusHome();
}

const button = 'button, [role="button"]';

/** A press with mouse or finger works a button without moving the cursor out of its field. */
export function keepFocusOnPress(page: Document): void {
  page.addEventListener('mousedown', (event) => {
    if ((event.target as Element).closest?.(button)) event.preventDefault();
  });
}
