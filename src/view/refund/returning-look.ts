import { onBeforeUnmount, watchEffect } from 'vue';

const show = (returning: boolean) => document.documentElement.classList.toggle('returning', returning);

/** While money goes out instead of in, the whole screen looks different, so that nobody takes one for the other. */
export function useReturningLook(isReturning: () => boolean): void {
  watchEffect(() => show(isReturning()));
  onBeforeUnmount(() => show(false));
}
