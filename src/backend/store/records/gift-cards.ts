/*
 * Looks up a gift card by its number, giving undefined when there is none, and lowers the balance
 * of the card with that number.
 */
import type { GiftCard, GiftCardBalance } from '@/backend/contract/ms-card-utils';
import { change, type Db, first } from '../database';

/**
 * giftAmount is a fixed 0.
 */
export const giftCard = (db: Db, cardNo: string): (GiftCard & GiftCardBalance) | undefined =>
  first<GiftCard & GiftCardBalance>(
    db,
    'select cardNo, cardNo as id, cardName, amount, 0 as giftAmount, balance from giftCard where cardNo = ?',
    cardNo,
  );

export const takeFromGiftCard = (db: Db, cardNo: string, money: number): void => {
  change(db, 'update giftCard set balance = balance - ? where cardNo = ?', money, cardNo);
};
