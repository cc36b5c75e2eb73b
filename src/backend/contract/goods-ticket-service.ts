import type { PromotionRelation } from './goods-package-controller';
import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { MemberTicket, TicketRelation, TicketRelations } from './member-ticket';
import type { SaleInfo } from './promotion';
import type { ReturnPurpose, UsedGiftedCoupons } from './returns';
import type { UsedFreightTicket } from './send-home';
import type { ServiceLine } from './service-line';
import type { SentTicket } from './settlement';

/** What the coupons' arithmetic starts from. */
type CartForTickets = [
  info: JsonText<SaleInfo>,
  lines: JsonText<SalesGoodsLine[]>,
  promotionRelations: JsonText<PromotionRelation[]>,
  preSalesActivity: JsonText<unknown> | null,
];

/** A coupon that is about to be given, with what it is worth. */
export interface TicketToGive {
  name: string;
  money: number;
}

export interface GoodsTicketService {
  /**
   * Uses the coupon with this number. The coupon's own line isn't among the goods lines; only a refusal says why it
   * doesn't fit.
   */
  useTicketsByGoods(
    total: number,
    ticketNo: string,
    ...cart: CartForTickets
  ): {
    goodsSalesList: SalesGoodsLine[];
    goodsTicketList: SalesGoodsLine[];
    goodsTicketRelation: TicketRelation[];
  };
  /** The same for several coupons of a kind, by their ids between commas. `info` says what was used. */
  batchUseTicketsByGoods(
    total: number,
    ticketIds: string,
    ...more: [...CartForTickets, count: number]
  ): {
    goodsSalesList: SalesGoodsLine[];
    goodsTicketList: SalesGoodsLine[];
    goodsTicketRelationMap: TicketRelations;
    /** The numbers used, between commas. */
    ticketNoJoin: string;
    useMergeTicketCount: number;
    /** Why not all of them were. */
    errorMsg?: string;
  };
  useTicketsByService(
    total: number,
    ticketNo: string,
    info: JsonText<SaleInfo>,
    services: JsonText<unknown[]>,
  ): {
    salesServiceList: ServiceLine[];
    /** @vital */
    goodsTicket: { ticketId: string };
    goodsTicketRelation: TicketRelation[];
  };
  /** Refused when the coupon can't be used for this freight beside the others. */
  useTicketsByFreight(
    freight: JsonText<number>,
    ticketNo: string,
    memberId: string,
    inUse: JsonText<UsedFreightTicket[]>,
  ): boolean;
  /** Takes the coupon off what a paid membership costs. */
  useTicketsBySuper(
    price: number,
    ticketNo: string,
    memberId: string,
    superMemberId: string,
  ): {
    /** @vital */
    goodsTicket: MemberTicket;
  };
  /** The cart's lines, with its coupons worked out anew after the cart has changed. */
  validateTicketsByGoods(memberId: string, lines: JsonText<SalesGoodsLine[]>): SalesGoodsLine[];
  /** The promotions' relations, once the cashier has changed what the coupons to be given are worth. */
  changeTickListMoney(
    tickets: JsonText<TicketToGive[]>,
    promotionRelations: JsonText<PromotionRelation[]>,
  ): { goodsPromotionRelation: PromotionRelation[] };
  /** The coupons that the cart would earn. */
  testSendTicketsByGoods(
    memberId: string | null,
    lines: JsonText<SalesGoodsLine[]>,
  ): { testSendTicketList: SentTicket[] };

  /** Refused when a coupon on the lines of an unpaid sale can't be used any more. */
  validateUseTicketStatusByRepeatPay(lines: JsonText<SalesGoodsLine[]>): boolean;
  validateUseTicketStatusByRepeatPayServiceCard(lines: JsonText<ServiceLine[]>): boolean;
  /** Unpaid documents that hold the coupons; any of them refuses. Goods coupons go by their numbers, others by id. */
  goodsTicketGetSalesNo(
    tickets: string,
    kind: MemberTicket['classifyMode'],
  ): { salesNoList: { id: string }[] };
  /** Sends a member a notice about his coupons. */
  memberTicket(memberId: string, businessType: string, noticeType: string, parameters: string): boolean;
  /** What customers have used of the coupons that a sale gave. */
  validateSendTicketBySalesId(salesNo: string, purpose: ReturnPurpose): UsedGiftedCoupons;
  /** Whether the goods of a sale, or its gifts, gave coupons. */
  checkSendTicketBySalesId(salesId: string): { normalGoodsTicketFlag: boolean; giftGoodsTicketFlag: boolean };
}
