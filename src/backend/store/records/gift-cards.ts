import type { GiftCard } from '@/backend/contract/ms-card-utils';
import { change, type Db, first } from '../database';

export const giftCard = (db: Db, cardNo: string): GiftCard | undefined =>
  first<GiftCard>(
    db,
    'select cardNo, cardNo as id, amount, 0 as giftAmount, balance from giftCard where cardNo = ?',
    cardNo,
  );

export const takeFromGiftCard = (db: Db, cardNo: string, money: number): void => {
  change(db, 'update giftCard set balance = balance - ? where cardNo = ?', money, cardNo);
};
