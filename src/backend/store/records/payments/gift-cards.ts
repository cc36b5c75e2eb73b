/*
 * Finds gift cards and takes them through holding, selling and paying. An order first claims cards
 * by writing its number into `soldBy`; then `openCards` marks them sold and loads their balance,
 * or `freeCards` lets them go. Cards can pay only once sold, and can be held only before that.
 */
import type { GiftCard, GiftCardBalance } from '@/backend/contract/ms-card-utils';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';

type Card = GiftCard & GiftCardBalance & { sold: number; soldBy: string };

/** By either of its numbers. */
function giftCard(db: Db, number: string): Card {
  const card = first<Card>(
    db,
    `select *, cardNo as id, amount + giftAmount as totalAmount from giftCard where cardNo = ? or cardCert = ?`,
    number,
    number,
  );
  if (!card) throw new Refusal('礼金卡不存在');
  return card;
}

export function payingCard(db: Db, number: string): Card {
  const card = giftCard(db, number);
  if (!card.sold) throw new Refusal('该礼金卡尚未售出，不能使用');
  return card;
}

export function cardToSell(db: Db, number: string): Card {
  const card = giftCard(db, number);
  if (card.sold) throw new Refusal('该礼金卡已售出');
  return card;
}

export const takeFromGiftCard = (db: Db, cardNo: string, money: number): void => {
  change(db, 'update giftCard set balance = balance - ? where cardNo = ?', money, cardNo);
};

/** Those of the cards that an unpaid order holds. */
export const heldCards = (db: Db, numbers: string[]): string[] =>
  numbers.filter((number) => cardToSell(db, number).soldBy);

/** The order costs what its cards cost. */
export function holdCards(db: Db, salesNo: string, numbers: string[]): number {
  // All cards are looked up before any is claimed, so an unknown or sold one is refused with
  // nothing written.
  const cards = numbers.map((number) => cardToSell(db, number));
  for (const { cardNo } of cards) {
    // The condition on `soldBy` makes the claim and its check one step. No row changes if an order
    // already holds the card, or if its number is listed twice.
    const free = change(
      db,
      `update giftCard set soldBy = ? where cardNo = ? and soldBy = ''`,
      salesNo,
      cardNo,
    );
    if (free === 0) throw new Refusal(`礼金卡${cardNo}已在其他订单中`);
  }
  // The gift part isn't charged: an `amount` of 500 with a `giftAmount` of 50 costs 500, and
  // `openCards` loads 550.
  return cards.reduce((sum, { amount }) => sum + amount, 0);
}

export const openCards = (db: Db, salesNo: string): void => {
  change(db, 'update giftCard set sold = 1, balance = amount + giftAmount where soldBy = ?', salesNo);
};

export const freeCards = (db: Db, salesNo: string): void => {
  change(db, `update giftCard set soldBy = '' where soldBy = ?`, salesNo);
};
