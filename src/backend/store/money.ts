/** Amounts are whole units; so many make a yuan. */
export const YUAN = 10000;
export const FEN = YUAN / 100;

export const units = (yuan: number): number => Math.round(yuan * YUAN);

export const sum = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0);
