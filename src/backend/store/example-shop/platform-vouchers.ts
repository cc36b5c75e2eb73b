/** By the names of goods, their units. */
type Units = Record<string, number>;

/** What the chain sells on other platforms. */
export interface GroupVoucher {
  /** A key of the dictionary `group_third_platform`. */
  platform: '01' | '02';
  name: string;
  /** How many of them one code stands for. */
  certificates?: number;
  /** Coupons by their names; a pack holds several. */
  tickets?: string[];
  /** A service card by its number. */
  service?: string;
  goods?: Units;
  /** The customer chooses so many; without a number he gets all. */
  groups?: { name: string; choose?: number; repeats?: true; goods: Units }[];
  /** All of its units are fetched at once. */
  isFetched?: true;
  /** How often the platform is asked in vain before it says whether the voucher is redeemed. */
  staysOpen?: number;
  /** Why the platform refuses it then. */
  refusal?: string;
  /** Why it can't even be looked up. */
  isBarred?: string;
}

const snacks = { 禾田苏打饼干200g: 1, 禾田海苔脆片32g: 1, 小象果园芒果干100g: 1, 小象果园每日坚果175g: 1 };
const drinks = { '晨溪饮用天然水1.5L': 2, 晨溪茉莉花茶500ml: 1, 晨溪纯牛奶250ml: 1 };
const tissues = { 云朵抽纸3层100抽: 1 };

/** By the code that the customer shows. */
export const GROUP_VOUCHERS: Record<string, GroupVoucher> = {
  DY10001: { platform: '01', name: '满100减10元券', tickets: ['满100减10元券'], certificates: 3 },
  DY10002: { platform: '01', name: '优惠券包', tickets: ['满50减5元券', '洗衣服务抵10元券'] },
  DY10003: { platform: '01', name: '洗衣服务抵10元券', tickets: ['洗衣服务抵10元券'] },
  DY10004: {
    platform: '01',
    name: '早餐组合',
    goods: { 晨溪纯牛奶250ml: 2, 禾田苏打饼干200g: 1 },
    certificates: 3,
  },
  DY10005: {
    platform: '01',
    name: '下午茶自选',
    groups: [
      { name: '零食任选两款', choose: 2, goods: snacks },
      { name: '饮料任选一款', choose: 1, goods: drinks },
    ],
  },
  DY10006: {
    platform: '01',
    name: '奶粉自选两罐',
    groups: [
      {
        name: '奶粉任选',
        choose: 2,
        repeats: true,
        goods: { 暖阳贝贝婴儿奶粉2段800g: 1, 暖阳贝贝婴儿奶粉3段800g: 1 },
      },
      { name: '赠品', goods: { 暖阳贝贝婴儿柔湿巾80抽: 1 } },
    ],
  },
  DY10007: { platform: '01', name: '婴儿抚触十次卡', service: 'FW004' },
  DY10008: { platform: '01', name: '宝宝成长礼盒', service: 'FW008' },
  DY10009: { platform: '01', name: '悦享年卡抵20元券', tickets: ['悦享年卡抵20元券'] },
  MT20001: { platform: '02', name: '生日礼券', tickets: ['生日礼券'] },
  MT20002: { platform: '02', name: '禾田五常大米5kg', goods: { 禾田五常大米5kg: 1 } },
  MT20003: { platform: '02', name: '奶粉3段两罐', goods: { 暖阳贝贝婴儿奶粉3段800g: 2 } },
  MT20004: {
    platform: '02',
    name: '抽纸五包提货券',
    goods: tissues,
    certificates: 5,
    isFetched: true,
  },
  MT20005: { platform: '02', name: '悦享年卡抵20元券', tickets: ['悦享年卡抵20元券'], certificates: 2 },
  MT20090: {
    platform: '02',
    name: '抽纸一包',
    goods: tissues,
    isBarred: '该团购券所属订单正在退款处理中，暂时无法核销，请顾客先在平台取消退款申请后再到门店使用',
  },
  MT20091: {
    platform: '02',
    name: '抽纸一包',
    goods: tissues,
    refusal:
      '该团购券不适用于当前门店，请顾客在平台的订单详情中查看适用门店，或者联系平台客服更换适用门店后再使用',
  },
  MT20094: { platform: '02', name: '抽纸一包', goods: tissues, staysOpen: 2 },
  MT20095: {
    platform: '02',
    name: '抽纸一包',
    goods: tissues,
    staysOpen: 2,
    refusal: '平台核销失败：订单已关闭',
  },
  MT20097: { platform: '02', name: '抽纸一包', goods: tissues, staysOpen: Number.POSITIVE_INFINITY },
};
