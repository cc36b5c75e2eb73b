/**
 * Money comes onto an account and goes back while the till, the store and the payment provider fail, or the till is
 * killed. The account changes once, and all money that has moved belongs to its change.
 */
import { expect, test, vi } from 'vitest';
import type { MsMemberRecharge } from '@/backend/contract/account-changes';
import { messageBoxes } from '@/core/screen/message-boxes';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { onlineRefundJournal } from '@/services/payments/payment-journal';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { sentDocuments } from '@/view/pay/sent-document';
import {
  type AccountRoad,
  cardTopUp,
  MONEY,
  openAccounts,
  press,
  REPAID,
  refund,
  repayment,
  topUp,
} from '@/view/recharge/changes-fixture';
import { failedChanges, repeatChange } from '@/view/recharge/failed-changes';
import type { finishChange } from '@/view/recharge/finish-change';
import { answerQuestion } from './books';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { fromOutside, life, onlyDead } from './steps';

// Vitest lifts this call above the imports, so the factory has to load './steps' itself.
vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));
countCourses('changes of accounts');

type Shop = ReturnType<typeof openCheckout>;

/** A change that was left is finished from the list of failed ones. */
async function finishInList(money = MONEY): Promise<boolean> {
  const days = { begin: '2000-01-01', end: '2099-01-01' };
  const rows = await failedChanges.query({ text: '', thisTill: true, ...days });
  // The amount alone picks the row, so `LEFT_OPEN` must differ from `MONEY`. Without such a row
  // the answer is false, and nothing is repeated.
  const row = rows?.find(({ own }) => own === money);
  const detail = row && (await failedChanges.detail(row));
  return detail ? repeatChange(detail) : false;
}

/** A top-up that a phone has paid for unnoticed: this till only finds it in the list. */
const leftOpen: AccountRoad = {
  account: { kind: 'recharge', id: '' },
  operType: '7',
  // `LEFT_OPEN` is declared further down; that works because it is read only when `begin` runs.
  begin: () => finishInList(LEFT_OPEN),
};
const LEFT_OPEN = 1000000;

/** `code`: on the customer's phone, or "" for cash. Money that goes back had been paid in with it. */
interface Served extends Course {
  road: AccountRoad;
  code: string;
  goOn?: typeof finishChange;
}

const changes = (shop: Shop, { operType }: AccountRoad) =>
  shop.read((db) =>
    db.prepare(`select salesNo from accountLog where operType = ? and requestId <> ''`).all(operType),
  ) as { salesNo: string }[];

const isOpen = () => fromOutside(() => paymentAttempts.entries().length > 0);

/**
 * Each turn does one thing: answers the box on top, lets time pass for a running press, stops once
 * the change is booked and no payment attempt is open, or presses again. After 60 turns it returns
 * without a word; `disagreements` then tells what is lacking.
 */
async function serve(shop: Shop, road: AccountRoad, code: string, goOn?: typeof finishChange): Promise<void> {
  let isBusy = false;
  for (let presses = 0; presses < 60 && !life.dead; presses++) {
    const box = messageBoxes.at(-1);
    if (box) answerQuestion(box);
    else if (isBusy) await vi.advanceTimersByTimeAsync(500);
    else if (changes(shop, road).length > 0 && !isOpen()) return;
    else {
      // The press isn't awaited: it may itself wait for an answer or a timer, and both come only
      // from this loop. The flag keeps a second press from starting meanwhile.
      isBusy = true;
      press(road, code, goOn)
        .catch(onlyDead)
        .finally(() => {
          isBusy = false;
        });
    }
    await vi.advanceTimersByTimeAsync(1500);
  }
}

async function changeAccount({ road, code, goOn, ...course }: Served) {
  const shop = openCheckout();
  sentDocuments.clear();
  openAccounts();
  const requests = new Map<string, string>();
  try {
    // Money can only go back after it came in. This top-up is served before `runCourse`, so the
    // failures and the death planned for the course fall on the refund alone.
    if (road === refund) await serve(shop, topUp, code);
    return await runCourse(course, shop.faults, {
      serve: () => serve(shop, road, code, goOn),
      startAnew: () => sentDocuments.clear(),
      disagreements: () => disagreements(shop, road, code),
      wrongCall: (method, args) => postedAnew(requests, method, args),
    });
  } finally {
    shop.close();
  }
}

/** A store that knows a change only by its request would make it twice. */
function postedAnew(requests: Map<string, string>, method: string, args: readonly unknown[]): string[] {
  if (!['rechargeForMember', 'refundForMember'].includes(method)) return [];
  const { onlinePayId } = JSON.parse(String(args[1])) as MsMemberRecharge;
  const request = String(args[0]);
  // A payment seen before must come with the request it had then: P under r1 and again under r1 is
  // fine, P under r2 is reported. Without an `onlinePayId` the request is compared with itself, so
  // cash is never reported here.
  const before = onlinePayId ? (requests.get(onlinePayId) ?? request) : request;
  if (onlinePayId) requests.set(onlinePayId, request);
  return before === request ? [] : ['posted again under another request'];
}

/** Looks at this amount only: other customers' payments were left open too. */
function disagreements(shop: Shop, road: AccountRoad, code: string): string[] {
  // The constants are in hundredths, the books in whole units: 1000000 is looked up as 10000.
  const amount = (road === leftOpen ? LEFT_OPEN : road === repayment ? REPAID : MONEY) / 100;
  // The amount is bound to every query, so each needs exactly one placeholder.
  const ask = (query: string) => shop.read((db) => db.prepare(query).pluck().all(amount));
  const states = (table: string) => ask(`select state from ${table} where amount = ?`);
  const found = {
    changes: changes(shop, road).length,
    charged: states('trade'),
    unbooked: ask(
      'select tradeId from trade where amount = ? and tradeId not in (select tradeId from payLine)',
    ),
    paidBack: states('tradeRefund'),
    left: [...paymentAttempts.entries(), ...shop.journal(), ...onlineRefundJournal.entries()].length,
  };
  // Both objects are compared as JSON text, so their keys must stand in the same order. The lists
  // show doubles too: a customer charged twice gives ['paid', 'paid']. After a refund the charge
  // still counts as paid, with one finished refund beside it.
  const wanted = {
    changes: 1,
    charged: code ? ['paid'] : [],
    unbooked: [],
    paidBack: code && road === refund ? ['done'] : [],
    left: 0,
  };
  return JSON.stringify(found) === JSON.stringify(wanted) ? [] : [JSON.stringify(found)];
}

test.each<[string, AccountRoad, string, typeof finishChange?]>([
  ['a member’s card is topped up in cash', topUp, ''],
  ['a member’s card is topped up by phone', topUp, '130000000000000000'],
  ['… by a customer who types his password late', topUp, '130000000000000092'],
  ['… and finished in the list of failed ones', topUp, '130000000000000092', () => finishInList()],
  ['a top-up that was left open is found paid', leftOpen, '130000000000000000'],
  ['a credit order is repaid in cash', repayment, ''],
  ['a credit order is repaid by phone', repayment, '130000000000000092'],
  ['a gift card is topped up in cash', cardTopUp, ''],
  ['a gift card is topped up by phone', cardTopUp, '130000000000000092'],
  ['a top-up goes back in cash', refund, ''],
  ['a top-up goes back to the phone', refund, '130000000000000000'],
  ['… after the provider was asked again', refund, '130000000000000094'],
])(
  '%s: once, wherever the till is killed and whatever fails',
  async (_, road, code, goOn?: typeof finishChange) => {
    const plain: Served = { road, code, goOn };
    // The undisturbed run comes first: it must be right by itself, and its counts of steps and
    // calls say where the later runs can be broken off. With 10 steps and 4 calls there follow 20
    // deaths, and 4 failures for each kind of fault.
    const { steps, calls, wrong } = await changeAccount(plain);
    expect(wrong).toEqual([]);
    const courses = [...eachDeath(plain, steps), ...eachFailure(plain, calls)];
    expect(await runAll(courses, changeAccount)).toEqual([]);
  },
);
