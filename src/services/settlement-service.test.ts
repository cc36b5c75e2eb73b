/*
 * Runs the settlement service against a fake bridge and checks which native call each kind of sale
 * makes and with which arguments in which order. The setup installs a bridge that writes each
 * synchronous call as one line of text and replies with whatever the current test has put in
 * place. The tests then compare that text, and what the success and fail handlers receive, with
 * the expected values.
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

/**
 * Stands in for the handler that must not run. Its throw may be caught and passed to the fail
 * handler, so the tests also compare the exact calls of that one.
 */
const never = () => expect.unreachable();

let calls: string[];
let answer: () => string | null;

beforeEach(() => {
  vi.useFakeTimers();
  messageBoxes.length = 0;
  calls = [];
  // The bridge reads this variable at each call, so a test can replace the reply after the setup
  // has run.
  answer = () => '{"result":"success","data":{"salesNo":"S1"}}';
  useBridge({
    callSync: (className, method, args) => {
      // Keeps only the last part of the dotted class name and shows an empty argument as a dash,
      // so that a gap still holds its place in the list.
      calls.push(`${className.split('.').at(-1)}.${method}(${args.map((text) => text || '-').join(' ')})`);
      return answer();
    },
    callAsync: () => {},
  });
});
afterEach(() => vi.useRealTimers());

/**
 * The nine arguments that several sale types share, in order; the dash after paytype is an empty
 * one.
 */
const goods =
  'requestId salesInfoJson salesGoodsList gpRelations gticketRelations paytype - tmpSalesId isReturnMemberCard';

// deposit and partDeposit go to the same method and differ only in the tenth argument, which is
// empty for the first and depositDetailList for the second.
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
  const success = vi.fn();
  settlementSales(request(type), success, never);
  expect(calls).toEqual([call]);
  expect(success).toHaveBeenCalledWith(expect.objectContaining({ data: { salesNo: 'S1' } }), type);
});

test('an error answer reaches the caller, who tells the cashier: no second box', () => {
  answer = () => '{"result":"error","info":"库存不足"}';
  const fail = vi.fn();
  settlementSales(request('sales'), never, fail);
  // Lets delayed work run out first, so that a box opened by a timer would be seen too.
  vi.runAllTimers();
  expect(fail.mock.calls).toEqual([[{ result: 'error', info: '库存不足' }]]);
  expect(messageBoxes).toEqual([]);
});

test('a broken road, a failing success handler and an unknown type reach the caller once', () => {
  const lost = new Error('connection lost');
  const fail = vi.fn();
  settlementSales(
    request('sales'),
    () => {
      throw lost;
    },
    fail,
  );
  // From here the bridge itself throws; in the call above it replied with success and the handler
  // threw.
  answer = () => {
    throw lost;
  };
  settlementSales(request('sales'), never, fail);
  expect(fail.mock.calls).toEqual([[lost], [lost]]);

  // Emptied so that the last check proves an unknown type makes no bridge call at all.
  calls = [];
  settlementSales(request('gift' as SettlementType), never, fail);
  expect(fail.mock.calls[2]?.[0].message).toContain('gift');
  expect(calls).toEqual([]);
});
