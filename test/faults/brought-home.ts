import { coverFreight } from '@/services/coupons/freight-coupons';
import { type Delivery, freightOf } from '@/view/delivery/delivery';
import { freightCoupons } from '@/view/delivery/use-freight-coupon';

/**
 * The same delivery tomorrow morning, with the coupon of this name for the freight; before the freight is quoted, it
 * covers nothing. Null: the store doesn't say which coupons there are, and the customer waits for his.
 */
export function broughtTomorrow(delivery: Delivery, coupon: string): Delivery | null {
  const found = coupon ? freightCoupons(delivery.memberId) : [];
  if (typeof found === 'string') return null;
  const chosen = found.filter(({ name }) => name === coupon);
  return {
    ...delivery,
    sender: { ...delivery.sender, isTaday: '1', expectationSendTime: '09:00-12:00' },
    coupons: coverFreight(freightOf(delivery).freight, chosen),
  };
}
