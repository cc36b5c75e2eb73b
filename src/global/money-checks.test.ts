/*
 * Rows override fields of one cash sale of 20 yuan and name the refusal expected from the plain
 * check or the one for static codes. `null` lets the payment pass, an empty text refuses silently.
 * Amounts count in units of 10,000 to the yuan, so rows can sit right at a limit.
 */
import { afterEach, expect, test } from 'vitest';
import { app } from '@/core/application';
import {
  checkValidReceiveMoney,
  checkValidReceiveMoneyForStaticCodePay,
  type StaticCodeMoney,
} from './money-checks';

const yuan = 10_000;
const cashSale: StaticCodeMoney = { received: 0, total: 20 * yuan, payWay: 'cash', combination: false };

// The last table turns a setting on; left on, it would change the refusal of an overpaid static
// code in the table before.
afterEach(() => {
  app.settingGroups = {};
});

// 120 yuan received give 1,200,000 - 200,000 = 1,000,000 units of change, the first amount
// refused.
test.each<[string, Partial<StaticCodeMoney>, string | null]>([
  ['a unit less than 100 yuan of change', { received: 120 * yuan - 1 }, null],
  ['100 yuan of change', { received: 120 * yuan }, '找零金额不能大于等于100！'],
  ['one unit short', { received: 20 * yuan - 1 }, '不合理的实收金额！'],
  ['freight is due too', { received: 20 * yuan, freight: yuan }, '不合理的实收金额！'],
  [
    'points and a freight discount pay',
    { received: 19 * yuan, points: yuan, freight: 5, freightDiscount: 5 },
    null,
  ],
  ['a part of a unit', { received: '12.5' }, '请输入金额'],
  ['no number', { received: 'x' }, '请输入金额'],
  ['a combination in which nothing is entered yet', { combination: true }, ''],
])('plain check: %s', (_, money, refusal) => {
  expect(checkValidReceiveMoney({ ...cashSale, ...money })).toBe(refusal);
});

test('a pre-sale may be paid in part, but its change has the same limit', () => {
  expect(checkValidReceiveMoney({ ...cashSale, received: 1 }, true)).toBeNull();
  expect(checkValidReceiveMoney({ ...cashSale, received: 120 * yuan }, true)).toBe(
    '找零金额不能大于等于100！',
  );
});

const cashAndCard = { combination: true, payWay: { cash: 1, unionpay: 1 } };
/**
 * Of a `payWay` object the check reads only whether `static_code_pay` is a key; the amounts come
 * from `cash` and `staticCode`.
 */
const withStaticCode = { combination: true, payWay: { cash: 1, static_code_pay: 1 }, staticCode: 25 * yuan };

// Cash and card: 200,010 units of change equal the cash of 200,000 plus the tolerance of 10 and
// pass; 200,011 don't.
test.each<[string, Partial<StaticCodeMoney>, string | null]>([
  ['less than a fen short', { received: 20 * yuan - 90 }, null],
  ['more than that', { received: 20 * yuan - 91 }, '不合理的实收金额！'],
  ['50 yuan of change from cash', { received: 70 * yuan }, null],
  ['change from a card', { received: 20 * yuan + 91, payWay: 'unionpay' }, '仅允许现金支付找零'],
  ['change from the cash part', { ...cashAndCard, received: 40 * yuan + 10, cash: 20 * yuan }, null],
  [
    'more change than cash',
    { ...cashAndCard, received: 40 * yuan + 11, cash: 20 * yuan },
    '仅允许现金支付找零',
  ],
  ['a static code paid too much', { ...withStaticCode, received: 25 * yuan }, '仅允许现金支付找零'],
])('with static codes: %s', (_, money, refusal) => {
  expect(checkValidReceiveMoneyForStaticCodePay({ ...cashSale, ...money })).toBe(refusal);
});

// The excess is 25 - 20 = 5 yuan even with freight due, as it is measured against `total` alone.
// In the last row 5 of the 10 yuan of change lie beyond it, with no cash to cover them.
test.each<[string, Partial<StaticCodeMoney>, string | null]>([
  ['all of it goes there', { received: 25 * yuan, toMemberCard: 5 * yuan }, null],
  ['freight does not lower it', { received: 26 * yuan, freight: yuan, toMemberCard: 5 * yuan }, null],
  [
    'less goes there',
    { received: 25 * yuan, toMemberCard: yuan },
    '静态码支付金额不能用于找零，只允许用于转存会员卡',
  ],
  [
    'more change than both give',
    { received: 30 * yuan, toMemberCard: 5 * yuan },
    '仅允许现金和静态码支付零钱转存',
  ],
])('what a static code paid too much may go to the member card: %s', (_, money, refusal) => {
  const on = { itemKey: '', itemName: '', itemValue: 'true' };
  app.settingGroups = { 'qom-pos.properties': { posStaticcodepayTransferMember: on } };
  expect(checkValidReceiveMoneyForStaticCodePay({ ...cashSale, ...withStaticCode, ...money })).toBe(refusal);
});
