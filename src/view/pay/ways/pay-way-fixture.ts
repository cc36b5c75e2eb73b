/** Pay ways that a shop uses. For tests. */
import type { ShopPayWay } from '@/core/application';

export const payWay = (type: string, more: Partial<ShopPayWay> = {}): ShopPayWay => ({
  type,
  name: type,
  able: 'true',
  shortcut: '',
  child: [],
  otherInfoType: null,
  ...more,
});
