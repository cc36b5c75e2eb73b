/*
 * Checks which backend method each kind of sale calls, in which order its arguments go, and how
 * the reply is turned into an `end`. The fake bridge writes every call down as one line of text,
 * and since each request field holds its own name, a swapped argument shows up in that line.
 * `settlementSales` returns its answer directly, so no timers have to run before it is checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import { type SalesOrderRequest, type SettlementType, settlementSales } from './settlement-service';

/** Each field holds its own name, so that a wrong place shows. */
const request = (type: SettlementType): SalesOrderRequest => ({
  type,
  requestId: 'requestId',
  paytype: 'paytype',
  combinationPay: false,
  isReturnMemberCard: 'isReturnMemberCard',
  salesInfoJson: 'salesInfoJson',
  salesGoodsList: 'salesGoodsList',
  gpRelations: 'gpRelations',
  gticketRelations: 'gticketRelations',
  tmpSalesId: 'tmpSalesId',
  brandCoupon: 'brandCoupon',
  preSalesActivityJson: 'preSalesActivityJson',
  depositDetailList: 'depositDetailList',
  cardGoodsList: 'cardGoodsList',
  salesServiceList: 'salesServiceList',
  msSuperMemberId: 'msSuperMemberId',
  superMemberInfoJson: 'superMemberInfoJson',
  refundType: 'refundType',
});

let calls: string[];
let answer: () => string | null;

beforeEach(() => {
  vi.useFakeTimers();
  // The list of boxes is shared by the whole module, so it is emptied in place; a box left by one
  // test would fail another.
  messageBoxes.length = 0;
  calls = [];
  answer = () => '{"result":"success","data":{"salesNo":"S1"}}';
  useBridge({
    callSync: (className, method, args) => {
      // Keeps the last part of the class name and shows an empty argument as "-", so that a gap
      // still holds its place in the line.
      calls.push(`${className.split('.').at(-1)}.${method}(${args.map((text) => text || '-').join(' ')})`);
      return answer();
    },
    callAsync: () => {},
  });
});
afterEach(() => vi.useRealTimers());

/**
 * The "-" after `paytype` is `combinationPay`, which is false in the request.
 */
const goods =
  'requestId salesInfoJson salesGoodsList gpRelations gticketRelations paytype - tmpSalesId isReturnMemberCard';

// A deposit and a part deposit share one backend method. The deposit has no detail list and sends
// an empty text there, hence its second "-"; without it `brandCoupon` would move into the place of
// the list.
test.each([
  ['sales', `GoodsBaseUtils.settlementSales(${goods} brandCoupon)`],
  ['preSales', `PreSalesOrderUtils.settlementPreSales(${goods} preSalesActivityJson)`],
  ['deposit', `DepositSalesUtils.submitDepositSales(${goods} - brandCoupon)`],
  ['partDeposit', `DepositSalesUtils.submitDepositSales(${goods} depositDetailList brandCoupon)`],
  ['phone', `PhonePreSalesUtils.submitPhonePreSales(${goods})`],
  ['pick', `PhonePreSalesUtils.phoneSalesPickUp(${goods})`],
  ['card', 'GoodsBaseUtils.settlementCard(requestId salesInfoJson cardGoodsList paytype -)'],
  [
    'service',
    'ServiceUtils.settlementService(requestId salesInfoJson salesServiceList paytype - gpRelations gticketRelations isReturnMemberCard)',
  ],
  [
    'supermember',
    'MsSuperMemberUtil.settlementSupperMember(requestId msSuperMemberId superMemberInfoJson paytype - isReturnMemberCard)',
  ],
  [
    'freight',
    'MsSendHomeUtils.settlementFreightSales(requestId salesInfoJson salesGoodsList paytype - isReturnMemberCard)',
  ],
  [
    'exchange',
    `GoodsSalesRefundExchangeUtils.settlementRefundExchangeSales(${goods} depositDetailList refundType brandCoupon)`,
  ],
] as const)('a sale of the type %s', (type, call) => {
  expect(settlementSales(request(type))).toMatchObject({ end: 'done', data: { salesNo: 'S1' } });
  expect(calls).toEqual([call]);
});

// A reply that is neither a yes nor a no ends as "unknown", like a broken connection: the sale may
// have been saved. "success" without data still counts as done, with null for the data.
test.each<[string, () => string | null, object]>([
  ['refused', () => '{"result":"error","info":"库存不足"}', { end: 'refused', info: '库存不足' }],
  ['no data, but saved', () => '{"result":"success"}', { end: 'done', data: null }],
  ['nothing', () => '', { end: 'unknown' }],
  ['no answer that can be read', () => '<html>', { end: 'unknown' }],
  ['neither a yes nor a no', () => '{"result":"later"}', { end: 'unknown' }],
  [
    'a broken connection',
    () => {
      throw new Error('connection lost');
    },
    { end: 'unknown' },
  ],
])('%s: the caller tells the cashier, no box does', (_, given, expected) => {
  answer = given;
  expect(settlementSales(request('sales'))).toMatchObject(expected);
  // Lets anything still waiting on a timer run, so that a box opened late would be caught as well.
  vi.runAllTimers();
  expect(messageBoxes).toEqual([]);
});

test('an unknown kind of sale is a mistake of the program', () => {
  // The cast gets a type past the compiler that the table doesn't have. The error names it and is
  // thrown before the bridge is called, so nothing is half saved.
  expect(() => settlementSales(request('gift' as SettlementType))).toThrow('gift');
  expect(calls).toEqual([]);
});
