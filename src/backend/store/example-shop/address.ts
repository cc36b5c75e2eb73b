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
