/*
 * Presses the refund operation twice on one return, against a bridge that answers from a table.
 * The return has 20.00 in cash and 24.80 by phone, and the provider reports the phone's part as
 * refunded. `books` decides whether the store accepts that news, and so whether the cash is only
 * announced or really shown for paying out.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { app } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { cashToPay } from '@/core/screen/cash-to-pay';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import type { HostApi } from '@/host/host-api';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import { refundOperations, type StoredReturn } from './finish-return';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

/**
 * Amounts are in ten-thousandths of a yuan and negative for a return: -200_000 is 20.00 to hand
 * back.
 */
const lines = [
  { id: 'R1-1', payWay: 'cash', payMoney: -200_000, info2: '' },
  { id: 'R1-2', payWay: 'wxpay', payMoney: -248_000, info2: '' },
];
/**
 * Spread last into the answer, so these replace the default `data: true`.
 */
const replies: Record<string, object> = {
  queryAllGoodsSalesPay: { data: lines },
  queryRefund: { data: { trxstatus: '0000', trxid: 'T1' } },
};
/**
 * Read at each call, so a test can switch it between two presses.
 */
let books = true;

beforeEach(() => {
  vi.useFakeTimers();
  app.shopPayWays = [payWay('wxpay', { onlineType: 'online' })];
  useHost({ readConfigFile: () => null, writeConfigFile: () => {} } as unknown as HostApi);
  useBridge({
    callSync(_, method) {
      const result = method === 'updateSalesPayParam' && !books ? 'error' : 'success';
      return JSON.stringify({ result, info: '', data: true, ...replies[method] });
    },
    callAsync() {},
  });
});

test('beside a phone refund that is found later the cashier counts out the cash, once it is booked', async () => {
  const goodssales = { salesNo: 'R1', remarks: '', receivedMoney: -448_000, realPay: -448_000 };
  const made = { goodssales, goodsSalesDetailList: [] } as unknown as StoredReturn;
  const press = refundOperations(() => made, { ended() {}, givenUp() {} }).repeatRefundSettlementSales;
  books = false;
  press();
  const told = await answeredBoxes();
  expect([told.map(({ options }) => options.emphasis), cashToPay.value]).toEqual([
    [expect.stringContaining('现金20.00元请在该单显示退款完成后付给顾客')],
    '',
  ]);
  // The same operation object is pressed again: the first run must have ended for this one to
  // start.
  books = true;
  press();
  await answeredBoxes();
  expect(cashToPay.value).toBe('20.00');
});
