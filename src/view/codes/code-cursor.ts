import { watch } from 'vue';
import { messageBoxes } from '@/core/screen/message-boxes';

/** The cursor of the dialog. Where a box lies over it, the cursor gets to its place when the box has gone. */
export function useCodeCursor() {
  let waiting = '';
  let moving = false;

  function moveTo(id: string): void {
    const target = document.getElementById(id);
    moving = true;
    target?.focus();
    moving = false;
    waiting = document.activeElement === target ? '' : id;
  }

  watch(
    () => messageBoxes.length,
    (boxes) => {
      if (boxes === 0 && waiting) moveTo(waiting);
    },
    { flush: 'post' },
  );

  /** While the cursor is being moved, the field that it leaves reports its text once more, which is old by then. */
  return { moveTo, isMoving: () => moving };
}
