/*
 * Checks which mixtures of pay ways checkOnlinePay reports, and how a voucher key is told from a
 * list that contains one.
 */
import { expect, test } from 'vitest';
import { checkOnlinePay, isContainGroupPay, isGroupPay } from './pay-ways';

const payWays = [
  { type: 'cash', onlineType: '' },
  { type: 'wxpay', onlineType: 'online' },
  { type: 'alipay', onlineType: 'online' },
];

// Only online ways with an amount above zero count. Without an added way two of them are needed
// for true; with one, a single paid way is enough if the added way is online too.
test.each([
  ['a second one joins', { wxpay: 10 }, 'alipay', true],
  ['cash joins', { wxpay: 10 }, 'cash', false],
  ['the first one joins', { cash: 10, wxpay: 0 }, 'alipay', false],
  ['two have amounts', { wxpay: 10, alipay: '5' }, undefined, true],
  ['one has an amount', { wxpay: 10, alipay: '', cash: 5 }, undefined, false],
])('at most one scan-to-pay way: %s', (_, amounts, added, refused) => {
  expect(checkOnlinePay(payWays, amounts, added)).toBe(refused);
});

// isGroupPay wants the whole text to be one key, whereas isContainGroupPay finds the key anywhere
// in it.
test('vouchers of group-buying platforms', () => {
  expect(['mei_grp_pay', 'mei_grp_pay,cash', 'cash', '', undefined].map(isGroupPay)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
  expect(['mei_grp_pay,cash', 'cash', ''].map(isContainGroupPay)).toEqual([true, false, false]);
});
