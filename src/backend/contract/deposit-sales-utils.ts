import type {
  DepositOfGoods,
  DepositOrder,
  DepositOrderDetail,
  DepositOrderPick,
  DepositPickLogLine,
  DepositPickLogRow,
  DepositPickPrintDetail,
  DepositPickUp,
  DepositShare,
  LineForDeposit,
  MadeDeposit,
  MemberDeposits,
  SaleForDeposit,
  SaleForDepositDetail,
  SentDeposit,
  SentGoodsRow,
  SentPickLine,
  SentPickUp,
} from './deposit';
import type { DepositDetail, SalesGoodsLine, SecurityCodeRow } from './goods-record';
import type { JsonBack, JsonText } from './json-text';
import type { GoodsSettlement, JsonOrEmpty, SettlementResult } from './settlement';

/** Shops in one of which deposited goods may be fetched. */
export interface PickShopGroup {
  id: string;
  name: string;
}

export interface DepositSalesUtils {
  /** Current stock of the goods in the cart. */
  refreshStock(lines: JsonText<SalesGoodsLine[]>): { goodsId: string; quantity: number }[];
  /** The days for which goods may stay in the shop. */
  queryLimitByOfficeId(shopId: string): { maxTimeLimit: number };
  /** The groups to choose from, those chosen by default marked, and all that stored deposits may name. */
  queryPickShopGroupList(shopId: string): {
    groupList: (PickShopGroup & { defaultSelect: boolean })[];
    groupHistoryList: PickShopGroup[];
  };
  /** Whether units of a line may be left in the shop. Nothing when refused; `info` tells why. */
  checkSingleDeposit(
    lineOrDeposit: JsonText<Partial<SalesGoodsLine> | DepositDetail>,
    byHand: string,
  ): boolean | null;
  /** Nothing when refused; `info` tells why. */
  checkSingleDepositLimit(
    deposits: JsonText<DepositDetail[]>,
    lines: JsonText<SalesGoodsLine[]>,
  ): boolean | null;
  /** A text refuses. */
  mediumUnitLimit(depositsOrLines: JsonText<DepositDetail[] | SalesGoodsLine[]>, kind: '1' | '2'): string;
  submitDepositSales(
    ...sale: [...GoodsSettlement, deposits: JsonOrEmpty<DepositDetail[]>, brandCoupon: string]
  ): SettlementResult;

  /** Finished sales, the newest first. Times are "yyyy-MM-dd HH:mm:ss"; what is empty doesn't narrow the list. */
  queryGoodsSalesInfo(
    thisTill: boolean,
    shopId: string,
    text: string,
    member: string,
    goods: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 50,
  ): { goodssales: SaleForDeposit[] };
  queryGoodsDepositDetailBySalesNo(salesNo: string, shopId: string): SaleForDepositDetail;
  /** Makes a deposit at every call. */
  goodsSalesDeposit(sale: JsonBack<SentDeposit>, lines: JsonBack<LineForDeposit[]>): MadeDeposit;

  /** "0" for deposits that are fetched here, "1" for those of other shops. */
  queryDepositSalesInfo(
    goods: string,
    text: string,
    shopId: string,
    status: string,
    desType: string,
    begin: string,
    end: string,
    from: 0,
    atMost: 50,
    isSearched: boolean,
  ): { goodssales: DepositOrder[] };
  queryDepositSalesDetailBySalesNO(depositNo: string): DepositOrderDetail;
  /** The day of the oldest deposit. */
  getDepositNowMinTime(): { minTime: string };
  /** Refused when the goods are worth more than the member's credit allows. */
  queryDepositCreditBookMoney(memberId: string, taken: JsonBack<(SentPickLine | DepositShare)[]>): boolean;
  /** "false": the customer may have some of the goods already. */
  checkDepositNormalFlag(
    order: JsonBack<SentPickUp>,
    lines: JsonBack<SentPickLine[]>,
  ): { success: string; info?: string };
  /** Hands out at every call; "1" when nothing is left then. */
  Deposit2PickUp(
    order: JsonBack<SentPickUp>,
    lines: JsonBack<SentPickLine[]>,
    wholeFlag: '0' | '1',
  ): { salesNo: string; salesDate: string };
  queryLastPickSalesDetailBySalesNo(depositNo: string): { goodsSalesPick: DepositOrderPick[] };

  /** What is empty, or null, doesn't narrow the goods. */
  queryDepositGoodsInfo(
    memberNoOrMobile: string,
    goods: string,
    brandIds: readonly string[] | null,
    kindIds: string,
  ): MemberDeposits;
  findGoodsSalesDepositBySalesId(memberId: string, goodsId: string): DepositOfGoods[];
  /** Hands out at every call, the oldest deposits first. */
  depositPickingUp(
    codes: JsonText<{ goodsSalesDetailSecurityList: Record<string, SecurityCodeRow[]> }>,
    goods: JsonBack<SentGoodsRow[]>,
    mobile: string,
    shopCode: string,
    guideNo: string,
  ): DepositPickUp;

  findDepositPickLog(
    memberNoOrMobile: string,
    takeOutId: string,
    goods: string,
    begin: string,
    end: string,
  ): DepositPickLogRow[];
  findDepositPickLogDetail(takeOutId: string, pickDate: string): DepositPickLogLine[];
  findDepositPickLogPrintDetail(takeOutId: string, pickDate: string): DepositPickPrintDetail;
}
