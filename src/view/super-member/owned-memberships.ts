/** How a member's memberships read. */

import type { SuperMemberInstance } from '@/backend/contract/ms-super-member-util';
import { dayOf } from '@/core/dates';

/**
 * The record type demands a name for every status, the empty one included.
 */
export const statusNames: Record<SuperMemberInstance['instanceStatus'], string> = {
  effective: '有效',
  ineffective: '未开始',
  refund: '已退卡',
  expire: '已过期',
  '': '',
};

/**
 * Only the first day decides; without it the term counts from first use.
 */
export const termText = ({
  effectiveDate,
  invalidateDate,
}: Pick<SuperMemberInstance, 'effectiveDate' | 'invalidateDate'>): string =>
  effectiveDate ? `${dayOf(effectiveDate)} 至 ${dayOf(invalidateDate)}` : '首次使用起计算';
