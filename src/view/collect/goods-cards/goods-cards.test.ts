/*
 * Checks how cards that pay for certain goods change line prices and lower what a payment still
 * asks for. The table at the top calls the pricing function alone. The other tests work on a till
 * that is opened before each test and closed after it. Where goods are sold, `total` has to follow
 * whatever changes their prices, because renewing or cancelling cards sets `dealPrice` and leaves
 * `totals.totalPrice` as it was.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS, MEMBERS, SERVICES } from '@/backend/contract/classes';
import type { GoodsAcctBook } from '@/backend/contract/ms-acct-book-utils';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { messageBoxes } from '@/core/screen/message-boxes';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { dueNow } from '@/view/pay/received-money';
import { settlePayment } from '@/view/pay/settle-payment';
import type { Buyer } from '../cart/goods-prices';
import { openCheckout, setParameters } from '../checkout/checkout-fixture';
import { serviceTotals, settledService } from '../modes/service-figures';
import type { SalesGoodsLine } from '../sale-state';
import { cancelGoodsAcctBookFunction, dealGoodsDealPriceByAcctBook, renewGoodsCards } from './goods-cards';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

const card = (acctBookUse: boolean, usePriceMode = 'origin', goodsId = 'g') =>
  ({ usePriceMode, msAcctBookGoodsList: [{ goodsId, acctBookUse }] }) as GoodsAcctBook;
/**
 * Four different prices, so the result tells which way was taken: 238 retail, 218 for a member,
 * 208 for a paid member, and 200 for a line left as it was.
 */
const line = { goodsId: 'g', salesPrice: 238, memberPrice: 218, superSalesPrice: 208, dealPrice: 200 };

// Cards that covered the goods before count too: with `before` covering and `now` empty, the line
// goes from the retail price back to 218. A card whose mode isn't "origin" is passed over, so 200
// stays.
test.each<[string, GoodsAcctBook[], GoodsAcctBook[], string, number]>([
  ['pays at the retail price', [], [card(true)], '', 238],
  ['is switched off', [card(true)], [card(false)], '', 218],
  ['is switched off for a paid member', [card(true)], [card(false)], 'year', 208],
  ['pays, and a second card that covers them doesn’t', [], [card(true), card(false)], '', 238],
  ['covers them no longer', [card(true)], [], '', 218],
  ['pays whatever goods cost', [], [card(true, 'member')], '', 200],
  ['pays for other goods', [], [card(true, 'origin', 'other')], '', 200],
])('the price of goods for which a card %s', (_, before, now, superMemberId, price) => {
  const buyer = { member: { id: 'm' }, superMemberId, shopId: '', superMsLevelPriceOpen: false } as Buyer;
  expect(dealGoodsDealPriceByAcctBook(line as SalesGoodsLine, { before, now }, buyer)).toBe(price);
});

let till: ReturnType<typeof openCheckout>;

beforeEach(() => {
  till = openCheckout();
  // The store is asked for cards by this member's id, so the member must be set before cards are
  // renewed.
  const member = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000013']);
  app.msMember = member ?? null;
});
afterEach(() => till.close());

const formula = '6999030100016';

/** Goods at the member's price, as the cart has them. */
function putInCart(...codes: string[]): void {
  till.sale.salesGoodsList = codes.map((code) => {
    const [goods] = ask([GOODS, 'queryGoodsByCondition', code, 'true', '', ''])!;
    return { ...goods!, salesNumber: 1, dealPrice: goods!.memberPrice, totalPrice: goods!.memberPrice };
  });
  total();
}

const total = () => {
  till.sale.totals.totalPrice = till.sale.salesGoodsList.reduce((sum, { dealPrice }) => sum + dealPrice, 0);
};

/** What the payment asks for; null while it doesn't open. */
function dueAtSettling(): number | null {
  till.settle();
  const pay = currentPayDialog();
  return pay && dueNow(pay).stillDue;
}

test('a changed cart is shown with its new amounts first; the card pays its goods, and cash the rest', async () => {
  putInCart(formula, '1184');
  const apple = till.sale.salesGoodsList[1]!.dealPrice;
  renewGoodsCards(till.sale);
  total();
  expect(dueAtSettling()).toBe(apple);
  closePayDialog();

  const [can] = till.sale.salesGoodsList;
  till.sale.salesGoodsList.push({ ...can!, dealPrice: can!.memberPrice });
  // The second can makes the cards out of date: settling renews them and opens no payment yet.
  // 4760000 is the card's amount for both cans.
  expect([dueAtSettling(), till.sale.storedValue.totalGoodsMoney]).toEqual([null, 4760000]);
  // A promotion was let go.
  can!.dealPrice = can!.memberPrice;
  // The cart's goods are the same, but one line no longer has its card price. `hasCardPrices`
  // notices that, and the renewal puts the retail price back.
  expect([dueAtSettling(), can!.dealPrice]).toEqual([null, can!.salesPrice]);
  total();
  expect(dueAtSettling()).toBe(apple);
  await settlePayment(currentPayDialog()!);
  expect(till.stored()[0]!.paid).toEqual([
    ['cash', apple],
    ['memberpay', 4760000],
  ]);
});

test('without its goods the card pays nothing more, and a store that doesn’t say lets nobody pay', () => {
  putInCart(formula, '1184');
  renewGoodsCards(till.sale);
  till.sale.salesGoodsList.shift();
  total();
  till.faults.validateMsAcctGoodsChange = 'unreachable';
  // The check fails before any card is replaced, so the cards stay, one box tells the cashier, and
  // no payment opens.
  expect([dueAtSettling(), messageBoxes.length]).toEqual([null, 1]);
  // A “yes” that doesn't say whether the cart has changed doesn't mean that it hasn't.
  till.faults.validateMsAcctGoodsChange = 'hollow';
  expect(dueAtSettling()).toBe(till.sale.salesGoodsList[0]!.dealPrice);
});

test('a store that speaks of a change only where there is one is no reason to show the same cards for ever', () => {
  putInCart(formula, '1184');
  renewGoodsCards(till.sale);
  total();
  // The mark shows whether the list was replaced. `whatPays` compares id, amount and goods but not
  // `validName`, so equal cards count as in step and the mark survives.
  till.sale.storedValue.msAcctBookList[0]!.validName = '已验证';
  till.faults.validateMsAcctGoodsChange = 'hollow';
  expect(dueAtSettling()).toBe(till.sale.salesGoodsList[1]!.dealPrice);
  expect(till.sale.storedValue.msAcctBookList[0]!.validName).toBe('已验证');
});

test('more than a card holds stops the sale, until the cashier takes the cards off', () => {
  putInCart(formula, formula, formula);
  renewGoodsCards(till.sale);
  total();
  expect(dueAtSettling()).toBeNull();
  expect(messageBoxes.at(-1)?.text).toBe('储值卡:(奶粉储值卡)，超出余额使用，请进行充值操作！');
  // Lines that a card has covered return to the member's price, hence three times `memberPrice`
  // below.
  cancelGoodsAcctBookFunction(till.sale);
  total();
  expect(dueAtSettling()).toBe(3 * till.sale.salesGoodsList[0]!.memberPrice);
});

test('where members have cards to hold, one that pays must have been read', async () => {
  setParameters({ isMemberRfCardMode: 'true' });
  putInCart(formula, '1184');
  renewGoodsCards(till.sale);
  total();
  dueAtSettling();
  const pay = currentPayDialog()!;
  // This first attempt ends with a message and stores nothing. The same dialog is settled again
  // once the card has a `validName`, which leaves exactly one stored sale.
  await settlePayment(pay);
  expect(pay.state.paymentMessage).toBe('储值卡支付请刷卡核对!');
  till.sale.storedValue.msAcctBookList[0]!.validName = '已验证';
  await settlePayment(pay);
  expect(till.stored()).toHaveLength(1);
});

test('in a sale of services the card for such services pays, and cash the rest', async () => {
  const services = ['FW005', 'FW001'].map(
    (code) => ask([SERVICES, 'queryServiceByCondition', code])!.map(settledService)[0]!,
  );
  // The mode decides what the store is sent: here the list of services, not the goods.
  Object.assign(till.sale, { mode: 'service', salesServiceList: services });
  till.sale.totals.totalPrice = serviceTotals(services).totalPrice;
  expect(renewGoodsCards(till.sale)).toBe('renewed');
  // The card takes 99000 of 349000, which leaves 250000 for cash.
  expect(dueAtSettling()).toBe(250000);
  await settlePayment(currentPayDialog()!);
  expect(till.stored()[0]!.paid).toEqual([
    ['cash', 250000],
    ['memberpay', 99000],
  ]);
});
