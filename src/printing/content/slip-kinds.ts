/** Every kind of slip in one table: what sets it apart from the others, and how it trims its template. */

import type { PrintVariables } from './print-variables';
import type { PrintTemplateItem } from './receipt-template';

/** What the shop calls each kind, by the name that template, parameters and store know. */
const names = {
  sales: '销售小票',
  reSales: '重打印小票',
  returnsales: '退货小票',
  sendhome: '派送单',
  takeout: '提取单',
  takeout_cancel: '提取取消单',
  ticket: '赠券小票',
  voucher: '充值凭证',
  rechargeReturn: '充值退款凭证',
  voucherCard: '礼金卡充值凭证',
  card: '礼金卡小票',
  credit: '赊账还款凭证',
  demand: '缴款单',
  deductionTicket: '抵扣券小票',
  exchangesales: '换货小票',
  goodsExchange: '退换货小票',
  deposit: '寄存小票',
  depositPick: '寄存取货小票',
  presales: '预售订单小票',
  orderpresales: '预售出单小票',
  refundpresales: '预售退款小票',
  prepick: '预售提货单',
  groupVerify: '团购核销小票',
  pointExchange: '积分兑换凭证',
  withdraw: '积分提现凭证',
  o2osales: '线上订单小票',
  service: '服务购卡凭证',
  servicecard: '服务消费凭证',
  servicecardRevoke: '服务撤销凭证',
  servicerefundcard: '服务退卡凭证',
  supermember: '超级会员凭证',
  supermember_cancel: '超级会员退卡凭证',
};

export type SlipType = keyof typeof names;

type VariableName = keyof PrintVariables;

/** Changes to the items whose name is exactly one variable's placeholder; in the footer unless said otherwise. */
export interface TemplateRule {
  when?: (slip: PrintVariables) => boolean;
  remove?: VariableName[];
  /** Removed for the system's printers only. */
  removeWithDriver?: VariableName[];
  removeInBody?: VariableName[];
  set?: Partial<Record<VariableName, Partial<PrintTemplateItem>>>;
  setInBody?: Partial<Record<VariableName, Partial<PrintTemplateItem>>>;
}

export interface SlipKind {
  /** As the shop calls it. */
  name: string;
  /** The kind whose template it shares. */
  template?: string;
  /** Parameter of the remark that the shop prints under it; null for none, two for the two kinds of pre-sale. */
  remark: string | null | { preActivity: string; preGoods: string };
  /** Types of the member books whose balances it may show. */
  balances: string[];
  /** The first rule whose condition holds applies. */
  rules: TemplateRule[];
  /** Follows the shop's switch to retail prices, … */
  retailPrices?: boolean;
  /** … and then leaves its totals, … */
  hidesTotals?: boolean;
  /** … and its pay lines out. */
  hidesPayLines?: boolean;
  /** The money goes to the customer. */
  moneyBack?: boolean;
  /** Its data should hold the shop's pay ways: the log tells when they don't. */
  expectsPayWays?: boolean;
  /** Tells what is left on the gift cards that paid. */
  giftCardBalances?: boolean;
  /** Where the points of the business are asked for. */
  points?: 'sale' | 'exchange';
  /** A reprint is marked at its head too. */
  markedOnTop?: boolean;
  /** The screen that prints it again, where the cashier's reprint key would bring another slip. */
  printedAgainAt?: string;
  /** No screen prints it again. */
  printedOnce?: true;
}

const changeLeft = ({ dibsM }: PrintVariables) => Number(dibsM) !== 0;
const earlyAccess = ({ preSalesActivityType }: PrintVariables) => preSalesActivityType === 'pre_activity';
const goodsPreSale = ({ preSalesActivityType }: PrintVariables) => preSalesActivityType === 'pre_goods';

const deliveryRules: TemplateRule[] = [
  { when: ({ deliveryMode }) => deliveryMode === 'shop', remove: ['logisticsCompany', 'logisticsBill'] },
  { when: ({ deliveryMode }) => deliveryMode === 'logistics', remove: ['sendHomeTime'] },
  { remove: ['logisticsCompany', 'logisticsBill', 'deliveryModeName'] },
];

const plain: Omit<SlipKind, 'name'> = { remark: 'pos.print.remark', balances: [], rules: deliveryRules };

const goodsBooks = ['GDL', 'BDL', 'KDL', 'DDL', 'ALL', 'CMM'];
const serviceBooks = ['SDL', 'ALL', 'CMM'];

const kinds: { [Type in SlipType]?: Partial<Omit<SlipKind, 'name'>> } = {
  sales: {
    balances: goodsBooks,
    retailPrices: true,
    hidesTotals: true,
    hidesPayLines: true,
    expectsPayWays: true,
    giftCardBalances: true,
    points: 'sale',
  },
  reSales: { points: 'sale' },
  returnsales: {
    remark: 'pos.print.returnsalesRemark',
    balances: goodsBooks,
    retailPrices: true,
    hidesTotals: true,
    hidesPayLines: true,
    moneyBack: true,
    points: 'sale',
  },
  sendhome: { remark: null, retailPrices: true, hidesTotals: true, hidesPayLines: true },
  takeout: { remark: null, giftCardBalances: true },
  takeout_cancel: { template: 'takeout', remark: null, moneyBack: true },
  ticket: { remark: 'pos.print.ticketRemark' },
  voucher: {
    remark: 'pos.print.recharge.remark',
    rules: [
      {
        when: ({ acctOperType }) => acctOperType === 'open',
        remove: ['paytype'],
        removeInBody: ['balance'],
        setInBody: { serverName: { as: '信用卡名称', row: true } },
      },
    ],
  },
  rechargeReturn: { template: 'voucher', remark: 'pos.print.rechargeReturn.remark' },
  voucherCard: { printedOnce: true },
  card: { expectsPayWays: true, markedOnTop: true },
  credit: { markedOnTop: true },
  demand: {
    printedAgainAt: '缴款交接',
    rules: [
      { when: ({ demandMoneyShowFlag }) => !demandMoneyShowFlag, remove: ['demandTotal', 'salesTotal'] },
    ],
  },
  exchangesales: { remark: 'pos.print.exchangeRemark' },
  goodsExchange: {
    remark: 'pos.print.exchangeRemark',
    retailPrices: true,
    hidesPayLines: true,
    giftCardBalances: true,
    points: 'exchange',
    rules: [
      {
        when: ({ exchangeDifference }) => Number(exchangeDifference) >= 0,
        set: { exchangeDifference: { as: '差额收款', row: true } },
      },
      {
        when: ({ exchangeDifference }) => Number(exchangeDifference) < 0,
        remove: ['dibsM'],
        set: { exchangeDifference: { as: '差额退款', row: false } },
      },
      { remove: ['paytype'], set: { exchangeDifference: { as: '差额收款', row: true } } },
    ],
  },
  deposit: { remark: 'pos.print.deposit.remark', printedOnce: true },
  depositPick: { remark: 'pos.print.pick.remark' },
  presales: {
    remark: { preActivity: 'pos.print.preactivity.remark', preGoods: 'pos.print.pregoods.remark' },
    balances: goodsBooks,
    retailPrices: true,
    expectsPayWays: true,
    giftCardBalances: true,
    rules: [
      { when: earlyAccess, remove: ['payMoney', 'preBalance'] },
      { when: changeLeft, remove: ['total'], set: { dibsM: { row: false } } },
      { remove: ['total', 'dibsM'] },
    ],
  },
  orderpresales: {
    balances: goodsBooks,
    retailPrices: true,
    expectsPayWays: true,
    giftCardBalances: true,
    points: 'sale',
    rules: [
      {
        when: earlyAccess,
        remove: ['payMoney', 'payBalance', 'refundMoney', 'refundSalesId'],
        removeWithDriver: ['dibsM'],
      },
      {
        when: (slip) => goodsPreSale(slip) && changeLeft(slip),
        remove: ['total', 'refundMoney', 'refundSalesId'],
        set: { dibsM: { row: false } },
      },
      { when: goodsPreSale, remove: ['total', 'dibsM', 'refundMoney', 'refundSalesId'] },
      { remove: ['total', 'dibsM', 'payBalance'] },
    ],
  },
  refundpresales: {
    remark: null,
    retailPrices: true,
    moneyBack: true,
    printedOnce: true,
    rules: [{ when: earlyAccess, remove: ['goodsMoney', 'payMoney'] }],
  },
  prepick: {
    remark: { preActivity: 'pos.print.preactivitypick.remark', preGoods: 'pos.print.pregoodspick.remark' },
  },
  groupVerify: { printedOnce: true },
  pointExchange: { printedOnce: true },
  withdraw: { remark: null },
  o2osales: {
    retailPrices: true,
    hidesTotals: true,
    hidesPayLines: true,
    rules: [
      { when: ({ deliveryType }) => deliveryType === 'self', remove: ['logisticsCompany', 'logisticsBill'] },
      { when: ({ deliveryType }) => deliveryType === 'logistics', remove: ['deliveryOperator'] },
      {
        remove: [
          'deliveryTypeName',
          'deliveryOperator',
          'logisticsCompany',
          'logisticsBill',
          'receivePersonName',
          'receivePersonMoblie',
          'wholeAdress',
        ],
      },
    ],
  },
  service: { balances: serviceBooks, expectsPayWays: true },
  servicecard: { markedOnTop: true },
  servicecardRevoke: { markedOnTop: true },
  servicerefundcard: { balances: serviceBooks, printedOnce: true },
  supermember: {
    balances: ['ALL', 'CMM'],
    expectsPayWays: true,
    printedAgainAt: '超级会员销售记录',
  },
  supermember_cancel: {
    template: 'supermember',
    balances: ['ALL', 'CMM'],
    printedOnce: true,
  },
};

export const slipKind = (tplType: SlipType): SlipKind => ({
  ...plain,
  name: names[tplType],
  ...kinds[tplType],
});

export const slipTypes = Object.keys(names) as SlipType[];
