/**
 * All that can't be taken back, with a store that is late, loses its answers, is busy afterwards, or says yes and
 * nothing more. The books change once for each thing that the customer got, and never for nothing; what the cashier
 * reads is what the store has; and if he does what he reads, he comes to an end.
 */
import dayjs from 'dayjs';
import { expect, test, vi } from 'vitest';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { clearUp, unanswered } from '@/services/sent-once';
import { type Fault, openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { newSale, replaceSale } from '@/view/collect/sale-state';
import { closeRefund } from '@/view/refund/open-refund';
import type { Deal, Shop } from './deals/deal';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));
vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw));

const deals = Object.entries(
  import.meta.glob<{ deals?: Record<string, Deal> }>('./deals/*.ts', { eager: true }),
).flatMap(([, file]) => Object.entries(file.deals ?? {}));

type Which = 'this' | 'other';

interface Turn {
  which?: Which;
  /** What befalls the presses, one after the other. */
  faults?: Fault[];
  /** The cashier turns to something else after so many presses. */
  presses?: number;
  /** The store's records can't be read either. */
  isBlind?: true;
  /** The till is started anew. What the store was working at has gone with it, or is done. */
  restarts?: 'gone' | 'done';
}

interface Course {
  turns: Turn[];
  /** How often `this` and `other` are in the books in the end. */
  booked: [number, number];
}

const courses: Record<string, Course> = {
  'is answered': { turns: [{}], booked: [1, 0] },
  'comes late, and he presses again at once': { turns: [{ faults: ['late'] }], booked: [1, 0] },
  'comes late, and he does something else': {
    turns: [{ faults: ['late'], presses: 1 }, { which: 'other' }],
    booked: [1, 1],
  },
  'is lost': { turns: [{ faults: ['answerLost'] }], booked: [1, 0] },
  'is lost, and the store is busy then': {
    turns: [{ faults: ['answerLost', 'refused', 'refused'] }],
    booked: [1, 0],
  },
  'is lost, nobody can look, and the store is busy then': {
    turns: [{ faults: ['answerLost', 'refused', 'refused'], isBlind: true }],
    booked: [1, 0],
  },
  'is “success” with nothing, and nothing was done': { turns: [{ faults: ['hollow'] }], booked: [1, 0] },
  'is “success” with nothing': { turns: [{ faults: ['bare'] }], booked: [1, 0] },
  'comes to nobody, since the line was broken before the store was done': {
    turns: [{ faults: ['cut'] }],
    booked: [1, 0],
  },
  '… after a refusal, and the store is busy until then': {
    turns: [{ faults: ['refused', 'cut', 'refused', 'refused'] }],
    booked: [1, 0],
  },
  '… and he does something else': {
    turns: [{ faults: ['cut'], presses: 1 }, { which: 'other' }],
    booked: [1, 1],
  },
  '… nor to the till that has started anew, whose store is busy': {
    turns: [{ faults: ['cut'], presses: 1, restarts: 'gone' }, { faults: ['refused'] }],
    booked: [1, 0],
  },
  'never had a question, and he does something else': {
    turns: [{ faults: ['unreachable'], presses: 1 }, { which: 'other' }],
    booked: [0, 1],
  },
  'is still to come when the till starts anew': {
    turns: [{ faults: ['late'], presses: 1, restarts: 'gone' }, {}],
    booked: [1, 0],
  },
  'comes while the till starts anew': {
    turns: [{ faults: ['late'], presses: 1, restarts: 'done' }, {}],
    booked: [1, 0],
  },
};

/** The cashier answers by what he reads in the store's list. */
function answerNewest(isBooked: () => boolean): void {
  const box = messageBoxes.at(-1);
  if (!box) return;
  const { confirm, other } = box.options;
  if (other) answerBox(box.id, isBooked() ? 'other' : 'confirm');
  else answerBox(box.id, confirm === '已经登记' && !isBooked() ? 'cancel' : 'confirm');
}

/** Undefined: it never ends. */
async function answeredUntil<End>(end: Promise<End>, isBooked: () => boolean): Promise<End | undefined> {
  let ended: { end: End } | undefined;
  end.then((end) => {
    ended = { end };
  });
  for (let waits = 0; waits < 200 && !ended; waits++) {
    answerNewest(isBooked);
    await vi.advanceTimersByTimeAsync(100);
  }
  return ended?.end;
}

async function serve(shop: Shop, deal: Deal, turn: Turn, isBooked: () => boolean) {
  const { which = 'this', faults = [], presses = 12, isBlind } = turn;
  const left = [...faults];
  for (let at = 0; at < presses; at++) {
    const press = deal.open(shop, which);
    if (!press) return true;
    const fault = left.shift();
    if (fault) shop.faults[deal.method] = fault;
    if (isBlind) shop.silent.add(deal.records);
    const ended = await answeredUntil(press(), isBooked);
    shop.silent.clear();
    delete shop.faults[deal.method];
    if (ended === 'done') return true;
    // He presses again at once, later only after other customers.
    await vi.advanceTimersByTimeAsync(at === 0 ? 500 : 15_000);
  }
  return false;
}

test.each(
  deals.flatMap(([name, deal]) =>
    Object.entries(courses)
      .filter(([, { turns }]) => !deal.isDoneByWord || !turns[0]!.faults?.includes('hollow'))
      .map(([what, course]) => ({ name, what, deal, course })),
  ),
)('$name: the answer $what', async ({ deal, course: { turns, booked } }) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: dayjs().hour(12).toDate() });
  const shop = openCheckout();
  setParameters(deal.parameters ?? {});
  try {
    const done = new Set<Which>();
    const before = shop.read(deal.booked);
    const isBooked = (which: Which) => () => {
      const place = which === 'this' ? 0 : 1;
      return shop.read(deal.booked)[place] > before[place];
    };
    for (const turn of turns) {
      const { which = 'this', restarts } = turn;
      if (!done.has(which) && (await serve(shop, deal, turn, isBooked(which)))) done.add(which);
      if (!restarts) continue;
      shop.startAnew(restarts === 'done');
      closeRefund();
      // A return has to begin anew; a sale goes on with the cart that is still there.
      if (shop.sale.returned) replaceSale(shop.sale, newSale());
    }
    // What still waits is named, and he sees to it later.
    await vi.advanceTimersByTimeAsync(60_000);
    for (const left of [...unanswered]) await answeredUntil(clearUp(deal.once!, left), isBooked('this'));
    const left = deal.clearUp ? await answeredUntil(deal.clearUp(), isBooked('this')) : unanswered.length;
    const isDone = done.has(turns.at(-1)!.which ?? 'this');
    expect([isDone, ...shop.read(deal.booked), left]).toEqual([true, ...booked, 0]);
  } finally {
    messageBoxes.length = 0;
    shop.close();
    vi.useRealTimers();
  }
});
