/** A member's points: exchanged for goods, services and coupons, taken back, and paid out. */
import type { JsonBack, JsonText } from './json-text';
import type { Member } from './member';

/** Goods "G", a card of services "S", a coupon "T". */
export type PointsKind = 'G' | 'S' | 'T';

/** What can be had for points. A limit that is missing or 0 doesn't hold. */
export interface PointExchangeItem {
  entityType: PointsKind | '';
  /** "P" for a package of coupons. */
  entitySubType?: string | null;
  /** Its name. */
  ext2: string;
  barCode?: string | null;
  /** For one unit; in what is sent, for all units. */
  points: number;
  /** For paid members, where their price counts. */
  superPoints?: number | null;
  useSuperMemberPoints?: boolean | null;
  /** How many the member may still take, and how many at once. */
  quantity?: number | null;
  maxMsSum?: number | null;
  /** Ids, types and rules between commas. */
  memberLevel?: string | null;
  superMemberLevel?: string | null;
  memberType?: string | null;
  ruleTime?: string | null;
  ticketPackageId?: string | null;
  /** What the till adds: the points for one, how many, and who is credited. */
  point?: number;
  salesNumber?: number;
  guideNo?: string;
}

/** A coupon of a package. */
export interface PackagedTicket {
  name: string;
  ticketNumber?: number | string;
  info?: string;
  startTime?: string;
  endTime?: string;
}

export interface PointExchangeResult {
  /** The member as he is now; without him nobody knows whether the exchange was made. */
  msMember?: Member;
  type?: string;
  salesNo?: string;
  salesDate?: string;
  goodsDetail?: { barCode?: string | null } | null;
  serviceCardDef?: {
    cardPayType?: string;
    totalAmount?: number;
    effTime?: string | null;
    expireTime?: string | null;
    serviceNo?: string;
  } | null;
  goodsTicket?: { info?: string; startTime?: string; endTime?: string; sendSalesId?: string } | null;
  goodsTicketList?: PackagedTicket[] | null;
}

export interface PointReturnQuery {
  msCondition: string;
  goodsCondition: string;
  beginTime: string;
  endTime: string;
  memberId: string;
  /** The sale for whose goods points were given. */
  billId: string | null;
}

/** An earlier exchange. */
export interface PointExchangeRecord {
  entityType: PointsKind | '';
  entityNo?: string | null;
  entityName: string;
  points: number;
  /** Its units. */
  exField3: string | number;
  createDate?: string;
  billId?: string | null;
  ticketPackageId?: string | null;
  guideNo?: string;
}

export interface LoyaltyPointRecord {
  createDate: string;
  /** Below 0 for points that went. */
  points: number;
  remarks?: string | null;
}

export interface PointsQuestions {
  /** Both empty where nothing is chosen. */
  queryPointExchangeEntity(member: JsonText<Member> | '', kind: PointsKind | ''): PointExchangeItem[];
  /** It has no request id: each call is another exchange. */
  pointExchangeEntity(member: JsonText<Member>, item: JsonBack<PointExchangeItem>): PointExchangeResult;
  queryPointExchangeReturnEntity(
    query: JsonText<PointReturnQuery>,
    kind: PointsKind | '',
  ): PointExchangeRecord[];
  checkPointExchangeReturnEntity(record: JsonBack<PointExchangeRecord>): unknown;
  pointExchangeReturnEntity(record: JsonBack<PointExchangeRecord>): PointExchangeResult;
  queryMsLoyaltyPointRecord(memberId: string): LoyaltyPointRecord[];
  queryTicketPackage(packageId: string): PackagedTicket[];
  /** The coupons of a package, as they were given with an exchange. */
  queryExTicketPackage(memberId: string, packageId: string, billId: string): PackagedTicket[];
  queryByMobileOrName(mobile: string, name: string): Member[];
}

export interface WithdrawQuery {
  beginTime: string;
  endTime: string;
  /** "1": paid out already. */
  withdrawStatus: '0' | '1';
  mobile: string;
  memberName: string;
  memberId: string;
}

/** A sale whose points can be paid out. All that the store sends goes back to it. */
export interface WithdrawableSale {
  salesId: string;
  /** Its points. */
  number: number;
  withdrawStatus: string;
  exchangeMoney: number | string;
  createDate?: string;
}

export interface PointWithdrawal extends WithdrawableSale {
  oldExchangeMoney: number | string;
  /** Of money that goes onto the member's card "cash". */
  payWay: string;
  /** "1": onto the member's card. */
  withdrawType: '0' | '1';
  withdrawGuideId?: string;
  withdrawGuidename?: string;
  withdrawGuideNo?: string;
  info: string;
}

export interface WithdrawRecord {
  id?: string;
  number: number;
  payWay: string;
  withdrawType: string;
  createDate: string;
  salesId: string;
  guideNo?: string | null;
  guideName?: string | null;
  withdrawMoney: number | string;
  info?: string | null;
  shopName?: string | null;
  points?: number | string | null;
}

export interface PointWithdrawController {
  pointWithdrawList(query: JsonText<WithdrawQuery>): WithdrawableSale[];
  /** What is paid out for the points by this way: a bare text. */
  clacGainloss(yuan: string, payWay: string): string;
  /** Pays out the points of each sale once. */
  pointWithdrawSubmit(withdrawal: JsonBack<PointWithdrawal>): WithdrawRecord;
  queryWithdrawRecord(memberId: string): WithdrawRecord[];
}
