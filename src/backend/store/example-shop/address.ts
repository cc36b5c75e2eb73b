import type { UseableShop } from '@/backend/contract/login-control';

/** The example shop itself. */
export const SHOP = {
  officeId: 'shop-1001',
  shopCode: '1001',
  shopName: '春风生活馆人民路店',
  shopType: '1',
  shopAddress: '人民路128号',
  shopPhone: '0571-88001001',
  areaId: '330102',
  shopStockSwitch: '1',
};

/** Sells by phone for the other shops. */
export const TELESALES = {
  ...SHOP,
  officeId: 'shop-7001',
  shopCode: '7001',
  shopName: '春风生活馆电话销售',
  shopType: '7',
};

/** Its sales can be looked into from here, and a till can move there. */
export const OTHER_SHOP = { ...SHOP, officeId: 'shop-1002', shopCode: '1002', shopName: '春风生活馆西湖店' };

/** All shops of the chain. */
export const SHOPS: UseableShop[] = [
  { id: SHOP.officeId, name: SHOP.shopName, shopType: SHOP.shopType },
  { id: TELESALES.officeId, name: TELESALES.shopName, shopType: TELESALES.shopType },
  { id: OTHER_SHOP.officeId, name: OTHER_SHOP.shopName, shopType: '1' },
  { id: 'shop-1003', name: '春风生活馆滨江店', shopType: '2' },
  { id: 'shop-1004', name: '春风生活馆萧山店', shopType: '2' },
];

/** Groups of shops in which deposited goods may be fetched; one group is no longer offered. */
export const PICK_UP_GROUPS = [
  { id: 'group-1', name: '主城区门店', defaultSelect: true, shops: ['shop-1001', 'shop-1002'] },
  { id: 'group-2', name: '江南门店', defaultSelect: false, shops: ['shop-1003', 'shop-1004'] },
];
export const FORMER_PICK_UP_GROUPS = [{ id: 'group-0', name: '老城区门店', shops: ['shop-1001'] }];
