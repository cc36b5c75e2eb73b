/*
 * Builds the settings with which the example shop starts and writes them to the table `parameter`,
 * one row for each setting. `groups` arranges them as group, then key, then item, from literals,
 * from constants of the neighbouring modules, from the slip templates and from the password
 * settings handed in. `addParameters` walks through these two levels and inserts what it finds.
 * `newPasswordSettings` draws other values at each call, so a caller who needs the stored salt and
 * vector elsewhere too has to call it once and pass the same object on.
 */
import { randomBytes } from 'node:crypto';
import type { PosParamItem } from '@/backend/contract/global';
import { type Db, insert } from '../database';
import type { PasswordSettings } from '../password';
import { DICTIONARIES, LOWEST_LEVEL, PLATINUM } from './dictionaries';
import { NOT_TO_BE_LEFT, SHOPPING_BAG } from './goods';
import { PAY_WAYS } from './pay-ways';
import { REFUND_RULE } from './refund-pay-rule';
import { SLIP_TEMPLATES } from './slip-templates';
import { OTHER_HAND_OVERS } from './takings';

/**
 * A setting needs only its label and its value here. Group and key are left out because they are
 * the property names around the item, and whatever else of `PosParamItem` is given travels on into
 * `moreJson`.
 */
type Item = Partial<PosParamItem> & Pick<PosParamItem, 'itemName' | 'itemValue'>;

/**
 * Computed once, when the module is loaded. A template of the kind "abc" would become the setting
 * `pos.print.abc.tpl`, with the template as JSON text, since `itemValue` holds text. The kinds are
 * thus part of the stored keys: renaming one in `SLIP_TEMPLATES` renames the setting. The label is
 * the same for each of them.
 */
const templates = Object.fromEntries(
  Object.entries(SLIP_TEMPLATES).map(([kind, template]) => [
    `pos.print.${kind}.tpl`,
    { itemName: '小票模板', itemValue: JSON.stringify(template) },
  ]),
);

/**
 * A function and not a constant, because salt and vector come from the caller. Values are text
 * even where they mean a number or a switch, such as '20000' or 'true', and lists are joined by
 * commas without blanks; `join()` without an argument does the same for the ticket types. That
 * list needs `in_ticket_type` among the dictionaries: the exclamation mark only quiets the
 * compiler, and `Object.keys` throws on undefined. `PAY_WAYS` and `OTHER_HAND_OVERS` are whole
 * groups made elsewhere, and have to keep the same shape of key and item.
 */
const groups = (settings: PasswordSettings): Record<string, Record<string, Item>> => ({
  'qom-pos.properties': {
    'money.scale.digit': { itemName: '金额小数位', itemValue: '4' },
    'syn.posqom.precisiontype': { itemName: '现金抹零方式', itemValue: '1' },
    'syn.posqom.interval': { itemName: '数据同步间隔', itemValue: '20000' },
    'network.check.interval': { itemName: '网络检查间隔', itemValue: '20000' },
    'pos.log.level': { itemName: '日志级别', itemValue: 'ERROR' },
    'pos.show.payway': { itemName: '销售记录显示支付方式', itemValue: 'true' },
    'pos.smgOrder.query': { itemName: '可查询扫码购订单', itemValue: 'true' },
    indexShowFixKit: { itemName: '显示本地库维护', itemValue: 'true' },
    fixPasswordLetter: { itemName: '维护解锁码字母', itemValue: 'A' },
    nodeUrl: { itemName: '局点地址', itemValue: '示例局点' },
    posDataSyn: {
      itemName: '可同步的数据',
      itemValue: 'sys_user,goods_promotion,goods_ticket,goods_inv_ctrl,goods_base',
    },
    posPreSalesPlay: { itemName: '线上提货提示音', itemValue: 'true' },
    'pos.gwd.barcode': { itemName: '购物袋条码', itemValue: SHOPPING_BAG },
    posPrintNum: { itemName: '小票份数', itemValue: '1' },
    printSalesTitle: { itemName: '小票抬头', itemValue: '春风生活馆' },
    returnHideModel: { itemName: '小票会员手机号隐藏方式', itemValue: 'middleHide' },
    posRepeatTimes: { itemName: '在线支付查询次数', itemValue: '1' },
    posSmsCaptchaAuthUser: { itemName: '短信业务授权', itemValue: 'true' },
    'pos.print.remark': { itemName: '小票备注', itemValue: '谢谢惠顾，欢迎再次光临！' },
    posOffonlineOtherinfoList: { itemName: '需填写第三方信息的支付方式', itemValue: 'transfer' },
    acctPayOpen: { itemName: '储值卡自动分摊', itemValue: 'true' },
    isSecurityCodeFlag: { itemName: '启用序列号防伪码', itemValue: 'true' },
    checkSalesRepeatBottomCodeFlag: { itemName: '校验防伪码是否已销售', itemValue: 'true' },
    posDepositLimitByKind: { itemName: '不可寄存的商品分类', itemValue: NOT_TO_BE_LEFT },
    depositFuncOpenFlag: { itemName: '寄存功能', itemValue: '2,3' },
    posDepositCreditBookCheck: { itemName: '取货校验信用账本', itemValue: '1' },
    depositPickShopType: { itemName: '可提取寄存商品的门店类型', itemValue: '1,2' },
    babyShowPhysiological: { itemName: '会员资料显示孕期', itemValue: 'true' },
    showPromotionFuncFlag: { itemName: '查看本店促销', itemValue: 'true' },
    checkSuperMemberQry: { itemName: '付费会员查询验证', itemValue: 'true' },
    superMemberQryByPwd: { itemName: '付费会员密码验证', itemValue: 'true' },
    superMemberQryByDynCode: { itemName: '付费会员动态码验证', itemValue: 'true' },
    checkNormalMemberQry: { itemName: '指定等级会员查询验证', itemValue: 'true' },
    normalMemberQryByPwd: { itemName: '指定等级会员密码验证', itemValue: 'true' },
    normalMemberQryByDynCode: { itemName: '指定等级会员动态码验证', itemValue: 'true' },
    'pos.memberlevelyh.code.qry': { itemName: '需验证的会员等级', itemValue: PLATINUM },
    'pos.memberlevelydefaulth.code.qry': { itemName: '未验证会员的等级', itemValue: LOWEST_LEVEL },
    [REFUND_RULE]: { itemName: '启用退款支付规则', itemValue: 'false' },
    usePosPointLimit: { itemName: '退货校验积分', itemValue: 'true' },
    posSalesRefundDays: { itemName: '可退货天数', itemValue: '30' },
    salesGameLotteryRefund: { itemName: '游戏中奖订单退货', itemValue: '1' },
    isOpenRefundMembrPay: { itemName: '可退款到会员卡', itemValue: 'true' },
    serviceCardRefundType: { itemName: '退卡退款方式', itemValue: 'cash,unionpay,memberpay' },
    isAllowUpdateServiceNo: { itemName: '可修改服务卡号', itemValue: 'true' },
    zeroDiscountEnable: { itemName: '议价抹零', itemValue: 'true' },
    posSingleGainslossMoney: { itemName: '单笔最大议价抹零金额', itemValue: '20' },
    'pos.discount.price': { itemName: '折扣额度管控', itemValue: 'true' },
    cashSaveLimitMoney: { itemName: '现金存入最低金额', itemValue: '100' },
    cashSaveMaxMoney: { itemName: '现金存入最高金额', itemValue: '50000' },
    'pos.demand.autocount': { itemName: '缴款单自动统计', itemValue: 'true' },
    isMustDiscountRemarkSelect: { itemName: '折扣备注可选择', itemValue: 'true' },
    posPreSalesActivity: { itemName: '活动提前享', itemValue: 'true' },
    preActivityMenu: { itemName: '活动提前享菜单', itemValue: 'true' },
    preSalesActivityPayType: {
      itemName: '活动提前享支付方式',
      itemValue: 'cash,wxpay,alipay,unionpay,memberpay',
    },
    posPreSalesGoods: { itemName: '商品预售', itemValue: 'true' },
    preGoodsMenu: { itemName: '商品预售菜单', itemValue: 'true' },
    preSalesGoodsPayType: { itemName: '商品预售支付方式', itemValue: 'cash,wxpay,alipay,unionpay' },
    deductionTicketOpen: { itemName: '抵扣券', itemValue: 'true' },
    memberDeductionCheckPwd: { itemName: '抵扣券会员密码验证', itemValue: 'true' },
    isOpenSendHome: { itemName: '送货上门', itemValue: 'true' },
    posShop: { itemName: '门店配送', itemValue: 'true' },
    posLogisticsDelivery: { itemName: '快递配送', itemValue: 'true' },
    posWarehouse: { itemName: '仓库代发', itemValue: 'true' },
    isDeliveryOrder: { itemName: '绑定配送单', itemValue: 'true' },
    isAllowPhoneSalesNoLimit: { itemName: '电销订单不限收银机', itemValue: 'true' },
    selfpayGoodsSales: { itemName: '自助付款', itemValue: 'true' },
    isNeedMemberCardRechange: { itemName: '会员充值', itemValue: 'true' },
    membercreditOpen: { itemName: '会员信用卡', itemValue: 'true' },
    posExchangeReturnPoints: { itemName: '积分兑换商品在积分兑换中退还', itemValue: 'true' },
    posCardSalesMenu: { itemName: '礼金卡订单菜单', itemValue: 'true' },
    pointWithdrawPayType: { itemName: '积分提现支付方式', itemValue: 'cash,unionpay,transfer' },
    posMemberCreditRemind: { itemName: '会员欠款提醒', itemValue: 'true' },
    creditRepaymentPayType: {
      itemName: '赊账还款支付方式',
      itemValue: 'cash,wxpay,alipay,unionpay,memberpay',
    },
    rechargeMemberCardType: { itemName: '可充值的账户', itemValue: 'member,goods,service,all,salesRebate' },
    refundMemberCardType: { itemName: '可退款的账户', itemValue: 'member,goods,service,all' },
    rechangeMemberPayType: {
      itemName: 'POS充值允许的支付方式',
      itemValue: 'cash,wxpay,alipay,unionpay,static_code_pay,in_ticket_pay',
    },
    rechargeTicketList: {
      itemName: '可充值的储值券',
      itemValue: Object.keys(DICTIONARIES.in_ticket_type!).join(),
    },
    posRechargeRefundPayType: { itemName: '充值退款支付方式', itemValue: 'cash,unionpay,transfer' },
    posRechargeRefundDefaultPayType: { itemName: '充值默认退款支付方式', itemValue: 'cash' },
    rechangeSelectGuide: { itemName: '充值选择导购', itemValue: 'true' },
    posCashRefundMode: { itemName: '返利不足时先充值', itemValue: '1' },
    'cryptos.salt': { itemName: '密码加密盐值', itemValue: settings.salt },
    'cryptos.iv': { itemName: '密码加密向量', itemValue: settings.iv },
  },
  'qom-pos.mbr-chk.properties': {},
  'qom-pos.print': {
    'pos.print.point': { itemName: '小票打印积分', itemValue: 'true' },
    'pos.print.goodscode': { itemName: '小票商品编码字段', itemValue: 'articleNo' },
    'pos.print.goodsNameLength': { itemName: '小票商品名称长度', itemValue: '24' },
    'pos.print.promotionGoodsName': { itemName: '小票促销行标记', itemValue: '(促销)' },
    'pos.print.count.promotion.ticket': { itemName: '小票件数包含促销和券', itemValue: 'false' },
    'pos.print.disableLine': { itemName: '小票商品间不打印横线', itemValue: 'true' },
    ...templates,
  },
  'qom-shop.pay.account': {},
  'qom-shop.pay.type': PAY_WAYS,
  'qom-pos.thridparty': {
    authorization: { itemName: '业务授权', itemValue: 'true' },
  },
  'qom-shop.pay.param': {},
  'qom-pos.otherpaytype': OTHER_HAND_OVERS,
});

/**
 * Salt and vector are drawn independently of each other. Each is 16 random bytes written as hex,
 * two digits to the byte, so 32 characters of text.
 */
export const newPasswordSettings = (): PasswordSettings => ({
  salt: randomBytes(16).toString('hex'),
  iv: randomBytes(16).toString('hex'),
});

/**
 * Neither looks for rows that exist already nor opens a transaction, so both are up to the caller.
 * If an insert throws halfway, the rows before it stay unless the caller has wrapped the call in a
 * transaction.
 */
export function addParameters(db: Db, settings: PasswordSettings): void {
  // A group without items, such as 'qom-shop.pay.param', runs through the inner loop zero times
  // and leaves no row. Its name is then not to be found in the table at all.
  for (const [groupName, items] of Object.entries(groups(settings))) {
    // The rest pattern gathers each property that has no column of its own. An item with a label,
    // a value and one further property x gives `more` = { x }, so a new optional property needs no
    // change here.
    for (const [itemKey, { itemName, itemValue, ...more }] of Object.entries(items)) {
      // With nothing left over, `moreJson` is the text '{}' and not null, so it can be parsed in
      // either case. The first row for slips, for example, has the group 'qom-pos.print', the key
      // 'pos.print.point', the value 'true' and '{}'.
      insert(db, 'parameter', { groupName, itemKey, itemName, itemValue, moreJson: JSON.stringify(more) });
    }
  }
}
