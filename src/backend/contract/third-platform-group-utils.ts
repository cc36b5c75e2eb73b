/** Group-buying vouchers, which customers buy on other platforms. */
import type { JsonText } from './json-text';
import type { MemberTicket, TicketKind } from './member-ticket';

/** Something that a voucher's code may be redeemed for. */
export interface GroupVoucherItem {
  /** "T": coupons; "G": goods; "S": a service card. */
  entityType: string;
  /** "T": one coupon; "TP": a pack of them. "G": one goods; "GP": a set; "GC": the customer chooses from groups. */
  entitySubType: string;
  detail?: VoucherDetail;
  subDetailList?: VoucherDetail[];
  certificates: unknown[];
  verifyToken: string;
  orderId: string;
  extProdDefId: string;
  /** What the units of one goods are multiplied by; 1 without it. */
  number?: number;
  /** "7": goods to be fetched, of which `pickupTicketBuyNumber` units were bought. */
  grouponType?: string;
  pickupTicketBuyNumber?: number;
  /** The goods that need codes get them here. */
  securityCodeFlag?: boolean | string;
}

/** A coupon, a goods of a set, or a group from which goods are chosen. */
export interface VoucherDetail {
  id?: string;
  name?: string;
  /** Of a coupon. */
  classifyMode?: TicketKind;
  /** "goods", "optional": the voucher stands for groups of goods. */
  type?: string;
  /** Units for each voucher. */
  goodsCount?: number;
  /** "1", "2": its units need codes. */
  isNeedInputSerialNumber?: string;
  goodsBase?: { name?: string; isNeedInputSerialNumber?: string };
  /** How often something of the group is chosen; without it the customer gets all. */
  optionalNumber?: number;
  /** "0": each goods once at most. */
  singleRepeatFlag?: string;
  optionalDetailList?: VoucherChoice[];
}

/** A goods that may be chosen, with its units for each choice. */
export interface VoucherChoice {
  id: string;
  goodsName: string;
  goodsBarCode: string;
  cardName?: string;
  number: number;
  isNeedInputSerialNumber?: string;
}

/** Why a platform has refused something. */
export interface PlatformErrorInfo {
  code: string;
  unifiedMessage: string;
}

export interface GroupVerifyRequest {
  officeId: string;
  memberId: string;
  verifyItems: (Pick<GroupVoucherItem, 'verifyToken' | 'orderId' | 'extProdDefId' | 'certificates'> & {
    verifyCount: number;
  })[];
  platformType: string;
}

export interface GroupVerifyResult {
  entityType: string;
  /** The coupons that the member got. */
  sendTicketList: MemberTicket[];
}

export interface ThirdPlatformGroupUtils {
  /** What the code may be redeemed for; nothing is redeemed yet. A refusal may have a `PlatformErrorInfo`. */
  verifyPrepare(code: string, platformType: string): GroupVoucherItem[];
  /** Redeems it with the platform, and gives the member what it stands for. */
  douVerify(request: JsonText<GroupVerifyRequest>): GroupVerifyResult | null;
}
