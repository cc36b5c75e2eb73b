import type { SalesGoodsLine } from './goods-record';
import type { JsonBack, JsonText } from './json-text';
import type { Member } from './member';
import type { MemberTicket } from './member-ticket';
import type { PayWayArgument, SalesInfo, SettlementResult } from './settlement';

/** A grade of paid membership, as it can be bought. */
export interface SuperMemberGrade {
  id: string;
  gradeName: string;
  gradePrice: number;
  /** What may be bought on it at its prices. */
  consumeLimit: number;
  /** "immediately"; any other begins with its first use. */
  activeMode: string;
  /** For how long it holds, in words. */
  validTime?: string | null;
  description?: string | null;
  rewardList?: { description?: string | null }[] | null;
}

export type SuperMemberSaleType = 'sale' | 'manualRenew';

/** A purchase, as it goes to the store. */
export interface SuperMemberSalesInfo
  extends Pick<
    SalesInfo,
    | 'memberId'
    | 'memberNo'
    | 'msMobile'
    | 'guideId'
    | 'realPay'
    | 'receivedMoney'
    | 'returnChange'
    | 'gainsLoss'
    | 'salesMemberPoint'
    | 'usedPointAmount'
    | 'duePay'
    | 'discount'
    | 'returnMemberCard'
    | 'returnMemberMoney'
    | 'remarks'
    | 'offOnlinePayOtherInfoList'
    | 'salesDepartId'
  > {
  superMemberSalesType: SuperMemberSaleType;
  /** What the grade costs without a coupon. */
  oriPay: number;
  goodsTicket: MemberTicket | null;
}

/** A membership that somebody has bought. */
export interface SuperMemberInstance {
  buyId: string;
  paySalesNo: string;
  gradeName: string;
  gradePrice: number;
  consumeLimit: number;
  activeMode: string;
  /** "ineffective": bought, and not begun yet. */
  instanceStatus: 'effective' | 'ineffective' | 'refund' | 'expire' | '';
  /** Empty while it hasn't begun. */
  effectiveDate?: string | null;
  invalidateDate?: string | null;
}

/** What could be bought in a part of its time, and what is left of that. */
export interface SuperMemberPeriod {
  accountStartDate: string;
  accountEndDate: string;
  consumeLimit: number;
  remainderConsumeLimit: number;
}

/** A sale or renewal of a membership, as the store keeps it. */
export interface SuperMemberSaleRecord {
  saleType: string;
  memberId: string;
  memberNo: string;
  memberName: string;
  paySalesNo: string;
  payDate: string;
  price: number;
  consumeLimit: number;
  gradeName: string;
  activeMode: string;
  validTime?: string | null;
  effectiveDate?: string | null;
  invalidateDate?: string | null;
  guideNo?: string | null;
  cashierNo: string;
  remarks?: string | null;
  /** "0": nobody has paid, as far as the store knows. */
  payStatus?: string | null;
}

/** The member as he is without the membership that he has given back. */
export interface SuperMemberRefund
  extends Pick<Member, 'superMemberId' | 'superInstanceId' | 'superMemberStatus'> {
  salesNo: string;
  memberId: string;
}

export interface MsSuperMemberUtil {
  /** In yuan: what the cart comes to at the prices of the membership, and what is left to buy when that is less. */
  validateSuperMemberBalance(
    memberId: string,
    superInstanceId: string,
    lines: JsonText<SalesGoodsLine[]>,
  ): { superPriceTotal: number; outLimit?: number };

  queryMsSupperMember(): SuperMemberGrade[];
  /** What a member has, and the grades to which he may renew. */
  queryRenewSuperMemberInfo(memberId: string): {
    msMemberSuperInfo: SuperMemberInstance[];
    superMemberList: SuperMemberGrade[];
  };
  /** The text of its validity comes with a membership that begins at once. */
  settlementSupperMember(
    requestId: string,
    superMemberId: string,
    membership: JsonText<SuperMemberSalesInfo>,
    payWay: PayWayArgument,
    combinationPay: boolean,
    changeToMemberCard: string,
  ): SettlementResult & { validTime?: string };
  /** Refused when the purchase can't be paid once more. */
  ValidMsSuperMemberInstance(memberId: string): boolean;

  querySuperMemberByOfficeId(text: string, begin: string, end: string): SuperMemberSaleRecord[];
  /** Refused when nobody may go on with the purchase. */
  checkSuperMemberBuy(
    saleType: string,
    memberId: string,
  ): {
    /** @vital */
    msMember: Member;
  };

  querySuperMemberInfo(
    text: string,
    memberId: string,
  ): {
    /** @vital */
    msMember: Member;
    msMemberSuperInfo: SuperMemberInstance[];
  };
  querySuperMemberAcctList(memberId: string, buyId: string): SuperMemberPeriod[];
  /** How many of its rewards are used. */
  querySuperMemberReward(memberId: string, buyId: string): number;
  /** In yuan. */
  refundSuperMemberPayMoney(
    memberId: string,
    buyId: string,
    paySalesNo: string,
  ): {
    /** @vital */
    refundPayMoney: number;
    oriPayMoney: number;
    goodsTicket: MemberTicket | null;
  };
  /** There is no request id: the store can't tell a refund that is sent twice from a new one. */
  refundSuperMember(
    guideId: string,
    memberId: string,
    buyId: string,
    money: string,
    payWay: string,
    remarks: string,
    coupon: JsonBack<MemberTicket | null>,
  ): SuperMemberRefund;
}
