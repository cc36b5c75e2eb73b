/*
 * Runs the two cart checks against a bridge that returns whatever `answer` holds, so no store is
 * needed. `cards` and `services` build a sale in the matching mode, run its check and hand back
 * just the text of the box. Undefined therefore means that nothing was said, which for these carts
 * is a pass. A case that needs another reply from the store sets `answer` before it calls a
 * helper.
 */
import { beforeEach, expect, test } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { type CardLine, newSale, type ServiceLine } from '../sale-state';
import { cardSaleFits, serviceSaleFits } from './card-and-service-checks';

let answer: object;

// The reply is turned into text at each call, so a later assignment to `answer` takes effect at
// once.
beforeEach(() => {
  Object.assign(app, newApplication(), { msMember: { id: 'm', mobile: '139', typeId: '00' } });
  answer = { result: 'success', data: null, info: '' };
  useBridge({ callSync: () => JSON.stringify(answer), callAsync: () => {} });
});

const cards = (...numbers: string[]) =>
  cardSaleFits({
    ...newSale(),
    mode: 'card',
    cardGoodsList: numbers.map((cardNo): CardLine => ({ cardNo, amount: '100' })),
  })?.box?.text;

// In 1, 2, 1 the third card repeats the first, so the refusal names 1 before the store is asked.
test('gift cards are sold once, and not while an unpaid order holds them', () => {
  expect(cards()).toBe('当前没有订单，请先输入礼品卡!');
  expect(cards('1', '2', '1')).toBe('卡号:1 相同不能重复销售');
  expect(cards('1', '2')).toBeUndefined();
  answer = { result: 'success', data: { salesErrInfo: '卡1有未支付订单', cardNos: '1' }, info: '' };
  expect(cards('1')).toBe('卡1有未支付订单');
});

const services = (...lines: Partial<ServiceLine>[]) =>
  serviceSaleFits({
    ...newSale(),
    mode: 'service',
    salesServiceList: lines.map((line) => ({
      id: '7',
      cardName: '护理',
      cardNumber: 3,
      price: 0,
      discountPrice: 0,
      transactionPrice: 0,
      ...line,
    })),
  })?.box?.text;

// The helper's line asks for 3 cards, so a limit of 2 refuses.
test.each([
  ['none', [], '当前没有订单，请先选购服务!'],
  [
    'for full members',
    [{ limitMemberPurchase: 'true' }],
    '服务护理限制会员购买,139为潜在会员,请先补充会员信息',
  ],
  [
    'beyond the member’s limit',
    [{ autoDiscount: true, memberLimitNum: 2 }],
    '服务卡7[护理]会员单次可购买数量为2张',
  ],
  ['sold out', [{ autoDiscount: true, officeLimitBalanceNum: 0 }], '服务卡7[护理]门店可售数量已经售完'],
  [
    'nearly sold out',
    [{ autoDiscount: true, officeLimitBalanceNum: 2 }],
    '服务卡7[护理]门店可售数量只剩下2张',
  ],
  ['without a discount the limits are the store’s', [{ officeLimitBalanceNum: 0 }], undefined],
])('services: %s', (_, lines, refusal) => {
  expect(services(...lines)).toBe(refusal);
});

// The plain line breaks no other rule, so the text can only come from `info`.
test('the store says how many services a member may still buy', () => {
  answer = { result: 'success', data: '', info: '本月已购满' };
  expect(services({})).toBe('本月已购满');
});
