/**
 * Goods come back while the till, the store and the payment provider fail. Whatever fails, and wherever the till is
 * killed, there is one return and its money goes back once, or the store leads to the one that isn't finished.
 */

import { expect, test, vi } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import { book, scan, sell } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { beginReturn } from '@/view/collect/returns/return-mode';
import { newSale, replaceSale } from '@/view/collect/sale-state';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { returnRefusal } from '@/view/returns/return-refusal';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { life, onlyDead, unlessDead } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {}, cashDrwa: () => {} }));

type Shop = ReturnType<typeof openCheckout>;

/** Two apples for 7.96 yuan, paid in cash or with this code. */
function sellApples(code: string): string {
  if (code === 'cash') return sell().salesNo;
  const sale = sell({ payWay: 'wxpay' });
  answerTo(book(sale.salesNo, scan(sale, code).pay().trxid));
  return sale.salesNo;
}

interface Return extends Course {
  code: string;
}

countCourses('returns');

/** Takes the goods back, and gives what doesn't agree afterwards. */
async function takeBack({ code, ...course }: Return) {
  const shop = openCheckout();
  setParameters({ posRepeatTimes: '1' });
  const salesNo = sellApples(code);
  try {
    return await runCourse(course, shop.faults, {
      serve: () => serve(shop, salesNo),
      startAnew() {
        closeRefund();
        replaceSale(shop.sale, newSale());
      },
      disagreements: (wasKilled) => disagreements(shop, salesNo, wasKilled),
    });
  } finally {
    closeRefund();
    shop.close();
  }
}

/** The cashier begins the return, confirms, says yes to every question, and now and then closes the dialog. */
async function serve(shop: Shop, salesNo: string): Promise<void> {
  let hasBegun = false;
  for (let presses = 0; presses < 40 && !life.dead; presses++) {
    const open = currentRefund();
    const box = messageBoxes.at(-1);
    const isReturning = shop.sale.mode === 'return';
    if (box) answerBox(box.id, 'confirm');
    else if (!isReturning && hasBegun) break;
    else if (!isReturning) beginReturn(shop.sale, 'all', salesNo).catch(onlyDead);
    else if (!open) unlessDead(shop.settle);
    else if (presses % 5 === 4 && open.state.isUseEsc) closeRefund();
    else if (open.state.isEnterAccount) settle(open).catch(onlyDead);
    hasBegun ||= shop.sale.mode === 'return';
    await vi.advanceTimersByTimeAsync(3500);
  }
  await vi.advanceTimersByTimeAsync(10_000);
}

function disagreements(shop: Shop, salesNo: string, wasKilled: boolean): string[] {
  const rows = <T>(sql: string, ...values: string[]) =>
    shop.read((db) => db.prepare(sql).all(...values)) as T[];
  const returns = rows<{ salesNo: string; completed: number }>(
    'select * from sale where returnOf = ?',
    salesNo,
  );
  const paidBack = rows<{ amount: number; state: string }>('select * from tradeRefund');
  const apples = rows<{ quantity: number }>(`select quantity from goods where barCode = '1184'`)[0]!;
  const [made] = returns;
  const wrong = [
    ...(returns.length === 1 ? [] : [`${returns.length} returns`]),
    ...(apples.quantity === 200 ? [] : [`${apples.quantity} apples on the shelf`]),
    ...(paidBack.length <= 1 && paidBack.every(({ amount }) => amount === 796)
      ? []
      : [`paid back ${JSON.stringify(paidBack)}`]),
  ];
  if (made?.completed) {
    const told = String(returnRefusal(salesNo, 'all', 'refund')?.text);
    const isNamed = told.includes(made.salesNo) && told.includes('已退款7.96元');
    return [...wrong, ...(isNamed ? [] : [`who asks for his money hears “${told}”`])];
  }
  // Only a till that was killed leaves a refund unfinished, and then the store leads to it.
  const refusal = answerTo([GOODS, 'validReturnSalesOrder', salesNo, 'all', 'refund']);
  const leads = refusal.end === 'refused' && JSON.stringify(refusal.data).includes(made?.salesNo ?? '-');
  return [
    ...wrong,
    ...(wasKilled ? [] : ['the refund isn’t finished']),
    ...(leads ? [] : ['nothing leads to the unfinished refund']),
  ];
}

const customers = {
  'who had paid in cash': 'cash',
  'who had paid with his phone': '130000000000000000',
  'whose refund stays open at first': '130000000000000094',
};

test.each(Object.entries(customers))('once, to a customer %s', async (_, code) => {
  const plain: Return = { code };
  const { steps, calls, wrong } = await takeBack(plain);
  expect(wrong).toEqual([]);
  const courses = [...eachDeath(plain, steps), ...eachFailure(plain, calls)];
  expect(await runAll(courses, takeBack)).toEqual([]);
});
