import { scanPause } from './scans';

/** What was typed by hand before something came over the field goes on into it afterwards. */
export function newTypedAhead() {
  let text = '';
  let lastAt = Number.NEGATIVE_INFINITY;
  let isOver = false;
  return {
    /**
     * True for what will go on into the field. A code that was scanned finds its own way; with the first Enter another
     * text would begin.
     */
    follow({ key, timeStamp, ctrlKey, altKey }: KeyboardEvent): boolean {
      const isScanned = timeStamp - lastAt < scanPause;
      lastAt = timeStamp;
      if (isScanned && !isOver) text = '';
      isOver ||= isScanned || key === 'Enter';
      const isKept = !isOver && key.length === 1 && !ctrlKey && !altKey;
      if (isKept) text += key;
      return isKept;
    },
    typeInto(field: Element | null): void {
      if (!text || !(field instanceof HTMLInputElement) || !field.isConnected || field.readOnly) return;
      const { selectionStart, selectionEnd } = field;
      if (selectionStart === null) return;
      field.setRangeText(text, selectionStart, selectionEnd!, 'end');
      field.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}
