/** Goods that one scan brings: the customer's own basket, a package, a held sale that can't come back whole. */
import { silentStore } from '@/core/calls/backend';
import { showBusy } from '@/core/screen/busy-overlay';
import { type BoxOptions, showBox, type Tell } from '@/core/screen/message-boxes';
import { painted } from '@/core/screen/painted';
import type { Cashier } from '../cashier';
import { addHit, offerChoice, withWhatFollows } from './add-goods';
import { type FoundGoods, findGoods, type NotFound, unanswered, type WantedGoods } from './find-goods';

/** What came of them. */
export interface Outcome {
  /** How many of the goods have joined the cart, each with all its units. */
  added: number;
  /** Why others stay out, a line for each. */
  refusals: string[];
  /** The store has fallen silent. Nobody waits for it once more: the goods after that stay out too. */
  isSilent: boolean;
}

/** From here on the cashier is told to wait, in milliseconds. The overlay takes scans: most goods come without it. */
const noticeable = 400;

/** Looks all of them up. The cart hasn't changed yet. */
export async function findSeveral(
  { sale }: Cashier,
  wanted: readonly WantedGoods[],
): Promise<Omit<Outcome, 'added'> & { found: FoundGoods[] }> {
  const found: FoundGoods[] = [];
  const refusals: string[] = [];
  let isSilent = false;
  const begun = performance.now();
  let endBusy: (() => void) | undefined;
  try {
    for (const goods of wanted) {
      if (!endBusy && performance.now() - begun > noticeable) {
        endBusy = showBusy('商品正在添加，请稍后', true);
        await painted();
      }
      const answer: FoundGoods | NotFound = isSilent ? unanswered(goods.condition) : findGoods(sale, goods);
      if ('hits' in answer) found.push(answer);
      else {
        refusals.push(reasonIn(answer.box));
        isSilent = answer.isSilent;
      }
    }
  } finally {
    // The page stands still while the goods are added: the overlay is seen until they are.
    endBusy?.();
  }
  return { found, refusals, isSilent };
}

const reasonIn = ({ title = '', text }: BoxOptions): string => text || title;

/** The dialogs for their codes come after the last one. */
export const addSeveral = (cashier: Cashier, found: readonly FoundGoods[]): Promise<Outcome> =>
  withWhatFollows(cashier, () => addInTurn(cashier, found));

/** A choice among several hits, or a question about the stock, holds up the rest. */
export async function addInTurn(cashier: Cashier, found: readonly FoundGoods[]): Promise<Outcome> {
  const outcome: Outcome = { added: 0, refusals: [], isSilent: false };
  for (const goods of found) {
    const reasons: string[] = [];
    const tell = (box: BoxOptions) => reasons.push(reasonIn(box));
    const isAdded = !outcome.isSilent && (await addOne(cashier, goods, tell));
    if (isAdded) outcome.added += 1;
    else outcome.refusals.push([goods.hits[0]?.goodsName, ...reasons].join('：'));
    if (isAdded === null) outcome.isSilent = true;
  }
  return outcome;
}

/** Null: nobody gave its price. */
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
