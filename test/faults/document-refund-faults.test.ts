/**
 * A document is paid back whole while the till, the store and the payment provider fail. It stands on the till's disk
 * until its money is booked, so a till that was killed finishes it: there is one refund, and its money goes back once.
 */

import { expect, test, vi } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import type { SettlementResult } from '@/backend/contract/settlement';
import { book, scan, sell, told } from '@/backend/store/testing/own-store';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { host } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { cancelDelivery } from '@/view/delivery-bills/cancel-delivery';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { type PaidDocument, refundDocument } from '@/view/refund/refund-document';
import { posRefundAttempts } from '@/view/refund/refund-holder';
import { isOneWay, refundedMoney, refundWayText } from '@/view/refund/refund-request';
import { orderRoutes } from '@/view/refund/route-rules';
import { paidTrades } from './books';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { bringHome, FREIGHT, listedBill } from './paid-freight';
import { fromOutside, life, onlyDead } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {}, cashDrwa: () => {} }));

type Shop = ReturnType<typeof openCheckout>;

interface PaidBack extends Course {
  /** Sells the document, and gives what the cashier presses to give it up. */
  sell: (code: string) => () => Promise<unknown>;
  /** The code on the customer's phone; empty when he had paid in cash. */
  code: string;
}

countCourses('documents paid back');

const payWayOf = (code: string) => (code ? 'wxpay' : 'cash');

function payByPhone(sale: SettlementResult, code: string, yuan?: number): void {
  if (code) answerTo(book(sale.salesNo, scan(sale, code, yuan).pay().trxid));
}

function sellDelivery(code: string) {
  const bill = bringHome(payWayOf(code));
  payByPhone(bill, code, FREIGHT / 100);
  return async () => {
    const detail = listedBill(bill.salesNo);
    if (detail) await cancelDelivery(detail);
  };
}

/** A plain sale will do: a document that is paid back whole names no goods. */
function sellDocument(code: string) {
  const sale = sell({ payWay: payWayOf(code) });
  payByPhone(sale, code);
  const { salesNo } = sale;
  const sold = told(
    answerTo([GOODS, 'queryReturnGoodsSalesDetailBySalesNo', salesNo, 's1', 'all', 'refund']),
  );
  const lines = sold.goodssalesDetail.map((line) => ({ ...line, salesReturnNo: line.salesNumber }));
  const document: PaidDocument = {
    no: salesNo,
    kind: 'sale',
    member: null,
    paid: { total: 79600, gainsLoss: 0 },
    routes: orderRoutes,
    question: '是否确认取消？',
    save: ({ requestId, payment }) =>
      answerTo([
        GOODS,
        'refundSettlementSales',
        requestId,
        asItCame({ ...refundedMoney(payment), salesNo, duePay: -79600, discount: 0 }),
        asItCame(lines),
        !isOneWay(payment),
        refundWayText(payment),
        'FULL',
        '1',
      ]),
    look: () => null,
    online: { type: 'refund', purpose: '取消' },
    done() {},
  };
  return () => refundDocument(document);
}

async function payBack({ sell: begin, code, ...course }: PaidBack) {
  const shop = openCheckout();
  setParameters({ posRepeatTimes: '1' });
  const giveUp = begin(code);
  try {
    return await runCourse(course, shop.faults, {
      serve: () => serve(shop, giveUp),
      startAnew: closeRefund,
      disagreements: () => disagreements(shop),
    });
  } finally {
    closeRefund();
    shop.close();
  }
}

const refunds = (shop: Shop) =>
  shop.read((db) =>
    db.prepare(`select completed from sale where returnOf <> '' and requestId <> salesNo`).pluck().all(),
  );
const isOpen = () => fromOutside(() => host().readConfigFile(posRefundAttempts) ?? '[]') !== '[]';

/** The cashier gives the document up, confirms, says yes to every question, and now and then closes the dialog. */
async function serve(shop: Shop, giveUp: () => Promise<unknown>): Promise<void> {
  for (let presses = 0; presses < 40 && !life.dead; presses++) {
    const open = currentRefund();
    const box = messageBoxes.at(-1);
    if (box) answerBox(box.id, 'confirm');
    else if (!open && refunds(shop).includes(1) && !isOpen()) break;
    else if (!open) giveUp().catch(onlyDead);
    else if (presses % 5 === 4 && open.state.isUseEsc) closeRefund();
    else if (open.state.isEnterAccount) settle(open).catch(onlyDead);
    await vi.advanceTimersByTimeAsync(3500);
  }
}

/** There is one refund, and all that was charged went back. */
function disagreements(shop: Shop): string[] {
  const paidBack = shop.read((db) =>
    db
      .prepare('select tradeId, back.state from tradeRefund as back join trade using (tradeId, amount)')
      .all(),
  );
  const found = JSON.stringify({ refunds: refunds(shop), paidBack, isOpen: isOpen() });
  const charged = paidTrades(shop).map((tradeId) => ({ tradeId, state: 'done' }));
  const wanted = JSON.stringify({ refunds: [1], paidBack: charged, isOpen: false });
  return found === wanted ? [] : [found];
}

test.each([
  ['a document', 'in cash', sellDocument, ''],
  ['a document', 'at once', sellDocument, '130000000000000000'],
  ['a document', 'after the provider was asked again', sellDocument, '130000000000000094'],
  ['a delivery', 'after the provider was asked again', sellDelivery, '130000000000000094'],
])('%s once, to a customer who gets his money %s', async (_what, _when, begin, code) => {
  const plain: PaidBack = { sell: begin, code };
  const { steps, calls, wrong } = await payBack(plain);
  expect(wrong).toEqual([]);
  const courses = [...eachDeath(plain, steps), ...eachFailure(plain, calls)];
  expect(await runAll(courses, payBack)).toEqual([]);
});
