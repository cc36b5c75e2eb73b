/** Amounts are whole units; so many make a yuan. */
export const YUAN = 10000;

export const units = (yuan: number): number => Math.round(yuan * YUAN);
