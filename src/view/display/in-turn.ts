import { computed, onScopeDispose, ref } from 'vue';

/** Shows one of several things after the other, from the start again after the last. */
export function inTurn<T>(things: () => readonly T[], period: number) {
  const place = ref(0);
  const step = () => {
    place.value = (place.value + 1) % Math.max(1, things().length);
  };
  const turning = setInterval(step, period);
  const stop = () => clearInterval(turning);
  onScopeDispose(stop);
  const shown = computed(() => things()[place.value] ?? things()[0]);
  return { place, shown, stop };
}
