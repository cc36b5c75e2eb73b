/** Goods are sold before their day in two ways. All that differs between these stands here. */
import type { PreSalesActivityType } from '@/backend/contract/pre-sales-order-utils';
import { setting } from '@/core/settings';

export interface PreSaleModel {
  /** Most texts are this name in a fixed sentence. */
  name: '活动提前享' | '商品预售';
  /** Also the kind of its held sales. */
  activityType: PreSalesActivityType;
  /** Under which lent rights and members' proofs are filed. */
  businessType: 'preActivity' | 'preGoods';
  /** The setting that lists the ways to pay for it. */
  payWays: 'preSalesActivityPayType' | 'preSalesGoodsPayType';
  offered(): boolean;
  /** Otherwise the customer pays as much as he likes, and the rest when he fetches his goods. */
  paidInFull: boolean;
}

export const preSaleModels: Record<PreSalesActivityType, PreSaleModel> = {
  pre_activity: {
    name: '活动提前享',
    activityType: 'pre_activity',
    businessType: 'preActivity',
    payWays: 'preSalesActivityPayType',
    offered: () => setting('posPreSalesActivity') && setting('preActivityMenu'),
    paidInFull: true,
  },
  pre_goods: {
    name: '商品预售',
    activityType: 'pre_goods',
    businessType: 'preGoods',
    payWays: 'preSalesGoodsPayType',
    offered: () => setting('posPreSalesGoods') && setting('preGoodsMenu'),
    paidInFull: false,
  },
};

/** Null for all other ways to sell. */
export const preSaleModel = (mode: string): PreSaleModel | null =>
  mode === 'pre_activity' || mode === 'pre_goods' ? preSaleModels[mode] : null;
