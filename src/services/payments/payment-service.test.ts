/*
 * Runs payments, refunds and queries over a fake bridge. Each request that reaches it is parsed
 * into `asked`, and the text from `answer` goes back as the reply, so a test that needs another
 * reply replaces `answer` before its call. Requests go out as the fake timers advance, which is
 * why the timers run before the callbacks are checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication, type Operator } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { busyOverlay } from '@/core/screen/busy-overlay';
import { messageBoxes } from '@/core/screen/message-boxes';
import { inYuan } from '../money';
import { localQuery, localRefundQuery, refund, scanpay } from './payment-service';

let asked: [method: string, request: Record<string, unknown>][];
let answer: () => string | null;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  asked = [];
  answer = () => '{"result":"success","data":{"trxstatus":"0000","trxid":"T1"}}';
  useBridge({
    callSync: (_class, method, args) => {
      asked.push([method, JSON.parse(String(args[0]))]);
      return answer();
    },
    callAsync: () => {},
  });
  const shop = { officeId: 'shop1', shopCode: '001', shopName: '人民路店' };
  // `scanpay` reads the shop and the operator from the shared `app`, not from its arguments, so
  // they have to be in place before it is called.
  Object.assign(app, newApplication(), { currentUser: { id: 'op1', ...shop } as Operator });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const document = { paytype: 'wxpay', salesNo: 'S1', payId: 'P1' };
/**
 * The amount falls on half a fen: 123450 is 12.345 yuan, or 1234.5 fen, and the requests below
 * carry 1235.
 */
const query = { ...document, oldtrxid: 'T0', salesDate: '2024-01-05', amount: inYuan(123450) };
const payment = {
  ...document,
  authcode: '134',
  amount: inYuan(1_000_000),
  repeatPay: 'false',
  payGoodsInfo: null,
  remarks: '商品销售订单',
};
const asDocument = { payWay: 'wxpay', reqsn: 'S1', payId: 'P1' };

test('a payment takes the customer’s code behind the overlay and hands on the provider’s answer', () => {
  const success = vi.fn();
  scanpay(payment, success, () => expect.unreachable());
  // After 10 ms the text is up and nothing has been asked yet. The bridge call is synchronous and
  // blocks, so the overlay has to come first.
  vi.advanceTimersByTime(10);
  expect([busyOverlay.text, asked]).toEqual(['等待支付(请确认是否需要输入密码)...请稍等', []]);
  vi.runAllTimers();
  expect(busyOverlay.shown).toBe(false);
  expect(success.mock.calls).toEqual([[{ trxstatus: '0000', trxid: 'T1' }]]);
  expect(asked).toEqual([
    [
      'scanpay',
      {
        ...asDocument,
        authcode: '134',
        trxamt: 10000,
        body: '人民路店POS商品销售',
        remark: '[001]人民路店',
        shopId: 'shop1',
        shopNo: '001',
        operateUserId: 'op1',
        repeatPay: 'false',
        payGoodsInfo: null,
        remarks: '商品销售订单',
      },
    ],
  ]);
});

test('refunds and queries send what the provider needs to find the payment', () => {
  const success = vi.fn();
  const never = () => expect.unreachable();
  const original = {
    oldchnltrxid: 'C0',
    originalRequestSn: 'S0',
    originalSalesId: '9',
    isAllRefundGoods: true,
  };
  refund({ ...query, ...original, salesRefundOrderNo: 'R1' }, success, never);
  localQuery(query, success, never);
  localRefundQuery(query, success, never);
  vi.runAllTimers();
  const common = { ...asDocument, oldtrxid: 'T0', salesDate: '2024-01-05' };
  // `localRefundQuery` is given the same `query`, amount included, but its request must carry no
  // `trxamt`.
  expect(asked).toEqual([
    ['refund', { ...common, ...original, trxamt: 1235, salesRefundOrderNo: 'R1' }],
    ['query', { ...common, trxamt: 1235 }],
    ['queryRefund', common],
  ]);
  // The queries hand on the whole reply, so the number sits under `data`; `scanpay` and `refund`
  // hand on the data itself.
  expect(success.mock.calls[1]?.[0].data.trxid).toBe('T1');
});

test.each([
  ['a refused payment', '{"result":"success","data":{"trxstatus":"3045"}}', { trxstatus: '3045' }],
  ['"0000" under another result', '{"result":"fail","data":{"trxstatus":"0000"}}', { trxstatus: '0000' }],
  ['an error', '{"result":"error","data":{"errmsg":"余额不足"}}', { errmsg: '余额不足' }],
  ['an answer without data', '{"result":"success"}', undefined],
  ['an answer with empty data', '{"result":"success","data":""}', ''],
  ['an unreadable answer', '<html>', undefined],
])('%s ends once, in `fail`, without a box', (_, text, data) => {
  answer = () => text;
  const fail = vi.fn();
  scanpay(payment, () => expect.unreachable(), fail);
  vi.runAllTimers();
  // The empty text tells the caller that the provider has answered. Success needs both `result`
  // "success" and `trxstatus` "0000", so "0000" under "fail" lands here too. Comparing the whole
  // list of calls also proves that `fail` ran once.
  expect(fail.mock.calls).toEqual([['', data]]);
  expect([busyOverlay.shown, messageBoxes.length]).toEqual([false, 0]);
});

test.each<[string, () => string | null]>([
  [
    'the connection to the provider breaks',
    () => {
      throw new Error('connection lost');
    },
  ],
  ['nothing at all comes back', () => null],
])('when %s, the caller is told and the overlay goes', (_, road) => {
  answer = road;
  const fail = vi.fn();
  scanpay(payment, () => expect.unreachable(), fail);
  vi.runAllTimers();
  // Here the text is filled and the answer is undefined: the money may have moved, so the caller
  // must ask before trying again.
  expect(fail.mock.calls).toEqual([['交易接口异常', undefined]]);
  expect(busyOverlay.shown).toBe(false);
});
