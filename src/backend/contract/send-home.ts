/** Goods that are brought to the customer: to whom, by whom and when, and what it costs. */

import type { Member } from './member';
import type { MemberTicket } from './member-ticket';
import type { SendGoodsOrder } from './ms-send-home-utils';
import type { GoodsSales } from './sales-record';
import type { GoodsSalesDetail } from './stored-sales';

/** Who gets the goods; the areas by their codes. */
export interface Receiver {
  linkPerson: string;
  linkTele: string;
  province: string;
  city: string;
  district: string;
  detailAddress: string;
  /** The areas' names and the street in one text; empty while there is no address. */
  wholeAdress: string;
}

/** An entry of the member's address book. */
export interface SendAddress extends Omit<Receiver, 'district'> {
  id: string;
  /** The district. */
  area: string;
}

/**
 * Who can bring the goods: "shop" the shop itself, "logistics" a courier, "wms" and "lwms" a warehouse. Other keys of
 * the dictionary stand for the shop too.
 */
export interface DeliverySubject {
  value: string;
  name: string;
}

export interface Courier {
  value: string;
  name: string;
  /** "system": the courier's own system gives the waybill its number. */
  dockingWay: string;
}

/** "1" an ordinary courier, "2" one who comes within the hour. */
export type CourierKind = '1' | '2';

/** How a courier is asked to come. */
export interface CourierFields {
  kd?: Courier | null;
  logisticsCompany?: string | null;
  dockingWay?: string | null;
  /** The number of the waybill, where somebody has typed one. */
  logisticsBill?: string | null;
  weight?: string | null;
}

/** "0" today, "1" on a later day. */
export type DeliveryDay = '0' | '1';

/** How one of several senders delivers: an entry of `salesDeliveryModeList`. */
export interface DeliveryInfo extends CourierFields {
  deliveryMode: string;
  value: string;
  name: string;
  isTaday: DeliveryDay | '';
  expectationSendTime?: string;
  /** The time as an earlier delivery was promised. */
  expectationSendTimeStr?: string;
}

/** One delivery as it is sent. With several senders the sender's own fields say nothing. */
export interface SaveSendParams extends Receiver, CourierFields {
  memberId: string;
  /** The entry of the address book that was saved last. */
  sendAddressId?: string;
  /** The district once more, as deliveries that are under way save it. */
  area?: string;
  lmode?: DeliverySubject;
  deliveryMode?: string;
  isSendHomeFlag?: boolean;
  minSendHomeMoney?: number;
  isTaday?: DeliveryDay;
  expectationSendTime?: string;
  logisticsSendType?: CourierKind;
  salesRemarks?: string;
}

/** Units of a line by who brings them. */
export interface SentUnits {
  shopSendNum: number | null;
  logisticsSendNum: number | null;
  wmsSendNum: number | null;
}

/** A sold line with what of it is delivered. */
export interface DeliveredLine extends GoodsSalesDetail, Partial<SentUnits> {
  /** The goods and the line's place among the others. */
  deliveryIndex?: string;
  /** What the warehouse has. */
  wmsQuantity?: number;
  /** False once the cashier has gone on beyond the warehouse's stock. */
  checkWmsQuantity?: boolean;
  /** Which line was being shared out; none, once they are sent. */
  shopChecked?: false;
  wmsChecked?: false;
}

export interface TakeOutFreightQuote {
  /** @vital */
  freightPrice: number;
  freightTemplateId: string;
  freightRuleId: string;
  freightPriceReason: string;
}

/** A freight coupon with what it takes off this freight. */
export interface UsedFreightTicket extends MemberTicket {
  useMoney: number;
  /** It was chosen. */
  hasUse?: boolean;
  checked?: boolean;
}

/** What a member's deliveries begin with; why he may have none stands in the answer's `info`. */
export interface MemberDeliveries {
  isSendHomeFlag: boolean;
  /** The least that he must buy. */
  minSendHomeMoney?: number;
  msSendGoodsAddressList?: SendAddress[];
  /** Times of day on later days, and those that are left today. */
  msSendGoodsTimesList?: string[];
  msSendGoodsTodayTimesList?: string[];
}

/** A finished sale that becomes a delivery, or whose delivery changes. */
export interface TurnedSale {
  memberId: string;
  guideId: string | null;
  salesNo: string;
  saveSendParams: SaveSendParams;
  coordinationSalesSendFlag: boolean;
  prepareGoods: string;
  /** Several senders: what each delivers by, and whether anything doesn't come from the warehouse. */
  salesDeliveryModeList?: DeliveryInfo[];
  specialDeliverGoods?: boolean;
}

/** Units of a stored line that one sender brings. */
export interface SentLine {
  salesDetailId: string;
  salesNumber: number;
}

/** The delivery of a stored sale, a bill for each sender. */
export interface StoredDelivery {
  msMemberDef: Member | null;
  msSendGoodsOrderDefList: SendGoodsOrder[];
  shopSendNumList: SentLine[];
  logisticsSendNumList: SentLine[];
  wmsSendNumList: SentLine[];
}

/** Finished sales that become one delivery without freight. */
export interface ConvertedSales extends FreightFields {
  memberId: string;
  memberNo: string;
  msMobile: string;
  realPay: 0;
  saveSendParams: SaveSendParams;
  salesDeliveryModeList: DeliveryInfo[];
  coordinationSalesSendFlag: boolean;
  prepareGoods: string;
  goodsSalesList: GoodsSales[];
}

/** The freight as a document tells it. */
export interface FreightFields {
  freightPrice: number;
  freightDiscount: number;
  freightTicketsList: UsedFreightTicket[];
  freightPriceReason: string;
  freightTemplateId: string;
  freightRuleId: string;
  /** "3" for senders chosen by hand, or the shop's rule by which the warehouse sends all. */
  defaultDeliveryModeWms?: string;
  logisticsSendType: CourierKind | '';
}
