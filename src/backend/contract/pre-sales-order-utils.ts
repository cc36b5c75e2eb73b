import type { PromotionRelation } from './goods-package-controller';
import type { SalesGoodsLine } from './goods-record';
import type { HeldSale, HeldSaleRow } from './held-sale';
import type { JsonText } from './json-text';
import type { PromotionEntry } from './promotion';
import type { GoodsSettlement, JsonOrEmpty, SettlementResult, SoldLine } from './settlement';

/** Goods of a pre-sale order that the customer fetches. */
export interface PickedGoods extends SoldLine {
  /** Units fetched now, and those fetched before. */
  pickingNumber: number;
  pickedNumber: number;
}

/** The two ways to sell before the day: an activity is paid whole, goods also in part. */
export type PreSalesActivityType = 'pre_activity' | 'pre_goods';

/** Goods can be ordered for so long, and are handed out within its `sales` days. Times are "yyyy-MM-dd HH:mm:ss". */
export interface PreSalesActivity {
  id: string;
  name: string;
  /** A `PreSalesActivityType`; in lists it may name both, with a comma between them. */
  activityType: string;
  /** "1": it has promotions of its own. */
  promotionFlag: string;
  startDate: string;
  endDate: string;
  salesStartDate: string;
  salesEndDate: string;
}

export interface PreSalesActivityPromotion {
  id: string;
  name: string;
  startDate: string;
  endDate: string;
}

/** The head of a paid order whose customer fetches his goods. */
export interface ReleasedOrderHeader extends HeldSaleRow {
  /** What was paid for it before. */
  payMoney: number;
  /** "POS" for an order closed in the shop, "O2O" for one closed online. */
  exField11: string;
  /** What he has fetched before. */
  pickNumberSum: number;
  goodsPickedList: { goodsId: string; barCode: string; goodsName: string; pickNumber: number }[];
  remarks: string;
}

export interface ReleasedOrder extends HeldSale {
  goodssales: ReleasedOrderHeader;
  promotionshowList: PromotionEntry[];
}

export interface PreSalesOrderUtils {
  /** The activities for which goods can be ordered now, by a part of their name. */
  getAllowPreActivityTotal(name: string, type: PreSalesActivityType): { size: number };
  /** Pages count from 1. */
  queryPreActivityList(
    name: string,
    type: PreSalesActivityType,
    page: string,
    size: string,
  ): { preActivityList: PreSalesActivity[] };
  queryPreActivityPromotionTotal(activityId: string): { size: number };
  queryPreActivityPromotionList(
    activityId: string,
    page: string,
    size: string,
  ): { preSalesActivityPromotion: PreSalesActivityPromotion[] };
  queryGoodsPreSalesOrderInfo(orderId: string): ReleasedOrder;
  /** "fail": the order has become a sale whose payment wasn't finished. */
  checkPreSalesOrderStatus(orderId: string): { orderFlag: string; orderSalesId?: string };
  /** Whether the activity allows these promotions, or a sale without any; an error refuses. */
  checkPreActivityPromotion(
    activity: JsonText<unknown>,
    relations: JsonText<PromotionRelation[]>,
    cart: JsonText<SalesGoodsLine[]>,
  ): unknown;
  settlementPreSales(...order: [...GoodsSettlement, activity: JsonOrEmpty<unknown>]): SettlementResult;
  queryPreSalesOrderPickInfo(pickId: string): { pickGoodsList: PickedGoods[] } | null;
}
