/**
 * A document is paid back whole while the till, the store and the payment provider fail. It stands on the till's disk
 * until its money is booked, so a till that was killed finishes it: there is one refund, and its money goes back once.
 */
import { expect, test, vi } from 'vitest';
import { toJson } from '@/backend/contract';
import { book, GOODS, scan, sell, told } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { host } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { type PaidDocument, refundDocument } from '@/view/refund/refund-document';
import { posRefundAttempts } from '@/view/refund/refund-holder';
import { isOneWay, refundedMoney, refundWayText } from '@/view/refund/refund-request';
import { orderRoutes } from '@/view/refund/route-rules';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { fromOutside, life, onlyDead } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {}, cashDrwa: () => {} }));

type Shop = ReturnType<typeof openCheckout>;

interface PaidBack extends Course {
  /** On the customer's phone; without one he had paid in cash. */
  code: string;
}

countCourses('documents paid back');

/** To the till any sale is such a document: it names no goods. */
function sellDocument(code: string): PaidDocument {
  const payWay = code ? 'wxpay' : 'cash';
  const { salesNo, ...sale } = sell({ payWay });
  if (code) answerTo(book(salesNo, scan({ salesNo, ...sale }, code).pay().trxid));
  const sold = told(
    answerTo([GOODS, 'queryReturnGoodsSalesDetailBySalesNo', salesNo, 's1', 'all', 'refund']),
  );
  const lines = sold.goodssalesDetail.map((line) => ({ ...line, salesReturnNo: line.salesNumber }));
  return {
    no: salesNo,
    member: null,
    paid: { total: 79600, gainsLoss: 0 },
    routes: orderRoutes,
    question: '是否确认取消？',
    save: ({ requestId, payment }) =>
      answerTo([
        GOODS,
        'refundSettlementSales',
        requestId,
        toJson({ ...refundedMoney(payment), salesNo, duePay: -79600, discount: 0 }),
        toJson(lines),
        !isOneWay(payment),
        refundWayText(payment),
        'FULL',
        '1',
      ]),
    online: { type: 'refund', purpose: '取消' },
    done() {},
  };
}

async function payBack({ code, ...course }: PaidBack) {
  const shop = openCheckout();
  setParameters({ posRepeatTimes: '1' });
  const document = sellDocument(code);
  try {
    return await runCourse(course, shop.faults, {
      serve: () => serve(shop, document),
      startAnew: closeRefund,
      disagreements: () => disagreements(shop, code),
    });
  } finally {
    closeRefund();
    shop.close();
  }
}

const refunds = (shop: Shop) =>
  shop.read((db) => db.prepare(`select completed from sale where returnOf <> ''`).pluck().all());
const isOpen = () => fromOutside(() => host().readConfigFile(posRefundAttempts) ?? '[]') !== '[]';

/** The cashier gives the document up, confirms, says yes to every question, and now and then closes the dialog. */
async function serve(shop: Shop, document: PaidDocument): Promise<void> {
  for (let presses = 0; presses < 40 && !life.dead; presses++) {
    const open = currentRefund();
    const box = messageBoxes.at(-1);
    if (box) answerBox(box.id, 'confirm');
    else if (!open && refunds(shop).includes(1) && !isOpen()) break;
    else if (!open) refundDocument(document).catch(onlyDead);
    else if (presses % 5 === 4 && open.state.isUseEsc) closeRefund();
    else if (open.state.isEnterAccount) settle(open).catch(onlyDead);
    await vi.advanceTimersByTimeAsync(3500);
  }
}

function disagreements(shop: Shop, code: string): string[] {
  const paidBack = shop.read((db) => db.prepare('select amount, state from tradeRefund').all());
  const found = JSON.stringify({ refunds: refunds(shop), paidBack, isOpen: isOpen() });
  const wanted = JSON.stringify({
    refunds: [1],
    paidBack: code ? [{ amount: 796, state: 'done' }] : [],
    isOpen: false,
  });
  return found === wanted ? [] : [found];
}

test.each([
  ['in cash', ''],
  ['at once', '130000000000000000'],
  ['after the provider was asked again', '130000000000000094'],
])('once, to a customer who gets his money %s', async (_, code) => {
  const plain: PaidBack = { code };
  const { steps, calls, wrong } = await payBack(plain);
  expect(wrong).toEqual([]);
  const courses = [...eachDeath(plain, steps), ...eachFailure(plain, calls)];
  expect(await runAll(courses, payBack)).toEqual([]);
});
