/**
 * Goods come back while the till, the store and the payment provider fail. Whatever fails, and wherever the till is
 * killed, there is one return and its money goes back once, or the store leads to the one that isn't finished.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { book, GOODS, scan, sell } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { faultKinds, openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { beginReturn } from '@/view/collect/returns/return-mode';
import { newSale, replaceSale } from '@/view/collect/sale-state';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { life, onlyDead, step, unlessDead } from './steps';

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

interface Course {
  code: string;
  failures?: { call: number; kind: (typeof faultKinds)[number] }[];
  diesAt?: number;
}

const total = { runs: 0, failures: 0, deaths: 0 };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
});
afterAll(() => {
  process.stdout.write(
    `${total.runs} returns, ${total.failures} failures of store and provider, ${total.deaths} tills killed\n`,
  );
});

/** Takes the goods back, and gives what doesn't agree afterwards. */
async function takeBack({ code, failures = [], diesAt = Number.POSITIVE_INFINITY }: Course) {
  const shop = openCheckout();
  setParameters({ posRepeatTimes: '1' });
  const salesNo = sellApples(code);
  let calls = 0;
  const connection = bridge();
  useBridge({
    ...connection,
    callSync: (className, method, args) =>
      step(method, () => {
        const failure = life.counts && failures.find(({ call }) => call === calls);
        if (life.counts) calls++;
        if (failure) shop.faults[method] = failure.kind;
        return connection.callSync(className, method, args);
      }),
  });
  try {
    Object.assign(life, { counts: true, taken: 0, diesAt, dead: false, last: 'never' });
    await serve(shop, salesNo);
    const { taken, dead, last } = life;
    life.counts = false;
    if (dead) {
      Object.assign(life, { dead: false });
      closeRefund();
      messageBoxes.length = 0;
      replaceSale(shop.sale, newSale());
      await serve(shop, salesNo);
    }
    total.runs++;
    total.failures += failures.length;
    total.deaths += Number(dead);
    const wrong = disagreements(shop, salesNo, dead);
    return { wrong: wrong.map((what) => `${what} (died ${last})`), steps: taken, calls };
  } finally {
    life.counts = false;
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
  if (made?.completed) return wrong;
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
  const { steps, calls, wrong } = await takeBack({ code });
  expect(wrong).toEqual([]);
  const deaths = Array.from({ length: 2 * steps }, (_, diesAt): Course => ({ code, diesAt }));
  const failures = Array.from({ length: calls }, (_, call) => call).flatMap((call) =>
    faultKinds.map((kind): Course => ({ code, failures: [{ call, kind }] })),
  );
  const all: string[] = [];
  for (const course of [...deaths, ...failures])
    all.push(...(await takeBack(course)).wrong.map((what) => `${what}: ${JSON.stringify(course)}`));
  expect(all).toEqual([]);
});
