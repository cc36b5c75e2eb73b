/**
 * A customer pays with his phone while the till, the store and the payment provider fail. Whatever fails, and
 * wherever the till is killed, in the end sales, charges and journal agree. `TILL_FAULTS=all` lets two failures,
 * or a failure and a death, come together.
 */
import { describe, expect, test, vi } from 'vitest';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { type openCheckout, payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { closePayDialog, currentPayDialog, leavePayDialog } from '@/view/pay/open-pay-dialog';
import { unbookedPayments } from '@/view/unbooked/unbooked-payments';
import { answerQuestion } from './books';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { life, onlyDead, unlessDead } from './steps';
import { wrongCall } from './wrong-calls';

/** What a customer pays for, and how the till and the shop come to hold it. */
export interface Road {
  shop: ReturnType<typeof openCheckout>;
  /** The cashier asks for the money. */
  settle(): void;
  isPaid(): boolean;
  /** What the store's list says, where the cashier is asked for it. */
  isBooked?(): boolean;
  /** What a till that has started anew does of itself, before the customer is served again. */
  afterRestart(wrong: string[]): Promise<void>;
  disagreements(): string[];
}

export type Roads = Record<string, () => Road>;

interface Payment extends Course {
  road: () => Road;
  /** What the customer's phone shows, one code after the other; "cash" when he gives up his phone. */
  codes: string[];
}

export const pays = '130000000000000000';
export const allCustomers = {
  'who pays': [pays],
  'whose phone refuses first': ['130000000000000091', pays],
  'who types his password late': ['130000000000000092', pays],
  'who never types it, and shows another code': ['130000000000000093', pays],
  'whose phone refuses, and who pays in cash': ['130000000000000091', 'cash'],
  'who types his password when cash is on the table': ['130000000000000092', 'cash'],
};

/** A sale of goods is tried with every customer; for other documents one is enough. */
export const oneCustomer = { 'who pays': [pays] };

/** The tests of a file. Its mocks let the till die at its own files, and keep it from printing. */
export function payOnce(roads: Roads, customers: Record<string, string[]>): void {
  countCourses('sales');
  for (const storage of ['sessionStorage', 'localStorage'])
    vi.stubGlobal(storage, { getItem: () => null, setItem: () => {} });
  const courses = Object.entries(roads).flatMap(([name, road]) =>
    Object.entries(customers).map(([who, codes]) => [name, who, { road, codes }] as const),
  );

  describe.each(courses)('%s, by a customer %s', (_name, _who, plain: Payment) => {
    test('once, wherever the till is killed', async () => {
      const { steps } = await serve(plain);
      expect(await runAll(eachDeath(plain, steps), serve)).toEqual([]);
    });

    test('once, whatever call to the store or the provider fails', async () => {
      const { calls } = await serve(plain);
      expect(await runAll(eachFailure(plain, calls), serve)).toEqual([]);
    });

    test.runIf(process.env.TILL_FAULTS === 'all')(
      'once, whatever second failure or death follows a failure',
      async () => {
        const { calls } = await serve(plain);
        for (const course of eachFailure(plain, calls)) {
          const alone = await serve(course);
          expect(await runAll(eachFailure(course, alone.calls), serve)).toEqual([]);
          expect(await runAll(eachDeath(course, alone.steps), serve)).toEqual([]);
        }
      },
      3_600_000,
    );
  });
}

/** Lets a customer pay, and gives what doesn't agree afterwards. */
async function serve({ road: open, codes, ...course }: Payment) {
  const road = open();
  const { shop } = road;
  // A till that doesn't ask at once leaves the cashier time to take cash.
  setParameters({
    posRepeatTimes: codes.includes('cash') ? '0' : '1',
    preSalesGoodsPayType: 'cash,wxpay',
    preSalesActivityPayType: 'cash,wxpay',
    posShop: 'true',
  });
  app.mapDict = { logistics_mode: { shop: '门店配送' } };
  const phone = [...codes];
  const nextCode = () => (phone.length > 1 ? phone.shift()! : phone[0]!);
  const wrong: string[] = [];
  try {
    return await runCourse(course, shop.faults, {
      serve: () => sell(road, nextCode),
      startAnew() {
        // A till that starts knows only what lies on the disk.
        closePayDialog();
        unbookedPayments.length = 0;
        return finished(road.afterRestart(wrong));
      },
      disagreements: () => [...wrong, ...road.disagreements()],
      wrongCall: (method, args) => wrongCall(shop, method, args),
    });
  } finally {
    shop.close();
  }
}

/** The cashier confirms, says yes to every question, and now and then closes the dialog and begins again. */
async function sell({ settle, isPaid, isBooked }: Road, nextCode: () => string): Promise<void> {
  let looks = 0;
  for (let presses = 0; presses < 60 && !isPaid() && !life.dead; presses++) {
    const pay = currentPayDialog();
    const box = messageBoxes.at(-1);
    if (box?.options.other && isBooked) answerBox(box.id, isBooked() ? 'other' : 'confirm');
    else if (box) answerQuestion(box);
    else if (!pay) unlessDead(settle);
    else if (++looks % 3 === 0 && pay.state.isUseEsc) leavePayDialog().catch(onlyDead);
    else if (pay.state.isEnterAccount) {
      const code = nextCode();
      const paid = code === 'cash' ? payBy(pay, 'cash') : payBy(pay, 'wxpay', code);
      paid.catch(onlyDead);
    }
    await vi.advanceTimersByTimeAsync(3500);
  }
  await vi.advanceTimersByTimeAsync(10_000);
}

async function finished(work: Promise<void>): Promise<void> {
  let over = false;
  work.finally(() => {
    over = true;
  });
  while (!over) await vi.advanceTimersByTimeAsync(500);
}
