/** What a slip comes to, on the screen and on paper. */
import type { TakenAmount } from '@/backend/contract/goods-shift-cycle-utils';
import type { Money } from '@/services/money';
import type { SlipRow } from './slip-rows';
import type { TakingsShop } from './takings-shop';

type Counted = Pick<SlipRow, 'payType' | 'payMoney'>;
type CountingShop = Pick<TakingsShop, 'otherTypes' | 'allowsMinus'>;

const sum = (amounts: Money[]): Money => amounts.reduce((total, amount) => total + amount, 0);

/** On paper other types always count, on the screen not everywhere. */
export const slipTotal = (rows: Counted[], shop: CountingShop, countsOthers = true): Money =>
  sum(rows.map((row) => share(row, shop, countsOthers)));

function share({ payType, payMoney }: Counted, shop: CountingShop, countsOthers: boolean): Money {
  const amount = payMoney || 0;
  const other = shop.otherTypes[payType];
  if (other && !countsOthers) return 0;
  // An amount below 0 is added as it stands, also for a type that subtracts.
  if (amount < 0) return shop.allowsMinus ? amount : 0;
  if (!other) return amount;
  if (other.itemValue !== 'true') return 0;
  return { '1': amount, '-1': -amount }[other.dataPattern ?? ''] ?? 0;
}

export const reckonedTotal = (rows: SlipRow[], shop: CountingShop): Money =>
  slipTotal(
    rows.map(({ payType, reckoned = 0 }) => ({ payType, payMoney: reckoned })),
    shop,
    false,
  );

export const takingsTotal = (takings: TakenAmount[]): Money => sum(takings.map(({ payAmount }) => payAmount));
