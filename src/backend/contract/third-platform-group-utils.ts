/** Group-buying vouchers, which customers buy on other platforms. */
import type { SecurityCodeRow } from './goods-record';
import type { JsonText } from './json-text';
import type { UseableShop } from './login-control';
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

/** Goods as vouchers name them. */
interface VoucherGoodsBase {
  id?: string;
  name?: string;
  goodsName?: string;
  barCode?: string;
  /** The goods' own id, where `id` is that of a package. */
  combinationPackageGoodsId?: string;
  salesPrice?: number;
  /** "1", "2": its units need codes. */
  isNeedInputSerialNumber?: string;
  /** "1": a serial number beside each code. */
  securityCodeFlag?: string;
  specialBottomCode?: string;
  checkBottomCode?: string;
  checkRegularExpression?: string;
}

/** What becomes of the units of one goods, in whole units. */
interface RedeemedUnits {
  totalVerifyNumber?: number;
  /** Handed out now, and left in the shop. */
  verifyNumber?: number;
  depositNumber?: number;
  goodsSalesDetailSecurityList?: SecurityCodeRow[];
}

/** A coupon, a service, a goods of a set, or a group from which goods are chosen. */
export interface VoucherDetail extends VoucherGoodsBase, RedeemedUnits {
  /** Of a coupon. */
  classifyMode?: TicketKind;
  /** "goods", "optional": the voucher stands for groups of goods. Of a service "box": it holds goods. */
  type?: string;
  goodsId?: string;
  /** Units for each voucher. */
  goodsCount?: number;
  useSrmFlag?: string;
  goodsBase?: VoucherGoodsBase;
  /** How often something of the group is chosen; without it the customer gets all. */
  optionalNumber?: number;
  /** "0": each goods once at most. */
  singleRepeatFlag?: string;
  surplusNumber?: number;
  optionalDetailList?: VoucherChoice[];
}

/** A goods that may be chosen, with its units for each choice. */
export interface VoucherChoice extends VoucherGoodsBase, RedeemedUnits {
  id: string;
  goodsName: string;
  goodsBarCode: string;
  cardName?: string;
  number: number;
  useSrmFlag?: string;
  /** How often it is chosen. */
  exchangeNumber?: number;
  checked?: boolean;
}

/** Why a platform has refused something. */
export interface PlatformErrorInfo {
  code: string;
  unifiedMessage: string;
}

/** Goes back to the platform as it came. */
export const sentBack = [
  'verifyToken',
  'orderId',
  'extProdDefId',
  'certificates',
  'grouponType',
  'pickupTicketBuyNumber',
] as const;

export interface SentVoucherItem extends Pick<GroupVoucherItem, (typeof sentBack)[number] | 'number'> {
  verifyCount: number;
  /** Groups with what was chosen, or else the goods. */
  groupDefList?: VoucherDetail[];
  detailList?: VoucherDetail[];
}

export interface GroupVerifyRequest {
  officeId: string;
  memberId: string;
  verifyItems: SentVoucherItem[];
  guiderId?: string;
  platformType: string;
  /** Of the goods "1": all stay in the shop; "2": some of them do. Empty: none. */
  depositType?: string;
  /** Where these are handed out, by the rule's key: its shop types, its shop or its groups as the store has them. */
  desShopType?: string;
  desShopValue?: ({ key: string; value: string } | UseableShop)[] | null;
  verifyCount?: number;
  grouponType?: string;
  pickupTicketBuyNumber?: number;
  /** False: codes that the store doubts are taken all the same. */
  isVerifyBottonCodeFlag?: boolean;
}

/** A service card that the member got, as its write-off is opened. */
export interface VerifiedServiceCard {
  memberCardTypeId: string;
  msMobile: string;
  serviceSalesNo: string;
  cardName?: string;
}

export interface GroupVerifyResult {
  entityType: string;
  /** The ids of the records that were made. */
  exchangeIdJoin: string;
  /** The coupons that the member got. */
  sendTicketList?: MemberTicket[];
  serviceCardList?: VerifiedServiceCard[];
}

/** What a refusal tells of a verification that has left a record. */
export interface GroupVerifyFailure {
  /** As in the record. */
  status: string;
  exchangeIdJoin?: string;
  errorMsg?: PlatformErrorInfo;
}

export interface GroupVerifyCondition {
  platformType: string;
  memberCond: string;
  entityDefCond: string;
  certificateId: string;
  /** "yyyy-MM-dd HH:mm:ss". */
  verifyDateStart: string;
  verifyDateEnd: string;
  verifyStatus: string;
  exchangeSubType: string;
}

/** A verification that was made or begun. */
export interface GroupVerifyRecord {
  id: string;
  /** "1" the platform hasn't confirmed it, "2" verified, "3" to be tried again, "4" cancelled, "5" failed. */
  status: string;
  /** What the store calls another status. */
  statusName?: string;
  platformType: string;
  entityType: string;
  entitySubType: string;
  entityName?: string;
  certificateId?: string;
  verifyCount?: number;
  /** A text or a number. */
  verifyDate: string | number;
  memberName?: string;
  memberMobile?: string;
}

/** What somebody got for a voucher. */
export interface GroupVerifyDetail extends GroupVerifyRecord {
  guideName?: string;
  goodsList?: { goodsName: string; verifyNumber: number; depositNumber: number }[];
  sendTicketList?: MemberTicket[];
  serviceCardList?: VerifiedServiceCard[];
}

export interface ThirdPlatformGroupUtils {
  /** What the code may be redeemed for; nothing is redeemed yet. A refusal may have a `PlatformErrorInfo`. */
  verifyPrepare(code: string, platformType: string): GroupVoucherItem[];
  /**
   * Redeems it with the platform, and gives the member what it stands for. "WEAK": the store doubts a code, as its
   * `info` says, and has done nothing yet. A refusal may have a `GroupVerifyFailure`.
   */
  douVerify(request: JsonText<GroupVerifyRequest>): GroupVerifyResult | 'WEAK' | null;
  queryVerifyByCond(
    condition: JsonText<GroupVerifyCondition>,
  ): { grpExtExchangeList: GroupVerifyRecord[] } | null;
  douVerifyDetail(id: string): GroupVerifyDetail;
  /** With "2" only what the member got comes back, and the voucher stays redeemed. */
  douCancelVerify(id: string, guideId: string, isReturn?: '2'): unknown;
  /** Gives up what the platform hasn't confirmed. It may turn out to be verified after all. */
  groupCancelVerify(ids: string): GroupVerifyResult | null;
  /** Asks the platform once more; a refusal has a `GroupVerifyFailure`. */
  batchRetryVerify(ids: string, count: number | ''): GroupVerifyResult;
  douRetryVerify(id: string): unknown;
  douDelVerify(id: string): unknown;
}
