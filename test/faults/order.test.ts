/*
 * Pays an order by phone while one call to the backend fails, and checks what the cashier reads,
 * what lies on the disk and what is booked. Each test has its own order book and checkout;
 * `till.faults` names the call that fails and `till.calls` tells which were made. Sent documents
 * and unbooked payments are shared by the whole module, so they are cleared after each test, and
 * sent documents once more in the middle of one to play a restart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { host } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { posOnlinePayAttempts } from '@/services/payments/payment-attempts';
import { choosePayWay, openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { knownPayment } from '@/view/pay/online/known-payment';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { sentDocuments } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { findUnbookedPayments, unbookedPayments } from '@/view/unbooked/unbooked-payments';
import { orderBook, payOrder } from './order';

let book: ReturnType<typeof orderBook>;
let till: ReturnType<typeof openCheckout>;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The checkout gets only the methods as its backend. `paid` is the same array they push to, so
  // the tests see what was booked.
  const { paid, ...methods } = orderBook();
  book = { paid, ...methods };
  till = openCheckout(methods);
});
afterEach(() => {
  till.close();
  sentDocuments.clear();
  unbookedPayments.length = 0;
  vi.useRealTimers();
});

const order = {
  no: 'D1',
  amount: 123400,
  member: { id: 'm1', mobile: '13900000001', password: 'encrypted' },
};
const code = '130000000000000000';

const open = () => payOrder(order)!;

async function confirm(pay: ReturnType<typeof open>): Promise<string> {
  // Not awaited, because the payment waits for the box that is answered below. Ten milliseconds
  // let the question appear, and three seconds let the calls run. The boxes are copied since
  // answering may change the list.
  settlePayment(pay);
  await vi.advanceTimersByTimeAsync(10);
  for (const { id } of [...messageBoxes]) answerBox(id, 'confirm');
  await vi.advanceTimersByTimeAsync(3000);
  return pay.state.paymentMessage;
}

test('the phone has paid and the store refuses the order: no other way takes money, and nothing is forgotten', async () => {
  const pay = open();
  choosePayWay(pay, 'wxpay');
  pay.state.authcode = code;
  till.faults.saveOrder = 'refused';
  expect(await confirm(pay)).toMatch(
    /^已收款（交易号\d+），单据D1尚未保存：库存服务忙。请再次确认，不会重复收款。$/,
  );
  expect([knownPayment(pay.holder), pay.state.isUseEsc]).toEqual(['taken', true]);

  const onDisk = host().readConfigFile(posOnlinePayAttempts)!;
  expect(onDisk).toContain(pay.state.requestId);
  // The disk keeps the request's id for finishing later, but neither the payment code nor the
  // member's password.
  for (const secret of [code, order.member.password]) expect(onDisk).not.toContain(secret);
  expect(till.journal()).toHaveLength(1);

  // The till starts anew, and the cashier wants to take cash.
  closePayDialog();
  sentDocuments.clear();
  await findUnbookedPayments();
  expect(unbookedPayments).toMatchObject([{ salesNo: 'D1' }]);
  const again = open();
  choosePayWay(again, 'cash');
  await confirm(again);
  // Cash was chosen in the second dialog, yet the order is booked under the first request as
  // `wxpay` with 123400, and `scanpay` ran once in all.
  expect(book.paid).toMatchObject([{ requestId: pay.state.requestId, ways: 'wxpay', received: 123400 }]);
  expect(till.journal()).toEqual([]);
  expect(host().readConfigFile(posOnlinePayAttempts)).toBe('[]');
  expect(till.calls.filter((call) => call === 'scanpay')).toHaveLength(1);
});

test('without a pay id nothing is charged, and the customer may pay in cash', async () => {
  const pay = open();
  choosePayWay(pay, 'wxpay');
  pay.state.authcode = code;
  till.faults.getPaySeqNo = 'unreachable';
  expect(await confirm(pay)).toContain('没有向顾客扣款');
  expect(till.calls).not.toContain('scanpay');
  choosePayWay(pay, 'cash');
  await confirm(pay);
  // No trade was confirmed, so `saveOrder` books an empty `tradeId`.
  expect(book.paid).toMatchObject([{ ways: 'cash', tradeId: '' }]);
});
