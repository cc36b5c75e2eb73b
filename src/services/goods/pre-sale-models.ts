/** Goods are sold before their day in two ways. All that differs between these stands here. */
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import type { PreSalesActivityType } from '@/backend/contract/pre-sales-order-utils';
import { setting } from '@/core/settings';
import type { Money } from '../money';

export interface PreSaleModel {
  /** Most texts are this name in a fixed sentence. */
  name: '活动提前享' | '商品预售';
  /** Also the kind of its held sales. */
  activityType: PreSalesActivityType;
  /** Its kind of document, under which lent rights and members' proofs are filed. */
  businessType: 'preActivity' | 'preGoods';
  /** The setting that lists the ways to pay for it. */
  payWays: 'preSalesActivityPayType' | 'preSalesGoodsPayType';
  offered(): boolean;
  /** False: the customer pays as much as he likes, and the rest when he fetches his goods. */
  paidInFull: boolean;
  /** Once its days have come, an order is made a sale on the screen of its records. False: on the cashier screen. */
  issuedInRecords: boolean;
  /** Before an order that was left unpaid is paid, the store says whether it has the goods. */
  stockBeforePaid: boolean;
  /** The order brought coupons, which may have been used by the time it is paid back. */
  givesCoupons: boolean;
  /** What its customer gets back. */
  paidBack(order: PreSalesOrder): Money;
  /** The names under which its members' proofs are filed. */
  proofs: { picked: string; repaid: string };
}

export const preSaleModels: Record<PreSalesActivityType, PreSaleModel> = {
  pre_activity: {
    name: '活动提前享',
    activityType: 'pre_activity',
    businessType: 'preActivity',
    payWays: 'preSalesActivityPayType',
    offered: () => setting('posPreSalesActivity') && setting('preActivityMenu'),
    paidInFull: true,
    issuedInRecords: true,
    stockBeforePaid: true,
    givesCoupons: true,
    paidBack: ({ realPay }) => realPay,
    proofs: { picked: 'preActivityPick', repaid: 'repeatPreActivity' },
  },
  pre_goods: {
    name: '商品预售',
    activityType: 'pre_goods',
    businessType: 'preGoods',
    payWays: 'preSalesGoodsPayType',
    offered: () => setting('posPreSalesGoods') && setting('preGoodsMenu'),
    paidInFull: false,
    issuedInRecords: false,
    stockBeforePaid: false,
    givesCoupons: false,
    paidBack: ({ payMoney = 0 }) => payMoney,
    proofs: { picked: 'preGoodsPick', repaid: 'repeatPreGoods' },
  },
};

/** Null for all other ways to sell. */
export const preSaleModel = (mode: string): PreSaleModel | null =>
  mode === 'pre_activity' || mode === 'pre_goods' ? preSaleModels[mode] : null;
