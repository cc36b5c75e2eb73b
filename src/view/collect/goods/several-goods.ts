/** Goods that one scan brings: the customer's own basket, a package, a held sale that can't come back whole. */
import { silentStore } from '@/core/calls/backend';
import { showBusy } from '@/core/screen/busy-overlay';
import { type BoxOptions, showBox, type Tell } from '@/core/screen/message-boxes';
import { painted } from '@/core/screen/painted';
import { automaticPrices } from '../cart/line-pricing';
import type { Cashier } from '../cashier';
import type { Sale } from '../sale-state';
import { addHit, offerChoice, withWhatFollows } from './add-goods';
import { type FoundGoods, findAll, type NotFound, unanswered, type WantedGoods } from './find-goods';
import { withSource } from './goods-hits';

/** What came of them. */
export interface Outcome {
  /** How many of the goods have joined the cart, each with all its units. */
  added: number;
  /** Why others stay out, a line for each. */
  refusals: string[];
  /** The store has fallen silent. Nobody waits for it once more: the goods after that stay out too. */
  isSilent: boolean;
}

/** After so many milliseconds the cashier is told to wait. The overlay hinders scans: most goods do without it. */
const noticeable = 400;
/** How many goods are asked for in one request. Between two requests the cashier can be told to wait. */
const together = 10;

/** Looks all of them up. The cart hasn't changed yet. */
export async function findSeveral(
  { sale }: Cashier,
  wanted: readonly WantedGoods[],
): Promise<Omit<Outcome, 'added'> & { found: FoundGoods[] }> {
  const found: FoundGoods[] = [];
  const refusals: string[] = [];
  let isSilent = false;
  const take = (answer: FoundGoods | NotFound) => {
    if ('hits' in answer) found.push(answer);
    else {
      refusals.push(reasonIn(answer.box));
      isSilent = answer.isSilent;
    }
  };
  const begun = performance.now();
  let endBusy: (() => void) | undefined;
  try {
    for (let place = 0; place < wanted.length; place += together) {
      if (!endBusy && performance.now() - begun > noticeable) {
        endBusy = showBusy('商品正在添加，请稍后', true);
        await painted();
      }
      const next = wanted.slice(place, place + together);
      const answers = isSilent ? next.map(({ condition }) => unanswered(condition)) : findAll(sale, next);
      answers.forEach(take);
    }
  } finally {
    // The page stands still while the goods are added: the overlay is seen until they are.
    endBusy?.();
  }
  return { found, refusals, isSilent };
}

const reasonIn = ({ title = '', text }: BoxOptions): string => text || title;

/** Adds the goods one after the other. The dialogs for their codes come after the last one. */
export const addSeveral = (cashier: Cashier, found: readonly FoundGoods[]): Promise<Outcome> =>
  withWhatFollows(cashier, () => addInTurn(cashier, found));

/** A choice among several hits, or a question about the stock, holds up the rest. */
export async function addInTurn(cashier: Cashier, found: readonly FoundGoods[]): Promise<Outcome> {
  const outcome: Outcome = { added: 0, refusals: [], isSilent: false };
  for (const goods of priced(cashier.sale, found)) {
    const reasons: string[] = [];
    const tell = (box: BoxOptions) => reasons.push(reasonIn(box));
    const isAdded = !outcome.isSilent && (await addOne(cashier, goods, tell));
    if (isAdded) outcome.added += 1;
    else outcome.refusals.push([goods.hits[0]?.goodsName, ...reasons].join('：'));
    if (isAdded === null) outcome.isSilent = true;
  }
  return outcome;
}

/** The goods with their automatic prices, but for those where the cashier has to pick among several hits. */
function priced(sale: Sale, found: readonly FoundGoods[]): FoundGoods[] {
  const lines = found.map(({ hits: [only, ...others], source = {} }) =>
    only && others.length === 0 ? withSource(only, source) : undefined,
  );
  const prices = automaticPrices(
    sale,
    lines.filter((line) => line !== undefined),
  );
  return found.map((goods, place) => ({ ...goods, price: lines[place] && prices.get(lines[place]) }));
}

/** Null: the store gave no price. */
async function addOne(cashier: Cashier, goods: FoundGoods, tell: Tell): Promise<boolean | null> {
  const [only, ...others] = goods.hits;
  if (!only || others.length > 0) return offerChoice(cashier, goods);
  try {
    return await addHit(cashier, only, goods, tell);
  } catch (failure) {
    console.error(failure);
    tell({ text: silentStore });
    return null;
  }
}

/** One message for all that stay out. */
export function tellWhatIsMissing(refusals: readonly string[]): void {
  if (refusals.length === 0) return;
  showBox({ title: '以下商品未加入购物车', text: refusals.join('\n'), kind: 'warning' });
}
