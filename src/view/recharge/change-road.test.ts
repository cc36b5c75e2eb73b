import dayjs from 'dayjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { holderOf, sentDocuments } from '@/view/pay/sent-document';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import {
  type AccountRoad,
  cardTopUp,
  openAccounts,
  press,
  refund,
  refundOf,
  repayment,
  topUp,
} from './changes-fixture';
import { dividedRefund } from './divided-refund';

const slips: string[] = [];
vi.mock('@/printing/print-entry', () => ({
  printerPos: (data: { balance: string }, kind: string) => slips.push(`${kind} ${data.balance}`),
}));

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Of one day: what was paid yesterday may go back another way.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: dayjs().hour(12).toDate() });
  shop = openCheckout();
  sentDocuments.clear();
  openAccounts();
});
afterEach(() => {
  shop.close();
  vi.useRealTimers();
});

/** Number, money, booking, posting; and how the provider is asked about money that may have moved. */
const kinds: [string, AccountRoad, string[], string, string][] = [
  [
    'a top-up',
    topUp,
    ['saveCombinationRechargeAndOnline', 'scanpay', 'updateSalesPayParam', 'rechargeForMember'],
    'query',
    'voucher 1225.91',
  ],
  [
    'a repayment',
    repayment,
    ['saveCombinationRechargeAndOnline', 'scanpay', 'updateSalesPayParam', 'rechargeForMember'],
    'query',
    'credit 500.00',
  ],
  [
    'a refund',
    refund,
    ['saveCombinationRefundAndOnline', 'refund', 'updateSalesPayParam', 'refundForMember'],
    'queryRefund',
    'rechargeReturn 1100.00',
  ],
  [
    'a gift card',
    cardTopUp,
    ['saveSalesPay', 'scanpay', 'updateSalesPayParam', 'rechargeMsCard'],
    'query',
    'voucherCard 223.45',
  ],
];

/** One press, with its questions answered; gives the calls of this road. */
async function pressed(road: AccountRoad, steps: string[], told: string[] = []): Promise<string[]> {
  shop.calls.length = 0;
  press(road, '130000000000000000');
  for (let turn = 0; turn < 20; turn++) {
    await vi.advanceTimersByTimeAsync(500);
    if (!messageBoxes[0]) continue;
    told.push(messageBoxes[0].text);
    answerBox(messageBoxes[0].id, 'confirm');
  }
  return shop.calls.filter((method) => steps.includes(method));
}

test.each(kinds)(
  '%s goes its road, and on from wherever an answer is lost',
  async (_, road, steps, ask, slip) => {
    const all = [...steps, ask];
    const [, , booking, posting] = steps;
    for (const [at, rest] of [steps, [ask, booking, posting], [booking, posting], null].entries()) {
      if (road === refund) await pressed(topUp, []);
      slips.length = 0;
      shop.faults[steps[at]!] = 'answerLost';
      expect(await pressed(road, all)).toEqual(steps.slice(0, at + 1));
      // Of the posting the store's records tell at once.
      if (rest) {
        expect([slips, paymentAttempts.entries().length]).toEqual([[], at === 0 ? 0 : 1]);
        expect(await pressed(road, all)).toEqual(rest);
      }
      expect([slips.length, paymentAttempts.entries()]).toEqual([1, []]);
      if (at === 0) expect(slips).toEqual([slip]);
    }
  },
);

test('the phone has its part of a refund; the rest is paid out when all of it is posted, once', async () => {
  app.shopPayWays.push(payWay('in_ticket_pay'));
  const road = refundOf('m80000007');
  shop.faults.updateSalesPayParam = 'answerLost';
  await pressed(road, []);
  const { sent } = holderOf(road.account);
  expect(dividedRefund(sent!)).toEqual({ toPhone: 'wxpay 300.00', byHand: 'cash 300.00' });

  const told: string[] = [];
  await pressed(road, [], told);
  expect(told).toEqual(['请付给顾客cash 300.00']);
  expect(holderOf(road.account).sent).toBeNull();
});

test('a silent store is asked once what became of a payment, which stays open until it speaks', async () => {
  const asked = ['scanpay', 'query', 'queryManyScanpay'];
  shop.faults.scanpay = 'answerLost';
  await pressed(topUp, []);
  shop.faults.query = 'answerLost';
  expect(await pressed(topUp, asked)).toEqual(['query']);
  expect(paymentAttempts.entries()).toHaveLength(1);
  expect(await pressed(topUp, asked)).toEqual(['query']);
  expect([slips.at(-1)?.split(' ')[0], paymentAttempts.entries()]).toEqual(['voucher', []]);
});
