/** An amount as the customer reads it. The display knows no shop parameters: a yuan always has 10000 units. */
export const MoneyScale = (units: number | null | undefined): string =>
  `¥ ${(Math.round((units ?? 0) / 100) / 100).toFixed(2)}`;
