/*
 * Plays sales whose advance is worth more than the goods, from the pay dialog to the stored order,
 * the member's balance and the receipt. The ways, the parameters, the member and the advance have
 * to stand before the dialog opens, as its choice of ways depends on them. Money counts 10,000 to
 * the yuan, and what goes to the customer is negative.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MEMBERS } from '@/backend/contract/classes';
import { app, type ShopPayWay } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { messageBoxes } from '@/core/screen/message-boxes';
import type { PrintData } from '@/printing/content/print-data';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { lastStoredOrder } from '@/view/collect/saving/last-order';
import { dueNow } from '@/view/pay/received-money';
import { settlePayment } from '@/view/pay/settle-payment';
import { changePayType, waysOf } from '@/view/pay/ways/pay-way-choice';

const printed: PrintData[] = [];
// The mock is set up before the imports run, when `printed` doesn't exist yet; that works because
// the array is touched only when something is printed.
vi.mock('@/printing/print-entry', () => ({ printerPos: (data: PrintData) => printed.push(data) }));

let shop: ReturnType<typeof openCheckout>;

beforeEach(() => {
  shop = openCheckout();
  printed.length = 0;
  // Relies on the fixture listing cash first and unionpay second. Unionpay has to be offline to be
  // offered for paying out, and the member's card is copied from cash so that it is just as
  // usable.
  const [cash, unionpay] = app.shopPayWays as [ShopPayWay, ShopPayWay];
  unionpay.onlineType = 'offOnline';
  app.shopPayWays.push({ ...cash, type: 'memberpay', ext2: 'combination' });
});
afterEach(() => shop.close());

/** Goods at this price that an advance of 300 yuan has paid for. */
function release(price: number) {
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000001'])!;
  shop.sale.preSalesOrder = { id: 'YSD0002', payMoney: 3_000_000 };
  shop.putInCart(price);
  return shop.openDialog();
}

/**
 * Asks the store anew each time and adds both balances, so the result shows what was really
 * booked.
 */
const balance = () => {
  const member = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000001'])!;
  return (member.balance ?? 0) + (member.exchangeBalance ?? 0);
};

test('an advance beyond the goods goes back, over the way that is chosen and rounded for it', async () => {
  const parameters = {
    isOpenRefundMembrPay: 'true',
    posSalesRefundPayType: 'unionpay,wxpay',
    // Whoever gets money isn't asked how he has paid.
    salesNeedRepeatEnter: 'memberpay',
  };
  setParameters({ ...parameters, 'syn.posqom.precisiontype': '5' });
  const before = balance();
  const pay = release(2_904_000);
  expect([waysOf(pay).map(({ type }) => type), pay.state.paytype]).toEqual([
    ['memberpay', 'cash', 'unionpay'],
    'memberpay',
  ]);
  // 2,904,000 less the advance of 3,000,000 leaves 96,000 to pay back. The card gets exactly that,
  // cash is rounded to 100,000, and going back to the card must restore the 96,000.
  expect(dueNow(pay).stillDue).toBe(-96_000);
  changePayType(pay, waysOf(pay)[1]!);
  expect(dueNow(pay).stillDue).toBe(-100_000);
  changePayType(pay, waysOf(pay)[0]!);
  await settlePayment(pay);

  // The payments add up to the price of the goods: 3,000,000 less 96,000 is 2,904,000.
  expect(shop.stored()[0]).toEqual({
    figures: [2_904_000, 0, 0, 0],
    paid: [
      ['memberpay', -96_000],
      ['pre_pay', 3_000_000],
    ],
  });
  expect(balance()).toBe(before + 96_000);
  expect(printed[0]).toMatchObject({ paytype: 'memberpay', receivedPrice: -96_000, dibsPrice: 0 });
  const info = shop.read((db) => db.prepare('select infoJson from sale order by rowid desc').pluck().get());
  expect(JSON.parse(String(info)).refundPayWay).toBe('memberpay');
  const told = { paidBefore: 3_000_000, paidBack: { name: '退款（cash）', money: 96_000 } };
  // The order kept on the screen and the one read from the store must tell the same.
  expect([shop.sale.lastOrder, lastStoredOrder()]).toMatchObject([told, told]);
});

test('an advance that covers the goods is only confirmed; without a way to pay out nothing begins', async () => {
  const ways = app.shopPayWays;
  // Filtering makes a new list, so the full one can be put back below.
  app.shopPayWays = ways.filter(({ type }) => type === 'wxpay');
  expect(release(2_904_000)).toBe(null);
  expect(messageBoxes.at(-1)?.text).toBe('商品预售出单没有可用的退款支付方式，请联系管理员！');

  app.shopPayWays = ways;
  // The advance exceeds the goods by 50, half a fen. That is too little to pay out, so the dialog
  // still counts as paying back but nothing moves.
  const even = release(2_999_950);
  expect(even.screen.paysBack).toBe(true);
  await settlePayment(even);
  expect(shop.stored()[0]!.figures[2]).toBe(0);
  for (const last of [shop.sale.lastOrder, lastStoredOrder()])
    expect(last).not.toHaveProperty('paidBack.money');
});
