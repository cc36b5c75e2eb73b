/*
 * Covers exchanges whose answer from the store never arrived. leaveExchange makes one and leaves
 * it as the single entry in `unanswered`; checkUnanswered with exchangeOnce then finds out what
 * became of it, while takeBack and confirm try to return the same goods for money. The faults
 * differ in what the store did: after "answerLost" the exchange is booked there, after
 * "unreachable" the till can't tell. `shop` and `slips` are set up anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { answering } from '@/core/screen/message-boxes-fixture';
import { thirdPartyAuthorizationMap } from '@/global/grant-records';
import { readUnanswered, unanswered } from '@/services/sent-once';
import { newView } from '@/view/collect/cashier';
import { type Fault, openCheckout, payBy, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { beginExchange, goExchangeSales } from '@/view/collect/returns/exchange';
import { beginReturn, leaveReturn } from '@/view/collect/returns/return-mode';
import { settleReturn } from '@/view/collect/returns/sale-return';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { closeRefund, currentRefund } from '@/view/refund/open-refund';
import { setPicked } from '@/view/returns/return-lines';
import { checkUnanswered } from '@/view/submissions/finish-unanswered';
import { exchangeOnce } from './left-exchange';

const slips: unknown[] = [];
vi.mock('@/printing/print-entry', () => ({ printerPos: (slip: unknown) => slips.push(slip) }));

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  shop = openCheckout();
  slips.length = 0;
});
afterEach(() => {
  closeRefund();
  shop.close();
});

/** Goods worth 7.00 come back for others. */
async function exchange(price: number, way = 'cash'): Promise<void> {
  const cashier = { sale: shop.sale, screen: newView(), focusCode() {} };
  await answering(beginExchange(cashier, 'TH0001', 'some'));
  // Two units make the 7.00 of credit. Prices are in ten-thousandths of a yuan, so new goods at
  // 26_000 cost 2.60 and leave 4.40 to pay out, and at 123_400 they cost 12.34 and leave 5.34 to
  // collect.
  setPicked(shop.sale.salesGoodsList[0]!, 2);
  await answering(goExchangeSales(cashier));
  shop.putInCart(price);
  await answering(payBy(shop.openDialog(), way, '130000000000000000'));
  closePayDialog();
}

/** The store is silent, and the cashier goes on. */
async function leaveExchange(price: number, fault: Fault, way?: string): Promise<void> {
  shop.faults.settlementRefundExchangeSales = fault;
  await exchange(price, way);
  await answering(leaveReturn(shop.sale), 'cancel');
  // The entry may appear a little later, hence the polling. Exactly one is expected, so an earlier
  // exchange must be settled before the next is left.
  await expect.poll(() => unanswered.length).toBe(1);
}

/** The same goods are to come back for money. What the cashier is told, and whether they may. */
async function takeBack(): Promise<[string[], boolean]> {
  // Reads the sale from the store again before confirming, unlike a bare call of confirm.
  await answering(beginReturn(shop.sale, 'some', 'TH0001'));
  setPicked(shop.sale.salesGoodsList[0]!, 1);
  return confirm();
}

/**
 * Settles the return with the lines that already stand on the screen, however old they are.
 */
async function confirm(): Promise<[string[], boolean]> {
  const [, texts] = await answering(settleReturn({ sale: shop.sale, screen: newView(), focusCode() {} }));
  // Has to be read before closeRefund, which would make it false in every case.
  const isOpen = currentRefund() !== null;
  closeRefund();
  return [texts, isOpen];
}

// The last column counts slips. With cash it is clear what changes hands and the slip is printed;
// with a phone the cashier is sent to the records first and nothing is printed.
test.each([
  ['cheaper goods', 26_000, 'cash', '退款（cash） 4.40', '请付给顾客现金4.40元。', 1],
  ['dearer goods', 123_400, 'cash', 'cash 5.34', '请勿重复收款。', 1],
  ['goods for a phone', 123_400, 'wxpay', 'wxpay 5.34', '请在退换货记录中核对是否已经收款。', 0],
])(
  'once the store is found with an exchange for %s, the cashier learns what changes hands',
  async (_, price, way, paid, toDo, printed) => {
    await leaveExchange(price, 'answerLost', way);
    // Also after a restart.
    readUnanswered();
    expect(unanswered[0]!.name).toBe(`退换货单 TH0001 ${paid}`);
    const [, texts] = await answering(checkUnanswered([exchangeOnce], unanswered[0]!));
    expect(texts).toEqual([`“退换货单 TH0001 ${paid}”已经办理成功。${toDo}`]);
    await expect.poll(() => slips.length).toBe(printed);
    expect(unanswered).toEqual([]);
  },
);

test('an exchange that is found later is filed with the rights that were lent for it', async () => {
  thirdPartyAuthorizationMap.set('exchange', [{ grantType: 'goodsRefundPart' } as GrantPermissionRecord]);
  await leaveExchange(26_000, 'answerLost');
  // While the outcome is open the lent rights aren't filed; that happens once the exchange is
  // found.
  expect(shop.calls).not.toContain('addSalesGrantPermissionsRecord');
  await answering(checkUnanswered([exchangeOnce], unanswered[0]!));
  expect(shop.calls).toContain('addSalesGrantPermissionsRecord');
});

test('goods stay closed as long as the store may still be at their exchange', async () => {
  await leaveExchange(26_000, 'unreachable');
  expect(await takeBack()).toEqual([[expect.stringContaining('可能已经登记')], false]);
  // Once the wait is over the store can no longer be at the exchange, and the same goods may come
  // back.
  waitForStore();
  expect(await takeBack()).toEqual([[], true]);
});

test('goods that were read before it was known that they are back have to be read anew', async () => {
  await leaveExchange(26_000, 'answerLost');
  // The order matters: the sale is read first and the exchange found only afterwards, so the lines
  // on the screen still offer goods that are already back.
  await answering(beginReturn(shop.sale, 'some', 'TH0001'));
  await answering(checkUnanswered([exchangeOnce], unanswered[0]!));
  setPicked(shop.sale.salesGoodsList[0]!, 1);
  expect(await confirm()).toEqual([[expect.stringContaining('重新选择该销售单')], false]);
  expect(await takeBack()).toEqual([[], true]);
});

test('an exchange just like those before isn’t taken for one of them', async () => {
  await exchange(26_000);
  // A real pause, as no timers are faked in this file. It sets two otherwise equal exchanges apart
  // in time.
  await new Promise((resolve) => setTimeout(resolve, 150));
  await leaveExchange(26_000, 'answerLost');
  expect(await takeBack()).toEqual([[expect.stringContaining('请付给顾客现金4.40元')], false]);
  // What stands on the screen was read before they had come back.
  expect(await confirm()).toEqual([[expect.stringContaining('重新选择该销售单')], false]);
  // Two equal exchanges are booked by now. The third never got an answer, and the till must say
  // that it may be registered, not report one of the earlier two as its success.
  await leaveExchange(26_000, 'unreachable');
  expect(await takeBack()).toEqual([[expect.stringContaining('可能已经登记')], false]);
});
