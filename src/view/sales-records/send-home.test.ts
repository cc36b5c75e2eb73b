/*
 * Runs the delivery of finished sales against the store of the test checkout. Each test sells ten
 * units for delivery through sentHome, reads the stored detail back, and opens, changes or begins
 * a delivery from it. What openSaleDelivery returns is either a text that refuses or an object
 * with the delivery, so tests that go on with the delivery cast it first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { sell, twoApples } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import type { Delivery } from '@/view/delivery/delivery';
import { withSplit } from '@/view/delivery/open-split';
import { newSaleDelivery, openSaleDelivery, storedSaleDelivery, turnSale } from './send-home';

// A storage that forgets: reads give null and writes are dropped, so no test finds what another
// one left there.
vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => {} });

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
  setParameters({ posLogisticsDelivery: 'true' });
  Object.assign(app, { mapDict: { logistics_mode: { logistics: '快递配送' } } });
});
afterEach(() => till.close());

const receiver = { linkPerson: '林芳', linkTele: '1', wholeAdress: '西湖区', district: '330102' };
/**
 * The tests offer an empty list of couriers, so this one is known only from the stored bill.
 */
const courier = { logisticsCompany: 'gone', dockingWay: 'hand', logisticsBill: '77' };

function sentHome(memberId: string): StoredSaleDetail {
  const saveSendParams = { ...receiver, ...courier, deliveryMode: 'logistics' };
  // Ten units instead of the fixture's own number; the last test counts down from them.
  const lines = twoApples().map((line) => ({ ...line, salesNumber: 10 }));
  const money = { realPay: 398000, receivedMoney: 398000 };
  const { salesNo } = sell({ lines, info: { ...money, memberId, sendHomeFlag: true, saveSendParams } });
  return ask([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', ''])!;
}

const open = (sale: StoredSaleDetail, type: 'edit' | 'show') =>
  openSaleDelivery(
    sale,
    storedSaleDelivery(sale, () => []),
    type,
  );

test('a delivery that changes keeps its courier, also when the shop offers him no more', async () => {
  const sale = sentHome('m80000002');
  const { delivery } = open(sale, 'edit') as { delivery: Delivery };
  expect(await turnSale(sale, delivery, 'edit')).toEqual({ end: 'done', text: '修改配置信息成功！' });
  const { delivery: kept } = open(sale, 'edit') as { delivery: Delivery };
  // The second opening reads what turnSale stored, so a courier lost on the way in or out would
  // show here.
  expect(kept.split?.senders).toMatchObject([{ courier: { value: 'gone' }, logisticsBill: '77' }]);
});

test('who may have no further deliveries can still be told of the one under way', () => {
  const sale = sentHome('m80000003');
  // Editing asks for the member's terms and gets their refusal as a text; showing takes only the
  // hours in the bills and never meets it.
  expect(open(sale, 'edit')).toMatch('暂停送货上门');
  expect(open(sale, 'show')).toMatchObject({ delivery: { receiver }, status: '快递配送：待备货' });
});

test('where several share a sale’s goods, each comes today until an hour is agreed on', () => {
  const sale = sentHome('m80000002');
  const delivery = newSaleDelivery(sale) as Delivery;
  const late: Delivery = { ...delivery, sender: { ...delivery.sender, isTaday: '1' } };
  const shared = withSplit(
    late,
    storedSaleDelivery(sale, () => []),
  );
  // The day chosen for the single sender stays '1', while the sender inside the split starts with
  // the screen's sendersDay, '0'.
  expect(shared).toMatchObject({ sender: { isTaday: '1' }, split: { senders: [{ isTaday: '0' }] } });
});

test('what the customer of an order has fetched before isn’t sent to him once more, and what came back neither', () => {
  const sale = sentHome('m80000002');
  const unitsFor = (fetched: number, returnToltalNum: number) => {
    const goodsPickedList = [{ goodsId: sale.goodssalesDetail[0]!.goodsId, pickNumber: fetched }];
    const lines = sale.goodssalesDetail.map((line) => ({ ...line, returnToltalNum }));
    const stored = { ...sale, goodssalesDetail: lines, preSalesOrder: { id: 'YSD1', goodsPickedList } };
    return storedSaleDelivery(stored, () => [])
      .lines()
      .map(({ salesNumber }) => salesNumber);
  };
  // Three of ten were fetched, so 7 are left to send. With 2 returned, the smaller of 8 and 7 is
  // still 7; with 5 returned, the smaller of 5 and 7 is 5.
  expect([unitsFor(3, 0), unitsFor(3, 2), unitsFor(3, 5)]).toEqual([[7], [7], [5]]);
});
