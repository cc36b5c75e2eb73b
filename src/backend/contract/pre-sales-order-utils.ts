import type { PromotionRelation } from './goods-package-controller';
import type { SalesGoodsLine } from './goods-record';
import type { HeldSale, HeldSaleRow } from './held-sale';
import type { JsonBack, JsonText } from './json-text';
import type {
  HandedOutLine,
  PickedGoods,
  PreActivityIssueResult,
  PreSalesOrder,
  PreSalesOrderDetail,
  PreSalesOrderPick,
  PreSalesRefundInfo,
  RepaidOrder,
} from './pre-sales-order';
import type { PromotionEntry } from './promotion';
import type { UsedGiftedCoupons } from './returns';
import type { GoodsSettlement, JsonOrEmpty, PayWayArgument, SettlementResult } from './settlement';
import type { LaterPayment } from './stored-sales';

/** The two ways to sell before the day: an activity is paid whole, goods also in part. */
export type PreSalesActivityType = 'pre_activity' | 'pre_goods';

/** Goods can be ordered between its dates, and are handed out between its `sales` dates: "yyyy-MM-dd HH:mm:ss". */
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
  /** @vital */
  goodssales: ReleasedOrderHeader;
  promotionshowList: PromotionEntry[];
}

/** What orders and pick-ups are looked for by. What is empty doesn't narrow the list. */
export interface PickCondition {
  /** False: all tills of the shop. */
  showCurrentMachine: boolean;
  officeId: string;
  machineCode: string;
  preSalesNo: string;
  /** The member's number or mobile, and a goods' code or name. */
  msCondition: string;
  goodsCondition: string;
  beginTime: string;
  endTime: string;
  guideNo: string;
  activityType: PreSalesActivityType;
  /** Counted from 0. */
  pageNo: number;
  pageSize: number;
}

export interface PreSalesOrderCondition extends PickCondition {
  /** Left out where paid and unpaid orders are wanted together. */
  payStatus?: 'true' | 'false';
  preActivityId: string;
  salesFlag: string;
  /** The days are those of the order ("1"), or those on which it becomes a sale ("2"). */
  dateType: '1' | '2';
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

  queryPreActivityListAll(type: PreSalesActivityType): { preActivityListAll: PreSalesActivity[] };
  /** The newest first. */
  queryPreSalesOrderList(condition: JsonText<PreSalesOrderCondition>): {
    preSalesOrders: PreSalesOrder[];
    count: number;
  };
  queryPreSalesOrderDetailBySalesNo(
    thisTill: boolean,
    orderId: string,
    shopId: string,
    machineCode: string,
  ): PreSalesOrderDetail;

  /** An order of an activity becomes a sale. Only its lines can say what stays in the shop. */
  preActivitySettlementSales(requestId: string, orderId: string): PreActivityIssueResult;
  preActivityBatchSalesOrDeposit(requestId: string, orderId: string): PreActivityIssueResult;
  preActivitySalesOrDeposit(
    requestId: string,
    order: JsonBack<PreSalesOrder>,
    lines: JsonBack<HandedOutLine[]>,
  ): PreActivityIssueResult;

  submitPreSalesDepositPick(
    requestId: string,
    order: JsonBack<PreSalesOrder>,
    lines: JsonBack<HandedOutLine[]>,
    guideId: string | null,
    allPicked: boolean,
    restDeposited: boolean,
  ): { prePickId: string };
  submitPreSalesOrderPick(
    requestId: string,
    orderId: string,
    guideId: string,
    lines: JsonBack<HandedOutLine[]>,
  ): { pickId: string };
  queryPreSalesOrderPickList(condition: JsonText<PickCondition>): {
    preSalesOrderPickList: PreSalesOrderPick[];
  };
  queryPreSalesOrderPickInfo(pickId: string): { pickGoodsList: PickedGoods[] } | null;
  /** All that was fetched of an order. */
  queryPreSalesOrderPickSumList(orderId: string): { pickGoodsList: PickedGoods[] };

  /** Refused for an order that another till has to finish. */
  checkSamePosPreSalesOrder(orderId: string, purpose: 'cancel' | 'repeat'): boolean;
  cancelPreSalesOrderNoPay(orderId: string): boolean;
  /** Whether the shop can still have what was ordered. */
  repeatSettlementPreSalesCheck(orderId: string): boolean;
  repeatSettlementPreSales(...payment: LaterPayment<RepaidOrder>): boolean;

  /** Which coupons that came with the order's sale are used; nothing where none is. */
  preSaleGivenTicketUsedAfterCancel(refund: JsonText<PreSalesRefundInfo>): UsedGiftedCoupons | null;
  refundPreSalesOrder(
    requestId: string,
    refund: JsonText<PreSalesRefundInfo>,
    severalWays: boolean,
    payWay: PayWayArgument,
  ): SettlementResult;
}
