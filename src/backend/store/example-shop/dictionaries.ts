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
    membercredit: '信用支付',
    static_code_pay: '静态码支付',
    voucher: '代金券',
    transfer: '对公转账',
    brand_coupon: '品牌券',
    coupon_pay: '平台券',
    citypay: '市民卡',
  },
  /** The child ways of paying by voucher. */
  voucher_type: { mall: '商场代金券', community: '社区代金券' },
  /** Coupons of outside platforms, which don't come back. */
  TICKETCHILDPAY: { groupon: '团购代金券', city: '城市消费券' },
  /** Coupons that pay for money onto an account. */
  in_ticket_type: { staff: '员工福利券', anniversary: '周年庆储值券' },
  /** The kinds of brands whose coupons pay. */
  brand_coupon_type: { daily: '日用品牌', baby: '母婴品牌' },
  /** How a discount is typed, in the order offered. */
  discount_mode_goods: { '1': '按单价打折', '2': '按折扣打折', '3': '按金额打折' },
  discount_mode_bill: { '3': '按金额打折', '2': '按折扣打折' },
  discount_remark: { '1': '临近保质期', '2': '包装破损', '3': '老顾客优惠', '4': '竞品比价' },
  shop_type: { '1': '直营店', '2': '加盟店' },
  sex: { '1': '男', '2': '女', '3': '未知' },
  babySex: { '1': '男', '2': '女', '3': '双胞胎', '4': '未知' },
  ms_relation: { '1': '配偶', '2': '父母', '3': '子女', '4': '其他' },
  ms_professional: { '1': '职员', '2': '教师', '3': '自由职业', '4': '其他' },
  ms_slimming: { '1': '需要', '2': '不需要' },
  feeding_method: { '1': '母乳', '2': '奶粉', '3': '混合' },
  card_pay_type: { M: '储值卡', T: '次卡', Y: '年卡' },
  CARDSTYPE: { '1': '洗衣', '2': '婴儿护理', '3': '产后护理', '4': '宝宝礼盒' },
  logistics_mode: { shop: '门店配送', logistics: '快递配送', wms: '仓库代发' },
  KD: { '1': '同城快送', '2': '普通快递' },
  group_third_platform: { '01': '抖音团购', '02': '美团团购' },
  reward_entity_type: { normal: '普通会员', super: '超级会员' },
  rule_week: { w6: '每周六', w7: '每周日' },
  return_order_reason: { '1': '商品质量问题', '2': '买错商品', '3': '其他' },
};

/** Where the order isn't that of the numbers. */
export const ORDERS: Record<string, string[]> = { discount_mode_bill: ['3', '2'] };

export const MEMBER_LEVELS = {
  '1': { id: '1', name: '普通会员' },
  '2': { id: '2', name: '金卡会员' },
  '3': { id: '3', name: '铂金会员' },
};
export type MemberLevel = keyof typeof MEMBER_LEVELS;
export const LOWEST_LEVEL: MemberLevel = '1';
export const PLATINUM: MemberLevel = '3';

/** Members of these levels may pay with points. */
export const LEVELS_WITH_POINTS: MemberLevel[] = ['2', '3'];
/** What a yuan costs. */
export const POINTS_FOR_A_YUAN = 100;

/** Where deposited goods may be picked up. */
export const PICK_UP_SCOPES = [
  { key: '0', value: '限本门店' },
  { key: '1', value: '指定门店类型' },
  { key: '2', value: '指定门店' },
  { key: '3', value: '指定门店分组' },
];

/** When members can be served. */
export const PERIODS = {
  P1: { stageName: '上午', startTime: '09:00', endTime: '11:30' },
  P2: { stageName: '下午', startTime: '13:30', endTime: '17:00' },
  P3: { stageName: '晚上', startTime: '18:00', endTime: '20:30' },
};
