import type { ShopAdvert } from '@/backend/contract/global';

/** What the customer's display shows beside the cart. */
export const ADVERTS: ShopAdvert[] = [
  { advertType: 'slogan', advertInfo: '会员日全场积分翻倍' },
  { advertType: 'slogan', advertInfo: '春风生活馆，天天好心情' },
];
