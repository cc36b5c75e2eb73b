/** How a member's memberships read. */
import type { SuperMemberInstance } from '@/backend/contract/ms-super-member-util';

export const statusNames: Record<SuperMemberInstance['instanceStatus'], string> = {
  effective: '有效',
  ineffective: '未开始',
  refund: '已退卡',
  expire: '已过期',
  '': '',
};

export const termText = ({
  effectiveDate,
  invalidateDate,
}: Pick<SuperMemberInstance, 'effectiveDate' | 'invalidateDate'>): string =>
  effectiveDate
    ? `${effectiveDate.slice(0, 10)} 至 ${(invalidateDate ?? '').slice(0, 10)}`
    : '首次使用起计算';
