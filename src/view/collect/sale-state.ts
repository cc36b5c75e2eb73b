/**
 * The sale at hand: one record, made whole by `newSale`. The cashier screen holds one reactive record for its
 * whole life; a new sale is new content, never a row of single resets. What belongs to one business is one group,
 * made whole by one function; what most sales don't have is null. What outlives a sale stands in `sale-endings.ts`.
 *
 * The cart and its lines are changed by goods entry and cart editing; the totals follow by themselves. What belongs
 * to one payment attempt is a record of its own at the checkout. The current member is not in here: other screens
 * work with him too (`msMember` of the application).
 */
import type { GiftedCoupons, PromotionRelation } from '@/backend/contract/goods-package-controller';
import type {
  DepositDetail,
  GoodsBaseRecord,
  SalesGoodsLine,
  SecurityCodeRow,
} from '@/backend/contract/goods-record';
import type { HeldSaleHeader } from '@/backend/contract/held-sale';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { TicketRelations } from '@/backend/contract/member-ticket';
import type { GoodsAcctBook } from '@/backend/contract/ms-acct-book-utils';
import type {
  ChosenGifts,
  GiftGoodsEntry,
  PromotionAcctBookGift,
  PromotionEntry,
} from '@/backend/contract/promotion';
import type { RefundType } from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import type { Receiver } from '@/backend/contract/send-home';
import type { ServiceLine } from '@/backend/contract/service-line';
import type { Money } from '@/services/money';
import type { PickUp } from '@/services/places/pick-up-shops';
import { donePlace } from '@/services/sent-once';
import type { Delivery } from '@/view/delivery/delivery';
import type { HandedBack } from '@/view/exchange/handed-back';
import type { ReadGoods } from '@/view/refund/not-left-open';
import type { RefundHolder } from '@/view/refund/refund';
import type { SaleStage } from './saving/sale-stage';

export type { DepositDetail, GoodsBaseRecord, Member, SalesGoodsLine, SecurityCodeRow, ServiceLine };

/** How the screen sells; in a return it takes goods back. */
export type SellingMode = 'goods' | 'return' | 'service' | 'card' | 'pre_activity' | 'pre_goods';

/** One gift card of a card sale; its amount comes as a decimal text. */
export interface CardLine {
  cardNo?: string;
  cardCert?: string;
  cardName?: string;
  amount: string | number;
  checked?: boolean;
  guideId?: string;
}

/** The paid sale before this one, shown beside the empty cart. */
export interface LastOrder {
  salesDate: string;
  /** After cash rounding, and what that added or took. */
  totalPrice: number;
  gainsLoss: number;
  /** The advance of an order that was fetched. */
  paidBefore: number;
  /** What the customer got back, where the advance was worth more than the goods. */
  paidBack?: HandedOver;
  receivedMoney: number;
  /** Change that went to the member's card. */
  returnMemberMoney: number;
  msName: string | null;
  msMobile: string | null;
  totalCount: number;
  /** What the cashier reads while the till has no money for the sale yet. */
  owed?: string;
  /** Its customer pays it by himself. */
  selfPayNo?: string;
}

/** After a return or an exchange only the money that is handed over: other figures would mislead. */
export interface HandedOver {
  name: string;
  money: number;
  /** Of a return: when it was, and what went back beside that. */
  salesDate?: string;
  beside?: { name: string; money: number }[];
}

/** What the cart costs, in money units; its pieces; in yuan what it would cost at retail prices. */
export interface CartTotals {
  totalPrice: number;
  totalCount: number;
  totalOldPrice: number;
}

/** Serial and anti-counterfeit codes by goods id; the backend may still have to check them before the payment. */
interface SaleCodes {
  salesGoodsDetailExtendListData: Record<string, SecurityCodeRow[]>;
  verifyBottonCodeFlag: boolean;
}

export const newCodes = (): SaleCodes => ({ salesGoodsDetailExtendListData: {}, verifyBottonCodeFlag: true });

/** The guide of the whole sale; `inputStaff` is "[number]name" as typed and shown. */
export interface SaleGuide {
  inputStaff: string;
  salesmanId: string;
  staffNo: string;
  staffName: string;
}

export const newGuide = (): SaleGuide => ({ inputStaff: '', salesmanId: '', staffNo: '', staffName: '' });

export const saleGuide = ({ id, no, name }: Pick<GuideRecord, 'id' | 'no' | 'name'>): SaleGuide => ({
  inputStaff: `[${no}]${name}`,
  salesmanId: id,
  staffNo: no,
  staffName: name,
});

/** Where the goods go when the customer doesn't simply take them along. */
interface HandOver {
  /** They stay in the shop: the whole order, or single goods of it. */
  isDeposit: boolean;
  depositList: DepositDetail[];
  /** How they are handed out later; null before the payment has asked. */
  pickUp: PickUp | null;
  isSalesPick: boolean;
  /** They are sent home; null when they aren't. Each payment begins without. */
  delivery: Delivery | null;
  /** To whom they were to be sent, in a payment that was left. */
  wantedBy: Receiver | null;
}

export const newHandOver = (): HandOver => ({
  isDeposit: false,
  depositList: [],
  pickUp: null,
  isSalesPick: false,
  delivery: null,
  wantedBy: null,
});

/** Some goods of the sale stay in the shop, or all. */
export const isAnyDeposit = ({ handOver }: Sale): boolean =>
  handOver.isDeposit || handOver.depositList.length > 0;

/** Single goods stay in the shop, the others don't. */
export const isPartDeposit = ({ handOver }: Sale): boolean =>
  !handOver.isDeposit && handOver.depositList.length > 0;

/**
 * The promotions chosen for this cart, and all that an accepted choice has made of it: it comes as one record, and
 * goes as one.
 */
export interface SalePromotions {
  /** The list as it was last shown, with its marks. */
  promotionshowList: PromotionEntry[] | null;
  /** Which lines the promotions cover; null while none is chosen. */
  gpRelations: PromotionRelation[] | null;
  /** The gifts chosen, by promotion. */
  area_select_goods_list: ChosenGifts<GiftGoodsEntry>;
  /** Coupons that the sale gives, by class. */
  tickClassMap: GiftedCoupons | null;
  /** Stored value that it gives: as it is sent, and as it is shown. */
  promotionAcctBook: unknown[];
  showPromotionAcctBook: PromotionAcctBookGift[];
  /** The member's points that a promotion takes. */
  usedPointAmount: number;
}

export const newPromotions = (): SalePromotions => ({
  promotionshowList: [],
  gpRelations: null,
  area_select_goods_list: {},
  tickClassMap: null,
  promotionAcctBook: [],
  showPromotionAcctBook: [],
  usedPointAmount: 0,
});

/** The coupons that the packages in the cart earn their member, and the lines for which. */
interface PackageGifts {
  combinationPackageRelations: PromotionRelation[];
  combinationTicketPackageMap: GiftedCoupons;
}

export const newPackageGifts = (): PackageGifts => ({
  combinationPackageRelations: [],
  combinationTicketPackageMap: {},
});

/**
 * Chosen promotions or coupons have made way for a change. The payment says so until they are chosen anew, or a discount
 * is given by hand.
 */
interface Released {
  promotions: boolean;
  coupons: boolean;
}

export const newReleased = (): Released => ({ promotions: false, coupons: false });

/** What the store said of each coupon that was used. It counts while the coupon's line is in the cart. */
interface SaleCoupons {
  goodsTicketRelationList: TicketRelations;
  /** The number of each service coupon, by its id. */
  numbers: Record<string, string>;
}

export const newCoupons = (): SaleCoupons => ({ goodsTicketRelationList: {}, numbers: {} });

/** The member's cards that pay for certain goods of the cart. */
interface StoredValue {
  msAcctBookList: GoodsAcctBook[];
  totalGoodsMoney: number;
}

export const newStoredValue = (): StoredValue => ({ msAcctBookList: [], totalGoodsMoney: 0 });

/** A pre-sale order that this sale completes, with what was paid for it before. */
export interface PreSalesOrder {
  id: string;
  payMoney: number;
  pickNumberSum?: number;
  goodsPickedList?: { goodsId: string; barCode?: string; goodsName?: string; pickNumber: number }[];
  memberId?: string;
  remarks?: string;
  /** How it was closed: "POS" in the shop, "O2O" online. */
  exField11?: string;
}

/** Goods that come back. How far their refund has come hangs here too, in `sent`. */
export interface ReturnedGoods extends RefundHolder, ReadGoods {
  /** The sale that they were part of; null when nobody knows it. */
  sale: GoodsSales | null;
  scale: RefundType;
  /** The gift cards that each line of the sale had earned, with their worth. */
  giftCards: Record<string, Record<string, number>>;
  /** What was coming back when the cashier was warned that a platform may have paid for it already. */
  warnedOf: string;
  /** The sale can't come back here, and the cashier has gone where he can do something about it. */
  hasLedOn?: true;
  /** Other goods are taken for them. */
  exchange: Exchange | null;
}

/** Without a sale, until `content` tells of one. */
export const newReturn = (content: Partial<ReturnedGoods> = {}): ReturnedGoods => ({
  sale: null,
  scale: 'NOSALES',
  giftCards: {},
  warnedOf: '',
  readAt: donePlace(),
  exchange: null,
  sent: null,
  ...content,
});

/** First goods come back, then others are sold for them. */
export type Exchange = { page: 'refund'; handedBack: null } | { page: 'sales'; handedBack: HandedBack };

/** A sale that is put aside whole, with its customer. */
export interface KeptSale {
  sale: Partial<Sale>;
  goodsMember: Member | null;
  /** He had proved who he is. */
  proved: boolean;
}

/** Nothing waits, for nobody. */
export const newKeptSale = (): KeptSale => ({ sale: {}, goodsMember: null, proved: false });

export interface Sale {
  mode: SellingMode;
  /** The goods that were scanned before services or gift cards were sold. They come back with the mode's end. */
  waiting: KeptSale | null;

  /** The cart, and the lists that take its place in a service or card sale. */
  salesGoodsList: SalesGoodsLine[];
  salesServiceList: ServiceLine[];
  cardGoodsList: CardLine[];
  /** The member whose prices the services have, by his id; empty for nobody. */
  servicesFor: string;
  totals: CartTotals;
  codes: SaleCodes;

  guide: SaleGuide;
  handOver: HandOver;
  /** The cashier has marked it: these goods are given in exchange for others. */
  exchangeGoodsTag: boolean;

  promotions: SalePromotions;
  /** Promotions and automatic prices have made way for a discount by hand, which not every line may get. */
  awaitsDiscount: boolean;
  packageGifts: PackageGifts;
  coupons: SaleCoupons;
  released: Released;
  storedValue: StoredValue;
  /** The cart has prices of the member's paid membership, as the store found before the payment. */
  superMemberChecked: boolean;

  /** The activity that a pre-sale sells. */
  preSalesActivity: Record<string, unknown> | null;
  /** The pre-sale that has ended by itself, until the cashier was told. */
  endedPreSale: SellingMode | '';
  preSalesOrder: PreSalesOrder | null;
  returned: ReturnedGoods | null;

  /** The rights that were lent for its goods. Those for services, gift cards and returns wait under their business. */
  grants: GrantPermissionRecord[];

  /** The held sale from which the cart was taken. */
  tmpSalesId: string;
  /** Its goods were cleared all at once: the next ones may be another customer's. */
  isCleared: boolean;
  /** The member was asked for since the cart was empty last: nobody has to be told of him. */
  isMemberKnown: boolean;
  /** Who came with a held sale or an order, by their ids; null for a cart that began here. */
  cameWith: { memberId: string; guideId: string } | null;
  /** This cart was sent to be held, and nobody answered: its header, and the held sales that were there before. */
  unansweredHold: { header: HeldSaleHeader; known: string[] } | null;
  /** Checkout waits for the guide to be chosen. */
  collectContinue: boolean;
  /** How far the store has come with this cart; null before it was sent. */
  stage: SaleStage | null;
  lastOrder: LastOrder | HandedOver | null;
}

/** An empty sale of goods. */
export const newSale = (): Sale => ({
  mode: 'goods',
  waiting: null,
  salesGoodsList: [],
  salesServiceList: [],
  cardGoodsList: [],
  servicesFor: '',
  totals: { totalPrice: 0, totalCount: 0, totalOldPrice: 0 },
  codes: newCodes(),
  guide: newGuide(),
  handOver: newHandOver(),
  exchangeGoodsTag: false,
  promotions: newPromotions(),
  awaitsDiscount: false,
  packageGifts: newPackageGifts(),
  coupons: newCoupons(),
  released: newReleased(),
  storedValue: newStoredValue(),
  superMemberChecked: false,
  preSalesActivity: null,
  endedPreSale: '',
  preSalesOrder: null,
  returned: null,
  grants: [],
  tmpSalesId: '',
  isCleared: false,
  isMemberKnown: false,
  cameWith: null,
  unansweredHold: null,
  collectContinue: false,
  stage: null,
  lastOrder: null,
});

/** The advance on an order, or what the customer has handed back: it pays for the goods before any money does. */
export const paidBefore = ({ preSalesOrder, returned }: Sale): Money =>
  preSalesOrder?.payMoney ?? returned?.exchange?.handedBack?.credit ?? 0;

/** Puts a whole sale in the place of the one at hand; what `content` leaves out starts anew. */
export function replaceSale(sale: Sale, content: Partial<Sale> = {}): void {
  Object.assign(sale, { ...newSale(), ...content });
}

/** All that the store is told of the cart's promotions: those that were chosen, and what packages earn. */
export const promotionRelations = ({ promotions, packageGifts }: Sale): PromotionRelation[] => [
  ...(promotions.gpRelations ?? []),
  ...packageGifts.combinationPackageRelations,
];

export type AnyLine = SalesGoodsLine | ServiceLine | CardLine;

function baseListName({ mode }: Sale) {
  if (mode === 'service') return 'salesServiceList';
  return mode === 'card' ? 'cardGoodsList' : 'salesGoodsList';
}

/** The list that the mode works on. */
export const getBaseList = (sale: Sale): SalesGoodsLine[] | ServiceLine[] | CardLine[] =>
  sale[baseListName(sale)];

/** The other lists stay where they are while one is sold, and after it. */
export const listsOf = ({ salesServiceList, cardGoodsList, servicesFor }: Sale): Partial<Sale> => ({
  salesServiceList,
  cardGoodsList,
  servicesFor,
});

export const sellsGoods = ({ mode }: Sale): boolean => mode !== 'service' && mode !== 'card';

/** Goods of an earlier sale come back: no others may join them. */
export const isOfSale = ({ mode, returned }: Sale): boolean => mode === 'return' && Boolean(returned?.sale);

export const isPreSale = ({ mode }: Pick<Sale, 'mode'>): boolean =>
  mode === 'pre_activity' || mode === 'pre_goods';

/** A gift that the cashier gave by one click: merging, pricing and released promotions leave it alone. */
export const isClickSendGoods = (line: Partial<SalesGoodsLine>): boolean =>
  line.ispromotion === '1' && (line.manualDiscount === 'SEND' || line.disFlag === 'SEND');

/** The line on which the cashier stands; after a widened selection the last of them. */
export const checkedLine = (sale: Sale): SalesGoodsLine | undefined =>
  sale.salesGoodsList.findLast((line) => line.checked);

/** The same on whatever list is sold. */
export const chosenLine = (sale: Sale): AnyLine | undefined =>
  (getBaseList(sale) as AnyLine[]).findLast((line) => line.checked);
