/** The ways to pay: of each kind that a shop may have, one. `ext9` is their order. */
export const PAY_WAYS = {
  cash: { itemName: '现金', itemValue: 'true', ext1: '', ext9: '1' },
  wxpay: { itemName: '微信支付', itemValue: 'true', ext1: 'online', ext5: 'auto', ext9: '2' },
  // On a later day it takes no money back.
  alipay: { itemName: '支付宝', itemValue: 'true', ext1: 'online', ext5: 'auto', ext8: '1', ext9: '3' },
  unionpay: { itemName: '银行卡', itemValue: 'true', ext1: 'offOnline', ext9: '4' },
  memberpay: {
    itemName: '会员卡支付',
    itemValue: 'true',
    ext1: '',
    ext2: 'combination',
    ext5: 'auto',
    ext9: '5',
  },
  pointpay: { itemName: '积分抵现', itemValue: 'false', ext1: '', ext5: 'auto', ext9: '6' },
  card_pay: { itemName: '礼金卡支付', itemValue: 'true', ext1: 'offOnline', ext5: 'auto', ext9: '7' },
  membercredit: {
    itemName: '信用支付',
    itemValue: 'true',
    ext1: '',
    ext2: 'combination',
    ext5: 'auto',
    ext9: '8',
  },
  static_code_pay: {
    itemName: '静态码支付',
    itemValue: 'true',
    ext1: '',
    ext2: 'combination',
    ext5: 'auto',
    ext9: '9',
  },
  voucher: {
    ...{ itemName: '代金券', itemValue: 'true', ext1: 'offOnline', ext9: '10' },
    ...{ ext2: 'parents', ext3: 'voucher_type', ext4: '0' },
  },
  transfer: { itemName: '对公转账', itemValue: 'true', ext1: 'offOnline', ext9: '11' },
  brand_coupon: {
    ...{ itemName: '品牌券', itemValue: 'true', ext1: 'offOnline', ext9: '12' },
    ...{ ext2: 'parents', ext3: 'brand_coupon_type', ext4: '1', ext5: 'auto' },
  },
  coupon_pay: {
    ...{ itemName: '平台券', itemValue: 'true', ext1: 'offOnline', ext9: '13' },
    ...{ ext2: 'parents', ext3: 'TICKETCHILDPAY', ext4: '0' },
  },
  // Older sales were paid with it.
  citypay: { itemName: '市民卡', itemValue: 'false', ext1: 'offOnline', ext9: '14' },
};
