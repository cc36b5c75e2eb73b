import { expect, test } from 'vitest';
import { useBridge } from '@/core/calls/bridge';
import { checkDisValue, type DiscountWish, judge } from './bargaining-limits';

const limits = {
  id: 'account',
  discussType: 'goods,order,zero',
  goodsAmountLimit: 100000,
  goodsRateLimit: 0.9,
  orderAmountLimit: 5000,
  orderRateLimit: 0.9,
  userCreditLimitBalance: 50000,
  shopCreditLimitBalance: 60000,
};

const wish = (more: Partial<DiscountWish>): DiscountWish => ({
  discountType: 'order',
  beforeDiscountValue: 100000,
  discountValue: 1000,
  discountUserId: 'op1',
  goodsList: [],
  ...more,
});

const line = (more = {}) => ({
  salesNumber: 2,
  disValue: 10000,
  discountUserId: 'op1',
  discountAccountId: 'account',
  ...more,
});

const milk = { salesNumber: 2 };

test.each([
  [
    'the bill’s limit is the smaller of amount and rate',
    { discountValue: 6000 },
    '本次的折扣金额是0.60元，该门店订单最大折扣额度是0.50元，请重新输入折扣金额',
  ],
  [
    'a line counts with all its units',
    { discountType: 'guest', discountValue: 10001, selectGoods: milk },
    '本次的折扣金额是2.00元，该门店单品最大折扣额度是2.00元，请重新输入折扣金额',
  ],
  [
    'other lines in the cart use up the budget',
    { discountType: 'goods', discountValue: 5000, selectGoods: milk, goodsList: [line()] },
    30000,
  ],
  [
    'a colleague’s discount uses up the shop’s budget only',
    { discountType: 'goods', selectGoods: milk, goodsList: [line({ discountUserId: 'op2' })] },
    40000,
  ],
  [
    'discounts on another account don’t count',
    { discountType: 'goods', selectGoods: milk, goodsList: [line({ discountAccountId: '' })] },
    50000,
  ],
  ['so they do for rounding-off', { discountType: 'zero', goodsList: [line(), line()] }, 10000],
  ['a discount of the whole bill takes their place', { goodsList: [line(), line()] }, 50000],
  ['a spent budget', { discountType: 'zero', goodsList: [line(), line(), line()] }, '已无折扣额度，无法折扣'],
  [
    'more than a fen above the budget',
    { discountType: 'zero', discountValue: 50101 },
    '本次的折扣金额是5.01元，剩余折扣额度是5.00元，折扣额度不足',
  ],
  ['up to a fen above the budget', { discountType: 'zero', discountValue: 50100 }, 50000],
] as [string, Partial<DiscountWish>, string | number][])('%s', (_, more, outcome) => {
  const verdict = judge(wish(more), limits);
  expect(verdict.status ? verdict.value : verdict.message).toBe(outcome);
});

test('where bargaining doesn’t govern a discount there is no verdict', () => {
  const answer = JSON.stringify({ result: 'success', data: limits });
  useBridge({ callSync: () => answer, callAsync: () => {} });
  expect(checkDisValue(wish({ discountType: 'guest' }))).toBeUndefined();
  expect(checkDisValue(wish({}))?.status).toBe(true);
  useBridge({ callSync: () => '{"result":"success","data":null}', callAsync: () => {} });
  expect(checkDisValue(wish({}))).toBeUndefined();
});
