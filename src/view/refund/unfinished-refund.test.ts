/*
 * Plays `finishRefund` against scripted replies and checks which end it reports and what stays in
 * the refund journal. `finish` puts the provider's and the store's reply into the shared
 * `replies`, where the fake bridge looks them up by method name, and then runs one refund of
 * document R1. Later calls within a test build on what earlier ones left behind, so their order
 * matters.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { dateTimeNow } from '@/core/dates';
import { useHost } from '@/core/host';
import type { HostApi } from '@/host/host-api';
import { onlineRefundJournal } from '@/services/payments/payment-journal';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import { noteSilence } from './refund-silence';
import { finishRefund } from './unfinished-refund';

type Reply = object | '' | null;
/** Null: the road is broken. */
let replies: { queryRefund: Reply; updateSalesPayParam: Reply };

beforeEach(() => {
  vi.useFakeTimers();
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  app.shopPayWays = [payWay('wxpay', { onlineType: 'online' })];
  // New for each test, but shared by all calls of `finish` within one.
  const files = new Map<string, string>();
  useHost({
    readConfigFile: (name: string) => files.get(name) ?? null,
    writeConfigFile: (name: string, text: string) => void files.set(name, text),
  } as unknown as HostApi);
  useBridge({
    callSync(_, method) {
      const reply = replies[method as keyof typeof replies];
      if (reply === null) throw new Error('the road is broken');
      return reply === '' ? '' : JSON.stringify(reply);
    },
    callAsync() {},
  });
});

const done = (data: object) => ({ result: 'success', data });
const paidBack = done({ trxstatus: '0000', trxid: 'T1', payOrderCode: 'T1' });
const booked = { result: 'success' };

async function finish(queryRefund: Reply, updateSalesPayParam: Reply = booked) {
  replies = { queryRefund, updateSalesPayParam };
  // 10 yuan, below zero because it went back. With `info2` empty, an old transaction number can
  // only come from the journal.
  const lines = [{ id: 'P1', payWay: 'wxpay', payMoney: -100_000, info2: '' } as UnfinishedPayLine];
  const end = finishRefund({ documentNo: 'R1', lines, booking: { type: 'refund', purpose: '退款订单' } });
  // The clock is fake: a wait inside the refund would never end if the result were awaited first.
  await vi.advanceTimersByTimeAsync(2000);
  return (await end).end;
}

/** Only after a clear no may the customer be paid anew. */
test.each<[string, Reply, string]>([
  ['a broken road', null, 'unanswered'],
  ['no answer', '', 'unanswered'],
  ['an answer without data', { result: 'error', info: '系统繁忙' }, 'unanswered'],
  ['a provider who can’t reach the bank', done({ trxstatus: '2008', payStatus: '0' }), 'unanswered'],
  ['a bank that takes its time', done({ trxstatus: '2008', payStatus: '2' }), 'onItsWay'],
  ['a bank that has sent it back', done({ trxstatus: '3050', payStatus: '4' }), 'sentBack'],
  ['a provider who knows of none', done({ trxstatus: '1001', payStatus: '1' }), 'neverPaid'],
  ['a provider who only says that it has failed', done({ payStatus: '1' }), 'neverPaid'],
  ['money that has arrived', paidBack, 'booked'],
])('%s', async (_, reply, end) => {
  expect(await finish(reply)).toBe(end);
  expect(onlineRefundJournal.entries()).toEqual([]);
});

test('money that was confirmed once stays so until it is booked, whatever the provider says later', async () => {
  // The provider confirms, but the booking call throws, so T1 stays in the journal. The next
  // answer alone would mean `neverPaid`, as in the table above; the entry makes it `unanswered`,
  // so that nobody pays again.
  expect(await finish(paidBack, null)).toBe('unbooked');
  expect(await finish(done({ trxstatus: '1001', payStatus: '1' }))).toBe('unanswered');
  expect(onlineRefundJournal.lastTrxId('R1')).toBe('T1');
  expect(await finish(paidBack)).toBe('booked');
  expect(onlineRefundJournal.entries()).toEqual([]);
});

test('what the provider was asked for without an answer may still be on its way to him', async () => {
  const unheard = done({ trxstatus: '1001', payStatus: '1' });
  noteSilence('R1', dateTimeNow());
  noteSilence('R2', dateTimeNow());
  // Whatever happens to R2 must leave the silence noted for R1 untouched.
  noteSilence('R2', undefined);
  expect(await finish(unheard)).toBe('unanswered');
  expect(await finish(paidBack)).toBe('booked');
  // Each `finish` took 2 seconds, so the last query comes 124 seconds after the silence was noted.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(await finish(unheard)).toBe('neverPaid');
});
