import type { AccountQuestions } from './account-changes';
import type { CreditQuestions } from './credit-orders';
import type { JsonBack, JsonText } from './json-text';
import type { GuideRecord } from './login-control';
import type { Member } from './member';
import type { PointsQuestions } from './member-points';
import type { MemberTicket } from './member-ticket';
import type { MemberDeliveries, SaveSendParams } from './send-home';
import type { ReceiverChange } from './take-out';

/** How a member proved who he is, and for which business. */
export interface MemberCertificationRecord {
  memberId: string;
  certificationWay: string;
  certificationDate: string;
  linkmanMobile?: string | null;
  reconfirmType?: string | null;
  businessType?: string;
  businessNo?: string;
  businessDate?: string;
}

/** Stored value of a member beside his card. */
export interface MemberBook {
  id: string;
  name: string;
  /** "credit" for a credit book. */
  acctType: string;
  /** Where it may pay: "ALL" for everything. */
  entityType: string;
  balance: number;
  giftBalance: number;
  /** Since when he has it. */
  effTime?: string;
  createDate: string;
  openCardOfficeName: string;
  useStartTime?: string;
  useEndtime?: string;
}

/** A book with what limits it as a means of payment. A limit that is missing or null doesn't hold; 0 does. */
export interface PayingBook extends MemberBook {
  /** The brands, kinds or goods for which it pays, and its kinds of service: ids between commas. */
  goodsList?: string;
  serviceList?: string;
  /** The most for one sale: "1" an amount, "2" a percentage of the sale. */
  singleLimitType?: string | null;
  singleLimitValue?: number | null;
  /** The sale from which it pays. */
  singleFullMoney?: number | null;
  /** The percentage that it pays of the goods it covers, and what these must come to. */
  entityLimitRate?: number | null;
  entityLimitFullMoney?: number | null;
  /** Of a credit book: it pays from what is free, whatever its balance says. */
  creditLimit?: number;
  availableCredit?: number;
  usedCredit?: number;
}

/** Whom to ask when the member isn't there; the id is the contact's mobile. */
export interface MemberContact {
  id: string;
  name: string;
}

/** The same contact as the forms show and change him. */
export interface ContactRow {
  /** Missing on a new one. */
  id?: string;
  /** False takes him out. */
  checked: boolean;
  /** A key of the dictionary `ms_relation`. */
  relation: string;
  name: string;
  mobile: string;
  birthday: string;
  birthdayType?: Calendar;
}

export type Calendar = 'gregorian' | 'lunar';

export interface BabyRecord {
  id?: string;
  /** "1" to "5"; "0" for a child that is expected. */
  seq: string;
  babyName: string | null;
  babySex?: string;
  /** "yyyy-MM-dd". */
  babyBirth: string | null;
  birthdayType?: Calendar;
  feedingMethod: string | null;
}

/** A baby as the form sends it; an unchecked one that the store knows is taken out. */
export interface SentBaby extends BabyRecord {
  checked: boolean;
  /** The lunar text of his birthday. */
  babyBirthCalendar: string;
  /** The expected child. */
  mabyBaby?: boolean;
}

/** What a registration brings: "T" coupons, "G" goods, "L" points. */
export interface RegistrationGift {
  rewardType: string;
  rewardValue: string;
}

export interface MemberForm {
  name: string;
  alias: string;
  mobile: string;
  /** "yyyy-MM-dd". */
  birthday: string;
  /** The birthday's calendar, and its lunar text. */
  exField15: Calendar;
  birthdayCalendar: string;
  sex: string;
  address: string;
  remarks: string;
  webchat: string;
  qq: string;
  email: string;
  provinceNo: string;
  cityNo: string;
  district: string;
  professional: string;
  hearfrom: string;
  /** The id of the member who brought him. */
  introducer: string;
  salesmanId: string;
  /** The same guide, as a registration names him. */
  salesmanInfo?: GuideRecord;
  /** Encrypted, but for an edit with `needEncryptPwd`; empty for none or for the old one. */
  password: string;
  exField18?: string;
  exField19?: string;
  /** Pregnant: "1". */
  exField11: string;
  moreRelation: ContactRow[];
  /** His pictures; a new one as a data address. */
  imgInfoList: string[];
  sendTicket?: boolean;
  sendGoods?: boolean;
  sendPoint?: boolean;
  beforeMobile?: string;
  beforePassword?: string;
  needEncryptPwd?: boolean;
}

/** A member with all that the form shows. */
export interface MemberDetails {
  superMember: {
    gradeName: string;
    expiredDate: string;
    accountStartDate: string;
    accountEndDate: string;
    consumeLimit: number;
    remainderConsumeLimit: number;
  } | null;
  /** @vital */
  msMember: Omit<Member, 'id'> & Partial<MemberForm> & { salesmanName?: string; totalPointAmount?: number };
  introducer: { mobile: string; name: string } | null;
  msMbmberBaby: BabyRecord[];
}

/** A face that the till's camera has seen. */
export interface CapturedFace {
  url: string;
  uid: string;
}

export interface MemberApproval {
  platinumFlag: string;
  status: string;
  /** "true": his name may be changed. */
  msMemberNameEdit: string;
}

/** A card of the member that a reader has read. */
export interface MemberRfCard {
  /** "1": nobody has bound it yet, so its printed number is asked for. */
  needBindCard: string;
  cardNo: string;
  cardSeq: string;
  /** The book that the card pays from; empty before it is bound. */
  msAcctBookDefId: string;
}

/** A member's coupons by kind. */
export interface MemberTickets {
  goodsTicketList: MemberTicket[];
  serviceTicketList: MemberTicket[];
  superTicketList: MemberTicket[];
  freightTicketList: MemberTicket[];
  giftCouponsList: MemberTicket[];
  merchantTicketList: MemberTicket[];
  /** The shop takes coupons of other businesses. */
  merchantShow: boolean;
}

export interface MsMemberUtils extends AccountQuestions, CreditQuestions, PointsQuestions {
  getCompanyLogoUrl(): { companyLogoUrl: string; netChecked: boolean };
  /** The address of the logo for slips. */
  getCompanyLogo(): string;

  /** By card number, mobile, id or part of the name: one member, several, or an empty list. */
  queryMsMemberByCondition(condition: string, salesCheck?: unknown): Member | Member[];
  /** The same after a look at the back office. */
  queryMsMemberByConditionSync(condition: string, salesCheck: unknown): Member | Member[];
  queryMsMemberByMemberId(memberId: string): Member;
  queryMsMemberByNo(memberNo: string): Member | null;
  /** The member for whom goods wait, with what he proves himself by. */
  authMember(memberId: string): Member;
  /** For services and credit, by number, mobile or name. */
  queryServiceMsMemberByCondition(condition: string): Member | Member[];
  queryMsTicket(memberId: string): MemberTickets;
  /** His goods coupons that go with a pre-sale. */
  queryMsTicketCondition(
    memberId: string,
    preSalesActivity: JsonText<unknown>,
  ): Pick<MemberTickets, 'goodsTicketList'>;
  /** Takes a coupon of another business. What `info` says is shown; "error" there refuses. */
  verifySalesGoodsTicket(ticket: JsonBack<MemberTicket>): boolean;
  /** Of the member himself it tells what may have changed, without his id. */
  queryMemberTicketCount(memberId: string): { memberTicketCount: number; msMember?: Omit<Member, 'id'> };
  /** Change of a shift that went to member cards, in money units. */
  getCycleMemberCardAmount(slipId: string): number;
  getMsMemberAcctBookRemain(memberId: string): MemberBook[];
  getMemberCash(memberId: string): MemberBook[];
  queryCardPayWithMbr(
    memberId: string,
    withBooks: boolean,
  ): {
    /** @vital */
    msMemberInfo: Member;
    msAcctBookList: MemberBook[];
  };
  getMsMemberLinkman(mobile: string): MemberContact[];
  /** The member's contacts by his mobile, for changing them. */
  getMsMemberLinkman2(mobile: string): {
    /** @vital */
    msMember: Member;
    linkmanList: ContactRow[];
  };
  editMsMemberLinkman(memberId: string, contacts: JsonText<ContactRow[]>): unknown;
  getMsMemberRelation(memberId: string): ContactRow[];

  /** A customer of whom only the mobile is known. */
  addPotentialMsMember(mobile: string): Member;
  updateMsMobile(memberId: string, cardNo: string, mobile: string): Member;
  queryMemberApprove(condition: string): MemberApproval;
  showMsMember(superMemberId: string, memberId: string, cardNo: string): MemberDetails;
  initAddMemberInfo(kind: 'L1'): {
    hearfrom: { id: string; value: string }[];
    reward: RegistrationGift[];
  };
  /** Whether a member may have this mobile. */
  checkMsMobile(mobile: string, editing: boolean): unknown;
  modifyMemberMobileToYZCheck(memberId: string, mobile: string): unknown;
  /** The member who brings a new one, by his mobile. */
  msMemberMobile(mobile: string): { id: string; name: string };
  addNewMsMember(
    member: JsonText<MemberForm>,
    babies: JsonText<SentBaby[]>,
    gifts: JsonText<RegistrationGift[]>,
  ): Member;
  updateMsMember(
    memberId: string,
    cardNo: string,
    member: JsonText<MemberForm>,
    babies: JsonText<SentBaby[]>,
  ): { id: string };

  /** The member's books that can pay now, beside his card. */
  queryMemberCardPay(memberId: string, acctPayOpen: boolean): PayingBook[];
  /** What points are worth, in yuan. */
  countSalesMemberPointAmount(member: JsonText<Member>, due: number, points: number): number;
  queryMemberCreditRmainderMoney(memberId: string): { remainderMoney: number };
  /** The credit with which a sale was paid; "3" once it is repaid. */
  isCreditPay(salesNo: string): { status: string } | null;
  queryCurrFace(): CapturedFace[];
  updateFaceId(memberId: string, uid: string): unknown;
  readMemberRfCard(memberId: string, cardNo: string): MemberRfCard;
  bindMemberRfCard(memberId: string, typedNo: string, cardSeq: string): Omit<MemberRfCard, 'needBindCard'>;

  /** Whether goods for so many yuan can be sent to him, where to and when. */
  queryMsOfftenUseAddress(memberId: string, yuan: string): MemberDeliveries;
  /** Puts the receiver into his address book; with an id in the place of that entry. */
  saveSendAddress(delivery: JsonText<SaveSendParams>): boolean;
  /** A delivery goes to somebody else. What the cashier is told stands in the answer's `info`. */
  updateSendAddress(receiver: JsonText<ReceiverChange>): boolean;

  addMsMemberCertificationRecord(record: JsonText<MemberCertificationRecord>): boolean;
}
