/*
 * Writes the shop's members and its gift cards from two lists kept in yuan, and turns the amounts
 * into stored money with units() on the way in. A member's id is "m" and the card number, as in
 * m80000001, and the other example data finds members by that id. Members must therefore be added
 * before anything that updates them.
 */
import { type Db, insert } from '../database';
import { units } from '../money';
import { type PasswordSettings, storedPassword } from '../password';
import { type MemberLevel, PLATINUM } from './dictionaries';

/**
 * Compared and stored as text. Among the members below, just 80000005 has this state.
 */
export const FROZEN = '0';
export const IN_USE = '1';

/** Card number, name, mobile, level, state, yuan on the card, yuan given to it, points. */
const members: [string, string, string, MemberLevel, string, number, number, number][] = [
  ['80000001', '陈静', '13900000001', '1', IN_USE, 200, 0, 1280],
  ['80000002', '刘洋', '13900000002', '2', IN_USE, 1000, 100, 5600],
  ['80000003', '张伟', '13900000003', '1', IN_USE, 0, 0, 36],
  ['80000004', '张伟', '13900000004', '2', IN_USE, 350.5, 0, 920],
  ['80000005', '赵敏', '13900000005', '1', FROZEN, 50, 0, 0],
  ['80000006', '沈悦', '13900000006', '1', IN_USE, 500, 0, 3200],
  ['80000007', '郑浩', '13900000007', '3', IN_USE, 800, 50, 9800],
  ['80000008', '冯磊', '13900000008', '1', IN_USE, 0, 0, 0],
  ['80000009', '何丽', '13900000009', '1', IN_USE, 60, 0, 410],
  ['80000010', '许晴', '13900000010', '2', IN_USE, 120, 30, 760],
  ['80000011', '林芳', '13900000011', '1', IN_USE, 0, 0, 150],
  ['80000012', '高翔', '13912345678', '1', IN_USE, 0, 0, 20],
  ['80000013', '韩雪', '13900000013', '2', IN_USE, 100, 0, 5000],
  ['80000014', '唐宁', '13900000014', '1', IN_USE, 300, 0, 2000],
  ['80000021', '秦岚', '13900000021', '1', IN_USE, 0, 0, 300],
  ['80000022', '江月', '13900000022', '1', IN_USE, 0, 0, 600],
  ['80000023', '苏敏', '13900000023', '1', IN_USE, 150, 0, 2600],
  ['80000024', '顾远', '13900000024', '2', IN_USE, 0, 0, 0],
];

/** The shop's own people buy like platinum members. */
const ownPeople = ['80000024'];

/** The first two pay, the next are for sale; of the last some are in orders that nobody has finished. */
const giftCards = [
  { cardNo: '70000001', cardName: '百元礼金卡', amount: 100, sold: 1 },
  { cardNo: '70000002', cardName: '五百元礼金卡', amount: 500, sold: 1 },
  { cardNo: '70000101', cardName: '百元礼金卡', amount: 100 },
  { cardNo: '70000102', cardName: '百元礼金卡', amount: 100 },
  { cardNo: '70000103', cardName: '五百元礼金卡', amount: 500, giftAmount: 50 },
  { cardNo: '70000104', cardName: '千元礼金卡', amount: 1000, giftAmount: 120 },
  { cardNo: '70000105', cardName: '百元礼金卡', amount: 100, soldBy: 'LJK0001' },
  { cardNo: '70000106', cardName: '百元礼金卡', amount: 100, soldBy: 'LJK0002' },
  { cardNo: '70000107', cardName: '百元礼金卡', amount: 100, soldBy: 'LJK0003', sold: 1 },
];

/**
 * The settings go unchanged to storedPassword, so they should be the ones that a later login is
 * checked with.
 */
export function addMembers(db: Db, settings: PasswordSettings): void {
  // The fields are taken by position. The last three are all plain numbers, so the compiler won't
  // notice if two of them change places.
  for (const [no, name, mobile, levelId, status, balance, exchangeBalance, points] of members) {
    insert(db, 'member', {
      id: `m${no}`,
      no,
      name,
      mobile,
      levelId,
      loyaltyMultiple: ownPeople.includes(no) ? Number(PLATINUM) : 0,
      status,
      points,
      // A member's mobile stands in the place of a login name.
      password: storedPassword('123456', mobile, settings),
      balance: units(balance),
      exchangeBalance: units(exchangeBalance),
      createDate: '2024-03-08 10:00:00',
    });
  }
  // Takes out the fields that need a default or a conversion; the rest, cardNo and cardName,
  // passes through as it is. A card has a balance only once it is sold: 70000002 gets 500 yuan,
  // while 70000103 gets 0 although it is worth 500 and 50 on top. The certificate of 70000001
  // becomes 880070000001.
  for (const { amount, giftAmount = 0, sold = 0, soldBy = '', ...card } of giftCards)
    insert(db, 'giftCard', {
      ...card,
      sold,
      soldBy,
      amount: units(amount),
      giftAmount: units(giftAmount),
      // What is printed on the card itself.
      cardCert: `8800${card.cardNo}`,
      balance: sold ? units(amount + giftAmount) : 0,
    });
}
