/** A word in passing: it takes no key and no click, and goes by itself. A newer one takes its place. */
import { ref } from 'vue';

export const passingNotice = ref('');
/** The notice tells what was not done. */
export const isPassingWarning = ref(false);

/** Long enough to be read, in milliseconds. */
const stands = (text: string) => Math.max(2000, text.length * 150);
let ends: ReturnType<typeof setTimeout> | undefined;

export function tellInPassing(text: string, isWarning = false): void {
  passingNotice.value = text;
  isPassingWarning.value = isWarning;
  clearTimeout(ends);
  ends = setTimeout(() => {
    passingNotice.value = '';
  }, stands(text));
}

export const warnInPassing = (text: string): void => tellInPassing(text, true);
