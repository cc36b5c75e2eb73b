/** What sets promotions of goods and of services apart. All else about them is the same. */

import { toRaw } from 'vue';
import { toJson } from '@/backend/contract';
import { PROMOTIONS, SERVICE_PROMOTIONS } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type {
  AutoDepositGift,
  ChosenGifts,
  GiftGoodsEntry,
  GiftServiceEntry,
  PromotionEntry,
  PromotionResult,
  PromotionSelectResult,
  SaleInfo,
} from '@/backend/contract/promotion';
import type { ServiceLine } from '@/backend/contract/service-line';
import { type Answer, answerTo } from '@/core/calls/backend';
import { costOf } from '@/services/goods/goods-cost';
import { withOwnIds } from '@/view/pay/payable';
import type { Sale } from '../sale-state';

export type Line = SalesGoodsLine | ServiceLine;
export type Gift = GiftGoodsEntry | GiftServiceEntry;

/** What the store is told with every question: lines, list and gifts are the dialog's own, not those of the sale. */
export interface Choice<L = Line, G = Gift> {
  /**
   * Also carries `usedPointAmount`, which `withPoints` sets and `settledDraft` puts back to 0 once
   * no chosen promotion takes points.
   */
  info: SaleInfo;
  /** The activity of a pre-sale. */
  activity: Sale['preSalesActivity'];
  lines: L[];
  list: PromotionEntry[];
  /**
   * Keyed by promotion id, so letting a promotion go means dropping its one key, as `toggled`
   * does.
   */
  gifts: ChosenGifts<G>;
}

/** What a gift costs now, and what the shop is short of. */
interface CheckedGift {
  giftGoodsItem?: GiftGoodsEntry;
  giftServiceItem?: GiftServiceEntry;
  /**
   * Empty or absent when nothing is short; `refusalOf` keeps just the first entry, and only while
   * the gift still has units.
   */
  mapAuto?: AutoDepositGift[];
}

/**
 * The members that take a choice or lines are declared as methods on purpose: TypeScript compares
 * method parameters loosely, so `goods` and `services` may each accept their own narrower line and
 * gift types. Written as function properties, they would fail under strict function types. Nothing
 * checks the match at run time, so a draft must keep the business it was made with.
 */
export interface PromotionBusiness {
  caption: '商品促销' | '服务促销';
  /** What the customer gives coupons up for. */
  reason: '选择促销' | '服务促销';
  /** Under which keys other programs read the list as it was queried. */
  snapshot: { valid: string; invalid: string };
  /** The field that holds the units of a gift. */
  units: 'salesNumber' | 'cardNumber';
  /** Gifts are goods on a shelf, which can be searched for and run out. */
  hasStock: boolean;
  lines(sale: Sale): Line[];
  total(lines: Line[]): number;
  select(choice: Choice): Answer<{ promotionShowList: PromotionEntry[] }>;
  /**
   * The list must already hold the new tick for `id`, since `toggled` flips it before asking. An
   * absent or empty `goodsSalesList` in the answer leaves the lines as they were.
   */
  choose(choice: Choice, id: string): Answer<PromotionSelectResult<Line, Gift>>;
  submit(choice: Choice): Answer<PromotionResult<Line>>;
  checkGift(choice: Choice, promotion: PromotionEntry, gift: Gift, gifts: Gift[]): Answer<CheckedGift>;
  confirmGifts(choice: Choice, id: string): Answer<ConfirmedGifts>;
}

interface ConfirmedGifts {
  goodsSalesList?: Line[];
  promotionSelectList: PromotionEntry[];
}

type GoodsChoice = Choice<SalesGoodsLine, GiftGoodsEntry>;
type ServiceChoice = Choice<ServiceLine, GiftServiceEntry>;

/**
 * A missing activity goes through as it is instead of becoming the JSON text "null".
 */
export const activityOf = ({ activity }: Pick<Choice, 'activity'>) => activity && toJson<unknown>(activity);

const goods: PromotionBusiness = {
  caption: '商品促销',
  reason: '选择促销',
  snapshot: { valid: 'current_promotion_vaild_list', invalid: 'current_promotion_invaild_list' },
  units: 'salesNumber',
  hasStock: true,
  lines: ({ salesGoodsList }) => withOwnIds(toRaw(salesGoodsList)),
  total: (lines: SalesGoodsLine[]) => costOf(lines),
  select(choice: GoodsChoice) {
    const { info, lines, list } = choice;
    // Only null counts as having no pre-sale order here.
    const releasesOrder = info.preSalesId !== null;
    const asked = [toJson(info), toJson(lines), toJson(list), 0, activityOf(choice), releasesOrder] as const;
    return answerTo([PROMOTIONS, 'selectPromotion', ...asked]);
  },
  choose: ({ list, lines, info }: GoodsChoice, id) =>
    answerTo([PROMOTIONS, 'selectedPromotionProcess', toJson(list), toJson(lines), toJson(info), id]),
  submit(choice: GoodsChoice) {
    const { lines, list, gifts, info } = choice;
    const asked = [toJson(lines), toJson(list), toJson(gifts), toJson(info), activityOf(choice)] as const;
    return answerTo([PROMOTIONS, 'submitPromotion', ...asked]);
  },
  // `gift` already holds the units being tried, and so does its entry in `gifts`; the caller takes
  // them back on a refusal.
  checkGift(choice: GoodsChoice, promotion, gift: GiftGoodsEntry, gifts: GiftGoodsEntry[]) {
    const sale = [toJson(choice.info), toJson(choice.lines), activityOf(choice)] as const;
    const asked = [toJson(promotion), toJson(gift), toJson(gifts)] as const;
    return answerTo([PROMOTIONS, 'checkRuleGiftItemNum', ...asked, ...sale]);
  },
  confirmGifts: ({ gifts, list, lines }: GoodsChoice, id) =>
    answerTo([PROMOTIONS, 'checkRuleGiftGoodsNum', toJson(gifts), toJson(list), toJson(lines), id]),
};

const services: PromotionBusiness = {
  caption: '服务促销',
  reason: '服务促销',
  snapshot: {
    valid: 'current_service_promotion_vaild_list',
    invalid: 'current_service_promotion_invaild_list',
  },
  units: 'cardNumber',
  hasStock: false,
  // Each line is copied, so setting a field on a draft's line doesn't reach the sale.
  lines: ({ salesServiceList }) => salesServiceList.map((line) => ({ ...line })),
  // The discount is per unit: a price of 100 less 20, with 3 units, adds 240. No lines give 0.
  total: (lines: ServiceLine[]) =>
    lines.reduce(
      (sum, { price, discountPrice, cardNumber }) => sum + (price - discountPrice) * cardNumber,
      0,
    ),
  select: ({ info, lines, list }: ServiceChoice) =>
    answerTo([SERVICE_PROMOTIONS, 'selectPromotion', toJson(info), toJson(lines), toJson(list), '0']),
  // Without `goodsSalesList`, `linesAfter` falls back to the lines of the draft. An answer that
  // isn't done, or has no data, passes unchanged, so `whyNothing` can still read the reason from
  // it.
  choose({ list, lines, info }: ServiceChoice, id) {
    const asked = [toJson(list), toJson(lines), toJson(info), id] as const;
    const answer = answerTo([SERVICE_PROMOTIONS, 'selectedPromotionProcess', ...asked]);
    // Services cost what they did until the choice is submitted.
    return answer.end === 'done' && answer.data
      ? { ...answer, data: { ...answer.data, goodsSalesList: undefined } }
      : answer;
  },
  submit: ({ lines, list, gifts, info }: ServiceChoice) =>
    answerTo([
      SERVICE_PROMOTIONS,
      'submitPromotion',
      toJson(lines),
      toJson(list),
      toJson(gifts),
      toJson(info),
    ]),
  // The store gets neither the cart nor the sale here; the unused first parameter only holds its
  // place in the shared signature.
  checkGift: (_choice, promotion, gift: GiftServiceEntry, gifts: GiftServiceEntry[]) =>
    answerTo([SERVICE_PROMOTIONS, 'checkRuleGiftItemNum', toJson(promotion), toJson(gift), toJson(gifts)]),
  // `gifts` holds the one promotion's entry only, because `confirmed` leaves out the others where
  // `hasStock` is false.
  confirmGifts: ({ gifts, list, lines }: ServiceChoice, id) =>
    answerTo([
      SERVICE_PROMOTIONS,
      'checkRuleGiftServicesNum',
      toJson(gifts),
      toJson(list),
      toJson(lines),
      id,
    ]),
};

/**
 * Every mode other than 'service' gets the goods side, returns included.
 */
export const businessOf = ({ mode }: Sale): PromotionBusiness => (mode === 'service' ? services : goods);
