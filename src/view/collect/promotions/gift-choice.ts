/** The gifts of one promotion, while they are chosen. The record is the dialog's own; only its confirmation counts. */

import { markRaw, reactive } from 'vue';
import { toJson } from '@/backend/contract';
import { PROMOTIONS } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { AutoDepositGift, GiftGoodsEntry, PromotionEntry } from '@/backend/contract/promotion';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { mayDeposit } from '../deposits/deposits';
import { apartFromQuantity } from '../goods/scanned-code';
import { activityOf, type Gift } from './promotion-business';
import { linesAfter, type PromotionDraft, type PromotionStep, withPromotion } from './promotion-draft';
import { shortageText } from './promotion-result';

export interface GiftChoice {
  readonly promotion: PromotionEntry;
  draft: PromotionDraft;
  /** How many gifts the promotion gives in all. */
  readonly giftsNum: number;
  /** More gifts can be searched for than the rule sets. */
  readonly searches: boolean;
  gifts: Gift[];
  /** What the shop has too few of, by goods. */
  shortages: AutoDepositGift[];
  /** Why the last key did nothing. */
  message: string;
}

export const newGiftChoice = ({ promotion, draft, giftsNum, ruleGifts }: PromotionStep): GiftChoice =>
  reactive({
    promotion,
    draft: markRaw(draft),
    giftsNum,
    shortages: [],
    message: '',
    gifts: ruleGifts.map((gift) => ({ ...gift })),
    searches: draft.business.hasStock && !(promotion.promotionType === '17' && promotion.detailGoodsId),
  }) as GiftChoice;

export const unitsOf = ({ draft }: GiftChoice, gift: Gift): number =>
  Number(Reflect.get(gift, draft.business.units) ?? 0);

const setUnits = ({ draft }: GiftChoice, gift: Gift, units: number) =>
  Reflect.set(gift, draft.business.units, units);

/** E-coupons among the services go with the others, but nobody chooses them. */
export const isOffered = (gift: Gift): boolean => gift.cardSalesType !== 'T';

export const chosenUnits = (choice: GiftChoice): number =>
  choice.gifts.filter(isOffered).reduce((sum, gift) => sum + unitsOf(choice, gift), 0);

const tooMany = ({ giftsNum }: GiftChoice) => `赠品项数量不能大于${giftsNum}`;

/** The store has the last word on each quantity. Null: it agrees. */
function refusalOf(choice: GiftChoice, gift: Gift): string | null {
  const { draft, promotion } = choice;
  const answer = draft.business.checkGift(draft, promotion, gift, choice.gifts);
  if (answer.end !== 'done') return refusalIn(answer);
  const { giftGoodsItem, giftServiceItem, mapAuto = [] } = answer.data ?? {};
  if (giftGoodsItem) Object.assign(gift, { dealPrice: giftGoodsItem.dealPrice });
  if (giftServiceItem) Object.assign(gift, { transactionPrice: giftServiceItem.transactionPrice });
  const others = choice.shortages.filter(({ goodsId }) => goodsId !== gift.goodsId);
  choice.shortages = unitsOf(choice, gift) > 0 ? [...others, ...mapAuto.slice(0, 1)] : others;
  return null;
}

export function addUnit(choice: GiftChoice, gift: Gift): void {
  if (chosenUnits(choice) >= choice.giftsNum) {
    choice.message = tooMany(choice);
    return;
  }
  setUnits(choice, gift, unitsOf(choice, gift) + 1);
  const refusal = refusalOf(choice, gift);
  if (refusal !== null) setUnits(choice, gift, unitsOf(choice, gift) - 1);
  choice.message = refusal ?? '';
}

/** Fewer gifts are never refused. A gift that the rule doesn't set leaves the list with its last unit. */
export function takeUnit(choice: GiftChoice, gift: Gift): void {
  if (unitsOf(choice, gift) <= 0) return;
  setUnits(choice, gift, unitsOf(choice, gift) - 1);
  refusalOf(choice, gift);
  choice.message = '';
  dropWithoutUnits(choice, gift);
}

function dropWithoutUnits(choice: GiftChoice, gift: Gift): void {
  const isSet = 'ruleGiftFlag' in gift ? gift.ruleGiftFlag : !choice.draft.business.hasStock;
  if (unitsOf(choice, gift) <= 0 && !isSet) choice.gifts = choice.gifts.filter((other) => other !== gift);
}

/** A number beyond what the other gifts leave is cut down to that. */
export function typeUnits(choice: GiftChoice, gift: Gift, typed: number): void {
  const left = choice.giftsNum - (chosenUnits(choice) - unitsOf(choice, gift));
  setUnits(choice, gift, Math.min(typed, left));
  const refusal = refusalOf(choice, gift);
  choice.message = refusal ?? (typed > left ? tooMany(choice) : '');
  dropWithoutUnits(choice, gift);
}

const SHORT = '当前赠品库存不足,请手动选择赠品数量';

/**
 * Where the rule sets one gift, the shop may have it given at once, as often as allowed. Null: the cashier chooses, and
 * reads why.
 */
export async function givenAtOnce(choice: GiftChoice): Promise<PromotionDraft | null> {
  const [gift, ...others] = choice.gifts;
  if (!gift || others.length > 0 || !choice.draft.business.hasStock || !setting('isAutoSendProGoods'))
    return null;
  setUnits(choice, gift, choice.giftsNum);
  const refusal = refusalOf(choice, gift);
  const draft = refusal === null ? await confirmed(choice) : null;
  if (draft) return draft;
  setUnits(choice, gift, 0);
  choice.shortages = [];
  choice.message = refusal ?? (choice.message || SHORT);
  return null;
}

/** Adds what was typed or scanned: "3*1184" is three units. True when the field has done its work. */
export async function searchGift(choice: GiftChoice, text: string): Promise<boolean> {
  const { condition, count = 1 } = apartFromQuantity(text.trim());
  if (!condition) {
    choice.message = '商品条码不能为空';
    return false;
  }
  if (chosenUnits(choice) + count > choice.giftsNum) {
    choice.message = `赠品数量不能大于${choice.giftsNum}`;
    warn('输入数量不能大于可赠数量');
    return false;
  }
  const { promotion, draft } = choice;
  const answer = answerTo([
    PROMOTIONS,
    'checkRuleGiftGoods',
    condition,
    toJson(promotion),
    toJson({ [promotion.id]: choice.gifts as GiftGoodsEntry[] }),
    toJson(draft.info),
    toJson(draft.lines as SalesGoodsLine[]),
    toJson(count),
    activityOf(draft),
  ]);
  if (answer.end !== 'done') {
    warn(refusalIn(answer), { kind: 'error' });
    return false;
  }
  const { giftGoodsItem: found, mapAuto = [] } = answer.data ?? {};
  if (mapAuto.length > 0 && !(await acceptsShortage(mapAuto))) return false;
  if (!found) {
    showBox({ text: shortageText(mapAuto, false) || answer.info || '没有查找到数据', kind: 'error' });
    return false;
  }
  const known = choice.gifts.find(({ goodsId }) => goodsId === found.goodsId);
  const salesNumber = (known ? unitsOf(choice, known) : 0) + count;
  if (known) {
    Object.assign(known, { quantity: found.quantity, dealPrice: found.dealPrice, salesNumber });
    choice.gifts = [known, ...choice.gifts.filter((gift) => gift !== known)];
  } else choice.gifts = [...choice.gifts, { ...found, salesNumber }];
  choice.draft = markRaw({ ...draft, list: withPromotion(draft.list, promotion.id, { realChecked: true }) });
  choice.message = '';
  return true;
}

/** Gifts that are short can wait here for a member. Where they can't, they aren't given at all. */
async function acceptsShortage(gifts: AutoDepositGift[]): Promise<boolean> {
  const text = shortageText(gifts, mayDeposit());
  if (!mayDeposit()) {
    warn(text, { kind: 'error' });
    return false;
  }
  return agreesTo({ title: '操作提示', text, kind: 'warning', cancel: '取消', noEscape: true });
}

/** The draft with these gifts. Null: the choice goes on, and the message says why. */
export async function confirmed(choice: GiftChoice): Promise<PromotionDraft | null> {
  const { draft, promotion } = choice;
  const { business } = draft;
  if (choice.gifts.every((gift) => unitsOf(choice, gift) <= 0)) {
    showBox({ title: '操作提示', text: '请至少添加一个赠品或者点击取消赠送', kind: 'info' });
    return null;
  }
  const toDeposit = choice.shortages.filter(({ giftDepositNumber }) => giftDepositNumber > 0);
  if (toDeposit.length > 0 && !mayDeposit()) {
    choice.message = shortageText(toDeposit, false);
    return null;
  }
  if (toDeposit.length > 0 && !(await acceptsShortage(toDeposit))) return null;
  const chosen = { [promotion.id]: choice.gifts.map((gift) => ({ ...gift })) };
  // For services the store takes the gifts of one promotion only.
  const gifts = business.hasStock ? { ...draft.gifts, ...chosen } : chosen;
  const answer = business.confirmGifts({ ...draft, gifts }, promotion.id);
  if (answer.end !== 'done' || !answer.data?.promotionSelectList.length) {
    choice.message = refusalIn(answer) ?? '请求失败';
    return null;
  }
  const { goodsSalesList, promotionSelectList } = answer.data;
  return { ...draft, gifts, lines: linesAfter(draft, goodsSalesList), list: promotionSelectList };
}
