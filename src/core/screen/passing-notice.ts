/** A word in passing: it takes no key and no click, and goes by itself. A newer one takes its place. */
import { ref } from 'vue';

export const passingNotice = ref('');
/** It tells what was not done. */
export const isPassingWarning = ref(false);

const stands = 2000;
let ends: ReturnType<typeof setTimeout> | undefined;

export function tellInPassing(text: string, isWarning = false): void {
  passingNotice.value = text;
  isPassingWarning.value = isWarning;
  clearTimeout(ends);
  ends = setTimeout(() => {
    passingNotice.value = '';
  }, stands);
}

export const warnInPassing = (text: string): void => tellInPassing(text, true);
