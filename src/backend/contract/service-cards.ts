/** Cards of services that members have bought: found, written off, taken back, and what else becomes of them. */
import type { JsonBack } from './json-text';
import type { Member } from './member';
import type { ServiceBoxDetail, ServiceBoxGoods } from './service-utils';

/** A kind of service that a card covers, and of a money card what one use costs. */
export interface ServiceSubType {
  id: string;
  serviceTypeName: string;
  onceAmount?: number | null;
}

export interface ServiceCard {
  id: string;
  /** The number on the card. */
  serviceNo: string;
  /** The sale that sold it. */
  serviceSalesNo: string;
  memberId: string;
  /** The service as it was offered, and the shop of the card. */
  memberCardTypeId: string;
  officeId: string;
  cardName: string;
  /** A key of the dictionary `CARDSTYPE`. */
  cardTypeNo: string;
  /** "M" holds money, "T" times; of any other kind a use is only written down. */
  cardPayType: string;
  /** "E" for a trial. */
  cardSalesType?: string;
  serviceTypeList?: ServiceSubType[];
  /** One use of a money card that names no kinds. */
  onceAmount?: number | null;
  /** Money units, or uses. */
  totalAmountBalance: number;
  /** Empty where nothing limits it. */
  effTime?: string;
  expireTime?: string;
  /** Most uses a day and in all. */
  limitDayCount?: string;
  limitAllCount?: string;
  transferTimes?: string;
  limitTransferTimes?: string;
  transactionPrice: number;
  payWay?: string;
  guideId?: string;
  /** What coupons had paid of it. */
  ticketFee?: number;
  /** It may get another number. */
  editServiceNo?: boolean;
}

/** A service for which a member is expected. */
export interface ServicePreserve {
  id: string;
  authCode: string;
  officeId: string;
  /** The day first. */
  preserveDate: string;
  /** An id of the shop's timetable. */
  preservePeriod: string;
  technicianId?: string;
  /** What a card has to be good for: its `cardTypeNo`, and an id of its kinds. */
  serviceCategory?: string;
  serviceType?: string;
  /** The card on which something is held for it, and how much: money units, or uses. */
  serviceCardDefId?: string;
  holdingAmount?: number;
  /** "00" expected, "10" cancelled, "20" never came, "30" late, "40" served. */
  status: string;
  /** How lists show it. */
  memberName?: string;
  memberMobile?: string;
  serviceTypeName?: string;
  periodName?: string;
  technicianName?: string;
}

export interface ServiceCardQueryResult {
  msMember?: Member | null;
  serviceCards?: ServiceCard[];
  serviceExpCards?: ServiceCard[];
  preserves?: ServicePreserve[];
  userCategoryAuthList?: { label: string }[];
  /** "true": half a use counts. */
  hxhalf?: string;
  /** No more comes back than was used today in this shop. */
  msHxCurday?: boolean;
  /** Cards that have changed hands can be given back. */
  msTransferReturn?: boolean;
  /** Both "true": the member hears of each use. */
  posNotifiFlag?: string;
  serviceWritOff?: string;
}

export interface ServiceTechnician {
  id: string;
  no: string;
  name: string;
}

/** Goods of a box with what leaves it now, or comes back. */
export interface MovedBoxGoods extends ServiceBoxGoods {
  currAmount?: number;
  checked?: boolean;
}

/** The card after a use, and its owner. */
export interface ServiceWriteOffResult {
  /** @vital */
  serviceNo: string;
  serviceSeqNo: string;
  serviceCardLogId?: string;
  cardName: string;
  cardTypeNo: string;
  cardPayType: string;
  totalAmountBalance: number;
  expireTime?: string;
  memberId?: string;
  memberNo?: string;
  msName?: string;
  msMobile?: string;
  salesNo?: string;
  salesDate?: string;
}

/** What the store leaves out of it, the till knows from what it has sent. */
type WrittenOff = Pick<ServiceWriteOffResult, 'serviceNo'> & Partial<ServiceWriteOffResult>;

/** A use of a card, or one that was taken back. */
export interface ServiceCardLog {
  id: string;
  serviceNo: string;
  memberNo: string;
  memberName: string;
  serviceName: string;
  cardTypeNo: string;
  serviceTypeName?: string;
  cardPayType: string;
  /** Money units, or uses. */
  rechargeAmount: number;
  afterBalance: number;
  /** Who has served. */
  guideNo?: string;
  guideName?: string;
  expireTime?: string;
  createDate: string;
  remarks?: string;
  /** "2": taken back. */
  consumType: string;
  machineId?: string;
}

/** What a card that is given back is worth, and what comes with it. */
export interface ServiceRefundInfo extends Partial<ServiceBoxDetail> {
  /**
   * In yuan.
   * @vital
   */
  refundPayMoney: number;
  /** @vital */
  serviceCard: ServiceCard;
  invalidTicketName?: string;
  returnTicketName?: string;
  /** "box" for goods. */
  cardType?: string;
}

export interface ServiceTransferCheck {
  /** It was sold at a promotion price that only so many could get. */
  promotionThreeA: boolean;
  promotionName?: string;
  havePreserveNotComplete: boolean;
}

export interface ServiceTimetable {
  servicePreservePeriodList: { id: string; stageName: string; startTime: string; endTime: string }[];
  technicianUserRelationList: ServiceTechnician[];
}

type BoxGoodsArgument = JsonBack<MovedBoxGoods[]> | '';

export interface ServiceCards {
  /** By the card, a reservation's code or the mobile, else by the member; null for what isn't asked by. */
  queryUseServiceAndPreserve(
    condition: string | null,
    memberId: string | null,
    which: 'effective' | 'expire',
  ): ServiceCardQueryResult | [];
  /** Those of this shop, or of all. */
  queryServiceUser(code: '', thisShop: boolean): ServiceTechnician[];
  /** "true": the till begins with the technicians of its own shop. */
  getServiceWriteOff(nothing: ''): string;
  checkCardTypeUseTimeFlag(memberCardTypeId: string): { checkFlag: boolean; reason: string };
  queryServiceCardType(cardId: string): { type: string } & Partial<ServiceBoxDetail>;
  queryServiceCardDayCount(serviceNo: string): number;
  queryServiceCardAllCount(serviceNo: string): number;
  /** In yuan or uses. */
  queryServiceCardCurDayUse(cardId: string, shopId: string): number;

  /** `units`: ten thousand to a yuan and to a use, below 0 when a use is taken back. */
  useServiceByNo(
    serviceNo: string,
    units: string,
    technicianId: string,
    remarks: string,
    subTypeId: string,
    uses: string,
    boxGoods: BoxGoodsArgument,
  ): WrittenOff;
  useServiceAndPreserveByNo(
    serviceNo: string,
    units: string,
    technicianId: string,
    remarks: string,
    preserveId: string,
    subTypeId: string,
    isHeld: boolean,
    uses: string,
    boxGoods: BoxGoodsArgument,
  ): WrittenOff;

  /** The newest first. */
  queryServiceCardLogByNo(serviceNo: string): ServiceCardLog[];
  serviceBoxGoodsOutLog(logId: string): ServiceBoxGoods[];

  updateServiceNo(newNo: string, serviceNo: string): boolean;
  transferServiceCard(
    newMemberId: string,
    serviceNo: string,
    memberId: string,
    shopId: string,
    operatorId: string,
  ): boolean;
  /** Who may get a card. */
  getMemberInfo(condition: string): Member[];
  countIsHavePreserveNotComplete(serviceNo: string): ServiceTransferCheck;

  validateServiceInPromotion(serviceNo: string): { servicePromotionName?: string };
  /** 0: nothing comes back. */
  refundServiceCardPayMoney(serviceNo: string): 0 | ServiceRefundInfo;
  refundServiceCard(
    guideId: string,
    serviceNo: string,
    units: string,
    payWay: string,
    remarks: string,
    upToSalesAmount: boolean,
  ): Pick<ServiceWriteOffResult, 'memberId' | 'memberNo' | 'msName' | 'msMobile'>;

  /** Days are "yyyy-MM-dd". */
  searchPreserveRecord(
    begin: string,
    end: string,
    status: string,
    condition: string,
  ): { servicePreserveAuthList: ServicePreserve[]; userCategoryAuthList: { label: string }[] };
  getPreservePeriodAndTechnician(shopId: string, category: string, day: string): ServiceTimetable;
  saveChange(preserve: JsonBack<ServicePreserve>): boolean;
  canclePreserve(preserveId: string): boolean;
}

export interface ServiceCardDefService {
  /** An `info` "notallow" refuses. */
  isAllowCurrentShop(memberCardTypeId: string, officeId: string, purpose: 'use' | 'ret'): boolean;
}
