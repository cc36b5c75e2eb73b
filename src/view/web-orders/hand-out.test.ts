/*
 * Takes a mall order from list to details to hand-out against a fake bridge and checks what
 * reaches the store. The same order is sent twice, with the unanswered tries read again before
 * each press, and both submissions have to be equal, request id included. Each test gets a
 * temporary config folder of its own.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { readUnanswered, sendOnce } from '@/services/sent-once';
import { handOutOnce, newHandOut, ways } from './hand-out';
import { mallRecords } from './order-records';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'order-'));
  useHost({ ...configFolder(folder), note: () => {} } as unknown as HostApi);
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const listed = { salesNo: 'W1', externalSaleNo: '9001', msName: '陈静', remarks: null, realPay: '500' };
const line = {
  goodsId: 'G1',
  goodsName: '苹果',
  salesNumber: '2',
  dealPrice: 250,
  salesPrice: null,
  no: null,
};

/** A store that says no more than it has to, and is silent when goods leave. */
function openStore() {
  const sent: string[][] = [];
  const answers: Record<string, unknown> = {
    queryWebGoodsSalesInfo: { goodssales: [listed] },
    queryGoodsSalesDetailByExSalesNO: { goodssales: { salesSource: 'web' }, goodssalesDetail: [line] },
  };
  useBridge({
    callAsync: () => {},
    callSync(_, method, args) {
      if (method === 'submitPreSales') sent.push(args as string[]);
      // `submitPreSales` has no entry in `answers`, so it gets null and the hand-out stays
      // unanswered.
      return answers[method] ? JSON.stringify({ result: 'success', data: answers[method] }) : null;
    },
  });
  return { sent, answers };
}

test('an order leaves the shelf as the store has told it, after a restart too', async () => {
  const { sent, answers } = openStore();
  const found = mallRecords.query({
    text: '',
    begin: '',
    end: '',
    status: '',
    pickType: '',
    pickShopType: '0',
  });
  const detail = mallRecords.detail((found as never[])[0]!);
  // The details fall silent as well, so `lookAtOrder` returns null and can't settle the first try;
  // the second press has to send again.
  answers.queryGoodsSalesDetailByExSalesNO = undefined;
  for (let press = 0; press < 2; press++) {
    readUnanswered();
    const handOut = newHandOut(detail as never, null, ways.stockUp());
    sendOnce(handOutOnce, handOut);
    await vi.waitFor(() => expect(sent).toHaveLength(press + 1));
  }
  const [first, second] = sent.map(([, , requestId, order, lines]) => ({
    requestId,
    order: JSON.parse(order!),
    lines: JSON.parse(lines!),
  }));
  expect(second).toEqual(first);
  expect(first!.order).toMatchObject({ ...listed, salesStatus: '2', salesSource: 'web' });
  // The store didn't send this field, so the order mustn't gain it on the way.
  expect(first!.order).not.toHaveProperty('receivedMoney');
  // `readDetail` starts `otoSalesNumber` at 0 and `wholeLines` replaces it with the quantity, here
  // 2. `salesNumber` itself goes back as the string the store sent.
  expect(first!.lines).toEqual([{ ...line, salesStatus: '2', otoSalesNumber: 2 }]);
});
