import { type Db, insert } from '../database';
import { type PasswordSettings, storedPassword } from '../password';
import { units } from './goods';

const FROZEN = '0';
const IN_USE = '1';

/** Card number, name, mobile, level, state, yuan on the card, yuan given to it, points. */
const members: [string, string, string, string, string, number, number, number][] = [
  ['80000001', '陈静', '13900000001', '1', IN_USE, 200, 0, 1280],
  ['80000002', '刘洋', '13900000002', '2', IN_USE, 1000, 100, 5600],
  ['80000003', '张伟', '13900000003', '1', IN_USE, 0, 0, 36],
  ['80000004', '张伟', '13900000004', '2', IN_USE, 350.5, 0, 920],
  ['80000005', '赵敏', '13900000005', '1', FROZEN, 50, 0, 0],
];

const giftCards = [
  { cardNo: '70000001', cardName: '百元礼金卡', amount: units(100) },
  { cardNo: '70000002', cardName: '五百元礼金卡', amount: units(500) },
];

export function addMembers(db: Db, settings: PasswordSettings): void {
  for (const [no, name, mobile, levelId, status, balance, exchangeBalance, points] of members) {
    insert(db, 'member', {
      ...{ id: `m${no}`, no, name, mobile, levelId, status, points },
      // A member's mobile stands in the place of a login name.
      password: storedPassword('123456', mobile, settings),
      balance: units(balance),
      exchangeBalance: units(exchangeBalance),
      createDate: '2024-03-08 10:00:00',
    });
  }
  for (const card of giftCards) insert(db, 'giftCard', { ...card, balance: card.amount });
}
