import type { GoodsSalesDetail } from '@/backend/contract/stored-sales';

/** What coupons took off a line; null for nothing. */
export function couponShare({ exField14 }: Pick<GoodsSalesDetail, 'exField14'>): number | null {
  const share = Number(exField14);
  return exField14 && !Number.isNaN(share) ? share : null;
}
