import { ref } from 'vue';

/** Cash that the customer gets now: it is counted out by these figures, so they stand until the next key or touch. */
export const cashToPay = ref('');
