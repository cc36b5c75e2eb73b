/** The open list of promotions: what each key of the cashier does to its draft, and the steps that lie on top of it. */
import { nextTick, shallowRef } from 'vue';
import type { AutoDepositGift, PromotionEntry, PromotionResult } from '@/backend/contract/promotion';
import { app } from '@/core/application';
import { refusalIn } from '@/core/calls/backend';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { tellInPassing } from '@/core/screen/passing-notice';
import { askText } from '@/global/ask-text';
import { runWithRight } from '@/global/authorisation';
import { moneyscale, moneyText } from '@/services/money';
import { rule } from '@/services/validation-rules';
import type { Cashier } from '../cashier';
import { usesCoupons } from '../coupons/coupon-lines';
import { mayDeposit } from '../deposits/deposits';
import { endAwaitedDiscount } from '../discounts/awaited-discount';
import { cardsPay } from '../goods-cards/goods-cards';
import { getBaseList, type Sale } from '../sale-state';
import { sentRefusal } from '../saving/as-sent';
import { acceptPromotions } from './accepted-promotions';
import { confirmed, type GiftChoice, givenAtOnce, newGiftChoice } from './gift-choice';
import { businessOf, type Line } from './promotion-business';
import {
  emptiedDraft,
  newDraft,
  type PromotionDraft,
  type PromotionStep,
  queried,
  settledDraft,
  toggled,
  whyNothing,
  withoutCoupons,
  withPaperCoupon,
  withPoints,
} from './promotion-draft';
import { shortageText, storedValueText } from './promotion-result';
import { forgetPromotions, savePromotions } from './promotion-snapshot';

/** What the cashier is told in place of a list. */
function refusalOf(sale: Sale): { title?: string; text: string } | null {
  // The order decides which reason is told. An empty cart comes last, so the other reasons are
  // given even when there is nothing to sell.
  if (sale.mode === 'card') return noPromotion(sale);
  if (cardsPay(sale)) return { text: '使用储值卡支付，不能再使用促销功能' };
  const sent = sentRefusal(sale);
  if (sent) return { text: sent };
  return getBaseList(sale).length === 0 ? noPromotion(sale) : null;
}

const noPromotion = (sale: Sale) => ({ title: `${businessOf(sale).caption}提示`, text: '没有带促销的商品' });

/**
 * The list is open while `draft` is set, and a gift choice lies on top while `gifts` is set. Ticks
 * replace the draft, and only an accepted submission brings a choice to the sale. Two promises tie
 * the parts together: one ends with the gift choice, the other with the whole list.
 */
export function usePromotionList({ sale }: Cashier) {
  /** Null while the list is closed. A step that is given up leaves the draft as it was. */
  const draft = shallowRef<PromotionDraft | null>(null);
  /** Before the payment a promotion has to be chosen, unless somebody with the right to it goes on without. */
  const mustChoose = shallowRef(false);
  const gifts = shallowRef<GiftChoice | null>(null);
  // Ends the promise on which `chooseGifts` waits. Until a choice has been opened it does nothing.
  let endGifts: (chosen: PromotionDraft | null) => void = () => {};
  // Tells whoever showed the list whether a choice was accepted. A second call for the same list
  // has no effect, since a promise settles once.
  let endChoice: (isAccepted: boolean) => void = () => {};

  async function queryPromotion(): Promise<void> {
    if (draft.value || sale.mode === 'return') return;
    const refusal = refusalOf(sale);
    if (refusal) {
      showBox({ kind: 'warning', ...refusal });
      return;
    }
    endAwaitedDiscount(sale);
    // With coupons in use the cashier is asked first, and null means that he keeps them. Otherwise
    // the query runs on what comes back here, while `sale` keeps its coupons until the submission.
    const free = usesCoupons(sale) ? await withoutCoupons(sale) : sale;
    if (!free) return;
    const answer = queried(newDraft(free));
    if (answer.end !== 'done' || !answer.data) {
      showBox({ text: whyNothing(answer), kind: 'error' });
      return;
    }
    // Kept on the sale even when it is empty, and not undone by closing the list.
    sale.promotions.promotionshowList = answer.data.list;
    const text = `没有对应的${answer.data.business.caption}`;
    if (answer.data.list.length === 0) showBox({ title: '促销提示', text });
    else showPromotions(answer.data);
  }

  // The promise ends with true once a choice is accepted and with false when the list is closed.
  // `queryPromotion` doesn't wait for it.
  function showPromotions(found: PromotionDraft, must = false): Promise<boolean> {
    savePromotions(found);
    mustChoose.value = must;
    draft.value = found;
    return new Promise((resolve) => {
      endChoice = resolve;
    });
  }

  function closeList(): void {
    // The draft knows the keys of its snapshot, so it must be forgotten before it is dropped.
    if (draft.value) forgetPromotions(draft.value);
    draft.value = null;
  }

  /** The sale is what it was: nothing of the choice has reached it. */
  function close(): void {
    closeList();
    endChoice(false);
  }

  async function selectPromotion(promotion: PromotionEntry): Promise<void> {
    if (!draft.value || promotion.disabled) return;
    const next = toggled(draft.value, promotion);
    // The draft is in place before the notices are shown, and these are read one after another
    // before a step begins. If the step gives null, this draft stays.
    draft.value = next.draft;
    for (const notice of next.notices) await showBox(notice).answer;
    const chosen = next.step && (await steps[next.step.kind](next.step));
    if (chosen) draft.value = chosen;
  }

  /** The customer takes only this promotion: once it is ticked, and its gifts are chosen, the choice is done. */
  async function takePromotion(promotion: PromotionEntry): Promise<void> {
    await selectPromotion(promotion);
    // If the step was given up and nothing is ticked, the list stays open.
    if (draft.value?.list.some(({ realChecked }) => realChecked)) await submitPromotion();
  }

  // Each step ends with a new draft, or with null when the cashier gives it up or it is refused.
  const steps: Record<PromotionStep['kind'], (step: PromotionStep) => Promise<PromotionDraft | null>> = {
    paperCoupon: useDiscountPaper,
    points: useScore,
    gifts: chooseGifts,
    services: chooseGifts,
  };

  async function chooseGifts(step: PromotionStep): Promise<PromotionDraft | null> {
    const choice = newGiftChoice(step);
    // When this yields a draft there is nothing left to choose, and the gift choice never opens.
    const given = await givenAtOnce(choice);
    if (given) return given;
    gifts.value = choice;
    return new Promise((resolve) => {
      endGifts = resolve;
    });
  }

  // Without an argument the choice is given up, and the draft stays as it was before the step.
  function leaveGifts(chosen: PromotionDraft | null = null): void {
    gifts.value = null;
    endGifts(chosen);
  }

  async function submitGifts(): Promise<void> {
    // Nothing comes back while the choice can't be confirmed; it then stays open.
    const chosen = gifts.value && (await confirmed(gifts.value));
    if (chosen) leaveGifts(chosen);
  }

  async function submitPromotion(): Promise<void> {
    if (!draft.value) return;
    const { business, lines, list, info } = draft.value;
    // With nothing ticked and no relations on the sale there is nothing to submit. If an earlier
    // choice left relations, the empty one must go to the store, or those promotions would stay on
    // the cart.
    if (!list.some(({ realChecked }) => realChecked) && !sale.promotions.gpRelations?.length) {
      close();
      return;
    }
    const sent = settledDraft({ ...draft.value, info: { ...info, totalPrice: business.total(lines) } });
    const answer = business.submit(sent);
    // An answer without goods lines counts as a failure too. The list stays open and the sale
    // untouched.
    if (answer.end !== 'done' || !answer.data?.goodsSalesList.length) {
      warn(refusalIn(answer) ?? '请求失败', { kind: 'error' });
      return;
    }
    const result = answer.data;
    const short = result.mapAuto ?? [];
    if (short.length > 0 && !(await acceptsShortage(result, short))) {
      // The list stays open too, but ticks and gifts are cleared.
      draft.value = emptiedDraft(sale, draft.value);
      return;
    }
    // From here on the sale is changed, so the refusals and the question about short gifts must
    // come before.
    acceptPromotions(sale, sent, result, short);
    // Not `close`, which would tell the waiting caller that nothing was chosen.
    closeList();
    // Vue takes the list off the screen before the cashier is told of the result, and only then
    // does the caller go on.
    await nextTick();
    tell(result, short.length > 0);
    endChoice(true);
  }

  return {
    draft,
    mustChoose,
    gifts,
    queryPromotion,
    showPromotions,
    close,
    selectPromotion,
    takePromotion,
    submitPromotion,
    submitGifts,
    leaveGifts,
    goOnWithout,
  };

  /** The payment begins again, and doesn't ask for promotions any more. */
  function goOnWithout(): void {
    runWithRight('skipSelectPromotion', async () => {
      // Closing ends the waiting payment with false, so only the one begun below goes on.
      close();
      await nextTick();
      runOperation('settlementModal', true);
    });
  }
}

/** Gifts that are short wait here for a member, if he agrees; for others they can't. */
async function acceptsShortage(result: PromotionResult<Line>, short: AutoDepositGift[]): Promise<boolean> {
  // The stored value that won't be given is told in the same question, which is why `tell` leaves
  // it out afterwards.
  const text = [shortageText(short, true), storedValueText(result)].filter(Boolean).join('\r\n');
  const question = { title: '操作提示', text, kind: 'warning', cancel: '取消', noEscape: true } as const;
  // Where no deposit is possible the question is never put, and the shortage is told at once.
  if (mayDeposit() && (await agreesTo(question))) return true;
  showBox({ text: `${shortageText(short, false)}；`, kind: 'error' });
  return false;
}

/** What the cashier should know of an accepted choice. */
function tell(result: PromotionResult<Line>, wasAsked: boolean): void {
  const text = wasAsked ? '' : storedValueText(result);
  if (text) showBox({ title: '如下要赠送的储值无法使用，不会赠送:', text, kind: 'warning' });
  if (result.ticketTips) tellInPassing(result.ticketTips);
}

/**
 * Gives null, so that a step can return it directly and leave the draft alone.
 */
const refused = (text: string) => {
  warn(text, { kind: 'error' });
  return null;
};

async function useDiscountPaper(step: PromotionStep): Promise<PromotionDraft | null> {
  const ticketNo = await askText({
    title: step.promotion.name,
    placeholder: '请输入或扫描纸质券号',
    scanned: true,
    // Blanks alone are refused, and blanks around a number are cut off before it is sent.
    check: (typed) => (typed.trim() ? undefined : '纸质券不能为空'),
  });
  if (ticketNo === null) return null;
  const next = withPaperCoupon(step, ticketNo.trim());
  return 'refusal' in next ? refused(next.refusal) : next.draft;
}

async function useScore(step: PromotionStep): Promise<PromotionDraft | null> {
  const { msMember } = app;
  if (!msMember) {
    showBox({ text: '请先输入会员信息!', kind: 'warning' });
    return null;
  }
  const points = await askText({
    title: '请输入积分数量',
    text: `当前兑换比例${step.pointRatio}`,
    placeholder: '请输入要兑换的积分数，请不要大于实际积分',
    check: (typed) => pointsRefusal(typed, msMember.remainPointAmount),
  });
  if (points === null) return null;
  const next = withPoints(step, points);
  if ('refusal' in next) return refused(next.refusal);
  // The product is rounded to a whole number of the smallest money unit before it becomes text.
  // With a ratio of 0.01, 150 points are worth 1.5.
  const worth = moneyText(Math.round(Number(points) * step.pointRatio * moneyscale()));
  showBox({ title: '兑换成功', text: `已兑换优惠金${worth}`, kind: 'success' });
  return next.draft;
}

/** How many points the member has left may be unknown: then the store decides. */
function pointsRefusal(typed: string, left = Number.POSITIVE_INFINITY): string | undefined {
  // The format is checked before the amount, so only a proper number is compared. All the points
  // may be used: 150 out of 150 passes. An unknown balance counts as infinite and refuses nothing.
  if (!typed) return '请输入需要兑换的积分数量!';
  if (!rule('money')?.r.test(typed)) return '请检查数量格式（只能为数字，且小数点后不能超过两位）';
  return Number(typed) > left ? '超过已有积分数量!' : undefined;
}
