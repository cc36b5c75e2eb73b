/**
 * Money comes onto an account and goes back while the till, the store and the payment provider fail, or the till is
 * killed. The account changes once, and all money that has moved belongs to its change.
 */
import { expect, test, vi } from 'vitest';
import type { MsMemberRecharge } from '@/backend/contract/account-changes';
import { app } from '@/core/application';
import { messageBoxes } from '@/core/screen/message-boxes';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { onlineRefundJournal } from '@/services/payments/payment-journal';
import { queryMsMemberById } from '@/services/people/current-member';
import { openCheckout, payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { newPayment } from '@/view/pay/new-payment';
import { type Account, holderOf, isLocked, sentDocuments } from '@/view/pay/sent-document';
import { newRunState } from '@/view/pay/settle-run';
import { loadBookRefund, payOutBooks } from '@/view/recharge/book-refund';
import { cardPayable, cardPayScreen, newCardTopUp } from '@/view/recharge/card-top-up';
import { type FailedFilter, failedChanges, repeatChange } from '@/view/recharge/failed-changes';
import { changeDone, finishChange, forgetUnmoved } from '@/view/recharge/finish-change';
import { settleBookRefund } from '@/view/recharge/refund-checks';
import { newTopUpForm } from '@/view/recharge/top-up-form';
import { topUpPayable, topUpPayScreen } from '@/view/recharge/top-up-pay-screen';
import { answerQuestion } from './books';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { fromOutside, life, onlyDead } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));
countCourses('changes of accounts');

type Shop = ReturnType<typeof openCheckout>;

/** What the cashier does for an account on which nothing is unfinished. */
interface Road {
  account: Account;
  operType: string;
  begin(code: string): Promise<unknown>;
  /** How he goes on with what is. */
  goOn?(): Promise<unknown>;
}

const MEMBER = 'm80000002';
const MONEY = 1234500;
/** The screen has loaded him before. */
const member = () => fromOutside(() => queryMsMemberById(MEMBER)!);
const onMember = { account: { kind: 'recharge', id: MEMBER } } as const;
const payWith = (code: string) => (code ? ['wxpay', code] : ['cash']) as [string, string?];

const topUp: Road = {
  ...onMember,
  operType: '7',
  async begin(code) {
    const form = newTopUpForm(member(), []);
    form.typed = MONEY;
    const pay = newPayment(topUpPayScreen(form), topUpPayable(form), { paid: () => changeDone(pay.holder) })!;
    await payBy(pay, ...payWith(code));
  },
};

const cardTopUp: Road = {
  account: { kind: 'cardRecharge', id: '70000001' },
  operType: '50',
  async begin(code) {
    const form = { ...newCardTopUp('70000001', 1000000), money: MONEY };
    const pay = newPayment(cardPayScreen(form), cardPayable(form), { paid: () => changeDone(pay.holder) })!;
    await payBy(pay, ...payWith(code));
  },
};

const refund: Road = {
  ...onMember,
  operType: 'A',
  async begin() {
    const served = member();
    const [card] = payOutBooks(served, [])[0]!.books;
    const open = loadBookRefund(served, card!, '1');
    if (open) await settleBookRefund(open);
  },
};

/** Whoever doesn't stay with it finds it in the list of failed ones. */
const foundInList: Road = {
  ...topUp,
  async goOn() {
    const days = { begin: '2000-01-01', end: '2099-01-01' };
    const rows = await failedChanges.query({ text: '', thisTill: true, ...days } as FailedFilter);
    const row = rows?.find(({ own }) => own === MONEY);
    const detail = row && (await failedChanges.detail(row));
    if (detail) await repeatChange(detail);
  },
};

/** Codes: on the customer's phone, or "" for cash. What is paid back was paid in with it. */
interface Served extends Course {
  road: Road;
  code: string;
}

const changes = (shop: Shop, { operType }: Road) =>
  shop.read((db) =>
    db.prepare(`select salesNo from accountLog where operType = ? and requestId <> ''`).all(operType),
  ) as { salesNo: string }[];

const isOpen = () => fromOutside(() => paymentAttempts.entries().length > 0);

async function serve(shop: Shop, road: Road, code: string): Promise<void> {
  let isBusy = false;
  for (let presses = 0; presses < 60 && !life.dead; presses++) {
    const box = messageBoxes.at(-1);
    if (box) answerQuestion(box);
    else if (isBusy) await vi.advanceTimersByTimeAsync(500);
    else if (changes(shop, road).length > 0 && !isOpen()) return;
    else {
      isBusy = true;
      press(road, code)
        .catch(onlyDead)
        .finally(() => {
          isBusy = false;
        });
    }
    await vi.advanceTimersByTimeAsync(1500);
  }
}

async function press({ account, begin, goOn }: Road, code: string): Promise<unknown> {
  const holder = holderOf(account);
  forgetUnmoved(holder);
  if (!isLocked(holder)) return begin(code);
  return goOn ? goOn() : finishChange(holder, newRunState());
}

async function changeAccount({ road, code, ...course }: Served) {
  const shop = openCheckout();
  sentDocuments.clear();
  setParameters({
    ...{ rechargeMemberCardType: 'member', refundMemberCardType: 'member', posRepeatTimes: '1' },
    ...{ rechangeMemberPayType: 'cash,wxpay', posRechargeRefundPayType: 'cash' },
  });
  app.netOnline = true;
  const requests = new Map<string, string>();
  try {
    if (road === refund) await serve(shop, topUp, code);
    return await runCourse(course, shop.faults, {
      serve: () => serve(shop, road, code),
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
  const before = onlinePayId ? (requests.get(onlinePayId) ?? request) : request;
  if (onlinePayId) requests.set(onlinePayId, request);
  return before === request ? [] : ['posted again under another request'];
}

/** Other customers' payments were left open too, of other amounts. */
function disagreements(shop: Shop, road: Road, code: string): string[] {
  const states = (table: string) =>
    shop.read((db) => db.prepare(`select state from ${table} where amount = 12345`).pluck().all());
  const unbooked = shop.read((db) =>
    db
      .prepare(
        `select tradeId from trade where amount = 12345 and tradeId not in (select tradeId from payLine)`,
      )
      .pluck()
      .all(),
  );
  const found = {
    changes: changes(shop, road).length,
    charged: states('trade'),
    unbooked,
    paidBack: states('tradeRefund'),
    left: [...paymentAttempts.entries(), ...shop.journal(), ...onlineRefundJournal.entries()].length,
  };
  const wanted = {
    changes: 1,
    charged: code ? ['paid'] : [],
    unbooked: [],
    paidBack: code && road === refund ? ['done'] : [],
    left: 0,
  };
  return JSON.stringify(found) === JSON.stringify(wanted) ? [] : [JSON.stringify(found)];
}

test.each([
  ['a member’s card is topped up in cash', topUp, ''],
  ['a member’s card is topped up by phone', topUp, '130000000000000000'],
  ['… by a customer who types his password late', topUp, '130000000000000092'],
  ['… and finished in the list of failed ones', foundInList, '130000000000000092'],
  ['a gift card is topped up in cash', cardTopUp, ''],
  ['a gift card is topped up by phone', cardTopUp, '130000000000000092'],
  ['a top-up goes back in cash', refund, ''],
  ['a top-up goes back to the phone', refund, '130000000000000000'],
  ['… after the provider was asked again', refund, '130000000000000094'],
])('%s: once, wherever the till is killed and whatever fails', async (_, road, code) => {
  const plain: Served = { road, code };
  const { steps, calls, wrong } = await changeAccount(plain);
  expect(wrong).toEqual([]);
  const courses = [...eachDeath(plain, steps), ...eachFailure(plain, calls)];
  expect(await runAll(courses, changeAccount)).toEqual([]);
});
