import { ref } from 'vue';

/** The menu of all functions that the screen shown has. */
export const functionMenuOpen = ref(false);

export function loadFunctionMenu(): void {
  functionMenuOpen.value = true;
}
