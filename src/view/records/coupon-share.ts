import type { GoodsSalesDetail } from '@/backend/contract/stored-sales';
import type { Money } from '@/services/money';

/** What coupons took off a line; null for nothing. */
export function couponShare({ exField14 }: Pick<GoodsSalesDetail, 'exField14'>): Money | null {
  const share = Number(exField14);
  return exField14 && !Number.isNaN(share) ? share : null;
}

/** What coupons took off a line counts when the member's books pay for it. */
export function withCoupons(line: GoodsSalesDetail): GoodsSalesDetail {
  const totalPrice = line.dealPrice * line.salesNumber;
  const shareTicketMoney = couponShare(line);
  return shareTicketMoney === null
    ? { ...line, totalPrice }
    : { ...line, totalPrice, inTicketFlag: true, shareTicketMoney };
}
