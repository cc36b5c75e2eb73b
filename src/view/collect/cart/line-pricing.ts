/** Prices of lines, with the store backend's automatic promotions. */

import { type MethodData, toJson } from '@/backend/contract';
import { PROMOTIONS } from '@/backend/contract/classes';
import { app, ownShopId } from '@/core/application';
import { type Answer, answersTo, answerTo, refusalIn, silentStore } from '@/core/calls/backend';
import { messageBoxes, showBox, type Tell, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { isPreSale, type Member, type Sale, type SalesGoodsLine } from '../sale-state';
import {
  automaticPrice,
  type Buyer,
  isLevelReadable,
  mayBeDiscounted,
  pricedByLevel,
  priceForBuyer,
  priceLevel,
  withDiscount,
  withKnownDiscount,
} from './goods-prices';

export const currentBuyer = (): Buyer => ({
  member: app.msMember,
  superMemberId: app.superMemberId,
  shopId: ownShopId(),
  superMsLevelPriceOpen: setting('superMsLevelPriceOpen'),
});

/** What the store takes off a line by itself. */
export type AutomaticPrice = Answer<MethodData<typeof PROMOTIONS, 'autoGetPromotionPrice'>>;

const restoredPrice = (line: SalesGoodsLine, buyer: Buyer): number =>
  line.notRestorePrice ? line.dealPrice : priceForBuyer(line, buyer);

const isPricedByStore = (sale: Sale, line: SalesGoodsLine): boolean =>
  !line.autoDiscount && !line.ispromotion && sale.mode !== 'return';

/**
 * Sets the line's deal price for its buyer; false when the backend refused to price it. `known`: the store was asked
 * already, by `automaticPrices`.
 */
export function autoManage(
  sale: Sale,
  line: SalesGoodsLine,
  tell: Tell = showBox,
  known?: AutomaticPrice,
): boolean {
  const buyer = currentBuyer();
  line.dealPrice = restoredPrice(line, buyer);
  if (isPricedByStore(sale, line))
    return takeAutomaticPrice(line, known ?? answerTo(automaticPriceCall(sale, line)), tell);
  line.dealPrice = automaticPrice(line, buyer);
  return true;
}

/** Asks for the prices of lines that join the cart together, in one request. The first silence ends the answers. */
export function automaticPrices(
  sale: Sale,
  lines: readonly SalesGoodsLine[],
): Map<SalesGoodsLine, AutomaticPrice> {
  const buyer = currentBuyer();
  const asked = lines.filter((line) => isPricedByStore(sale, line));
  const sent = asked.map((line) => ({ ...line, dealPrice: restoredPrice(line, buyer) }));
  const answers = answersTo(sent.map((line) => automaticPriceCall(sale, line)));
  return new Map(answers.map((answer, place) => [asked[place]!, withChangesOnly(answer, sent[place]!)]));
}

/** The store may send the whole line back. What it left as it was may have changed here by now: the code, the guide. */
function withChangesOnly(answer: AutomaticPrice, sent: SalesGoodsLine): AutomaticPrice {
  if (answer.end !== 'done') return answer;
  const before: Record<string, unknown> = { ...sent };
  const changed = Object.entries(answer.data?.autoDiscountGoods ?? {}).filter(
    ([name, value]) => toJson(value || null) !== toJson(before[name] || null),
  );
  return { ...answer, data: { autoDiscountGoods: Object.fromEntries(changed) } };
}

function takeAutomaticPrice(line: SalesGoodsLine, answer: AutomaticPrice, tell: Tell): boolean {
  // Whoever asked for the price tells the cashier once, however many lines wait for theirs.
  if (answer.end === 'unknown') throw new Error('the store gives no price');
  if (answer.end === 'done') Object.assign(line, answer.data?.autoDiscountGoods);
  else tell({ title: '操作提示', text: refusalIn(answer), kind: 'error' });
  return answer.end === 'done';
}

/** Asks the store what it takes off the line by itself for the buyer at hand. */
const automaticPriceCall = (sale: Sale, line: SalesGoodsLine) =>
  [
    PROMOTIONS,
    'autoGetPromotionPrice',
    toJson(line),
    app.msMember?.id ?? '',
    app.superMemberId,
    ownShopId(),
    isPreSale(sale) ? toJson(sale.preSalesActivity) : '',
    sale.preSalesOrder?.id ?? '',
  ] as const;

/**
 * Prices lines for the current member's level; nothing happens without a member or in a return against an
 * earlier sale. See `pricedByLevel` for the choices.
 */
export function shiftAccountByLevel(
  sale: Sale,
  lines: SalesGoodsLine[],
  choices?: { apply?: boolean; offered?: boolean },
): void {
  const { member, ...others } = currentBuyer();
  if (!member || lines.length === 0 || (sale.mode === 'return' && sale.returned?.sale)) return;
  warnOfLevel(member);
  for (const line of lines) Object.assign(line, pricedByLevel(line, { member, ...others }, choices));
}

export function warnOfLevel(member: Member): void {
  if (!isLevelReadable(priceLevel(member))) showBox({ text: '会员等级价格配置错误，请联系管理员！' });
}

/**
 * The lines with what the store takes off each by itself. When it falls silent, nobody waits for it line after line:
 * the whole cart does without its answers.
 */
export function withAutomaticPrices(sale: Sale, lines: SalesGoodsLine[]): SalesGoodsLine[] {
  const buyer = currentBuyer();
  const known = (line: SalesGoodsLine) => withKnownDiscount(line, buyer);
  if (sale.mode === 'return') return lines.map(known);
  const asked = lines.filter(mayBeDiscounted);
  const answers = answersTo(asked.map((line) => automaticPriceCall(sale, line)));
  if (answers.at(-1)?.end === 'unknown') {
    tellOfSilence();
    return lines.map(known);
  }
  const refusals = new Set(answers.flatMap((answer) => refusalIn(answer) ?? []));
  if (refusals.size > 0) warn([...refusals].join('\n'), { kind: 'error' });
  const answerFor = new Map(asked.map((line, place) => [line, answers[place]]));
  return lines.map((line) => {
    const answer = answerFor.get(line);
    return answer?.end === 'done' ? withDiscount(line, answer.data?.autoDiscountGoods ?? {}) : known(line);
  });
}

/** A lookup without an answer has said so already. */
function tellOfSilence(): void {
  if (messageBoxes.length > 0) return;
  const prices = app.msMember ? '会员等级价' : '零售价';
  const text = `${silentStore}，未能核对自动促销，商品暂按${prices}计价。重新输入会员，可再次计价。`;
  warn(text, { kind: 'error' });
}
