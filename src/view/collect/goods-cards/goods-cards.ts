/**
 * The member's cards that pay for certain goods. They price the cart before any way of paying is chosen, so all that
 * the payment knows of them is a smaller amount.
 */

import { toJson } from '@/backend/contract';
import { BOOKS } from '@/backend/contract/classes';
import type {
  GoodsAcctBook,
  GoodsAcctBookGoods,
  GoodsAcctBooks,
} from '@/backend/contract/ms-acct-book-utils';
import { app } from '@/core/application';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { automaticPrice, type Buyer, priceForBuyer } from '../cart/goods-prices';
import { currentBuyer } from '../cart/line-pricing';
import { newStoredValue, type Sale, type SalesGoodsLine } from '../sale-state';

/** While cards pay, the cart takes neither promotions nor coupons nor discounts. */
export const useAcctBookFlag = ({ storedValue }: Sale): boolean => storedValue.totalGoodsMoney > 0;

/** What the cards are to pay for, as the store is told of it. */
const cartOf = ({ mode, salesServiceList, salesGoodsList }: Sale) =>
  mode === 'service' ? (['S', toJson(salesServiceList)] as const) : (['G', toJson(salesGoodsList)] as const);

/** All cards that cover something in the cart, and what they pay. */
function newGoodsAcctBookFunction(sale: Sale) {
  return answerTo([BOOKS, 'queryMsAcctBookInfos', app.msMember?.id ?? '', ...cartOf(sale)]);
}

/** Whether the cart is no longer the one for which the cards were worked out. */
function validateMsAcctGoodsChangeFunction(sale: Sale) {
  const [kind, cart] = cartOf(sale);
  const cards = toJson(sale.storedValue.msAcctBookList);
  return answerTo([BOOKS, 'validateMsAcctGoodsChange', kind, cards, cart]);
}

/**
 * Brings the cards in step with the cart: each pays that covers something in it. "unknown": the store doesn't say. The
 * cashier has been told, and the cards stay as they were.
 */
export function renewGoodsCards(sale: Sale): 'inStep' | 'renewed' | 'unknown' {
  let hasChanged: boolean | undefined = true;
  if (useAcctBookFlag(sale)) {
    const change = validateMsAcctGoodsChangeFunction(sale);
    if (change.end !== 'done') return untold(change);
    hasChanged = change.data?.changeFlag;
    if (hasChanged === false && hasCardPrices(sale)) return 'inStep';
  }
  const found = newGoodsAcctBookFunction(sale);
  if (found.end !== 'done') return untold(found);
  const cards = found.data?.msAcctBookList?.length ? found.data : newStoredValue();
  // A store may speak of a change only where there is one.
  const isAlike = hasChanged === undefined && whatPays(cards) === whatPays(sale.storedValue);
  if (isAlike && hasCardPrices(sale)) return 'inStep';
  putInUse(sale, cards);
  return 'renewed';
}

/**
 * Whether cards pay, for whoever wants promotions, coupons or discounts: the cards may have been worked out for a cart
 * that has changed since. What was sent stays as it was sent.
 */
export function cardsPay(sale: Sale): boolean {
  if (useAcctBookFlag(sale) && !sale.stage) renewGoodsCards(sale);
  return useAcctBookFlag(sale);
}

function untold(answer: Answer<unknown>): 'unknown' {
  tell(answer);
  return 'unknown';
}

/** Each card with its goods and its amount. */
const whatPays = ({ msAcctBookList }: GoodsAcctBooks): string =>
  JSON.stringify(
    msAcctBookList.map(({ defId, goodsMoney, msAcctBookGoodsList }) => [
      defId,
      goodsMoney,
      msAcctBookGoodsList,
    ]),
  );

/** When the cashier lets promotions go, lines are priced anew, perhaps without regard to the cards. */
function hasCardPrices({ storedValue, salesGoodsList }: Sale): boolean {
  const cards = { before: [], now: storedValue.msAcctBookList };
  const buyer = currentBuyer();
  return salesGoodsList.every((line) => dealGoodsDealPriceByAcctBook(line, cards, buyer) === line.dealPrice);
}

/** One card pays for the goods meant, or no longer; the store works out what the others pay then. */
export function calGoodsAcctBookFunction(
  sale: Sale,
  card: GoodsAcctBook,
  use: boolean,
  isMeant: (goods: GoodsAcctBookGoods) => boolean = () => true,
): void {
  const msAcctBookGoodsList = card.msAcctBookGoodsList.map((goods) =>
    isMeant(goods) ? { ...goods, acctBookUse: use } : goods,
  );
  const edited = { ...card, msAcctBookGoodsList };
  const cards = sale.storedValue.msAcctBookList.map((each) => (each.defId === card.defId ? edited : each));
  const [kind] = cartOf(sale);
  takeEdited(sale, answerTo([BOOKS, 'calGoodsAcctBook', use, kind, toJson(edited), toJson(cards)]));
}

/** No card pays any more. */
export function cancelGoodsAcctBookFunction(sale: Sale): void {
  const cards = toJson(sale.storedValue.msAcctBookList);
  takeEdited(sale, answerTo([BOOKS, 'cancelGoodsAcctBook', cards]));
}

function takeEdited(sale: Sale, answer: Answer<GoodsAcctBooks>): void {
  if (answer.end !== 'done') tell(answer, '会员没有购买储值卡');
  else if (answer.data) putInUse(sale, answer.data);
}

/** Why the store hasn't done it. What a refusal means stands before its reason. */
function tell(answer: Answer<unknown>, refused = ''): void {
  const reasons = [answer.end === 'refused' && refused, refusalIn(answer)];
  showBox({ text: reasons.filter(Boolean).join('\n'), kind: 'error' });
}

/** The sale goes on without cards, and its goods cost what they cost the member. */
export const leaveGoodsCards = (sale: Sale): void => putInUse(sale, newStoredValue());

function putInUse(sale: Sale, { msAcctBookList, totalGoodsMoney }: GoodsAcctBooks): void {
  const before = sale.storedValue.msAcctBookList;
  sale.storedValue = { msAcctBookList, totalGoodsMoney };
  const buyer = currentBuyer();
  for (const line of sale.salesGoodsList)
    line.dealPrice = dealGoodsDealPriceByAcctBook(line, { before, now: msAcctBookList }, buyer);
}

/** Some cards pay retail prices only. Goods that they cover without paying cost what they cost the member. */
export function dealGoodsDealPriceByAcctBook(
  line: SalesGoodsLine,
  { before, now }: Record<'before' | 'now', GoodsAcctBook[]>,
  buyer: Buyer,
): number {
  const covering = (cards: GoodsAcctBook[]) =>
    cards
      .filter(({ usePriceMode }) => usePriceMode === 'origin')
      .flatMap(({ msAcctBookGoodsList }) => msAcctBookGoodsList)
      .filter(({ goodsId }) => goodsId === line.goodsId);
  if (covering(now).some(({ acctBookUse }) => acctBookUse)) return line.salesPrice;
  if (covering([...before, ...now]).length === 0) return line.dealPrice;
  return automaticPrice({ ...line, dealPrice: priceForBuyer(line, buyer) }, buyer);
}

/** Where members have cards to hold, each that pays must have been read. */
export const unreadGoodsCards = ({ storedValue }: Sale): GoodsAcctBook[] =>
  setting('isMemberRfCardMode')
    ? storedValue.msAcctBookList.filter(({ goodsMoney, validName }) => goodsMoney > 0 && !validName)
    : [];
