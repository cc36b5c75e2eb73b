/*
 * Runs returns and exchanges through a test checkout whose store can lose answers, and checks what
 * becomes of a return that the cashier leaves unfinished. `shop.faults` spoils a named call and
 * `shop.silent` keeps a lookup from answering, so a return stays open until the set is cleared.
 * `takeBack` goes as far as the dialog, `leaveReturn` then hands over what is open, and later
 * steps either look it up or try the same goods again. The store's own database decides how many
 * returns were really made.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { answering } from '@/core/screen/message-boxes-fixture';
import { readUnanswered, unanswered } from '@/services/sent-once';
import { newView } from '@/view/collect/cashier';
import { type Fault, openCheckout, payBy, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { beginExchange, goExchangeSales } from '@/view/collect/returns/exchange';
import { beginReturn, leaveReturn } from '@/view/collect/returns/return-mode';
import { settleReturn } from '@/view/collect/returns/sale-return';
import { setPicked } from '@/view/returns/return-lines';
import { checkUnanswered } from '@/view/submissions/finish-unanswered';
import { leftDocuments } from '@/view/unbooked/left-documents';
import { goodsReturnOnce } from './left-return';
import { closeRefund, currentRefund, settle } from './open-refund';

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  shop = openCheckout();
});
afterEach(() => {
  closeRefund();
  shop.close();
});

const returns = () =>
  shop.read((db) => db.prepare("select count(*) from sale where returnOf = 'TH0018'").pluck().get());

async function takeBack(): Promise<string[]> {
  const { sale } = shop;
  await answering(beginReturn(sale, 'some', 'TH0018'));
  setPicked(sale.salesGoodsList[0]!, 1);
  const [, texts] = await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
  // When a check refuses the return, `openRefund` leaves no dialog behind, and the texts of
  // `settleReturn` are the whole result.
  const open = currentRefund();
  if (open) await answering(settle(open));
  // `settle` closes the dialog only once the refund is done. After a lost answer it would still be
  // shown, and `openRefund` would ignore the next return without a word.
  closeRefund();
  return texts;
}

const stored = '“退货单 TH0018 20.00”已经办理成功。请付给顾客现金20.00元。';

// The last value is the number of returns in the store: a lost answer leaves one there, an
// unreachable store none, so only the first case tells the cashier to pay.
test.each<[Fault, string, number]>([
  ['answerLost', stored, 1],
  ['unreachable', '已核对：门店系统没有登记“退货单 TH0018 20.00”。需要时请重新办理。', 0],
])(
  'a return that is left after %s waits at the cashier’s, who pays out only what the store has',
  async (fault, told, made) => {
    shop.faults.refundSettlementSales = fault;
    shop.silent.add('queryGoodsSalesInfoList');
    await takeBack();
    await answering(leaveReturn(shop.sale), 'cancel');
    shop.silent.clear();
    // Also after a restart.
    readUnanswered();
    waitForStore();
    expect(unanswered.map(({ name }) => name)).toEqual(['退货单 TH0018 20.00']);
    const [, texts] = await answering(checkUnanswered([goodsReturnOnce], unanswered[0]!));
    expect([texts, unanswered.length, returns()]).toEqual([[told], 0, made]);
  },
);

test('a return whose phone refund is open is named at the cashier’s once he has left it', async () => {
  const { sale, putInCart, openDialog } = shop;
  putInCart(123_400);
  await payBy(openDialog(), 'wxpay', '130000000000000000');
  const salesNo = shop.read((db) => db.prepare('select salesNo from sale').pluck().get()) as string;
  await answering(beginReturn(sale, 'all', salesNo));
  await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
  shop.faults.refund = 'answerLost';
  shop.silent.add('queryManyRefund');
  await answering(settle(currentRefund()!));
  closeRefund();
  await answering(leaveReturn(sale), 'cancel');
  // `leaveReturnOpen` starts the search for left documents without waiting for it, so the list has
  // to be polled.
  await expect.poll(() => leftDocuments).toMatchObject([{ paysBack: true, money: 123_400 }]);
});

async function exchange(): Promise<string[]> {
  const cashier = { sale: shop.sale, screen: newView(), focusCode() {} };
  await answering(beginExchange(cashier, 'TH0018', 'some'));
  setPicked(shop.sale.salesGoodsList[0]!, 1);
  const [, texts] = await answering(goExchangeSales(cashier));
  expect(shop.sale.returned!.exchange!.page).toBe('refund');
  return texts;
}

test.each([
  ['come back a second time', takeBack],
  ['are exchanged', exchange],
])('no goods %s before it is known', async (_, again) => {
  shop.faults.refundSettlementSales = 'answerLost';
  shop.silent.add('queryGoodsSalesInfoList');
  await takeBack();
  await answering(leaveReturn(shop.sale), 'cancel');
  shop.silent.clear();
  // The array is evaluated from left to right, so the returns are counted after the second
  // attempt; 1 means that only the first return was made.
  expect([await again(), returns()]).toEqual([[stored], 1]);
});
