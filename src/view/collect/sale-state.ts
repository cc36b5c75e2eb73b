/**
 * The sale at hand: one record, made whole by `newSale`. The cashier screen holds one reactive record for its
 * whole life; a new sale is new content (`replaceSale`), never a row of single resets.
 *
 * Who changes what:
 * - The cart and its lines: goods entry and cart editing. Line totals, `totalPrice` and `totalCount` follow by
 *   themselves from quantities and deal prices, so nobody else writes them.
 * - Checkout reads everything. It writes the deposit and delivery marks, `saleInfo` and the pay shares of the
 *   lines. What belongs to one payment attempt is a record of its own there.
 * - Saving ends a paid sale with `resetSale`.
 * - Held sales put a recalled sale in place with `replaceSale`.
 *
 * The current member is not in here: other screens work with him too (`msMember` of the application).
 */
import type {
  DepositDetail,
  GoodsBaseRecord,
  SalesGoodsLine,
  SecurityCodeRow,
} from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { datafomat } from '@/core/dates';
import type { SaleStage } from './saving/sale-stage';

export type { DepositDetail, GoodsBaseRecord, Member, SalesGoodsLine, SecurityCodeRow };

/** How the screen sells. With every mode off it sells goods. */
export interface SaleModes {
  returnMode: boolean;
  /** The return is made against an earlier sale. */
  returnOrder: boolean;
  /** Against an earlier sale: part of it, or all of it. */
  returnScale: '' | 'some' | 'all';
  serviceModel: boolean;
  cardMode: boolean;
  preActivityModel: boolean;
  preGoodsModel: boolean;
}

export const newModes = (): SaleModes => ({
  returnMode: false,
  returnOrder: false,
  returnScale: '',
  serviceModel: false,
  cardMode: false,
  preActivityModel: false,
  preGoodsModel: false,
});

type ExclusiveMode = 'returnMode' | 'serviceModel' | 'cardMode' | 'preActivityModel' | 'preGoodsModel';

/** The modes exclude each other. */
export const modesWith = (mode: ExclusiveMode): SaleModes => ({ ...newModes(), [mode]: true });

/** What the backend is told about the sale with every promotion and coupon call. */
export interface SaleInfo {
  salesdepartId: string;
  cashierId: string;
  memberId: string | null;
  remainPointAmount: number | null;
  usedPointAmount?: number;
  /** When the sale began, "yyyy-MM-dd HH:mm:ss". */
  salesDate: string;
  superMemberId?: string | null;
  superInstanceId?: string | null;
  authenticLevelId?: string | null;
  developGuiderId?: string | null;
  belongGuiderId?: string | null;
  remarks?: string;
  showCurrentDeposit?: boolean;
  desShopValue?: unknown;
  preSalesId?: string | null;
  totalPrice?: number;
}

/** A released pre-sale order. */
export interface PreSalesOrder {
  id: string;
  payMoney?: number;
  pickNumberSum?: number;
  goodsPickedList?: { goodsId: string; barCode?: string; goodsName?: string; pickNumber: number }[];
  [key: string]: unknown;
}

/** One service of a service sale. */
export interface ServiceLine {
  id?: string;
  cardName?: string;
  price: number;
  discountPrice: number;
  transactionPrice: number;
  cardNumber: number;
  /** The line stands for a coupon. */
  ticketId?: string;
  checked?: boolean;
  guideId?: string;
  [key: string]: unknown;
}

/** One gift card of a card sale; its amount comes as a decimal text. */
export interface CardLine {
  cardNo?: string;
  amount: string | number;
  checked?: boolean;
  guideId?: string;
  [key: string]: unknown;
}

/** One entry of the promotion choice. */
export interface PromotionChoice {
  realChecked?: boolean;
  [key: string]: unknown;
}

/** The paid sale before this one, shown beside the empty cart. */
export interface LastOrder {
  salesDate: string;
  totalPriceAll: number;
  totalPrice: number;
  receivedMoney: number;
  /** Change that went to the member's card. */
  returnMemberMoney: number;
  salesPointAmount: number;
  msName: string | null;
  msMobile: string | null;
  totalCount: number;
}

export interface Sale {
  collect_index: SaleModes;

  /** The cart, and the lists that take its place in a service or card sale. */
  salesGoodsList: SalesGoodsLine[];
  salesServiceList: ServiceLine[];
  cardGoodsList: CardLine[];
  /** Serial and anti-counterfeit codes by goods id. */
  salesGoodsDetailExtendListData: Record<string, SecurityCodeRow[]>;
  /** The backend still has to check those codes before the next payment. */
  verifyBottonCodeFlag: boolean;

  /** What the cart costs, in money units; its pieces; in yuan what it would cost at retail prices. */
  totalPrice: number;
  totalCount: number;
  totalOldPrice: number;

  /** The guide of the whole sale; `inputStaff` is "[number]name" as typed and shown. */
  inputStaff: string;
  salesmanId: string;
  staffNo: string;
  staffName: string;
  /** Checkout waits for the guide to be chosen. */
  collectContinue: boolean;

  /** The member as looked up, and the member for whom the goods are bought. */
  msMemberQryData: Member | null;
  goodsMember: Member | null;

  /** Goods that stay in the shop: the whole order, or single lines. */
  isDeposit: boolean;
  showCurrentDeposit: boolean;
  isPartDeposit: boolean;
  depositList: DepositDetail[];
  isSalesPick: boolean;
  isSendHome: boolean;

  /** Promotions. 0 in `promotionShowFlag` means that they have to be asked for again. */
  promotionshowList: PromotionChoice[] | null;
  promotionServiceshowList: PromotionChoice[] | null;
  promotionshowInvaildList: unknown[] | null;
  promotionShowFlag: number;
  gpRelations: unknown;
  area_select_goods_list: Record<string, unknown[]>;
  isCustomer: boolean;
  isCustomerDiscount: boolean;

  /** Coupons: used on lines, sent with the sale, tied to goods packages. */
  ticketIdList: string;
  goodsTicketRelationList: Record<string, unknown>;
  sendtickList: unknown[] | null;
  tickClassMap: Record<string, unknown> | null;
  combinationPackageRelations: unknown[];
  combinationTicketPackageMap: Record<string, unknown>;

  /** Stored value: given by promotions, and the member's goods cards applied to the cart. */
  showPromotionAcctBook: unknown[];
  promotionAcctBook: unknown[];
  promotionAcctBookAmount: number;
  msAcctBook: { isShow: boolean; isUse: boolean; list?: unknown[] };
  totalGoodsMoney: number;

  /** Pre-sale: the activity sold, or the order now completed with what was paid for it before. */
  preSalesActivity: Record<string, unknown> | null;
  preGoodsSalesFlag: boolean;
  preSalesOrder: PreSalesOrder | null;
  prePayMoney: number;

  /** Return: number and header of the earlier sale. */
  return_number: string;
  salesGoods: Record<string, unknown> | null;
  refundType: '' | 'FULL' | 'PART' | 'NOSALES';

  /** Return and exchange: the page shown, the credit for the goods taken back, and their sale. */
  openExchangePayFlag: boolean;
  openExchangeType: '' | 'refund' | 'sales';
  exchangePayMoney: number;
  exchangeSalesNumber: number;
  oriExchangeGoodsSales: Record<string, unknown> | null;
  /** Its lines, with the units that come back, and its guide. */
  oriExchangeGoodsSalesDetailList: SalesGoodsLine[];
  oriExchangeInputStaff: string;
  oriExchangeStaffNo: string;

  /** The held sale from which the cart was taken. */
  tmpSalesId: string;
  saleInfo: SaleInfo;
  /** How far the store has come with this cart; null before it was sent. */
  stage: SaleStage | null;
  lastOrder: LastOrder | null;
}

/** An empty sale of goods for the operator and the member present. */
export const newSale = (): Sale => ({
  collect_index: newModes(),

  salesGoodsList: [],
  salesServiceList: [],
  cardGoodsList: [],
  salesGoodsDetailExtendListData: {},
  verifyBottonCodeFlag: true,

  totalPrice: 0,
  totalCount: 0,
  totalOldPrice: 0,

  inputStaff: '',
  salesmanId: '',
  staffNo: '',
  staffName: '',
  collectContinue: false,

  msMemberQryData: null,
  goodsMember: null,

  isDeposit: false,
  showCurrentDeposit: false,
  isPartDeposit: false,
  depositList: [],
  isSalesPick: false,
  isSendHome: false,

  promotionshowList: [],
  promotionServiceshowList: [],
  promotionshowInvaildList: null,
  promotionShowFlag: 0,
  gpRelations: null,
  area_select_goods_list: {},
  isCustomer: false,
  isCustomerDiscount: false,

  ticketIdList: '',
  goodsTicketRelationList: {},
  sendtickList: null,
  tickClassMap: null,
  combinationPackageRelations: [],
  combinationTicketPackageMap: {},

  showPromotionAcctBook: [],
  promotionAcctBook: [],
  promotionAcctBookAmount: 0,
  msAcctBook: { isShow: false, isUse: false },
  totalGoodsMoney: 0,

  preSalesActivity: null,
  preGoodsSalesFlag: false,
  preSalesOrder: null,
  prePayMoney: 0,

  return_number: '',
  salesGoods: null,
  refundType: '',

  openExchangePayFlag: false,
  openExchangeType: '',
  exchangePayMoney: 0,
  exchangeSalesNumber: 0,
  oriExchangeGoodsSales: null,
  oriExchangeGoodsSalesDetailList: [],
  oriExchangeInputStaff: '',
  oriExchangeStaffNo: '',

  tmpSalesId: '',
  saleInfo: newSaleInfo(),
  stage: null,
  lastOrder: null,
});

export const newSaleInfo = (): SaleInfo => ({
  salesdepartId: app.currentUser?.officeId ?? '',
  cashierId: app.currentUser?.id ?? '',
  memberId: app.msMember?.id ?? null,
  remainPointAmount: app.msMember?.remainPointAmount ?? null,
  usedPointAmount: 0,
  salesDate: datafomat(new Date(), 'YYYY-MM-DD HH:mm:ss'),
});

/** Puts a whole sale in the place of the one at hand; what `content` leaves out starts anew. */
export function replaceSale(sale: Sale, content: Partial<Sale> = {}): void {
  Object.assign(sale, newSale(), content);
}

/** After a paid sale: the next customer, in the same mode of selling. The member leaves with his sale. */
export function resetSale(sale: Sale, lastOrder: LastOrder | null = null): void {
  app.msMember = null;
  app.superMemberId = '';
  app.superInstanceId = '';
  const { collect_index, preSalesActivity } = sale;
  replaceSale(sale, { collect_index, preSalesActivity, lastOrder });
}

/** The list that the mode works on. */
export function getBaseList(sale: Sale): SalesGoodsLine[] | ServiceLine[] | CardLine[] {
  if (sale.collect_index.serviceModel) return sale.salesServiceList;
  if (sale.collect_index.cardMode) return sale.cardGoodsList;
  return sale.salesGoodsList;
}

export const sellsGoods = ({ collect_index }: Sale): boolean =>
  !collect_index.serviceModel && !collect_index.cardMode;

/** A gift that the cashier gave by one click: merging, pricing and released promotions leave it alone. */
export const isClickSendGoods = (line: Partial<SalesGoodsLine>): boolean =>
  line.ispromotion === '1' && (line.manualDiscount === 'SEND' || line.disFlag === 'SEND');

/** The line on which the cashier stands; after a widened selection the last of them. */
export const checkedLine = (sale: Sale): SalesGoodsLine | undefined =>
  sale.salesGoodsList.findLast((line) => line.checked);
