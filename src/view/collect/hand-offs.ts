/** What other screens leave for the cashier screen before they open it. */

/** Read once: it is gone before the work begins, so that nothing is done twice. */
export function takeHandOff(key: 'verifyMobile'): string {
  const left = localStorage.getItem(key) ?? '';
  localStorage.removeItem(key);
  return left;
}
