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
}

const changeLeft = ({ dibsM }: PrintVariables) => Number(dibsM) !== 0;
const earlyAccess = ({ preSalesActivityType }: PrintVariables) => preSalesActivityType === 'pre_activity';
const goodsPreSale = ({ preSalesActivityType }: PrintVariables) => preSalesActivityType === 'pre_goods';

const deliveryRules: TemplateRule[] = [
  { when: ({ deliveryMode }) => deliveryMode === 'shop', remove: ['logisticsCompany', 'logisticsBill'] },
  { when: ({ deliveryMode }) => deliveryMode === 'logistics', remove: ['sendHomeTime'] },
  { remove: ['logisticsCompany', 'logisticsBill', 'deliveryModeName'] },
];

const plain: SlipKind = { remark: 'pos.print.remark', balances: [], rules: deliveryRules };

const goodsBooks = ['GDL', 'BDL', 'KDL', 'DDL', 'ALL', 'CMM'];
const serviceBooks = ['SDL', 'ALL', 'CMM'];

const kinds: Record<string, Partial<SlipKind>> = {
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
  deposit: { remark: 'pos.print.deposit.remark' },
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
    rules: [{ when: earlyAccess, remove: ['goodsMoney', 'payMoney'] }],
  },
  prepick: {
    remark: { preActivity: 'pos.print.preactivitypick.remark', preGoods: 'pos.print.pregoodspick.remark' },
  },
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
  servicerefundcard: { balances: serviceBooks },
  supermember: { balances: ['ALL', 'CMM'], expectsPayWays: true },
};

/** A kind that the table doesn't name has nothing special. */
export const slipKind = (tplType: string): SlipKind => ({ ...plain, ...kinds[tplType] });

export const slipKindNames = Object.keys(kinds);
