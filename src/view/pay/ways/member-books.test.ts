/*
 * Checks how much a member's card or a single book may pay towards one fixed sale, and the reason
 * given when it may pay nothing. Both tables of cases go through `offer`, which lays a case's
 * changes over a copy of the sale, runs `offeredBooks` and `limitOf`, and boils the first entry
 * down to a plain result. A number is the yuan that may be paid, a pair adds the reason for a
 * refusal, and null means that nothing is offered.
 */
import { expect, test } from 'vitest';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import type { PayingBook } from '@/backend/contract/ms-member-utils';
import { limitOf, offeredBooks, type PaidFromBooks } from './member-books';

/**
 * Money is counted in ten-thousandths of a yuan, so 99.99 becomes 999900. Rounding keeps it whole
 * where the multiplication leaves a binary fraction.
 */
const yuan = (amount: number) => Math.round(amount * 10000);

/**
 * Coupon and promotion amounts count only together with their flags: two pieces at 25 less 5 and 2
 * cost 43, while the line of 49.99 keeps its full price although it carries 9 and 9.
 */
const line = (brandId: string, dealPrice: number, more: Partial<SalesGoodsLine> = {}) =>
  ({
    brandId,
    kindId: 'k1',
    goodsId: 'g1',
    salesNumber: 1,
    dealPrice: yuan(dealPrice),
    ...more,
  }) as SalesGoodsLine;

/** 99.99 yuan of goods and 10 of freight. */
const sale: PaidFromBooks = {
  sells: 'goods',
  total: yuan(99.99),
  freight: yuan(10),
  services: {},
  goodsCardsPay: false,
  lines: [
    line('b1', 25, {
      salesNumber: 2,
      inTicketFlag: true,
      shareTicketMoney: yuan(5),
      inPromotion: true,
      sharePromMoney: yuan(2),
    }),
    line('b1', -3),
    line('b2', 49.99, { shareTicketMoney: yuan(9), sharePromMoney: yuan(9) }),
  ],
};

/**
 * Holds 220 yuan in all, more than the 109.99 of goods and freight. An expected 220 therefore
 * shows that the size of the sale alone doesn't cap a book.
 */
const book = (more: Partial<PayingBook>): PayingBook =>
  ({ id: 'a1', name: '储值卡', balance: yuan(200), giftBalance: yuan(20), ...more }) as PayingBook;

/** The yuan that the only book may pay, and why it may not; nothing where it isn't offered. */
function offer(member: Partial<Member>, books: PayingBook[], more: Partial<PaidFromBooks> = {}) {
  // The card comes before the books and only the first entry is looked at, so a case about a book
  // must give the member no balance.
  const [entry] = offeredBooks({ id: 'm1', ...member }, books, { ...sale, ...more });
  if (!entry) return null;
  const may = limitOf(entry) / 10000;
  return entry.singleFullMoneyText ? [may, entry.singleFullMoneyText] : may;
}

/**
 * Without any balance a book of stored value isn't offered; credit is.
 */
const credit = { entityType: 'GDL', acctType: 'credit', balance: 0, giftBalance: 0 };

/**
 * The id '1' stands for the member's card, 'a1' for the book made above.
 */
const taken = (acctBookId: string, amount: number) => ({ acctBookId, giftAmount: yuan(amount) });

/**
 * Total and freight stay those of the goods sale. The order of the keys matters: s1 is found
 * first, so a book that lists 's2,s1' pays 30 and not 70.
 */
const services = { sells: 'services', services: { s1: yuan(30), s2: yuan(70) } } as const;
const notFull = (what: string, yuanText: string) => `不可用，${what}满${yuanText}才可用`;

// Limits are cut down to whole fen: 1234567 gives 123.45, and 30% of 109.99 is 32.997, which gives
// 32.99. A least amount of exactly 109.99 counts as reached.
test.each<[string, Partial<Member>, unknown, Partial<PaidFromBooks>?]>([
  ['what was paid in and what was given', { balance: yuan(30), exchangeBalance: yuan(5) }, 35],
  ['nothing on it', { balance: 0 }, null],
  ['at most an amount', { balance: yuan(200), singleLimitType: '1', singleLimitValue: 1234567 }, 123.45],
  [
    'at most a percentage of goods and freight',
    { balance: yuan(200), singleLimitType: '2', singleLimitValue: 30 },
    32.99,
  ],
  [
    'from an amount on',
    { balance: yuan(200), singleFullMoney: yuan(110) },
    [0, notFull('订单金额', '110.00')],
  ],
  ['which is reached', { balance: yuan(200), singleFullMoney: yuan(109.99) }, 200],
  [
    'without what goes back with returned goods',
    { balance: yuan(200) },
    150,
    { takenBack: [taken('a1', 30), taken('1', 50)] },
  ],
])('the member’s card: %s', (_, member, expected, other) => {
  expect(offer(member, [], other)).toEqual(expected);
});

// Half of the goods is 49.995, cut to 49.99; freight has no part in that percentage. With
// `freightCounts`, brand b1 reaches its least amount of 50 by 43 + 10, yet the half is still taken
// of 43. The list 'b11' must not match b1, so ids are compared whole.
test.each<[string, Partial<PayingBook>, unknown, Partial<PaidFromBooks>?]>([
  ['without a kind: for everything', {}, 220],
  ['without a kind, its percentage doesn’t count', { entityLimitRate: 10 }, 220],
  ['without a kind, beside cards that pay for goods', {}, 220, { goodsCardsPay: true }],
  ['for everything, half of the goods', { entityType: 'ALL', entityLimitRate: 50 }, 49.99],
  [
    'for everything, for a membership: all of it',
    { entityType: 'ALL', entityLimitRate: 50 },
    220,
    { sells: 'memberships' },
  ],
  [
    'for everything, for a membership: the smaller of two percentages',
    { entityType: 'ALL', entityLimitRate: 50, singleLimitType: '2', singleLimitValue: 80 },
    49.99,
    { sells: 'memberships' },
  ],
  ['for everything, without a percentage', { entityType: 'ALL', entityLimitRate: 0 }, 220],
  ['for everything, beside cards that pay for goods', { entityType: 'ALL' }, null, { goodsCardsPay: true }],
  [
    'for everything, from an amount of goods on',
    { entityType: 'ALL', entityLimitFullMoney: yuan(100) },
    [0, notFull('订单可用商品金额', '100.00')],
  ],
  [
    'the amount of the order is told first',
    { entityType: 'ALL', singleFullMoney: yuan(200), entityLimitFullMoney: yuan(100) },
    [0, notFull('订单金额', '200.00')],
  ],
  [
    'for goods: freight counts towards their least amount',
    { entityType: 'GDL', entityLimitFullMoney: yuan(100) },
    220,
  ],
  ['for goods, with a list of its own', { entityType: 'GDL', goodsList: 'g1' }, null],
  ['for goods, in a sale of services', { entityType: 'GDL' }, null, services],
  [
    'for a brand: without coupons, promotions and lines below 0',
    { entityType: 'BDL', goodsList: 'b0,b1' },
    43,
  ],
  ['for a brand, half of it', { entityType: 'BDL', goodsList: 'b1', entityLimitRate: 50 }, 21.5],
  [
    'for a brand, from an amount of it on',
    { entityType: 'BDL', goodsList: 'b1', entityLimitFullMoney: yuan(60) },
    [0, notFull('订单可用商品金额', '60.00')],
  ],
  [
    'for a brand, with less on it',
    { entityType: 'BDL', goodsList: 'b1', balance: yuan(8), giftBalance: 0 },
    8,
  ],
  ['for a brand that nobody buys', { entityType: 'BDL', goodsList: 'b11' }, 0],
  [
    'for a brand, from an amount of it on that freight helps to reach, but not to pay half of',
    { entityType: 'BDL', goodsList: 'b1', entityLimitFullMoney: yuan(50), entityLimitRate: 50 },
    21.5,
    { freightCounts: true },
  ],
  ['for a kind, without a list', { entityType: 'KDL' }, 0],
  ['for a kind', { entityType: 'KDL', goodsList: 'k1' }, 92.99],
  ['for single goods', { entityType: 'DDL', goodsList: 'g1,g2' }, 92.99],
  [
    'for single goods, beside cards that pay for them',
    { entityType: 'DDL', goodsList: 'g1' },
    null,
    { goodsCardsPay: true },
  ],
  ['for services, in a sale of goods', { entityType: 'SDL' }, null],
  ['for all services', { entityType: 'SDL' }, 220, services],
  [
    'for some services: the first kind that was bought',
    { entityType: 'SDL', serviceList: 's2,s1' },
    30,
    services,
  ],
  ['for other services', { entityType: 'SDL', serviceList: 's3' }, 0, services],
  ['of a kind that nobody knows', { entityType: 'XYZ' }, null],
  ['with nothing on it', { balance: 0, giftBalance: 0 }, null],
  [
    'that gives back what returned goods had earned',
    {},
    190,
    { takenBack: [taken('a1', 30), taken('1', 50)] },
  ],
  ['that has to give back more than it holds', {}, 0, { takenBack: [taken('a1', 300)] }],
  [
    'of credit: what is still free, and not its balance',
    { ...credit, balance: yuan(100), availableCredit: yuan(50) },
    50,
  ],
  ['of credit, without a balance', { ...credit, availableCredit: yuan(50) }, 50],
  [
    'of credit, of which only the use is told',
    { ...credit, creditLimit: yuan(80), usedCredit: yuan(30) },
    50,
  ],
  [
    'of credit that is used up',
    { ...credit, balance: yuan(100), creditLimit: yuan(80), usedCredit: yuan(80) },
    0,
  ],
])('a book %s', (_, more, expected, other) => {
  // Null and 0 must stay apart here: a book that owes back 300 of its 220 is still offered, but
  // may pay nothing.
  expect(offer({}, [book(more)], other)).toEqual(expected);
});
