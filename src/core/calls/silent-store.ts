/** What the cashier reads wherever the store gives no answer. */
export const silentStore = '门店系统没有回应';
