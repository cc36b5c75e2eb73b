import dayjs from 'dayjs';
import { DEPOSITS } from '@/backend/contract/classes';
import { ownShopId } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { dayOf } from '@/core/dates';

/** Until when the customer of a deposit sale has to fetch his goods; nothing where the shop sets no limit. */
export function depositNote(soldAt: string): string | undefined {
  const shopId = ownShopId();
  const limit = ask([DEPOSITS, 'queryLimitByOfficeId', shopId], {
    alert: true,
    unreachable: (failure) => console.error(failure),
  });
  if (!limit?.maxTimeLimit) return undefined;
  return `寄存商品请在${dayOf(dayjs(soldAt).add(limit.maxTimeLimit, 'day'))}前提走`;
}
