// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createApp, defineComponent, h, nextTick, shallowRef } from 'vue';
import { MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { startKeys } from '@/core/screen/keys';
import { messageBoxes } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import DeliveryPanel from '@/view/delivery/DeliveryPanel.vue';
import { type Delivery, freightOf } from '@/view/delivery/delivery';
import { withFreight } from '@/view/delivery/freight-quote';
import { dueNow, receivedMoney, surplus } from '@/view/pay/received-money';
import { settlePayment } from '@/view/pay/settle-payment';
import { enterPayMoney, selectCombinationPay } from '@/view/pay/ways/pay-way-choice';
import { openCashier } from '../cashier';
import { openCheckout, setParameters } from './checkout-fixture';
import DeliveryPart from './DeliveryPart.vue';
import { canBeSentHome, newSaleDelivery, saleDelivery, takeDelivery } from './sale-delivery';

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
  // Amounts count 10000 to the yuan: two pieces at 300000 make goods for 600000, the sum on which
  // the figures below build.
  till.putInCart(300000, 2);
  setParameters({ isOpenSendHome: 'true', posShop: 'true' });
  app.mapDict = { logistics_mode: { shop: '门店配送' } };
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000011'])!;
});
afterEach(() => till.close());

const inCity = 60000;
const inProvince = 100000;

/**
 * The freight is quoted before takeDelivery gets the delivery, so address and freight enter the
 * sale together and the open payment follows the new sum. The casts rest on the fixture's member
 * being one who can have goods sent.
 */
function openDelivery() {
  const pay = till.openDialog();
  const begun = withFreight(newSaleDelivery(till.sale) as Delivery, saleDelivery(till.sale));
  takeDelivery(till.sale, pay, begun as Delivery);
  return pay;
}

test('the freight is due with the goods, and stored with the address for which it was quoted', async () => {
  const pay = openDelivery();
  expect(dueNow(pay).stillDue).toBe(600000 + inCity);
  await settlePayment(pay);
  expect(till.stored()).toEqual([{ figures: [600000, 660000, 0, 0], paid: [['cash', 660000]] }]);
});

test('cash in the hand stays when the sum changes, and what was to be paid otherwise begins anew', () => {
  const pay = till.openDialog();
  // 650000 lies between the two sums, 50000 above the goods alone and 10000 below goods with
  // freight, so the sign of the surplus shows which sum is due.
  pay.state.receivedMoney = 650000;
  const begun = withFreight(newSaleDelivery(till.sale) as Delivery, saleDelivery(till.sale)) as Delivery;
  takeDelivery(till.sale, pay, begun);
  expect([receivedMoney(pay), surplus(pay)]).toEqual([650000, -10000]);
  takeDelivery(till.sale, pay, null);
  expect(surplus(pay)).toBe(50000);

  // Shares of a combined payment belong to the old sum, so takeDelivery switches the combination
  // off when the freight changes. The 300000 is dropped, and the emptied field offers 600000 +
  // 60000 with nothing over.
  selectCombinationPay(pay, true);
  enterPayMoney(pay, 'cash', 300000);
  takeDelivery(till.sale, pay, begun);
  expect([receivedMoney(pay), surplus(pay)]).toEqual([600000 + inCity, 0]);
});

test('what the customer of an order has fetched before isn’t brought to him once more', () => {
  const { sale } = till;
  const [goods] = sale.salesGoodsList;
  const units = (pickNumber: number) => {
    const { goodsId, barCode, goodsName } = goods!;
    const goodsPickedList = [{ goodsId, barCode, goodsName, pickNumber }];
    sale.preSalesOrder = { id: 'Y1', payMoney: 0, goodsPickedList };
    const lines = saleDelivery(sale).lines();
    return [lines.map(({ place, salesNumber }) => [place, salesNumber]), canBeSentHome(sale)];
  };
  // The same goods stand on two lines, 2 and 1.5 units, because fetched units use up the lines in
  // order. Of 2.2 fetched, 2 clear the first line and 0.2 leaves 1.3 on the second; 3.5 leaves
  // nothing to send. The second line's own pickNumber takes nothing off.
  sale.salesGoodsList = [goods!, { ...goods!, salesNumber: 1.5, pickNumber: 1 }];
  expect([0, 1, 2.2, 3.5].map(units)).toEqual([
    [
      [
        [0, 2],
        [1, 1.5],
      ],
      true,
    ],
    [
      [
        [0, 1],
        [1, 1.5],
      ],
      true,
    ],
    [[[1, 1.3]], true],
    [[], false],
  ]);
});

test('nothing is saved with a freight that belongs to another address', async () => {
  const pay = openDelivery();
  const { delivery } = till.sale.handOver;
  const { receiver } = delivery!;
  // With several senders the address may change before its freight is asked for.
  till.sale.handOver.delivery = {
    ...delivery!,
    receiver: { ...receiver, city: '330200', district: '330299' },
  };

  till.faults.queryTakeOutFreight = 'refused';
  await settlePayment(pay);
  expect(messageBoxes.at(-1)?.text).toBe('库存服务忙');
  // A fault is used up by one call, so the payment after this one gets its quote without any
  // reset. Neither failure may save the sale or touch the old freight.
  till.faults.queryTakeOutFreight = 'unreachable';
  await settlePayment(pay);
  expect([till.stored(), freightOf(till.sale.handOver.delivery).freight]).toEqual([[], inCity]);

  // The new quote goes into the sale, but this press only shows it: 600000 + 100000 is now due.
  // The next press finds the same freight, has nothing to tell and saves 700000.
  await settlePayment(pay);
  expect(pay.state.paymentMessage).toBe('运费变为10.00元，请核对后再次确认');
  expect([till.stored(), dueNow(pay).stillDue]).toEqual([[], 600000 + inProvince]);
  await settlePayment(pay);
  expect(till.stored()[0]!.paid).toEqual([['cash', 700000]]);
});

test('a payment that is opened again has the delivery with which the sale was sent', async () => {
  const pay = openDelivery();
  // The store saves the sale and only its answer is lost. So the reopened payment must ask for the
  // same 660000, and settling it again must not add a second sale.
  till.faults.settlementSales = 'answerLost';
  await settlePayment(pay);
  const again = till.openDialog();
  expect(dueNow(again).stillDue).toBe(660000);
  await settlePayment(again);
  expect(till.stored()).toHaveLength(1);
  till.putInCart(300000);
  expect(dueNow(till.openDialog()).stillDue).toBe(300000);
});

/** The store takes its time over the next call of the method: what is pressed meanwhile arrives right after it. */
function pressedDuring(method: string, press: () => void): void {
  const connection = bridge();
  useBridge({
    ...connection,
    callSync(...call) {
      if (call[1] === method) {
        // The real connection comes back at once, so only the first matching call is slow and
        // later ones pass straight through.
        useBridge(connection);
        setTimeout(press);
        // A busy wait holds the thread, as a synchronous call to a slow store does. The press
        // queued by setTimeout can't run until the call has returned; an awaited pause would let
        // it in too early.
        const answered = performance.now() + 80;
        while (performance.now() < answered);
      }
      return connection.callSync(...call);
    },
  });
}

test('a second press while the store was slow takes back neither the delivery nor its coupon', async () => {
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000002'])!;
  const pay = till.openDialog();
  const CashierPage = defineComponent(() => {
    Object.assign(openCashier(() => {}).sale, till.sale);
    return () => h(DeliveryPart, { pay, couriers: () => [] });
  });
  startKeys(document);
  const page = createApp(CashierPage);
  page.mount(document.body.appendChild(document.createElement('main')));
  const text = () => document.body.textContent?.replace(/\s+/g, '');
  const sendHome = () => runOperation('sendHome');

  pressedDuring('queryMsOfftenUseAddress', sendHome);
  sendHome();
  await vi.waitFor(() => expect(text()).toContain('运费6.00'));
  await vi.waitFor(() => expect(pay.state.isEnterAccount).toBe(true));
  expect(text()).toContain('运费6.00');

  runOperation('useFreightCoupons');
  await vi.waitFor(() => expect(text()).toContain('免运费券'));
  const use = () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true }));
  pressedDuring('useTicketsByFreight', use);
  use();
  await vi.waitFor(() => expect(text()).toContain('运费券-6.00'));
  // waitFor ends as soon as the coupon shows, perhaps before the queued press has run. The pause
  // gives that press its chance to undo the coupon, and the text is then read once more.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(text()).toContain('运费券-6.00');
  page.unmount();
});

test('a courier who can’t be quoted isn’t ticked, and a store that is silent isn’t asked at each character', async () => {
  setParameters({ isOpenSendHome: 'true', posLogisticsDelivery: 'true' });
  app.mapDict = { logistics_mode: { logistics: '物流配送' } };
  const couriers = vi.fn(() => []);
  const delivery = shallowRef(newSaleDelivery(till.sale) as Delivery);
  const form = createApp(() =>
    h(DeliveryPanel, {
      screen: saleDelivery(till.sale, couriers),
      modelValue: delivery.value,
      'onUpdate:modelValue': (changed: Delivery) => {
        delivery.value = changed;
      },
    }),
  );
  const place = document.body.appendChild(document.createElement('main'));
  form.mount(place);
  const common = place.querySelector<HTMLInputElement>('[type=checkbox]')!;

  till.faults.queryTakeOutFreight = 'refused';
  common.click();
  await nextTick();
  // A click ticks the box in the DOM by itself, so false means that the tick was taken back after
  // the refusal.
  expect([common.checked, delivery.value.freight]).toEqual([false, null]);
  common.click();
  await nextTick();
  expect([common.checked, delivery.value.freight?.freightPrice]).toEqual([true, inCity]);

  const asked = couriers.mock.calls.length;
  // Sends an input event for each text, as typing does, and returns the step of leaving the field,
  // so that a test can look at the state before the change event.
  async function type(field: string, ...texts: string[]) {
    const input = place.querySelector<HTMLInputElement>(`[name=${field}]`)!;
    for (const text of texts) {
      input.value = text;
      input.dispatchEvent(new Event('input'));
      await nextTick();
    }
    return () => input.dispatchEvent(new Event('change'));
  }
  await type('logisticsBill', 'S', 'SF');
  expect([delivery.value.sender.logisticsBill, couriers.mock.calls.length]).toEqual(['SF', asked]);

  // What is too heavy for one parcel pays for a second. The freight is asked for once the whole weight is typed.
  const quotes = () => till.calls.filter((method) => method === 'queryTakeOutFreight').length;
  const before = quotes();
  const leave = await type('weight', '2', '25');
  expect(quotes()).toBe(before);
  // Leaving the field brings exactly one new quote: a weight of 25 costs 60000 + 20000.
  leave();
  expect([delivery.value.freight?.freightPrice, quotes()]).toEqual([inCity + 20000, before + 1]);
  form.unmount();
});
