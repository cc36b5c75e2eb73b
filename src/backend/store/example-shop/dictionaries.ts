/** Dictionary type to key to label. The order counts. */
export const DICTIONARIES: Record<string, Record<string, string>> = {
  pay_type: {
    cash: '现金',
    wxpay: '微信支付',
    alipay: '支付宝',
    unionpay: '银行卡',
    memberpay: '会员卡支付',
    pointpay: '积分抵现',
    card_pay: '礼金卡支付',
  },
  sex: { '1': '男', '2': '女' },
  babySex: { '1': '男', '2': '女', '3': '未知' },
  ms_relation: { '1': '本人', '2': '配偶', '3': '父母', '4': '其他' },
  ms_professional: { '1': '职员', '2': '教师', '3': '自由职业', '4': '其他' },
  ms_slimming: { '1': '需要', '2': '不需要' },
  feeding_method: { '1': '母乳', '2': '奶粉', '3': '混合' },
  card_pay_type: { '1': '储值卡', '2': '提货卡' },
  CARDSTYPE: { '1': '次卡', '2': '期限卡' },
  logistics_mode: { shop: '门店配送', logistics: '快递配送' },
  KD: { '1': '同城快送', '2': '普通快递' },
  return_order_reason: { '1': '商品质量问题', '2': '买错商品', '3': '其他' },
};

export const MEMBER_LEVELS = {
  '1': { id: '1', name: '普通会员' },
  '2': { id: '2', name: '金卡会员' },
};

/** Where deposited goods may be picked up. */
export const PICK_UP_SCOPES = [{ key: '1', value: '本店' }];
