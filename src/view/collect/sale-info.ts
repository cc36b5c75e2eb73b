/** What the store is told about the sale beside its lines, whenever it works out promotions and coupons. */
import type { SaleInfo } from '@/backend/contract/promotion';
import { app } from '@/core/application';
import { dateTimeNow } from '@/core/dates';
import type { Sale } from './sale-state';

/**
 * Member and cashier are read from the application, not from the sale, so the member must be
 * current before the call. Each call builds a new record stamped with that moment; `refundOf`
 * takes it as context when the earlier sale is unknown.
 */
export function saleInfo(sale: Sale): SaleInfo {
  const { msMember, currentUser } = app;
  // Without a member his fields are null, while a point balance of 0 stays 0 through `??`. The two
  // super ids use `||`, so any falsy value becomes null.
  return {
    salesdepartId: currentUser?.officeId ?? '',
    memberId: msMember?.id ?? null,
    cashierId: currentUser?.id ?? '',
    remainPointAmount: msMember?.remainPointAmount ?? null,
    usedPointAmount: sale.promotions.usedPointAmount,
    salesDate: dateTimeNow(),
    superMemberId: app.superMemberId || null,
    superInstanceId: app.superInstanceId || null,
    authenticLevelId: msMember?.levelId ?? null,
    developGuiderId: msMember?.salesmanId ?? null,
    belongGuiderId: msMember?.exField10 ?? null,
    preSalesId: sale.preSalesOrder?.id ?? null,
    showCurrentDeposit: sale.handOver.isDeposit,
    totalPrice: sale.totals.totalPrice,
  };
}
