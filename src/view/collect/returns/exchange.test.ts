/*
 * Runs whole exchanges at a checkout with a store behind it, and checks what the store holds, what
 * the cashier is told and what is left in the cart. The usual path is beginExchange, which loads a
 * past sale into the cart, then the units that come back, then goExchangeSales, which turns their
 * worth into credit and empties the cart for the new goods, and at last the payment. One sale
 * object serves throughout: it is refilled in place, so the cashier and the shop see the same
 * cart. Faults set by the name of a store call make that call fail, to show what survives a lost
 * answer or a silent store.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ReturnLine } from '@/backend/contract/returns';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answering } from '@/core/screen/message-boxes-fixture';
import { offerOperations } from '@/core/screen/operations';
import { thirdPartyAuthorizationMap } from '@/global/grant-records';
import { billRecords, newBillFilter } from '@/view/exchange/exchange-bill';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { settlePayment } from '@/view/pay/settle-payment';
import { setPicked } from '@/view/returns/return-lines';
import { type Cashier, newView } from '../cashier';
import { agreeOn, beginBargaining } from '../checkout/bargain-rounding';
import { openCheckout, payBy, setParameters } from '../checkout/checkout-fixture';
import { openDiscount } from '../discounts/open-discount';
import { headingOf } from '../modes/mode-heading';
import { newPromotions, newSale, replaceSale } from '../sale-state';
import { beginExchange, callBackRefundExchange, goExchangeSales } from './exchange';
import { takeBack } from './return-editing';
import { leaveReturn } from './return-mode';
import { leftExchange } from './sent-exchange';

// Settling a payment would print receipts, which these tests don't look at.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

let shop: ReturnType<typeof openCheckout>;
let cashier: Cashier;

beforeEach(() => {
  shop = openCheckout();
  // The cashier shares the shop's sale object. A copy would let the exchange change one cart while
  // the shop sells from the other.
  cashier = { sale: shop.sale, screen: newView(), focusCode() {} };
});
afterEach(() => shop.close());

/** So many units of each line come back. */
async function handBack(salesNo: string, units: number[]): Promise<void> {
  // The order is fixed: the lines exist once beginExchange has loaded them, and goExchangeSales
  // replaces them with an empty cart, so the units have to be picked in between. Units go by place
  // in the cart, and lines beyond the array stay at 0.
  await answering(beginExchange(cashier, salesNo, 'some'));
  for (const [place, count] of units.entries()) setPicked(shop.sale.salesGoodsList[place]!, count);
  await answering(goExchangeSales(cashier));
}

/** Everything in yuan. */
interface Case {
  name: string;
  /**
   * The sale whose goods come back; TH0001 where none is named.
   */
  of?: string;
  /**
   * Units by the place of their line in that sale; without them, two of the first line, worth 7
   * yuan in TH0001.
   */
  units?: number[];
  price: number;
  /**
   * Sets the shop's rounding parameter for this case, so that what changes hands is in whole yuan.
   */
  wholeYuan?: true;
  /** The sum that cashier and customer have agreed on instead of the price. */
  bargain?: number;
  /** What changes hands, below 0 to the customer. */
  cash: number;
  /** What each document comes to, and its rounding. */
  sold: [number, number];
  /**
   * Below 0 where the customer is credited, above 0 where more is kept back than the old goods are
   * worth.
   */
  returned: [number, number];
}

/**
 * The store and the till count in ten-thousandths of a yuan, so 123400 is 12.34.
 */
const money = (amount: number | undefined) => Number(amount) / 10000;

// Cash is the sum of both documents: 12.34 - 7 = 5.34. In whole yuan that is 5, and the -0.34 goes
// to the sale because the customer pays; when 4.40 due to him becomes 4, the 0.40 goes to the
// return instead. The bargain of 5 replaces the price, so 5 - 7 = -2. Half a fen can't be paid:
// 7.005 - 7 leaves no cash, though the documents keep their sums.
test.each<Case>([
  { name: 'dearer goods', price: 12.34, cash: 5.34, sold: [12.34, 0], returned: [-7, 0] },
  { name: 'dearer goods', price: 12.34, wholeYuan: true, cash: 5, sold: [12, -0.34], returned: [-7, 0] },
  { name: 'cheaper goods', price: 2.6, cash: -4.4, sold: [2.6, 0], returned: [-7, 0] },
  { name: 'cheaper goods', price: 2.6, wholeYuan: true, cash: -4, sold: [2.6, 0], returned: [-6.6, 0.4] },
  { name: 'goods that cost the same', price: 7, cash: 0, sold: [7, 0], returned: [-7, 0] },
  { name: 'dearer goods, for less', price: 12.34, bargain: 5, cash: -2, sold: [5, 0], returned: [-7, 0] },
  { name: 'half a fen more', price: 7.005, cash: 0, sold: [7.005, 0], returned: [-7, 0] },
  {
    name: 'all goods of a sale that was rounded down, one by one',
    units: [6, 3, 2, 1],
    price: 60,
    cash: 4.5,
    sold: [60, 0],
    returned: [-55.5, 0],
  },
  {
    name: 'goods that cost less than the gift card that they had earned',
    of: 'TH0015',
    units: [1],
    price: 30,
    cash: 40.1,
    sold: [30, 0],
    returned: [10.1, 0],
  },
])('$name (whole yuan: $wholeYuan)', async (exchange) => {
  const { of: salesNo = 'TH0001', units = [2], price, wholeYuan, bargain, cash, sold, returned } = exchange;
  if (wholeYuan) setParameters({ 'syn.posqom.precisiontype': '5' });
  await handBack(salesNo, units);
  // Rounded, because a decimal price times 10000 may miss the whole number by a tiny fraction.
  shop.putInCart(Math.round(price * 10000));
  const pay = shop.openDialog();
  // A bargain needs the open dialog, so it is agreed between opening and paying. The payment then
  // goes to whichever dialog is open at that moment.
  if (bargain) agreeOn(shop.sale, pay, beginBargaining(shop.sale, pay, null)!, bargain * 10000, '');
  await settlePayment(currentPayDialog()!);

  // The other till's sales come last.
  const documents = shop.stored().slice(0, 2);
  // Payments of both documents together, since an exchange may book cash on either of them.
  const paid = documents.flatMap((document) => document.paid as [string, number][]);
  // The return stands before the sale in the store's list. Figures 0 and 3 are the total and the
  // rounding.
  expect(documents.map(({ figures }) => [money(figures[0]), money(figures[3])])).toEqual([returned, sold]);
  // Other ways to pay are left out, as they aren't money over the counter. The sum is taken in
  // whole units and divided once, so that it can be compared exactly.
  expect(money(paid.reduce((sum, [way, each]) => (way === 'cash' ? sum + each : sum), 0))).toBe(cash);
  expect(shop.sale.returned).toBeNull();
});

// An exchange of the whole sale is credited with what was paid for it, so discounts on its lines
// are refused by message. With some goods the discount begins and nothing is told.
test.each([
  ['all', 'billdiscGoodsType', ['整单退换按原单实付金额抵扣，退回的商品不能打折']],
  ['all', 'billdiscBillType', ['整单退换按原单实付金额抵扣，退回的商品不能打折']],
  ['some', 'billdiscBillType', []],
] as const)('of an exchange of %s goods %s says %j', async (choice, operation, told) => {
  app.userToken = { refundBilldiscBillType: '0.5' };
  await answering(beginExchange(cashier, 'TH0001', choice));
  // One unit has to come back, or a partial exchange would have nothing to discount.
  if (choice === 'some') setPicked(shop.sale.salesGoodsList[0]!, 1);
  const begun = vi.fn();
  openDiscount(shop.sale, operation, begun);
  // Either a message or a beginning, not both: one text expected means 0 calls, no text means 1.
  expect([messageBoxes.map(({ text }) => text), begun.mock.calls.length]).toEqual([told, 1 - told.length]);
});

test('a shop that gives no money back in exchanges wants goods that cost at least as much', async () => {
  setParameters({ refundExchangeMoneyFlag: 'true' });
  await handBack('TH0001', [2]);
  // 2.60 yuan against the 7 yuan handed back. Settling has to stop at the message, before a pay
  // dialog opens.
  shop.putInCart(26_000);
  shop.settle();
  expect([messageBoxes.at(-1)?.text, currentPayDialog()]).toEqual([
    '商品退换货的销售金额必须大于等于退货金额！',
    null,
  ]);
});

test('goods that their customer was to pay by himself, and hasn’t, pay for no others', async () => {
  shop.putInCart(70_000);
  await answering(payBy(shop.openDialog(), 'cash'));
  // The open payment is written straight into the store's database, for the sale with the highest
  // number, which is the one just made. The connection is closed before the exchange asks the
  // store about that sale.
  const db = openSqlite(join(shop.folder, 'store.db'));
  const salesNo = db.prepare('select max(salesNo) from sale').pluck().get() as string;
  db.prepare(`insert into selfPayment (salesNo, duePay, timeOut) values (?, 70000, '')`).run(salesNo);
  db.close();
  // The refusal comes while the past sale is loaded, before takeSale, so the sale has nothing
  // returned.
  const [, texts] = await answering(beginExchange(cashier, salesNo, 'all'));
  expect([texts, shop.sale.returned]).toEqual([[expect.stringContaining('还没有付款')], null]);
});

test('nothing of one cart is left in the other, and the old goods come back as they were', async () => {
  const { sale } = shop;
  await handBack('TH0001', [2, 0, 1]);
  // A deep copy, because the sale object is refilled further down. Guide and returned goods are
  // set apart: goExchangeSales carries those two over, and the rest has to equal a new sale.
  const { returned, guide, ...selling } = JSON.parse(JSON.stringify(sale));
  const { returned: _, guide: nobody, ...empty } = newSale();
  expect(selling).toEqual(empty);
  // The credit is 119000: 70000 for two units of the first line, as in the table above, and 49000
  // for one unit of the third.
  expect([guide.staffNo, returned.exchange.handedBack.credit]).toEqual(['2001', 119_000]);

  shop.putInCart();
  // Promotions and a missing guide are put into the new cart on purpose, to see that going back
  // undoes both.
  sale.promotions = { ...newPromotions(), usedPointAmount: 5 };
  sale.guide = nobody;
  await answering(callBackRefundExchange(cashier));
  expect((sale.salesGoodsList as ReturnLine[]).map(({ salesReturnNo }) => salesReturnNo)).toEqual([
    2, 0, 1, 0,
  ]);
  expect([sale.mode, sale.guide.staffNo, sale.promotions]).toEqual(['return', '2001', newPromotions()]);
});

test('what the store may have stays as it was sent, and goes on among the exchange records', async () => {
  const { sale, faults } = shop;
  await handBack('TH0001', [2]);
  shop.putInCart();
  // The till hears nothing, so it can't tell whether the exchange was saved, and has to treat it
  // as sent.
  faults.settlementRefundExchangeSales = 'answerLost';
  await settlePayment(shop.openDialog());
  closePayDialog();
  // Going back is refused once the sale has a stage, so mode and cart stay as they are.
  await answering(callBackRefundExchange(cashier));
  expect([sale.mode, sale.salesGoodsList.length]).toEqual(['goods', 1]);

  // Not awaited yet: leaving waits for an answer to its box, which is given two lines on. "cancel"
  // is the answer that leaves here, so the promise gives true.
  const leaving = leaveReturn(sale);
  expect(messageBoxes.at(-1)?.text).toContain('换货记录');
  answerBox(messageBoxes.at(-1)!.id, 'cancel');
  expect([await leaving, sale.returned, sale.stage]).toEqual([true, null, null]);
});

test('an exchange that was saved and not paid is left with the rights that were lent for it', async () => {
  await handBack('TH0001', [2]);
  shop.putInCart();
  // Filed under "exchange", where goExchangeSales moves the rights lent for a refund.
  thirdPartyAuthorizationMap.set('exchange', [{ grantType: 'goodsRefundPart' } as GrantPermissionRecord]);
  await answering(payBy(shop.openDialog(), 'wxpay', '130000000000000091'));
  closePayDialog();
  // Closing the dialog doesn't yet record the lent rights. That happens on leaving, when it is
  // clear that this till won't finish the exchange.
  expect(shop.calls).not.toContain('addSalesGrantPermissionsRecord');
  await answering(leaveReturn(shop.sale), 'cancel');
  expect([shop.sale.returned, shop.calls]).toEqual([
    null,
    expect.arrayContaining(['addSalesGrantPermissionsRecord']),
  ]);
});

test('of goods that a typed part of a name fits, the cashier picks those that come back', async () => {
  await answering(beginExchange(cashier, 'TH0001', 'some'));
  // "2" is no full code of a line, so takeBack searches, keeps the hits that belong to the sale,
  // and offers a choice because they are different goods.
  await takeBack(cashier, { condition: '2' });
  const fitting = cashier.screen.goodsChoice!.hits.map(({ barCode }) => barCode);
  // Sorted, since the order of the hits doesn't matter here. The count of 0 shows that nothing
  // comes back before the cashier picks.
  expect(fitting.toSorted()).toEqual(['6999010100043', '6999010200026']);
  expect(shop.sale.totals.totalCount).toBe(0);
});

test('goods that are still in the shop are scanned, and the cashier says which of them come back', async () => {
  const editSingleReturn = vi.fn();
  // A spy stands in for the dialog in which the cashier says what comes back.
  const stopOffering = offerOperations({ editSingleReturn });
  await answering(beginExchange(cashier, 'TH0014', 'some'));
  await takeBack(cashier, { condition: '6999010300016' });
  const [rice] = shop.sale.salesGoodsList;
  // The first scan is simply counted. The second exceeds what can come back by scanning, and as
  // units are still in the shop the dialog is asked for instead of a message about the limit.
  expect([rice?.salesReturnNo, editSingleReturn.mock.calls.length]).toEqual([1, 0]);
  await takeBack(cashier, { condition: '6999010300016' });
  expect(editSingleReturn).toHaveBeenCalledWith(rice);
  expect(messageBoxes).toEqual([]);
  stopOffering();
});

test('nobody else buys for the goods of a member whom the store doesn’t name', async () => {
  // The first try has to end without an exchange. The second counts on the fault having been used
  // up, and then the sale's member is also the till's.
  shop.faults.queryMsMemberByMemberId = 'unreachable';
  await answering(beginExchange(cashier, 'TH0015', 'some'));
  expect(shop.sale.returned).toBeNull();
  await answering(beginExchange(cashier, 'TH0015', 'some'));
  expect([shop.sale.returned?.sale?.memberId, app.msMember?.id]).toEqual(['m80000010', 'm80000010']);
});

test('after a till has died with an exchange just saved, nobody takes the same goods back unawares', async () => {
  await handBack('TH0001', [2]);
  shop.putInCart();
  // The payment gets no answer after the exchange was saved. Replacing the sale with an empty one
  // then stands for the restart, as the till forgets the exchange while the store keeps it.
  shop.faults.checkGoodsSalesPaySuccess = 'unreachable';
  await settlePayment(shop.openDialog());
  closePayDialog();
  replaceSale(shop.sale);
  await answering(beginExchange(cashier, 'TH0001', 'some'));
  // The two units from the lost exchange are already counted by the store, and the heading says
  // so.
  expect(headingOf(shop.sale, false)?.details).toEqual(['TH0001', '之前已退 2 件']);
});

// The card of 20.00 fits the table above: with goods worth 9.90, the customer owes 10.10.
test('the heading names the gift cards that are kept back with the old goods', async () => {
  await handBack('TH0015', [1]);
  expect(headingOf(shop.sale, false)?.details).toContain('扣回礼品卡 20.00');
});

test('where the guide of a return is chosen anew, neither sale nor goods keep the old one', async () => {
  app.funConfig = { isAllowRefundGoodsSelectGuide: true };
  await answering(beginExchange(cashier, 'TH0001', 'some'));
  const { guide, salesGoodsList, returned } = shop.sale;
  // Put into a set below, so that equal guides leave one entry; a line that kept its old guide
  // would add another.
  const guides = salesGoodsList.map(({ guideId }) => guideId);
  expect([guide.salesmanId, returned?.sale?.guideId, ...new Set(guides)]).toEqual(['', null, '']);
});

test('a silent store hides no exchange whose payment hangs', async () => {
  await handBack('TH0001', [2]);
  shop.putInCart();
  await payBy(shop.openDialog(), 'wxpay', '130000000000000096');
  shop.faults.checkGoodsSalesRefundExchangeStatus = 'unreachable';
  // The number has to come from the till, since the store's status call fails. Searching for it
  // among unfinished bills must still find the exchange, under the sale that its goods came from.
  const { exchangeNo: text } = leftExchange(shop.sale)!;
  const found = billRecords.query({ ...newBillFilter(), text, finished: false });
  expect(found).toMatchObject([{ oriSalesNo: 'TH0001' }]);
});
