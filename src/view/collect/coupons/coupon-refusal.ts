import type { MemberTicket } from '@/backend/contract/member-ticket';
import { setting } from '@/core/settings';
import { heldElsewhere, invalidInActivity, invalidNow } from '@/services/coupons/coupon-checks';
import { couponsOf } from '@/view/coupons/member-coupons';
import type { Sale } from '../sale-state';
import { couponsInUse } from './coupon-lines';

export const noneInPreSale = '商品预售不能使用优惠券！';

/** Why a coupon of the list can't be used, as far as the till knows without the store; null when it may be tried. */
export function couponRefusal(sale: Sale, entry: MemberTicket): string | null {
  if (entry.classifyMode === 'giftCoupons') return '该券不满足使用条件';
  if (sale.mode === 'pre_goods') return noneInPreSale;
  const invalid =
    sale.mode === 'pre_activity' ? invalidInActivity(entry, sale.preSalesActivity ?? {}) : invalidNow(entry);
  if (invalid) return invalid;
  const isSeveral = couponsOf(entry).length > 1;
  if (isSeveral && sale.mode === 'service') return '该券不满足使用条件！';
  if (isSeveral || couponsInUse(sale).has(entry.id)) return null;
  return setting('posTicketUseBoolean') ? null : heldElsewhere(entry);
}
