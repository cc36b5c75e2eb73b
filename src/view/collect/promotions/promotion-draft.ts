/**
 * The choice of promotions while their list is open. A draft is never changed: each answer of the store makes a new one,
 * and whatever is refused or given up leaves the one before. The sale learns of it when the whole choice is accepted.
 */

import { toJson } from '@/backend/contract';
import { PROMOTIONS } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { PROMOTION_STEPS, type PromotionEntry } from '@/backend/contract/promotion';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { combinedRelease, couponRelease, release, releaseServices } from '../cart/releases';
import { saleInfo } from '../sale-info';
import { isPreSale, type Sale } from '../sale-state';
import { businessOf, type Choice, type Gift, type Line, type PromotionBusiness } from './promotion-business';

export interface PromotionDraft extends Choice {
  readonly business: PromotionBusiness;
  /** Points or a paper coupon have come since the store last priced the lines. */
  readonly isUnpriced: boolean;
}

/** The sale as it would be without its coupons. Null: the customer keeps them. The sale itself stays as it is. */
export async function withoutCoupons(sale: Sale): Promise<Sale | null> {
  const { reason } = businessOf(sale);
  const copy = copyOf(sale);
  const isFree = await (sale.mode === 'service'
    ? releaseServices(copy, 'coupons', reason)
    : release(copy, couponRelease, { reason }));
  return isFree ? copy : null;
}

const copyOf = (sale: Sale): Sale => ({
  ...sale,
  salesGoodsList: sale.salesGoodsList.map((line) => ({ ...line })),
});

export function newDraft(sale: Sale): PromotionDraft {
  const business = businessOf(sale);
  const { promotionshowList, area_select_goods_list } = sale.promotions;
  return {
    business,
    info: saleInfo(sale),
    activity: isPreSale(sale) ? sale.preSalesActivity : null,
    lines: business.lines(sale),
    list: promotionshowList ?? [],
    gifts: area_select_goods_list,
    isUnpriced: false,
  };
}

/** The choice begins anew, without any promotion. */
export function emptiedDraft(sale: Sale, { list }: PromotionDraft): PromotionDraft {
  const copy = copyOf(sale);
  release(copy, { ...combinedRelease, merge: 'no', deposits: 'keep' }, null);
  return {
    ...newDraft(copy),
    list: list.map((entry) => ({ ...entry, realChecked: '', disabled: false })),
  };
}

/** Why the store has told nothing; a good answer without data may say so too. */
export const whyNothing = (answer: Answer<unknown>): string =>
  refusalIn(answer) ?? ((answer.end === 'done' && answer.info) || '请求失败');

/** Asks which promotions fit. Where the store doesn't say whether one is chosen, it stays as it was. */
export function queried(draft: PromotionDraft): Answer<PromotionDraft> {
  const answer = draft.business.select(draft);
  if (answer.end !== 'done' || !answer.data) return { ...answer, data: null } as Answer<PromotionDraft>;
  const list = answer.data.promotionShowList ?? [];
  const wasChosen = new Map(draft.list.map(({ id, realChecked }) => [id, realChecked]));
  const marked = list.map((entry) => {
    const isChosen = entry.realChecked ?? wasChosen.get(entry.id);
    return { ...entry, realChecked: isChosen || ('' as const) };
  });
  return { ...answer, data: { ...draft, list: marked } };
}

/** What a promotion may ask of the cashier. One that gives coupons asks nothing. */
const stepKinds = ['paperCoupon', 'gifts', 'points', 'services'] as const;
type StepKind = (typeof stepKinds)[number];

/** What the cashier has to do before the promotion counts. When he gives it up, the draft before stays. */
export interface PromotionStep {
  kind: StepKind;
  promotion: PromotionEntry;
  /** The lines are priced with the promotion; in the list it isn't chosen yet. */
  draft: PromotionDraft;
  giftsNum: number;
  ruleGifts: Gift[];
  pointRatio: number;
}

interface Toggled {
  /** As it is now; the one before when the store has refused. */
  draft: PromotionDraft;
  step: PromotionStep | null;
  /** What the store has to say about it. */
  notices: BoxOptions[];
}

/** The list, in which one promotion has changed. */
export const withPromotion = (
  list: readonly PromotionEntry[],
  id: string,
  changes: Partial<PromotionEntry>,
): PromotionEntry[] => list.map((entry) => (entry.id === id ? { ...entry, ...changes } : entry));

/** Lines that the store doesn't send back cost what they did. */
export const linesAfter = ({ lines }: PromotionDraft, answered: Line[] = []): Line[] =>
  answered.length > 0 ? answered : lines;

/** The cashier ticks a promotion, or lets it go again. */
export function toggled(draft: PromotionDraft, promotion: PromotionEntry): Toggled {
  const { id, realChecked } = promotion;
  const list = withPromotion(draft.list, id, { realChecked: !realChecked });
  const answer = draft.business.choose({ ...draft, list }, id);
  const data = answer.end === 'done' ? answer.data : null;
  const kind = realChecked
    ? undefined
    : stepKinds.find((name) => PROMOTION_STEPS[name] === Number(data?.typeFlag));
  // Where a step follows, the list comes with the step's own answer.
  if (!data || (!kind && data.promotionSelectList.length === 0)) {
    const text = whyNothing(answer);
    return { draft, step: null, notices: [{ title: '操作提示', text, kind: 'error' }] };
  }
  const { goodsSalesList, promotionSelectList, errorMsg, limitErrorMsg, ...more } = data;
  const notices: BoxOptions[] = [];
  if (errorMsg) notices.push({ title: '促销送券提醒:', text: errorMsg, kind: 'warning' });
  if (limitErrorMsg && !realChecked) notices.push({ text: limitErrorMsg, kind: 'warning' });
  const priced = { ...draft, lines: linesAfter(draft, goodsSalesList), isUnpriced: false };
  const next = { ...priced, list: promotionSelectList };
  if (realChecked) {
    const { [id]: _givenBack, ...gifts } = draft.gifts;
    return { draft: { ...next, gifts }, step: null, notices };
  }
  if (!kind) return { draft: next, step: null, notices };
  const { dNum = promotion.dNum } = promotionSelectList.find((entry) => entry.id === id) ?? {};
  const begun = { ...priced, list: withPromotion(draft.list, id, { dNum }) };
  const { giftsNum = 0, ruleGifts = [], pointRatio = 0 } = more;
  const step = { kind, promotion: { ...promotion, dNum }, draft: begun, giftsNum, ruleGifts, pointRatio };
  return { draft, step, notices };
}

/** The draft with the promotion chosen, once its step is done; otherwise why not. */
type Stepped = { draft: PromotionDraft } | { refusal: string };

function stepped(
  { draft, promotion }: PromotionStep,
  answer: Answer<{ promotionSelectList: PromotionEntry[] }>,
): Stepped {
  const list = answer.end === 'done' ? answer.data?.promotionSelectList : undefined;
  if (!list?.length) return { refusal: refusalIn(answer) ?? '请求失败' };
  // The store checks what was entered; that the promotion is chosen with it is the till's to say.
  const chosen = withPromotion(list, promotion.id, { realChecked: true });
  return { draft: { ...draft, list: chosen, isUnpriced: true } };
}

export function withPaperCoupon(step: PromotionStep, ticketNo: string): Stepped {
  const { list, lines } = step.draft;
  const cart = toJson(lines as SalesGoodsLine[]);
  return stepped(
    step,
    answerTo([PROMOTIONS, 'checkTicketNo', ticketNo, toJson(list), cart, step.promotion.id]),
  );
}

export function withPoints(step: PromotionStep, points: string): Stepped {
  const { list, info } = step.draft;
  const answer = answerTo([PROMOTIONS, 'checkMemberPoints', points, toJson(list), step.promotion.id]);
  const next = stepped(step, answer);
  if ('refusal' in next) return next;
  return { draft: { ...next.draft, info: { ...info, usedPointAmount: Number(points) } } };
}

const takesPoints = ({ realChecked, promotionType }: PromotionEntry) => realChecked && promotionType === '16';

/** Points go only with a promotion that takes them. */
export const settledDraft = (draft: PromotionDraft): PromotionDraft => {
  const usedPointAmount = draft.list.some(takesPoints) ? draft.info.usedPointAmount : 0;
  return { ...draft, info: { ...draft.info, usedPointAmount } };
};
