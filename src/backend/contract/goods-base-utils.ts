import type { AccountOpenings } from './account-changes';
import type { GoodsSalesPayDetail, LineShares, PricedGoods, SalesGoodsLine } from './goods-record';
import type { HeldSale, HeldSaleFilter, HeldSaleHeader, HeldSaleKind, HeldSalePage } from './held-sale';
import type { JsonBack, JsonText } from './json-text';
import type { Member } from './member';
import type { OutsideOrders } from './outside-orders';
import type { StaticCodeReceipt } from './pay-parts';
import type {
  DisabledAcctBook,
  PointsTakenBack,
  PromotionAcctBooks,
  RefundPayRule,
  RefundType,
  ReturnChoice,
  ReturnHeader,
  ReturnLine,
  ReturnPurpose,
  SaleToReturn,
} from './returns';
import type { GoodsSales, GoodsSalesPay, UnfinishedPayLine } from './sales-record';
import type { CourierKind, SaveSendParams } from './send-home';
import type { GoodsSettlement, PayWayArgument, SalesInfo, SettlementResult } from './settlement';
import type { StoredSales } from './stored-sales';

/** What the cashier screen needs to know when it opens. */
export interface CashierStartData {
  /** "true" when goods may be left on deposit. */
  deposit: string;
  /** "true" when goods may be exchanged. */
  exchangeGoods: string;
  grpChannelRelationList: { grpChannel: string; relationKey: string }[];
}

export interface GoodsPageCondition {
  goodsName: string;
  barCode: string;
  articleNo: string;
  brandIds: string[];
  kindIds: string[];
  orders?: { column: string; asc: 'asc' | 'desc' }[];
}

export interface GoodsBrand {
  id: string;
  brandName: string;
}

export interface GoodsKind {
  id: string;
  kindName: string;
  /** The kind above it; "1" above those at the top. */
  parentKindId: string;
}

/** How far points may pay for the cart. */
export interface PointsForCash {
  remainOrderExchangeAmount: number;
  ratioLimit?: number;
  goodsRatioLimit?: number;
  salesGoodsList: Pick<SalesGoodsLine, 'goodsId' | 'dealPrice' | 'pointDeductionCfg'>[];
}

/** What may still be bargained away at the shop, and by whom. */
export interface BargainingRecord {
  id: string;
  /** The kinds of discount that bargaining governs, between commas. */
  discussType: string;
  goodsAmountLimit?: number;
  goodsRateLimit?: number;
  orderAmountLimit?: number;
  orderRateLimit?: number;
  userCreditLimitBalance: number;
  shopCreditLimitBalance: number;
}

/** The sale that this till saved last, complete for a reprint. */
export interface LastPrintData {
  networkFlag: boolean;
  /** @vital */
  goodssales: GoodsSales;
  goodssalesDetail: SalesGoodsLine[];
  /** An empty record without a member. */
  msMember: Partial<Member>;
}

/** Goods that a customer has scanned himself. What the first line says of the order holds for all. */
export interface ScanToBuyOrderLine {
  goodsId: string;
  /** A line without one is no goods. */
  goodsBarCode?: string;
  salesNumber: number;
  /** The order. */
  salesId: string;
  /** Empty when nobody knows who scanned. */
  memberId: string;
  /** The shop in which the customer scanned, and when. */
  salesdepartId: string;
  salesDate: string;
  /** With it the customer was promised `dealPrice` for one unit. */
  disPrice?: boolean;
  dealPrice?: number;
  guideId?: string;
  guideNo?: string;
  guideName?: string;
}

/** An order that its customer hasn't paid yet. */
export interface ScanToBuyOrder {
  /** Also the code that the till scans. */
  id: string;
  salesDate?: string;
  shopName?: string;
  totalNumber?: number;
  realPay?: number;
}

/** One of the goods that a package sells together. */
export interface GoodsPackageLine {
  packageId: string;
  packageName: string;
  goodsId: string;
  /** A line without one is no goods. */
  barCode?: string;
  goodsCount: number;
}

export interface GoodsBaseUtils extends StoredSales, AccountOpenings, OutsideOrders {
  initD(kind: '1'): CashierStartData;

  /** Goods by barcode, number or part of the name. */
  queryGoodsByCondition(
    condition: string,
    netOnline: string,
    superMemberId: string,
    goodsId: string,
  ): PricedGoods[];
  queryGoodsPage(
    condition: JsonText<GoodsPageCondition>,
    pageFromZero: number,
    size: number,
  ): { count: number; list: PricedGoods[] };
  queryGoodsBrandPage(
    name: string,
    pageFromZero: number,
    size: number,
  ): { count: number; list: GoodsBrand[] };
  /** The kinds whose names hold the text, with those above them; the empty text gives all. */
  queryGoodsKinds(name: string): GoodsKind[];

  /** The goods of a scan-to-buy order; none when it is paid. */
  querySmgGoodInfo(orderId: string): ScanToBuyOrderLine[];
  /** Tells the store that a till has the order's goods in its cart. */
  updateSmgGoodInfo(orderId: string): boolean;
  /** A member's open orders: "0" of this shop, "1" of the others. */
  querySmgGoodInfoByShopAndMember(memberId: string, kind: string): ScanToBuyOrder[];
  /** Marks orders as paid. Behind each id stands a comma. */
  updateSmgGoodStatusIn3(orderIds: string): boolean;
  /** The goods of a package; none when it isn't for sale. */
  queryGoodPackageInfo(barCode: string): GoodsPackageLine[];

  queryCurrentOrderAmount(lines: JsonText<SalesGoodsLine[]>, amount: JsonText<number>): PointsForCash;
  /** What points may still pay for the goods, beside the shares that the lines have. */
  calRemainCanExchangePoint(
    lines: JsonText<SalesGoodsLine[]>,
    goodsMoney: JsonText<number>,
  ): { remainOrderExchangeAmount: number };
  /** Shares what points pay over the lines, if there are any, and the freight; each gets back all its shares. */
  calPointExchangeList(
    lines: JsonText<SalesGoodsLine[]> | null,
    money: JsonText<number>,
    points: number,
    goodsMoney: JsonText<number>,
    freight: JsonText<number>,
    freightShares: JsonText<GoodsSalesPayDetail[]>,
  ): {
    /** @vital */
    salesGoodsList: LineShares[];
  };
  /** Payments to the shop's fixed QR code that a sale can still use; times are "yyyy-MM-dd HH:mm:ss". */
  selectStaticCodePayList(
    shopId: string,
    begin: string,
    end: string,
    text: string,
    channelOrderNo: string | null,
    memberMobile: string | null,
  ): StaticCodeReceipt[];
  /** All payments to the fixed QR code; amounts are texts of whole units, and what is empty doesn't narrow the list. */
  getStaticCodeData(
    shopId: string,
    begin: string,
    end: string,
    channelOrderNo: string,
    id: string,
    receiveMoney: string,
    surplusSettlementMoney: string,
    memberMobile: string,
  ): StaticCodeReceipt[];
  queryGoodsDiscountPrice(operatorId: string, discountType: string): BargainingRecord | null;
  /** Refused when goods would be sold below their minimum price. */
  batchCheckMinPrice(prices: JsonText<{ goodsId: string; dealPrice: number }[]>): boolean;
  checkMemberDynamicCode(memberId: string, code: string): boolean;

  settlementSales(...sale: [...GoodsSettlement, brandCoupon: string]): SettlementResult;
  settlementCard(
    requestId: string,
    salesInfo: JsonText<SalesInfo>,
    cards: JsonText<unknown[]>,
    payWay: PayWayArgument,
    combinationPay: boolean,
  ): SettlementResult;
  /** Whether a pay map may be paid again. */
  checkGoodsSalesPay(
    combinationPay: boolean,
    salesInfo: JsonText<Partial<SalesInfo>>,
    payWay: PayWayArgument,
  ): boolean;
  /** Refused until every pay line is paid. */
  checkGoodsSalesPaySuccess(salesNo: string): boolean;
  selectGoodsSalesCount(salesNo: string): number;
  /** Books an online payment that was taken for a saved document. Of a paid membership it tells how long it holds. */
  updateSalesPayParam(
    paySeqWay: JsonText<Record<string, string>>,
    salesNo: string,
    channelTradeNo: string,
    tradeId: string,
    payWay: PayWayArgument,
    settlementType: string,
    purpose: string,
    parameters: JsonText<Record<string, unknown>>,
    orderTradeNo: string,
  ): boolean | string;
  /** Records a failed payment; with `reopen` a service sale may be paid again. */
  updateSalesPayFailOperate(salesNo: string, settlementType: string, reopen: boolean): boolean;

  /** Holds a cart and gives the id of the held sale. */
  salesPauseSave(
    header: JsonText<HeldSaleHeader>,
    lines: JsonText<SalesGoodsLine[]>,
    promotionRelations: JsonText<unknown>,
    couponRelations: JsonText<unknown>,
    preSalesActivity: JsonText<{ activityType?: string }> | null,
  ): string;
  queryTempGoodsSales(
    kind: HeldSaleKind,
    filter: JsonText<HeldSaleFilter>,
    pageFromZero: number,
    size: number,
  ): HeldSalePage;
  queryTempGoodsSalesDetailBySalesId(id: string): HeldSale;
  queryTempDetail4View(id: string): { goodssalesDetail: SalesGoodsLine[] };
  deleteTempGoodsSalesDetail(salesNo: string): boolean;

  /** Nothing when this till hasn't sold yet. */
  createLastPrintData(shopId: string, machineCode: string): LastPrintData | null;
  /** How a document was paid; of a delivery's bill what went back too, below 0. */
  queryGoodsSalesPay(salesNo: string): GoodsSalesPay[];
  /** How the freight of this bill goes back, until that is finished; `salesId` is the refund's own number. */
  queryGoodsSalesPayForNotPay(billNo: string): UnfinishedPayLine[];
  GetMemberCurPoints(
    salesNo: string,
    memberId: string,
    nothing: 'false',
    templateType: string,
  ): { curPoint: number; remainPointTotal: number };

  getSysClipboardText(): string;
  /** Refused with a `ReturnRefusal` when the sale can't be returned. */
  validReturnSalesOrder(salesNo: string, choice: ReturnChoice, purpose: ReturnPurpose): boolean;
  queryReturnGoodsSalesDetailBySalesNo(
    salesNo: string,
    shopId: string,
    choice: ReturnChoice,
    purpose: ReturnPurpose,
  ): SaleToReturn;
  /** How a document was paid. With the lines of a return each says what this return takes from it. */
  queryGoodsSalesPayForRefund(
    documentNo: string,
    lines?: JsonBack<ReturnLine[]>,
    refundType?: RefundType,
  ): GoodsSalesPay[];
  /** Nothing when the shop has no rule. */
  queryGoodsSalesPayConfig(): RefundPayRule | null;
  calculatePromotionAcctBook(salesNo: string, lines: JsonBack<ReturnLine[]>): PromotionAcctBooks;
  /**
   * The points that a return takes back; also asked once the return is saved, with `saved`. The answer's `needNotCheck`
   * says that the member needn't have them.
   */
  calculateGoodsPoints4Refund(
    salesNo: string,
    refundType: RefundType,
    memberId: string,
    lines: JsonBack<ReturnLine[]> | '',
    saved?: true,
  ): PointsTakenBack;
  /** How much of an amount that goes back to the card was paid in; the rest was given. */
  calculateChangeMoneyNew(
    salesNo: string,
    payWay: 'memberpay',
    amount: string,
    selfPayState: string | null,
  ): { realMoney: number };
  /** Books that paid for the sale and can't be used any more. */
  returnDisableAccountBook(
    salesNo: string,
    kind: 'getDisabledAccountBook',
  ): { msAcctBookDefList: DisabledAcctBook[] };
  refundSettlementSales(
    requestId: string,
    header: JsonBack<ReturnHeader>,
    lines: JsonBack<ReturnLine[]>,
    combinationPay: boolean,
    payWay: PayWayArgument,
    refundType: RefundType,
    goodsRefundMode: string,
  ): SettlementResult;
  /** "true" when an online payment goes back whole. */
  calculateAllRefundGoods(
    payId: string,
    salesNo: string,
    payWay: string,
    amount: JsonText<number>,
  ): { isAllRefundGoods: string };

  /** The couriers of one kind; "0" for all of them. */
  queryExpressageCompany(
    ofMall: '' | 'true',
    kind: CourierKind | '0',
  ): { expressageCode: string; expressageName: string; dockingWay: string }[];
  /** When a delivery comes, as its slip tells it. */
  querySendTime(delivery: JsonText<SaveSendParams>): { sendHomeTime: string };
  bindDeliveryOrder(salesNo: string): boolean;

  /** Whether the member still meets the rules of the promotions in the cart. */
  queryMemberConumeCnt(
    promotionRelations: JsonText<unknown>,
    memberId: string,
    preSalesOrderId: string | null,
  ): boolean;
}
