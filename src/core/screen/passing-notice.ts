/** A word in passing: it takes no key and no click, and goes by itself. A newer one takes its place. */
import { ref } from 'vue';

export const passingNotice = ref('');

const stands = 2000;
let ends: ReturnType<typeof setTimeout> | undefined;

export function tellInPassing(text: string): void {
  passingNotice.value = text;
  clearTimeout(ends);
  ends = setTimeout(() => {
    passingNotice.value = '';
  }, stands);
}
