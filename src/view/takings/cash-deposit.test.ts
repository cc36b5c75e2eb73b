// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test } from 'vitest';
import { GLOBAL } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { yuan } from '@/services/money';
import { readUnanswered } from '@/services/sent-once';
import { type Fault, openCheckout, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import {
  type CashDeposit,
  chooseKind,
  countCash,
  earlierDeposit,
  loadLast,
  newDeposit,
  saveDeposit,
  staysInShop,
} from './cash-deposit';

let till: ReturnType<typeof openCheckout>;

// Each test gets its own till, so the books start with the one deposit in `first`. The settings
// are asked for only once that till is open.
beforeEach(() => {
  till = openCheckout();
  app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
});
afterEach(() => till.close());

const depositor = { id: 'op-2001', name: '孙丽', loginName: '2001' };

/**
 * A valid deposit that the tests then spoil or send. Of 1234.56 yuan counted, 1200 go to the bank
 * and 34.56 stay in the shop, which is the 345600 in `second`.
 */
function open(cash = 1234.56): CashDeposit {
  const deposit = newDeposit([{ id: 'bank-2' }]);
  chooseKind(deposit, 'tax');
  countCash(deposit, cash * yuan);
  return Object.assign(deposit, { depositor, password: '123456' });
}

const logs = () =>
  till.read((db) => db.prepare('select amount, totalBalance, oldCashMoney, bankId from cashLog').all());
const first = { amount: 2300 * yuan, totalBalance: 685000, oldCashMoney: 20 * yuan, bankId: 'bank-1' };
/**
 * The balances form a chain: what the first deposit left, 685000, is what the second one found.
 */
const second = { amount: 1200 * yuan, totalBalance: 345600, oldCashMoney: 685000, bankId: 'bank-2' };

// `presses` says how often the cashier has to press until he is told of success.
test.each<[string, Record<string, Fault>, presses: number]>([
  ['all is well', {}, 1],
  ['the store is out of reach', { submitShopCashLog: 'unreachable' }, 3],
  ['its answer is lost, and the last deposit tells', { submitShopCashLog: 'answerLost' }, 1],
  [
    'its answer is lost, and nothing tells',
    { submitShopCashLog: 'answerLost', getLastShopCashLog: 'nothing' },
    2,
  ],
  ['it refuses once', { submitShopCashLog: 'refused' }, 2],
  ['the balance before it is told late', { getLastShopCashBalance: 'unreachable' }, 1],
])('cash is in the books once when %s', async (_, faults, presses) => {
  Object.assign(till.faults, faults);
  for (let press = 1; press <= presses; press++) {
    // An earlier deposit without an answer is settled first, and a new one is sent only when there
    // is none. Otherwise a lost answer would book the cash twice.
    const { text } = (await earlierDeposit()) ?? (await saveDeposit(open()));
    // Success must come at the last press and not before; the press number stands in the pair so
    // that a failure shows which one it was.
    expect([press, text.includes('成功')]).toEqual([press, press === presses]);
    // The power is cut before the browser has written down what it holds.
    waitForStore();
    localStorage.clear();
    readUnanswered();
  }
  // Exactly two rows: a deposit that is missing or booked twice both fail here.
  expect(logs()).toEqual([first, second]);
});

// Each case changes a valid deposit in one respect. For 'too much' the counted cash rises along
// with the amount.
test.each<[string, Partial<CashDeposit>, string]>([
  ['no bank', { bankId: '' }, '请选择存入银行'],
  ['nobody to carry it', { depositor: null }, '请选择存入员'],
  ['no password', { password: '' }, '请输入存入员密码！'],
  ['a wrong one', { password: '1' }, '密码错误'],
  ['an unknown account', { depositor: { ...depositor, loginName: '9' } }, '查询存入员失败！'],
  ['too little', { amount: 99 * yuan }, '存入金额没有达到指定金额数'],
  ['too much', { cashMoney: 60100 * yuan, amount: 60100 * yuan }, '存入金额不能超过指定金额数'],
])('refused: %s', async (_, change, text) => {
  expect(await saveDeposit(Object.assign(open(), change))).toEqual({ end: 'kept', text });
  expect(logs()).toEqual([first]);
});

test('a correction keeps the balance that it found, and leaves the amount when the cash is counted anew', async () => {
  const deposit = open();
  expect(loadLast(deposit)).toBeNull();
  // The 20 yuan that the first deposit had found, not the 68.50 that it left.
  expect(deposit.oldCashMoney).toBe(20 * yuan);
  countCash(deposit, 2400 * yuan);
  expect([deposit.amount, staysInShop(deposit)]).toEqual([2300 * yuan, 100 * yuan]);
  expect((await saveDeposit({ ...deposit, password: '123456' })).text).toBe('修改成功！');
  // Still one row, so the correction has replaced the deposit. Of 2400 yuan counted 2300 were
  // deposited, which makes the new balance 100.
  expect(logs()).toEqual([{ ...first, totalBalance: 100 * yuan }]);
});
