/** Services, gift cards and goods ordered ahead, from the checkout to the store's books. */

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MEMBERS, PRE_SALES, SERVICES } from '@/backend/contract/classes';
import { app, type ShopPayWay } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { settlePayment } from '@/view/pay/settle-payment';
import { enterPayMoney } from '@/view/pay/ways/pay-way-choice';
import { settledService } from '../modes/service-figures';
import type { PreSalesOrder } from '../sale-state';
import { lastStoredOrder } from '../saving/last-order';
import { choosePayWay, openCheckout } from './checkout-fixture';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

/**
 * Amounts are whole ten-thousandths of a yuan, so 9.90 yuan is 99000.
 */
const YUAN = 10000;
let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
  // Copies the shop's first pay way and renames it, so it has to run after the till is opened. The
  // list is replaced, not added to in place.
  const memberpay = { ...app.shopPayWays[0]!, type: 'memberpay', name: '会员卡', ext2: 'combination' };
  app.shopPayWays = [...app.shopPayWays, memberpay as ShopPayWay];
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000013'])!;
});
afterEach(() => till.close());

/**
 * Reads the sale as it was stored, with the JSON columns unpacked, so the test sees the books and
 * not the screen.
 */
const documents = () =>
  till.read((db) =>
    (db.prepare('select * from sale').all() as Record<string, string>[]).map((sale) => ({
      kind: sale.kind,
      completed: sale.completed,
      duePay: JSON.parse(sale.infoJson!).duePay,
      lines: (JSON.parse(sale.linesJson!) as { id: string }[]).map(({ id }) => id),
    })),
  );

test('a book pays for its own category of services, and goods that wait have no part in the sale', async () => {
  till.putInCart();
  const found = ask([SERVICES, 'queryServiceByCondition', ''])!;
  // Care for 9.90 yuan and laundry for 285: his book pays for care alone.
  const bought = ['FW001', 'FW005', 'FW002'].map((id) => found.find((service) => service.id === id)!);
  Object.assign(till.sale, { mode: 'service', salesServiceList: bought.map(settledService) });
  // Set by hand, since the services are placed in the sale directly: 9.90 + 285 = 294.90 yuan.
  till.sale.totals.totalPrice = 294.9 * YUAN;
  const pay = till.openDialog();
  choosePayWay(pay, 'memberpay');
  expect(pay.state.parts.memberpay!.map(({ name, useMoney }) => [name, useMoney / YUAN])).toEqual([
    ['会员卡', 100],
    ['婴儿护理卡', 9.9],
  ]);
  choosePayWay(pay, 'cash');
  // What the two cards leave open: 294.90 - 100 - 9.90 = 185 yuan. With that, duePay comes to 0.
  enterPayMoney(pay, 'cash', 185 * YUAN);
  await settlePayment(pay);
  // The goods from putInCart are missing from the lines, although they lay in the cart all the
  // time.
  expect(documents()).toEqual([
    { kind: 'service', completed: 1, duePay: 0, lines: ['FW001', 'FW005', 'FW002'] },
  ]);
});

test('of a released order only the rest is paid, and the last sale shows both', async () => {
  const order = ask([PRE_SALES, 'queryGoodsPreSalesOrderInfo', 'YSD0001'])!;
  const preSalesOrder = { ...order.goodssales } as PreSalesOrder;
  // The order's own lines become the cart, and its earlier payment comes along in preSalesOrder.
  Object.assign(till.sale, { salesGoodsList: order.goodssalesDetail, preSalesOrder });
  till.sale.totals.totalPrice = order.goodssales.realPay;
  const pay = till.openDialog();
  choosePayWay(pay, 'cash');
  await settlePayment(pay);
  // The order costs 218 yuan and 100 were paid ahead, so cash takes 118. The stored payment lists
  // both parts, which add up to 218 again.
  expect(till.stored()[0]).toEqual({
    figures: [218 * YUAN, 118 * YUAN, 0, 0],
    paid: [
      ['cash', 118 * YUAN],
      ['pre_pay', 100 * YUAN],
    ],
  });
  const shown = { totalPrice: 218 * YUAN, paidBefore: 100 * YUAN, receivedMoney: 118 * YUAN };
  // The sale kept on the screen and the one read back from the store must show the same figures.
  expect([till.sale.lastOrder, lastStoredOrder()]).toMatchObject([shown, shown]);
});
