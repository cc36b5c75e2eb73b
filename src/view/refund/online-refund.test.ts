/*
 * Drives `giveBack` against a faked bridge that answers each method from `replies` and notes the
 * method and its sales date in `asked`. The stage that `payBack` returns carries `uncertain`, so
 * handing it in again continues the same refund, while a new stage begins another.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { app } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import type { HostApi } from '@/host/host-api';
import { newOnlineStage } from '@/view/pay/online/online-payment';
import { giveBack } from './online-refund';
import type { OriginalTrade } from './refund';

let replies: Record<string, object>;
let asked: [method: string, salesDate: string][];

beforeEach(() => {
  // The clock stands four days after `paidAt`, so the date in a request shows which of the two
  // days was used.
  vi.useFakeTimers({ now: new Date('2026-03-05T10:00:00') });
  vi.spyOn(console, 'error').mockReturnValue();
  const posRepeatTimes = { itemKey: 'posRepeatTimes', itemName: '', itemValue: '3' };
  app.settingGroups = { 'qom-pos.properties': { posRepeatTimes } };
  asked = [];
  useHost({ readConfigFile: () => null } as unknown as HostApi);
  useBridge({
    callSync(_, method, request) {
      asked.push([method, JSON.parse(String(request)).salesDate]);
      return JSON.stringify({ result: 'success', data: replies[method] });
    },
    callAsync() {},
  });
});

const paidAt = '2026-03-01 09:00:00';
/**
 * Only the day is compared, because the fake clock moves on 3 seconds with each `payBack`.
 */
const now = expect.stringContaining('2026-03-05');

async function payBack(stage = newOnlineStage(), onlyOnce?: true) {
  const trade = { tradeNo: 'T1', date: paidAt } as OriginalTrade;
  const refund = { way: 'wxpay', refundNo: 'R1', payId: 'P1', money: 100_000, trade, onlyOnce };
  const given = giveBack(stage, { ...refund, isWhole: () => true, keep: () => true });
  // The refund is started but not yet awaited: fake timers fire only while the clock is advanced
  // here.
  await vi.advanceTimersByTimeAsync(3000);
  await given;
  return stage;
}

test.each([
  [{ payStatus: '1' }, false],
  [{ payStatus: '4', errmsg: '余额不足' }, false],
  [{ payStatus: '2' }, true],
  [{}, true],
])('the provider says no more of a refund than %o: it may still go through: %s', async (refund, isOpen) => {
  replies = { refund, queryManyRefund: refund };
  expect((await payBack()).uncertain).toBe(isOpen);
});

test('a book’s refund is looked for by the day of its payment, and patiently by that of the question', async () => {
  const open = { payStatus: '2', trxstatus: '2008' };
  replies = { refund: open, queryManyRefund: open, queryRefund: open };
  const stage = await payBack(newOnlineStage(), true);
  await payBack(stage, true);
  await payBack();
  // In pairs: the first call sends the refund, the second finds the stage uncertain and only looks
  // it up, and the third, without `onlyOnce`, uses the payment's day throughout.
  expect(asked).toEqual([
    ['refund', paidAt],
    ['queryManyRefund', now],
    ['queryRefund', paidAt],
    ['queryManyRefund', now],
    ['refund', paidAt],
    ['queryManyRefund', paidAt],
  ]);
});
