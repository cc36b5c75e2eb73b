/*
 * Follows a sale that was sent to the store without an answer, from the name it leaves behind
 * until it is found or given up. The helpers sell at the fixture's till, let the settlement call
 * fail in a chosen way and drop the cart; a later check asks the store and returns what the
 * cashier reads. The clock is faked, so time must be pushed on before work that waits on timers
 * can end. Message boxes and slips are shared arrays, emptied before a test reads what was added.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MEMBERS, PRE_SALES } from '@/backend/contract/classes';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { thirdPartyAuthorizationMap } from '@/global/grant-records';
import { readUnanswered, toldOf, unanswered } from '@/services/sent-once';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { checkUnanswered } from '@/view/submissions/finish-unanswered';
import { leftDocuments } from '@/view/unbooked/left-documents';
import { type PreSalesOrder, replaceSale } from '../sale-state';
import { type Fault, openCheckout, payBy, waitForStore } from './checkout-fixture';
import { orderNotSoldYet } from './pre-sale-checks';
import { saleOnce } from './sale-once';

const slips: unknown[] = [];
// Vitest lifts this call above the imports. The factory may still name slips, because the array is
// read only when something is printed.
vi.mock('@/printing/print-entry', () => ({ printerPos: (slip: unknown) => slips.push(slip) }));

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  till = openCheckout();
  slips.length = 0;
});
afterEach(() => {
  till.close();
  vi.useRealTimers();
});

/** The same goods each time: only their time tells one sale from another. */
async function sell(): Promise<void> {
  till.putInCart();
  // The payment isn't awaited yet: it may wait on faked timers, which move only with the next
  // line, so awaiting it here could hang.
  const run = payBy(till.openDialog(), 'cash');
  await vi.advanceTimersByTimeAsync(2000);
  await run;
}

/** The till dies before the answer comes, and its cart with it. */
async function dieWhileSaving(fault: Fault): Promise<void> {
  till.faults.settlementSales = fault;
  await sell();
  replaceSale(till.sale);
  await vi.advanceTimersByTimeAsync(200);
  till.startAnew();
  messageBoxes.length = 0;
}

/** What the cashier reads when he asks what became of the sale. */
async function check(): Promise<string> {
  messageBoxes.length = 0;
  checkUnanswered([saleOnce], unanswered[0]!);
  await vi.advanceTimersByTimeAsync(500);
  return messageBoxes[0]!.text;
}

test('a sale whose answer has come leaves nothing to be named', async () => {
  await sell();
  readUnanswered();
  expect([unanswered.length, till.stored().length]).toEqual([0, 1]);
});

test('a till that dies while a sale is being saved names it, and finds it with its slip', async () => {
  // This earlier sale matters. Without a member, saleFiled is sure of a match only if it knows
  // when the sale before was saved; otherwise it can only offer a list.
  await sell();
  await dieWhileSaving('answerLost');
  expect([unanswered[0]!.name, toldOf(unanswered[0]!)]).toEqual([
    '销售单 cash 12.34',
    '可能已经保存，请勿重复办理',
  ]);
  slips.length = 0;
  expect(await check()).toBe('“销售单 cash 12.34”已经办理成功。请勿重复收款。');
  expect([unanswered.length, slips.length]).toEqual([0, 1]);
});

test('what the store never got is forgotten, though the same goods were sold before and after', async () => {
  await sell();
  await dieWhileSaving('unreachable');
  expect(await check()).toMatch(/可能已经登记.*约60秒后再次确认/);
  // This sale has the same amount and is newer than the lost one. Its number goes into the open
  // entry's others, so the search doesn't take it for the sale that never arrived.
  await sell();
  readUnanswered();
  waitForStore();
  expect(await check()).toBe(
    '已核对：门店系统没有登记“销售单 cash 12.34”。请把收到的“cash 12.34”退还顾客，或重新办理。',
  );
  readUnanswered();
  expect(unanswered).toEqual([]);
});

test('a cart that is emptied after silence leaves its sale named, until it is found', async () => {
  await sell();
  till.faults.settlementSales = 'answerLost';
  await sell();
  till.sale.salesGoodsList = [];
  await vi.advanceTimersByTimeAsync(500);
  expect(unanswered.map(({ name }) => name)).toEqual(['销售单 cash 12.34']);
  expect(await check()).toMatch('已经办理成功');
  expect(unanswered).toEqual([]);
});

test('where an advance was more than the goods, the cashier learns what their customer still gets', async () => {
  await sell();
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000001'])!;
  till.sale.preSalesOrder = { id: 'YSD0002', payMoney: 200_000 };
  await dieWhileSaving('answerLost');
  // The advance of 200000 less goods for 123400 leaves 76600, so 7.66 is named as a refund.
  expect(unanswered[0]!.name).toBe('销售单 退款（cash） 7.66 陈静');
  expect(await check()).toBe('“销售单 退款（cash） 7.66 陈静”已经办理成功。请付给顾客现金7.66元。');
});

test('what was paid ahead for an order pays for one sale, and an unpaid one is found too', async () => {
  const { sale } = till;
  await sell();
  const order = ask([PRE_SALES, 'queryGoodsPreSalesOrderInfo', 'YSD0001'])!;
  const preSalesOrder = { ...order.goodssales } as PreSalesOrder;
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', order.goodssales.memberId])!;
  Object.assign(sale, { salesGoodsList: order.goodssalesDetail, preSalesOrder });
  sale.totals.totalPrice = order.goodssales.realPay;
  till.faults.settlementSales = 'answerLost';
  // A sale paid by phone is normally not kept here. This one is, because it uses an order's
  // advance, which nobody may pay back while the sale is in doubt.
  const run = payBy(till.openDialog(), 'wxpay', '130000000000000091');
  await vi.advanceTimersByTimeAsync(2000);
  await run;
  closePayDialog();

  till.putInCart();
  messageBoxes.length = 0;
  till.settle();
  expect(messageBoxes).toMatchObject([{ options: { confirm: '完成出单', cancel: '取消' } }]);
  answerBox(messageBoxes[0]!.id, 'cancel');

  sale.salesGoodsList = [];
  await vi.advanceTimersByTimeAsync(500);
  expect([sale.preSalesOrder, sale.stage, unanswered.length]).toEqual([null, null, 1]);
  // The emptied cart has lost its order, so the order is put back on a copy to show that it can't
  // be sold again yet.
  expect(orderNotSoldYet({ ...sale, preSalesOrder })?.box?.text).toMatch('可能已经保存');

  waitForStore();
  expect(await check()).toMatch('已经办理成功。请在销售记录中核对是否已经收款。');
  // Finding a sale that is paid later makes finish look for unpaid documents instead of printing a
  // slip, so the 118.00 still due is listed here.
  expect(leftDocuments).toMatchObject([{ money: 1_180_000, told: '请继续收款或取消' }]);
});

test('a sale that is found later is filed with its own rights, and not with the next customer’s', async () => {
  const lend = (grantType: string) =>
    thirdPartyAuthorizationMap.set('sales', [{ grantType } as GrantPermissionRecord]);
  await sell();
  lend('giveAway');
  await dieWhileSaving('answerLost');
  // The open sale took its own copy of the rights when it was sent, so what is lent now must
  // neither be filed with it nor be used up by it.
  lend('delGoodsList');
  await check();
  const filed = till.read((db) => db.prepare("select * from filedRecord where kind = 'grant'").all());
  expect(filed).toMatchObject([{ recordJson: expect.stringContaining('giveAway') }]);
  expect(thirdPartyAuthorizationMap.get('sales')).toEqual([{ grantType: 'delGoodsList' }]);
  // The map outlives the test, so rights left in it would reach the next sale.
  thirdPartyAuthorizationMap.clear();
});
