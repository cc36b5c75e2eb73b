/*
 * Types the calls that price the lines of a service sale and apply promotions to them. Lines,
 * promotions and gifts go in as JSON text, while the answers are typed as plain records. The
 * entries that `selectPromotion` lists have the type that the later calls take back as
 * `Promotions`.
 */
import type { JsonText } from './json-text';
import type {
  ChosenGifts,
  GiftServiceEntry,
  PromotionEntry,
  PromotionResult,
  PromotionSelectResult,
  SaleInfo,
} from './promotion';
import type { ServiceDiscount, ServiceLine } from './service-line';

type Services = JsonText<ServiceLine[]>;
type Promotions = JsonText<PromotionEntry[]>;

/** Promotions of services, as `GoodsSalesController` has them for goods. */
export interface ServiceSalesController {
  /** What a member pays for the service without any choice of his. */
  autoGetPromotionPrice(
    service: JsonText<ServiceLine>,
    memberId: string,
    superMemberId: string | null,
    salesDepartId: string,
  ): { autoDiscountService: ServiceDiscount };
  selectPromotion(
    sale: JsonText<SaleInfo>,
    services: Services,
    shown: Promotions,
    firstQuery: '0',
  ): { promotionShowList: PromotionEntry[] };
  /**
   * Promotions come before services here, but after them in `submitPromotion`.
   */
  selectedPromotionProcess(
    promotions: Promotions,
    services: Services,
    sale: JsonText<SaleInfo>,
    promotionId: string,
  ): PromotionSelectResult<ServiceLine, GiftServiceEntry>;
  /**
   * Takes the chosen gifts of the whole sale, not one promotion's id.
   */
  submitPromotion(
    services: Services,
    promotions: Promotions,
    gifts: JsonText<ChosenGifts<GiftServiceEntry>>,
    sale: JsonText<SaleInfo>,
  ): PromotionResult<ServiceLine>;
  /**
   * `giftServiceItem` may be absent from the answer, so test for it before use.
   */
  checkRuleGiftItemNum(
    promotion: JsonText<PromotionEntry>,
    gift: JsonText<GiftServiceEntry>,
    gifts: JsonText<GiftServiceEntry[]>,
  ): { giftServiceItem?: GiftServiceEntry };
  checkRuleGiftServicesNum(
    gifts: JsonText<ChosenGifts<GiftServiceEntry>>,
    promotions: Promotions,
    services: Services,
    promotionId: string,
  ): { promotionSelectList: PromotionEntry[] };
}
