import type { RegistrationGift } from '@/backend/contract/ms-member-utils';

/** What a new member may get: coupons, goods from the shelf and points. */
export const REGISTRATION_GIFTS: RegistrationGift[] = [
  { rewardType: 'T', rewardValue: '新会员满50减5元券' },
  { rewardType: 'G', rewardValue: '环保购物袋（赠）' },
  { rewardType: 'L', rewardValue: '100' },
];

/** Where new members have heard of the shop. */
export const SOURCES = [
  { id: '1', value: '路过门店' },
  { id: '2', value: '朋友介绍' },
  { id: '3', value: '微信公众号' },
  { id: '4', value: '社区活动' },
];
