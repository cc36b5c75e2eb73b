import type { GoodsBaseRecord, SecurityCodeRow } from './goods-record';
import type { JsonBack, JsonText } from './json-text';

/** The ids of goods or packages, as the voucher brings them: they go back as they came. */
type BroughtIds = string | string[];

/** Vouchers of one kind that a member has. Each stands for goods that the shop hands out without money. */
export interface DeductionTicketClass {
  no: string;
  name: string;
  number: number;
  /** The voucher that is redeemed next. */
  ticketInstanceNo: string;
  ticketInstanceId: string;
  /** "item": a single piece of goods; "packageitem": a package. */
  deductionGoodsType: string;
  deductionGoodsIds?: BroughtIds;
  deductionPackGoodsIds?: BroughtIds;
  /** "yyyy-MM-dd HH:mm:ss", or empty. */
  startTime?: string;
  endTime?: string;
}

/** Goods that a voucher stands for. */
export interface DeductionGoods
  extends Pick<GoodsBaseRecord, 'goodsId' | 'barCode' | 'salesPrice' | 'securityCodeFlag' | 'useSrmFlag'> {
  name: string;
  /** A row for each piece that needs a code. */
  securityList?: SecurityCodeRow[];
}

export interface DeductionPackage {
  barCode: string;
  name: string;
}

/** Goods that are taken for a voucher, all of a package or one piece. */
export interface DeductionGoodsLine extends DeductionGoods {
  number: number;
  packageBarCode?: string;
  /** All its codes are there. */
  securityItemFlag?: true;
  ticketNo: string;
  ticketName: string;
  ticketInstanceNo: string;
  ticketInstanceId: string;
}

export interface MadeDeduction {
  salesNo: string;
  salesDate: string;
  /** What the slip calls the voucher, where that isn't its kind. */
  useTicketNo?: string;
  useTicketName?: string;
}

export interface DeductionOrder {
  id: string;
  /** Empty until the sale has been made of it. */
  goodsSalesNo?: string;
  memberId: string;
  memberNo?: string;
  memberName?: string;
  currentMemberPoint?: number;
  guideNo?: string;
  guideName?: string;
  createDate: string;
}

export interface DeductionOrderLine {
  /** The order. */
  salesId: string;
  barCode: string;
  goodsName: string;
  salesPrice: number;
  salesNumber: number;
  ticketId?: string;
  ticketNo?: string;
  ticketName?: string;
}

export interface DeductionTicketService {
  queryDeductionTickets(memberId: string): {
    goodsTicketClassifyList: DeductionTicketClass[];
    goodsTicketClassifyNotUseList: DeductionTicketClass[];
  };
  queryGoodsBase(ids: BroughtIds, shopId: string): DeductionGoods[];
  queryPackageGoodsBase(ids: BroughtIds): DeductionPackage[];
  queryPackageGoods(
    barCode: string,
    shopId: string,
  ): (DeductionGoods & { number: number; packageBarCode: string })[];
  /** Whether the shop has the piece. */
  validateDeductTicketGoodsStock(
    goods: JsonText<(Pick<DeductionGoodsLine, 'goodsId' | 'barCode' | 'name'> & { number: 1 })[]>,
  ): boolean;
  deductionGoodsSubmit(
    lines: JsonBack<DeductionGoodsLine[]>,
    guideId: string,
    memberId: string,
  ): MadeDeduction;
  searchDeductionOrder(
    shopId: string,
    mobile: string | null,
    id: string | null,
    begin: string,
    end: string,
  ): DeductionOrder[];
  searchDeductionOrderDetail(id: string): DeductionOrderLine[];
}
