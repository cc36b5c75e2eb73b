/** Group-buying vouchers, which customers buy on other platforms. */
import type { JsonText } from './json-text';
import type { MemberTicket, TicketKind } from './member-ticket';

/** Something that a voucher's code may be redeemed for. */
export interface GroupVoucherItem {
  /** "T": coupons. */
  entityType: string;
  /** "T": one coupon; "TP": a pack of them. */
  entitySubType: string;
  detail?: { name?: string; classifyMode?: TicketKind };
  subDetailList?: { name?: string; classifyMode: TicketKind }[];
  certificates: unknown[];
  verifyToken: string;
  orderId: string;
  extProdDefId: string;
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
  /** What the code may be redeemed for; nothing is redeemed yet. */
  verifyPrepare(code: string, platformType: string): GroupVoucherItem[];
  /** Redeems it with the platform, and gives the member what it stands for. */
  douVerify(request: JsonText<GroupVerifyRequest>): GroupVerifyResult | null;
}
