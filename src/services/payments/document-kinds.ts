import type { Left } from '@/core/screen/navigation';
import { captionOf } from '@/core/screen/shortcuts';

/** What customers pay for, and the records where a payment that was left open is finished. */
interface Kind {
  name: string;
  /** The name under which the store books its money. */
  type: string;
  /**
   * The screen of its records, their entry in the function menu, and the key under which that screen is left a number
   * to find.
   */
  address: string;
  entry: string;
  key: keyof Left;
  /** The screen that sells it, and goes on while the store is silent. Without one, the records do. */
  soldAt?: string;
}

export const documentKinds = {
  sale: {
    name: '销售单',
    type: 'sales',
    address: '/pay/sale-data',
    entry: 'salesQuery',
    key: 'orderSalesId',
  },
  exchange: {
    name: '退换货单',
    type: 'exchange',
    address: '/sales/sales-exchange-record',
    entry: 'salesExchangeRecord',
    key: 'exchangeNo',
  },
  preActivity: {
    name: '活动提前享订单',
    type: 'preSales',
    address: '/pre/activity-order',
    entry: 'preActivityOrder',
    key: 'preSalesNo',
  },
  preGoods: {
    name: '商品预售订单',
    type: 'preSales',
    address: '/pre/goods-order',
    entry: 'preGoodsOrder',
    key: 'preSalesNo',
  },
  takeOut: {
    name: '提取单',
    type: 'freight',
    address: '/pay/takeout-sendhome',
    entry: 'salesTakeOut',
    key: 'takeOutNo',
  },
  recharge: {
    name: '储值卡充值订单',
    type: 'recharge',
    address: '/pay/recharge-fail',
    entry: 'payRechargeFail',
    key: 'rechargeFailNo',
  },
  cardRecharge: {
    name: '礼金卡充值订单',
    type: 'recharge',
    address: '/card/recharge',
    entry: 'rechargeCard',
    key: 'rechargeCardNo',
  },
  creditRepayment: {
    name: '赊账还款订单',
    type: 'creditRecharge',
    address: '/creditOrder/repayment',
    entry: 'creditOrder',
    key: 'repaymentNo',
  },
  card: {
    name: '礼金卡销售订单',
    type: 'card',
    address: '/pay/card-list',
    entry: 'payCardList',
    key: 'cardSalesNo',
  },
  service: {
    name: '服务销售订单',
    type: 'service',
    address: '/service/list',
    entry: 'serviceList',
    key: 'serviceSalesNo',
  },
  phoneOrder: {
    name: '电销订单',
    type: 'pick',
    address: '/pay/phonesale-data',
    entry: 'phonesale',
    key: 'phoneOrderNo',
  },
  superMember: {
    name: '超级会员订单',
    type: 'supermember',
    address: '/supermember/sale',
    soldAt: '/supermember/index',
    entry: 'supermemberSale',
    key: 'superMemberSalesNo',
  },
} satisfies Record<string, Kind>;

export type DocumentKind = keyof typeof documentKinds;

export const soldAt = (kind: DocumentKind): string | undefined => (documentKinds[kind] as Kind).soldAt;

/** The records' name in the function menu. */
export const recordsName = (kind: DocumentKind): string => captionOf(documentKinds[kind].entry);
