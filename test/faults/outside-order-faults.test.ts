/**
 * Orders from outside are stocked up, fetched, paid and given back, while the till, the store and the payment provider
 * fail: no goods leave twice, and nobody pays or gets his money twice.
 */

import { test, vi } from 'vitest';
import { toJson } from '@/backend/contract';
import { MALL, PHONE_ORDERS } from '@/backend/contract/classes';
import type { O2oOrderDetail } from '@/backend/contract/outside-orders';
import { SHOP } from '@/backend/store/example-shop/address';
import { told } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { readUnanswered, type SentOnce, sendOnce } from '@/services/sent-once';
import { finishUnanswered, unansweredAmong } from '@/view/submissions/finish-unanswered';
import { fetchOnce, handOutOnce, newHandOut, ways } from '@/view/web-orders/hand-out';
import { mallRefundOnce, phoneRefundOnce, type SentRefund } from '@/view/web-orders/refund';
import { ORDER, phoneOrder, phoneOrderFetched, RICE } from './phone-orders';
import { compare, expectNothingTwice, onShelf, type Road, type Shop } from './pressed-on';
import { oneCustomer, payOnce } from './served-customer';
import { fromOutside, onlyDead } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {}, cashDrwa: () => {} }));

// The spread keeps `oneCustomer` and adds one who turns to cash after his phone has refused.
payOnce(phoneOrderFetched, {
  ...oneCustomer,
  'whose phone refuses, and who pays in cash': ['130000000000000091', 'cash'],
});

const guide = { id: 'op-2001', no: '2001', name: '孙丽' } as Parameters<typeof newHandOut>[1];
const PICK_UP_NO = '90010002';

const mallOrder = (): O2oOrderDetail =>
  fromOutside(() => told(answerTo([MALL, 'queryGoodsSalesDetailByExSalesNO', PICK_UP_NO, SHOP.officeId])));

/**
 * Looks at the first goods alone, the ones `oneBack` returns. A line without a number of returned
 * units counts as 0.
 */
const unitsBack = ({ goodssalesDetail }: O2oOrderDetail) => goodssalesDetail[0]!.returnToltalNum ?? 0;

/** One unit of the first goods comes back. */
const oneBack = ({ goodssales: order, goodssalesDetail }: O2oOrderDetail): SentRefund => ({
  order,
  guideId: guide!.id,
  lines: goodssalesDetail.map((line, place) => ({ ...line, salesReturnNo: place === 0 ? 1 : 0 })),
});

/**
 * Whatever a road sends has to be listed here: `walking` looks for unanswered requests among these
 * kinds alone, and one of another kind would be passed over.
 */
const kinds = [handOutOnce, fetchOnce, mallRefundOnce, phoneRefundOnce];
type Act = () => Promise<unknown>;

/**
 * Gives back a function instead of sending at once, so a road can choose its next step and
 * `walking` decides whether it is sent.
 */
const send =
  <Sent, Told>(once: SentOnce<Sent, Told>, sent: Sent): Act =>
  () =>
    sendOnce(once, sent);

const walking = (read: () => O2oOrderDetail, next: (detail: O2oOrderDetail) => Act | null) => ({
  press() {
    const detail = read();
    // A request without an answer is finished before anything new is chosen. The store may have
    // carried it out already, and a fresh request beside it could do the same thing twice.
    const earlier = unansweredAmong(kinds, () => true);
    const act = earlier ? () => finishUnanswered(kinds, earlier) : next(detail);
    // Not awaited: the press returns at once, and a rejection goes to `onlyDead`. The result is
    // false only when nothing is unanswered and `next` has no step left.
    act?.().catch(onlyDead);
    return act !== null;
  },
  startAnew: readUnanswered,
});

test('an online order is stocked up, fetched, and a part comes back, each once', () =>
  expectNothingTwice((shop: Shop): Road => {
    const before = onShelf(shop, RICE);
    return {
      ...walking(mallOrder, (detail) => {
        // The stored status leads the way: `0` is stocked up, `2` is fetched, and in any other
        // state one unit comes back, unless one already has.
        const { salesStatus } = detail.goodssales;
        if (salesStatus === '0') return send(handOutOnce, newHandOut(detail, guide, ways.stockUp()));
        if (salesStatus === '2') return send(fetchOnce, { order: detail.goodssales, guideId: null });
        return unitsBack(detail) === 0 ? send(mallRefundOnce, oneBack(detail)) : null;
      }),
      disagreements: () =>
        compare(
          [mallOrder().goodssales.salesStatus, unitsBack(mallOrder()), before - onShelf(shop, RICE)],
          ['1', 1, 0],
        ),
    };
  }));

test('what was ordered by phone comes back once, and its money too', () =>
  expectNothingTwice((shop: Shop): Road => {
    // Counted before the pick-up below, so the goods that leave with it are part of the
    // comparison.
    const before = onShelf(shop, RICE);
    const { goodssales, goodssalesDetail } = phoneOrder();
    const money = { realPay: goodssales.realPay, receivedMoney: goodssales.realPay, returnChange: 0 };
    // The order is fetched and paid in cash while the road is being set up. The presses that
    // follow deal with the return alone.
    told(
      answerTo([
        PHONE_ORDERS,
        'phoneSalesPickUp',
        'r1',
        toJson({ salesNo: ORDER, memberId: '', ...money } as never),
        toJson(goodssalesDetail),
        toJson([]),
        toJson([]),
        'cash',
        false,
        '',
        '',
      ]),
    );
    // Paid-back money stands in the books as a negative sum. One refund gives minus `realPay`, two
    // would give twice that, and none gives null.
    const paidBack = () =>
      shop.read((db) =>
        db
          .prepare(`select sum(payMoney) from payLine join sale using (salesNo) where kind = 'return'`)
          .pluck()
          .get(),
      );
    return {
      ...walking(phoneOrder, (detail) =>
        unitsBack(detail) === 0 ? send(phoneRefundOnce, oneBack(detail)) : null,
      ),
      disagreements: () => compare([paidBack(), before - onShelf(shop, RICE)], [-goodssales.realPay, 0]),
    };
  }));
