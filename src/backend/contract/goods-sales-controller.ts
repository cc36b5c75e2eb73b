import type { PromotionRelation } from './goods-package-controller';
import type { GoodsBaseRecord, SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type {
  AutoDepositGift,
  ChosenGifts,
  GiftGoodsEntry,
  PromotionAcctBookGift,
  PromotionEntry,
  PromotionResult,
  PromotionSelectResult,
  SaleInfo,
} from './promotion';
import type { JsonOrEmpty } from './settlement';

/** What an automatic discount changes on a line; an empty record leaves it as it is. */
export interface AutoDiscountGoods {
  dealPrice?: number;
  autoDiscount?: boolean;
  autoDisPromId?: string;
  promotionShare?: string;
  memberLevelPriceMap?: Record<string, number>;
}

/** One promotion of the shop, whether it fits the cart or not. */
export interface ShopPromotion {
  id: string;
  name: string;
  remarks: string;
  /** "yyyy-MM-dd" */
  startDate: string;
  endDate: string;
}

type Cart = JsonText<SalesGoodsLine[]>;
type Promotions = JsonText<PromotionEntry[]>;
/** The activity of a pre-sale; null in an ordinary sale. */
type Activity = JsonText<unknown> | null;

export interface GoodsSalesController {
  autoGetPromotionPrice(
    line: JsonText<Partial<SalesGoodsLine>>,
    memberId: string,
    superMemberId: string | null,
    departId: string | null,
    preSalesActivity: JsonOrEmpty<unknown>,
    preSalesOrderId: string,
  ): { autoDiscountGoods: AutoDiscountGoods };

  /** The promotions that fit the cart. */
  selectPromotion(
    sale: JsonText<SaleInfo>,
    cart: Cart,
    shown: Promotions,
    firstQuery: 0,
    activity: Activity,
    releasesOrder: boolean,
  ): { promotionShowList: PromotionEntry[] };
  /** The list comes with the entry as it was just chosen, or let go. */
  selectedPromotionProcess(
    promotions: Promotions,
    cart: Cart,
    sale: JsonText<SaleInfo>,
    promotionId: string,
  ): PromotionSelectResult<SalesGoodsLine, GiftGoodsEntry>;
  submitPromotion(
    cart: Cart,
    promotions: Promotions,
    gifts: JsonText<ChosenGifts<GiftGoodsEntry>>,
    sale: JsonText<SaleInfo>,
    activity: Activity,
  ): PromotionResult<SalesGoodsLine>;

  /** Whether so many units of a gift can be given; `gifts` are all those of its promotion. */
  checkRuleGiftItemNum(
    promotion: JsonText<PromotionEntry>,
    gift: JsonText<GiftGoodsEntry>,
    gifts: JsonText<GiftGoodsEntry[]>,
    sale: JsonText<SaleInfo>,
    cart: Cart,
    activity: Activity,
  ): { giftGoodsItem?: GiftGoodsEntry; mapAuto?: AutoDepositGift[] };
  /** A goods by its code, as a gift of the promotion. */
  checkRuleGiftGoods(
    code: string,
    promotion: JsonText<PromotionEntry>,
    gifts: JsonText<ChosenGifts<GiftGoodsEntry>>,
    sale: JsonText<SaleInfo>,
    cart: Cart,
    count: JsonText<number>,
    activity: Activity,
  ): { giftGoodsItem?: GiftGoodsEntry; mapAuto?: AutoDepositGift[] };
  /** Whether the gifts chosen may be given together. */
  checkRuleGiftGoodsNum(
    gifts: JsonText<ChosenGifts<GiftGoodsEntry>>,
    promotions: Promotions,
    cart: Cart,
    promotionId: string,
  ): { goodsSalesList: SalesGoodsLine[]; promotionSelectList: PromotionEntry[] };
  checkMemberPoints(
    points: string,
    promotions: Promotions,
    promotionId: string,
  ): { promotionSelectList: PromotionEntry[] };
  /** The number of a coupon on paper. */
  checkTicketNo(
    ticketNo: string,
    promotions: Promotions,
    cart: Cart,
    promotionId: string,
  ): { promotionSelectList: PromotionEntry[] };

  /** Whether the chosen promotions may still be used; an error refuses. */
  checkedPromUseLimit(relations: JsonText<PromotionRelation[]>, preSalesOrderId: string | null): unknown;
  /** The same of a stored sale that is still to be paid. */
  checkedPromMemberUseLimit(saleId: string, memberId: string, externalSaleNo: string): unknown;
  /** Whether the stored value can be given; an error refuses. */
  checkedPromAcctBook(gifts: JsonText<PromotionAcctBookGift[]>): unknown;

  findAllPromotionList(shopId: string): { AllpromotionList: ShopPromotion[] };
  /** Which of these promotions hold a goods, by its barcode, and the goods. */
  checkPromotionsByGoods(
    all: JsonText<ShopPromotion[]>,
    text: string,
  ): { promotionListCheckByGoods: ShopPromotion[]; goods?: GoodsBaseRecord[] };
  /** Tells the store of the cart; nobody waits for an answer. */
  dealSalesPromotion(sale: JsonText<SaleInfo>, cart: Cart): unknown;
}
