/*
 * Sends rule lists through tiersOf, giftsOf, moneyOf, couponsText and balancesOf, one table row
 * for each case. A row names the rules, what the cashier entered and the book that receives the
 * money. Only the first tier is tried, once unless the row says otherwise, and the result is
 * compared in yuan.
 */
import { expect, test } from 'vitest';
import type { MsAcctBookDef, MsRewardRule } from '@/backend/contract/account-changes';
import { balancesOf } from './balances';
import { type Amount, couponsText, giftsOf, moneyOf, tiersOf } from './top-up-amounts';

/**
 * Amounts are integers of a ten-thousandth of a yuan, so a gift of 0.33 is 3300 units and three of
 * them are exactly 9900.
 */
const yuan = 10000;
const money = (baseValue: number, gift: number): MsRewardRule => ({
  rewardType: 'M',
  baseValue: baseValue * yuan,
  rewardValue: gift * yuan,
});
/**
 * Two coupons for each time: three times ask for 6, which `left` = 5 cuts to 5 and null leaves at
 * 6.
 */
const coupon = (baseValue: number, name: string | null, left?: number | null): MsRewardRule => ({
  rewardType: 'T',
  baseValue: baseValue * yuan,
  rewardValue: 'q1',
  ticketName: name,
  rewardNum: 2,
  canSendTiketNum: left,
});

const [card] = [{ id: 'm1', balance: 100 * yuan, exchangeBalance: 5 * yuan }];
const book = { balance: 20 * yuan, giftBalance: 1 * yuan } as MsAcctBookDef;
/**
 * The expected balance before is the available credit, 500 - 80 = 420, not the limit.
 */
const credit = {
  acctType: 'credit',
  creditLimit: 500 * yuan,
  usedCredit: 80 * yuan,
  availableCredit: 420 * yuan,
} as MsAcctBookDef;

/** Amount, gift, coupons, and what the account holds before and after. */
test.each<[string, MsRewardRule[], Partial<Amount>, MsAcctBookDef | null, unknown[]]>([
  ['money is given for an amount', [money(100, 10)], {}, null, [100, 10, '', 105, 215]],
  ['so many times', [money(100, 0.33)], { times: 3 }, null, [300, 0.99, '', 105, 405.99]],
  [
    'coupons join the amount that earns money',
    [money(100, 10), coupon(100, 'A')],
    {},
    null,
    [100, 10, 'A[2张]', 105, 215],
  ],
  [
    'a later rule takes the place of the first',
    [money(100, 10), money(100, 20)],
    {},
    null,
    [100, 20, '', 105, 225],
  ],
  ['no more coupons than are left', [coupon(100, 'A', 5)], { times: 3 }, null, [300, 0, 'A[5张]', 105, 405]],
  ['any number of others', [coupon(100, 'A', null)], { times: 3 }, null, [300, 0, 'A[6张]', 105, 405]],
  ['a coupon without a name is none', [coupon(100, null)], {}, null, [100, 0, '', 105, 205]],
  [
    'rules of other kinds earn nothing',
    [{ ...money(100, 10), rewardType: 'P' }],
    { tier: null, typed: 30 * yuan },
    null,
    [30, 0, '', 105, 135],
  ],
  ['onto a book of stored value', [money(100, 10)], {}, book, [100, 10, '', 21, 131]],
  ['onto one for credit', [], { typed: 50 * yuan }, credit, [50, 0, '', 420, 470]],
])('%s', (_, rules, entered, onto, expected) => {
  // Without a rule of kind M or T there is no tier, and the typed amount counts.
  const [tier = null] = tiersOf(rules);
  const amount: Amount = { tier, times: 1, typed: '', ...entered };
  const gifts = giftsOf(amount);
  const own = Number(moneyOf(amount));
  const { before, after } = balancesOf(card!, onto, { own, gift: gifts.money });
  const inYuan = [own, gifts.money, before, after].map((units) => units / yuan);
  // The coupon text goes in third, between the gift and the two balances, as in the rows.
  expect([...inYuan.slice(0, 2), couponsText(gifts), ...inYuan.slice(2)]).toEqual(expected);
});
