/** A slow store keeps nobody on the screen that he has left: the new one stands before it asks anything. */
import { onBeforeUnmount } from 'vue';
import { painted } from './painted';

/** Called while a screen opens, and over once it can be seen. False: it has been left again. */
export function standing(): Promise<boolean> {
  let isOpen = true;
  onBeforeUnmount(() => {
    isOpen = false;
  });
  return painted().then(() => isOpen);
}
