/** What customers pay for, and the records that bring it to an end when its money was left open. */
interface Kind {
  /** As what the store books its money. */
  type: string;
  /** The screen of its records, its entry in the function menu, and the key under which it is left the number to find. */
  address: string;
  entry: string;
  key: string;
}

export const documentKinds = {
  sale: { type: 'sales', address: '/pay/sale-data', entry: 'salesQuery', key: 'orderSalesId' },
  exchange: {
    type: 'exchange',
    address: '/sales/sales-exchange-record',
    entry: 'salesExchangeRecord',
    key: 'exchangeNo',
  },
  preActivity: {
    type: 'preSales',
    address: '/pre/activity-order',
    entry: 'preActivityOrder',
    key: 'preSalesNo',
  },
  preGoods: { type: 'preSales', address: '/pre/goods-order', entry: 'preGoodsOrder', key: 'preSalesNo' },
  takeOut: { type: 'freight', address: '/pay/takeout-sendhome', entry: 'salesTakeOut', key: 'takeOutNo' },
  recharge: {
    type: 'recharge',
    address: '/pay/recharge-fail',
    entry: 'payRechargeFail',
    key: 'rechargeFailNo',
  },
  cardRecharge: { type: 'recharge', address: '/card/recharge', entry: 'rechargeCard', key: 'rechargeCardNo' },
  creditRepayment: {
    type: 'creditRecharge',
    address: '/creditOrder/repayment',
    entry: 'creditOrder',
    key: 'creditMemberId',
  },
  card: { type: 'card', address: '/pay/card-list', entry: 'payCardList', key: 'cardSalesNo' },
  service: { type: 'service', address: '/service/list', entry: 'serviceList', key: 'serviceSalesNo' },
  superMember: {
    type: 'supermember',
    address: '/supermember/sale',
    entry: 'supermemberSale',
    key: 'superMemberSalesNo',
  },
} satisfies Record<string, Kind>;

export type DocumentKind = keyof typeof documentKinds;
