/**
 * A customer pays with his phone while the till, the store and the payment provider fail. Whatever fails, and
 * wherever the till is killed, in the end sales, charges and journal agree. `TILL_FAULTS=all` lets two failures,
 * or a failure and a death, come together.
 */
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { faultKinds, openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { replaceSale } from '@/view/collect/sale-state';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { changePayType } from '@/view/pay/pay-way-choice';
import { settlePayment } from '@/view/pay/settle-payment';
import { findUnbookedPayments, finishSale, unbookedPayments } from '@/view/unbooked/unbooked-payments';
import { chargedButUnbooked, completeFromRecords, disagreements, storedSales } from './books';
import { life, step } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

type Shop = ReturnType<typeof openCheckout>;

interface Failure {
  /** The n-th call to the store. */
  call: number;
  kind: (typeof faultKinds)[number];
}

interface Course {
  /** What the customer's phone shows, one code after the other; "cash" when he gives up his phone. */
  codes: string[];
  failures?: Failure[];
  diesAt?: number;
}

const pays = '130000000000000000';
const customers = {
  'who pays': [pays],
  'whose phone refuses first': ['130000000000000091', pays],
  'who types his password late': ['130000000000000092', pays],
  'who never types it, and shows another code': ['130000000000000093', pays],
  'whose phone refuses, and who pays in cash': ['130000000000000091', 'cash'],
  'who types his password when cash is on the table': ['130000000000000092', 'cash'],
};

const total = { runs: 0, failures: 0, deaths: 0 };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
});
afterAll(() => {
  process.stdout.write(
    `${total.runs} sales, ${total.failures} failures of store and provider, ${total.deaths} tills killed\n`,
  );
});

/** Lets a customer pay, and gives what doesn't agree afterwards. */
async function serve({ codes, failures = [], diesAt = Number.POSITIVE_INFINITY }: Course) {
  const shop = openCheckout();
  // A till that doesn't ask at once leaves the cashier time to take cash.
  setParameters({ posRepeatTimes: codes.includes('cash') ? '0' : '1' });
  const wrong: string[] = [];
  const phone = [...codes];
  const nextCode = () => (phone.length > 1 ? phone.shift()! : phone[0]!);
  let calls = 0;
  const connection = bridge();
  useBridge({
    ...connection,
    callSync: (className, method, args) =>
      step(method, () => {
        const failure = life.counts && failures.find(({ call }) => call === calls);
        if (life.counts) calls++;
        if (failure) shop.faults[method] = failure.kind;
        wrong.push(...wrongCall(shop, method, args));
        return connection.callSync(className, method, args);
      }),
  });
  try {
    shop.putInCart();
    Object.assign(life, { counts: true, taken: 0, diesAt, dead: false, last: 'never' });
    await sell(shop, nextCode);
    const { taken, dead, last } = life;
    life.counts = false;
    if (dead) {
      startAnew(shop);
      await finished(finishNamed(shop, wrong));
      if (storedSales(shop).length > 0) await finished(completeFromRecords(shop, pays));
      else {
        shop.putInCart();
        await sell(shop, nextCode);
      }
    }
    wrong.push(...disagreements(shop, 1));
    total.runs++;
    total.failures += failures.length;
    total.deaths += Number(dead);
    return { wrong: wrong.map((what) => `${what} (died ${last})`), steps: taken, calls };
  } finally {
    life.counts = false;
    shop.close();
  }
}

const isPaid = ({ sale }: Shop) => sale.salesGoodsList.length === 0;

/** The cashier confirms whatever he may, says yes to every question, and otherwise closes and settles again. */
async function sell(shop: Shop, nextCode: () => string): Promise<void> {
  for (let presses = 0; presses < 40 && !isPaid(shop) && !life.dead; presses++) {
    const pay = currentPayDialog();
    const box = messageBoxes.at(-1);
    if (box) answerBox(box.id, 'confirm');
    else if (!pay) unlessDead(shop.settle);
    else if (pay.state.isEnterAccount) {
      const code = nextCode();
      // Where the till refuses cash, because the phone may have paid, it is asked about the phone again.
      const paytype = code === 'cash' && presses % 2 > 0 ? 'cash' : 'wxpay';
      const way = pay.screen.ways.allowed().find(({ type }) => type === paytype)!;
      if (pay.state.paytype !== paytype) changePayType(pay, way);
      pay.state.authcode = code === 'cash' ? '' : code;
      settlePayment(pay).catch(onlyDead);
    } else if (pay.state.isUseEsc) closePayDialog();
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

function unlessDead(act: () => void): void {
  try {
    act();
  } catch (failure) {
    onlyDead(failure);
  }
}

function onlyDead(failure: unknown): void {
  if (!life.dead) throw failure;
}

/** A till that starts knows only what lies on the disk. */
function startAnew({ sale }: Shop): void {
  life.dead = false;
  closePayDialog();
  messageBoxes.length = 0;
  unbookedPayments.length = 0;
  replaceSale(sale);
}

/** The till names what was paid and isn't booked, and a press finishes it; a second one where the first failed. */
async function finishNamed(shop: Shop, wrong: string[]): Promise<void> {
  await findUnbookedPayments();
  const named = unbookedPayments.map(({ salesNo }) => salesNo);
  const unnamed = chargedButUnbooked(shop).filter((salesNo) => !named.includes(salesNo));
  for (let press = 0; press < 2; press++)
    for (const payment of [...unbookedPayments]) await finishSale(payment);
  wrong.push(
    ...unnamed.map((salesNo) => `${salesNo} is paid and not named`),
    ...chargedButUnbooked(shop).map((salesNo) => `${salesNo} is paid and couldn’t be finished`),
  );
}

/** Calls that no failure excuses. */
function wrongCall(shop: Shop, method: string, args: readonly unknown[]): string[] {
  if (method === 'scanpay') {
    const { reqsn } = JSON.parse(String(args[0]));
    const running = shop.read((db) =>
      db.prepare(`select * from trade where documentNo = ? and state <> 'refused'`).all(reqsn),
    );
    return running.length > 0 ? ['charged again what is paid, or may still be'] : [];
  }
  if (method === 'updateSalesPayParam') {
    const inJournal = (shop.journal() as { trxId: string }[]).some(({ trxId }) => trxId === args[3]);
    return inJournal ? [] : ['booked before it was in the journal'];
  }
  return [];
}

/** Serves one customer after the other, and gives what didn't agree, with what had failed. */
async function serveAll(courses: Course[]): Promise<string[]> {
  const wrong: string[] = [];
  for (const course of courses)
    wrong.push(...(await serve(course)).wrong.map((what) => `${what}: ${JSON.stringify(course)}`));
  return wrong;
}

const eachDeath = (course: Course, steps: number): Course[] =>
  Array.from({ length: 2 * steps }, (_, diesAt) => ({ ...course, diesAt }));

const eachFailure = ({ failures = [], ...course }: Course, calls: number): Course[] =>
  Array.from({ length: calls }, (_, call) => call)
    .filter((call) => call > (failures.at(-1)?.call ?? -1))
    .flatMap((call) => faultKinds.map((kind) => ({ ...course, failures: [...failures, { call, kind }] })));

describe.each(Object.entries(customers))('a customer %s', (_, codes) => {
  test('pays once, wherever the till is killed', async () => {
    const { steps } = await serve({ codes });
    expect(await serveAll(eachDeath({ codes }, steps))).toEqual([]);
  });

  test('pays once, whatever call to the store or the provider fails', async () => {
    const { calls } = await serve({ codes });
    expect(await serveAll(eachFailure({ codes }, calls))).toEqual([]);
  });

  test.runIf(process.env.TILL_FAULTS === 'all')(
    'pays once, whatever second failure or death follows a failure',
    async () => {
      const { calls } = await serve({ codes });
      for (const course of eachFailure({ codes }, calls)) {
        const alone = await serve(course);
        expect(await serveAll(eachFailure(course, alone.calls))).toEqual([]);
        expect(await serveAll(eachDeath(course, alone.steps))).toEqual([]);
      }
    },
    3_600_000,
  );
});
