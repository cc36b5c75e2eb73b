/** Every kind of slip in one table: what sets it apart from the others, and how it trims its template. */

import type { PrintVariables } from './print-variables';
import type { PrintTemplateItem } from './receipt-template';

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
  /** Each kind of it comes with the shop's pay ways. */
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

const kinds: Record<string, Partial<SlipKind> & Pick<SlipKind, 'name'>> = {
  sales: {
    name: '销售小票',
    balances: goodsBooks,
    retailPrices: true,
    hidesTotals: true,
    hidesPayLines: true,
    expectsPayWays: true,
    giftCardBalances: true,
    points: 'sale',
  },
  reSales: { name: '重打印小票', points: 'sale' },
  returnsales: {
    name: '退货小票',
    remark: 'pos.print.returnsalesRemark',
    balances: goodsBooks,
    retailPrices: true,
    hidesTotals: true,
    hidesPayLines: true,
    moneyBack: true,
    points: 'sale',
  },
  sendhome: { name: '派送单', remark: null, retailPrices: true, hidesTotals: true, hidesPayLines: true },
  takeout: { name: '提取单', remark: null, giftCardBalances: true },
  takeout_cancel: { name: '提取取消单', template: 'takeout', remark: null, moneyBack: true },
  ticket: { name: '赠券小票', remark: 'pos.print.ticketRemark' },
  voucher: {
    name: '充值凭证',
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
  rechargeReturn: { name: '充值退款凭证', template: 'voucher', remark: 'pos.print.rechargeReturn.remark' },
  voucherCard: { name: '礼金卡充值凭证', printedOnce: true },
  card: { name: '礼金卡小票', expectsPayWays: true, markedOnTop: true },
  credit: { name: '赊账还款凭证', markedOnTop: true },
  demand: {
    name: '缴款单',
    printedAgainAt: '缴款交接',
    rules: [
      { when: ({ demandMoneyShowFlag }) => !demandMoneyShowFlag, remove: ['demandTotal', 'salesTotal'] },
    ],
  },
  deductionTicket: { name: '抵扣券小票' },
  exchangesales: { name: '换货小票', remark: 'pos.print.exchangeRemark' },
  goodsExchange: {
    name: '退换货小票',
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
  deposit: { name: '寄存小票', remark: 'pos.print.deposit.remark', printedOnce: true },
  depositPick: { name: '寄存取货小票', remark: 'pos.print.pick.remark' },
  presales: {
    name: '预售订单小票',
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
    name: '预售出单小票',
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
    name: '预售退款小票',
    remark: null,
    retailPrices: true,
    moneyBack: true,
    printedOnce: true,
    rules: [{ when: earlyAccess, remove: ['goodsMoney', 'payMoney'] }],
  },
  prepick: {
    name: '预售提货单',
    remark: { preActivity: 'pos.print.preactivitypick.remark', preGoods: 'pos.print.pregoodspick.remark' },
  },
  groupVerify: { name: '团购核销小票', printedOnce: true },
  pointExchange: { name: '积分兑换凭证', printedOnce: true },
  withdraw: { name: '积分提现凭证', remark: null },
  o2osales: {
    name: '线上订单小票',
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
  service: { name: '服务购卡凭证', balances: serviceBooks, expectsPayWays: true },
  servicecard: { name: '服务消费凭证', markedOnTop: true },
  servicecardRevoke: { name: '服务撤销凭证', markedOnTop: true },
  servicerefundcard: { name: '服务退卡凭证', balances: serviceBooks, printedOnce: true },
  supermember: {
    name: '超级会员凭证',
    balances: ['ALL', 'CMM'],
    expectsPayWays: true,
    printedAgainAt: '超级会员销售记录',
  },
  supermember_cancel: {
    name: '超级会员退卡凭证',
    template: 'supermember',
    balances: ['ALL', 'CMM'],
    printedOnce: true,
  },
};

/** A kind that the table doesn't name has nothing special. */
export const slipKind = (tplType: string): SlipKind => ({ ...plain, name: tplType, ...kinds[tplType] });

export const slipKindNames = Object.keys(kinds);
