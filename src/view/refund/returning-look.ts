import { onBeforeUnmount, watchEffect } from 'vue';

const show = (returning: boolean) => document.documentElement.classList.toggle('returning', returning);

/** Money goes out instead of in, and so that nobody takes one for the other everything looks another way. */
export function useReturningLook(isReturning: () => boolean): void {
  watchEffect(() => show(isReturning()));
  onBeforeUnmount(() => show(false));
}
