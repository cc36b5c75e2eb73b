/*
 * Drives top-ups, repayments, refunds and gift cards through a simulated shop whose calls can be
 * made to fail, and checks what becomes of money and postings afterwards. A test usually sets
 * `shop.faults` or `shop.silent`, presses, answers the boxes, and then compares the calls made,
 * the slips printed and what the till still keeps open. A fault is spent by the call that it hits,
 * so the next press gets through unless it is set again; silence lasts until it is cleared. The
 * going on is done by a second press, from the list of failed changes, or by giving up. Time is
 * faked, so nothing moves unless a test advances it.
 */
import dayjs from 'dayjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MemberOnlinePayEntry } from '@/backend/contract/account-changes';
import { MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { cashToPay } from '@/core/screen/cash-to-pay';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { moneyText, yuan } from '@/services/money';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { paymentTraces } from '@/services/payments/payment-traces';
import { queryMsMemberById } from '@/services/people/current-member';
import { type Fault, openCheckout, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { finishRepayment, leftRepayments, openRepayment } from '@/view/credit/open-repayment';
import { type Repayment, repaymentPayable, repaymentPayScreen } from '@/view/credit/repayment';
import { newPayment } from '@/view/pay/new-payment';
import { holderOf, sentDocuments, unansweredPostings } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { newRunState } from '@/view/pay/settle-run';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import { cancelDocument } from '@/view/stored-sales/cancel-document';
import { payDocument } from '@/view/stored-sales/pay-document';
import { openedChange } from './book-change';
import { changePayout, loadBookRefund, payOutBooks } from './book-refund';
import { changeKinds } from './change-kinds';
import {
  type AccountRoad,
  cardTopUp,
  openAccounts,
  press,
  refund,
  refundOf,
  repayment,
  repaymentOf,
  topUp,
} from './changes-fixture';
import { dividedRefund } from './divided-refund';
import { cancelChange, failedChanges, repeatChange } from './failed-changes';
import {
  finishChange,
  forgetUnpaid,
  giveUpChange,
  mayBeForgotten,
  mayWait,
  setAside,
  waitingRefund,
} from './finish-change';
import { settleBookRefund } from './refund-checks';
import { newTopUpForm } from './top-up-form';
import { topUpPayable, topUpPayScreen } from './top-up-pay-screen';

/**
 * Each print leaves its kind and balance here, such as `credit 500.00`. The length tells whether a
 * change was printed once, twice or not at all.
 */
const slips: string[] = [];
// Vitest hoists this call above the imports and above `slips`. That works because the factory only
// makes a function; `slips` is read when something prints, long after it was set.
vi.mock('@/printing/print-entry', () => ({
  printerPos: (data: { balance: string }, kind: string) => slips.push(`${kind} ${data.balance}`),
}));

/**
 * One test replaces it midway with a shop that gives its own answer, so `afterEach` closes
 * whichever is current.
 */
let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // All on one day: what was paid yesterday may go back another way.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: dayjs().hour(12).toDate() });
  // Opened after the clock is faked, so that the dates it reads and the timers it sets are faked
  // ones too.
  shop = openCheckout();
  // This map belongs to its module and outlives the shop. A change left unanswered by one test
  // would otherwise be waiting for the first press of the next.
  sentDocuments.clear();
  slips.length = 0;
  openAccounts();
});
afterEach(() => {
  shop.close();
  vi.useRealTimers();
});

/** Number, money, booking, posting; and how the provider is asked about money that may have moved. */
const kinds: [string, AccountRoad, string[], string, string][] = [
  [
    'a top-up',
    topUp,
    ['saveCombinationRechargeAndOnline', 'scanpay', 'updateSalesPayParam', 'rechargeForMember'],
    'query',
    'voucher 1225.91',
  ],
  [
    'a repayment',
    repayment,
    ['saveCombinationRechargeAndOnline', 'scanpay', 'updateSalesPayParam', 'rechargeForMember'],
    'query',
    'credit 500.00',
  ],
  [
    'a refund',
    refund,
    ['saveCombinationRefundAndOnline', 'refund', 'updateSalesPayParam', 'refundForMember'],
    'queryRefund',
    'rechargeReturn 1100.00',
  ],
  [
    'a gift card',
    cardTopUp,
    ['saveSalesPay', 'scanpay', 'updateSalesPayParam', 'rechargeMsCard'],
    'query',
    'voucherCard 223.45',
  ],
];

/** One press, with its questions answered; gives the calls of this road. */
async function pressed(road: AccountRoad, steps: string[], told: string[] = []): Promise<string[]> {
  // Emptied first, so that the result holds the calls of this press and none of those before it.
  shop.calls.length = 0;
  press(road, '130000000000000000');
  // 20 turns of 500 ms give a change 10 s of faked time. At most one box is answered in each turn,
  // since confirming one may bring up the next. The async form lets promises settle between
  // timers.
  for (let turn = 0; turn < 20; turn++) {
    await vi.advanceTimersByTimeAsync(500);
    if (!messageBoxes[0]) continue;
    told.push(messageBoxes[0].text);
    answerBox(messageBoxes[0].id, 'confirm');
  }
  // Order and repeats are kept, so comparing with a list also shows that nothing was charged or
  // posted twice. A call that isn't in `steps` goes unnoticed.
  return shop.calls.filter((method) => steps.includes(method));
}

test.each(kinds)(
  '%s goes its road, and on from wherever an answer is lost',
  async (_, road, steps, ask, slip) => {
    const all = [...steps, ask];
    const [, , booking, posting] = steps;
    // `at` is the step whose answer gets lost, paired with what the next press has to call.
    // Without the number (0) the whole road is gone again; after the money (1) the provider is
    // asked instead of being sent a second charge; after the booking (2) that is repeated without
    // asking. After the posting (3) no second press is needed.
    for (const [at, rest] of [steps, [ask, booking, posting], [booking, posting], null].entries()) {
      // Each round of a refund uses up money that can be given back, so it gets a new top-up
      // first. That one prints a slip of its own, which is why `slips` is emptied after it.
      if (road === refund) await pressed(topUp, []);
      slips.length = 0;
      shop.faults[steps[at]!] = 'answerLost';
      // With `at` = 1 this expects the number and the money only: the press stops at the lost
      // answer and leaves the question to the next one.
      expect(await pressed(road, all)).toEqual(steps.slice(0, at + 1));
      // Whether the posting has arrived is found in the store's records at once.
      if (rest) {
        // No slip yet in either case. A lost number leaves no attempt, because no money was asked
        // for; from the next step on, one attempt must be kept, or nobody would know of the money.
        expect([slips, paymentAttempts.entries().length]).toEqual([[], at === 0 ? 0 : 1]);
        expect(await pressed(road, all)).toEqual(rest);
      }
      expect([slips.length, paymentAttempts.entries()]).toEqual([1, []]);
      // Later rounds may start from another balance, so only the first can be held against the
      // amount in `kinds`.
      if (at === 0) expect(slips).toEqual([slip]);
    }
  },
);

test.each(kinds)(
  '%s whose money has moved is only posted, also after a restart',
  async (_, road, steps, ask) => {
    if (road === refund) await pressed(topUp, []);
    const [opening, moving, booking, posting] = steps;
    // The money has moved and is booked, but the posting never reaches the store. With the three
    // records silent as well, the till can't find that out in the same press.
    shop.faults[posting!] = 'unreachable';
    for (const records of ['queryMemberCardLog', 'queryMsCardLog', 'getCreditRepaymentLogList'])
      shop.silent.add(records);
    await pressed(road, []);
    shop.silent.clear();
    // Stands for the restart: the next press has to do with what the till has kept elsewhere about
    // the payment.
    sentDocuments.clear();
    // Whatever the provider says by now, nobody asks him.
    expect(await pressed(road, [opening!, moving!, booking!, posting!, ask])).toEqual([posting]);
    expect(paymentAttempts.entries()).toEqual([]);
  },
);

test.each<[string, Fault, number]>([
  ['never arrived is given up', 'unreachable', 0],
  ['was booked all the same stays so', 'answerLost', 1],
])('cash whose posting %s, in the list of failed ones too', async (_, fault, booked) => {
  // Both the posting and the record that could tell of it fail, so the till is left not knowing
  // whether the cash was booked. `unreachable` leaves the store without the posting, `answerLost`
  // leaves it booked.
  shop.silent.add('queryMemberCardLog');
  shop.faults.rechargeForMember = fault;
  press(topUp, '');
  await answeredBoxes();
  shop.silent.clear();
  waitForStore();
  expect(unansweredPostings()).toMatchObject([{ name: '会员卡 充值 123.45 刘洋' }]);
  const days = { begin: '2000-01-01', end: '2099-01-01' };
  const rows = await failedChanges.query({ text: '', thisTill: true, ...days });
  // Who searches for another member doesn't go on with this one's.
  expect(await failedChanges.query({ text: '13912345678', thisTill: true, ...days })).toEqual([]);
  // Rows from the store bring their `entry`; the one wanted here is the till's own and has none.
  const left = await failedChanges.detail(rows!.find(({ entry }) => entry === null)!);
  shop.calls.length = 0;
  const end = cancelChange(left!);
  const told = (await answeredBoxes()).at(-1)!.text;
  // The cashier is told to hand back 123.45 just when the store has booked nothing. Said after a
  // booked posting, the customer would have both the cash and the balance.
  expect(told.includes('请把收到的“cash 123.45”退还顾客。')).toBe(booked === 0);
  expect([await end, shop.calls.includes('rechargeForMember')]).toEqual(['told', false]);
  // Log rows without a request id don't count. One booking goes with one slip, no booking with
  // none.
  const log = `select count(*) from accountLog where operType = '7' and requestId <> ''`;
  expect([shop.read((db) => db.prepare(log).pluck().get()), slips.length]).toEqual([booked, booked]);
});

test('a payment that is given up without an answer is read anew in the list', async () => {
  const days = { begin: '2000-01-01', end: '2099-01-01' };
  const open = async () => failedChanges.query({ text: '', thisTill: true, ...days });
  const row = (await open())!.find(({ entry }) => entry?.memberId === 'm80000002')!;
  // The store cancels, but the till doesn't hear of it. It can therefore say only that the payment
  // may be cancelled, and the row has to be gone once the list is read again.
  shop.faults.cancelMemberPayRefund = 'answerLost';
  const end = cancelChange((await failedChanges.detail(row))!);
  const [, told] = await answeredBoxes();
  expect([await end, told?.text]).toEqual(['told', expect.stringContaining('可能已经取消')]);
  expect((await open())!.some(({ id }) => id === row.id)).toBe(false);
});

test('a repayment that the store lists among failed top-ups goes on as what it is', async () => {
  shop.faults.scanpay = 'answerLost';
  await pressed(repayment, []);
  const holder = holderOf(repayment.account);
  // The row below is written by hand as the store might list it, under the number of the payment
  // that is still open here. The slip must then be `credit 500.00` and not a top-up's `voucher`.
  const no = openedChange(holder.sent!)!.salesNo;
  const entry = { memberId: 'm80000023', acctBookId: '6', acctDefId: 'book-12' } as MemberOnlinePayEntry;
  const row = { id: 'e1', no, date: '', memberId: '', book: '', own: 0, gift: 0, ways: [], entry };
  repeatChange((await failedChanges.detail(row))!);
  await vi.advanceTimersByTimeAsync(500);
  expect([slips, holder.sent]).toEqual([['credit 500.00'], null]);
});

test('the phone has its part of a refund; the rest is paid out when all of it is posted, once', async () => {
  // This member's book was partly paid with coupons, so the shop needs that pay way as well.
  app.shopPayWays.push(payWay('in_ticket_pay'));
  const road = refundOf('m80000007');
  // The phone has its money back by now, while the booking is unanswered. The cash part must not
  // be paid out yet, only remembered with the sent document.
  shop.faults.updateSalesPayParam = 'answerLost';
  await pressed(road, []);
  const { sent } = holderOf(road.account);
  expect(dividedRefund(sent!)).toEqual({ toPhone: 'wxpay 300.00', byHand: 'cash 300.00' });

  const told: string[] = [];
  // Emptied so that anything found in it afterwards comes from this press.
  cashToPay.value = '';
  await pressed(road, [], told);
  // Told twice, it would be paid twice.
  expect([told, cashToPay.value]).toEqual([['请付给顾客cash 300.00'], '']);
  expect(holderOf(road.account).sent).toBeNull();
});

/** 120.00 handed over for 100.00 that are owed; the till learns only later that the repayment is done. */
test.each([
  ['the next press', finishChange, '', '20.00'],
  ['whoever gives it up', giveUpChange, '请付给顾客现金20.00元。', ''],
])('%s tells once what change a repayment still gives', async (_, goOn, told, shown) => {
  cashToPay.value = '';
  const road = repaymentOf(120 * yuan);
  // The repayment is booked, but both the answer and the records that could prove it are missing.
  // The till therefore shows no change yet, although 120.00 − 100.00 = 20.00 will be due.
  shop.faults.rechargeForMember = 'answerLost';
  shop.silent.add('getCreditRepaymentLogList');
  press(road, '');
  await answeredBoxes();
  shop.silent.clear();
  expect(cashToPay.value).toBe('');
  press(road, '', goOn);
  const boxes = await answeredBoxes();
  // The 20.00 appear in one place: on the till when the change is finished, in the last box when
  // it is given up.
  expect([boxes.at(-1)?.text ?? '', cashToPay.value]).toEqual([expect.stringContaining(told), shown]);
});

/**
 * A book with 500.00 of credit, 220.00 of it used, and an order of which 100.00 are still owed.
 * `acct` comes without `usedCredit`, so that a test can open the same book with another figure.
 */
function owedBook() {
  // The shop knows what the member owes only once it was asked.
  ask([MEMBERS, 'getMsMemberCreditAcctOrder', 'book-12']);
  const member = queryMsMemberById('m80000023')!;
  const acct = { id: 'book-12', name: '信用卡', acctConfigId: '6', creditLimit: 500 * yuan, member };
  const order = { id: 'KD0001-1', salesId: 'KD0001', orderType: 'sales', remainderMoney: 100 * yuan };
  const form: Repayment = { book: { ...acct, usedCredit: 220 * yuan }, order, guide: null, change: null };
  return { acct, book: form.book, form };
}

test('an own repayment in the list keeps its change, and goes out twice the same', async () => {
  // The spy only records and still calls through, so the postings really reach the shop.
  const post = vi.spyOn(changeKinds.repayment, 'post');
  const { acct, form } = owedBook();
  const pay = newPayment(repaymentPayScreen(form), repaymentPayable(form), { paid() {} })!;
  // 50.00 in cash and 70.00 by phone make 120.00 for an order of 100.00, which leaves 20.00 of
  // change.
  const payMoney = { cash: 50 * yuan, wxpay: 70 * yuan };
  Object.assign(pay.state, { combinationPay: true, payMoney, authcode: '130000000000000000' });
  shop.faults.scanpay = 'answerLost';
  settlePayment(pay);
  await answeredBoxes();

  // Less credit is used now than when the form was filled in. The posting has to go by this book:
  // 500.00 − 200.00 = 300.00 before the change, not 280.00.
  const book = { ...acct, usedCredit: 200 * yuan };
  const list = leftRepayments(book);
  const detail = (await list.detail((await list.query({ text: '' }))!.find(({ own }) => own)!))!;
  // Keeps the repayment unfinished after its first posting, so that it has to be posted a second
  // time.
  shop.faults.rechargeForMember = 'answerLost';
  shop.silent.add('getCreditRepaymentLogList');
  payDocument(openRepayment(book, detail, detail.fail!, { ended() {}, givenUp() {} }));
  const [inDrawer] = await answeredBoxes();
  // All that he has handed over: his change comes afterwards.
  expect(inDrawer?.options.facts?.[1]).toEqual(['现金', '50.00']);
  // The store doesn't list it any more, and the till still waits for its answer.
  const [left] = (await list.query({ text: '' }))!.filter(({ own }) => own);
  expect(left?.fail).toBeNull();
  finishChange(left!.own!, newRunState());
  await answeredBoxes();

  // The request id is laid in among the posted fields, so the comparison below covers it too. A
  // repeat with another id or other balances would no longer be the same posting.
  const [first, again] = post.mock.calls.map(([requestId, posted]) => ({ requestId, ...posted }));
  expect(first).toMatchObject({
    beforeBalance: 300 * yuan,
    changeMoney: 20 * yuan,
    paySeq: null,
    onlinePayId: detail.fail!.onlinePayId,
  });
  expect(again).toEqual(first);
  expect(cashToPay.value).toBe('20.00');
});

test('of a whole book its member gets what coupons haven’t brought, or less, and the store counts all ways', async () => {
  const post = vi.spyOn(changeKinds.bookRefund, 'post');
  const member = queryMsMemberById('m80000007')!;
  ask([MEMBERS, 'queryMemberCardLog', member.id]);
  const held = queryMsMemberById(member.id)!;
  const open = loadBookRefund(held, payOutBooks(held, [])[0]!.books[0]!, '2')!;
  const ways = () => Object.fromEntries(open.state.entries.map(({ way, money }) => [way, money / yuan]));
  // The book was paid with 300.00 cash, 300.00 by phone and 200.00 in coupons. The coupons stay
  // among the ways but not in the payout: 300.00 + 300.00 = 600.00.
  expect([open.payout / yuan, ways()]).toEqual([600, { cash: 300, wxpay: 300, in_ticket_pay: 200 }]);
  // 350 as it is typed, digit by digit. The small sums on the way must not stick: in the end the
  // phone has its full 300.00 again and cash takes the remaining 50.00.
  for (const typed of [3, 35, 350]) changePayout(open, typed * yuan);
  expect(ways()).toEqual({ cash: 50, wxpay: 300, in_ticket_pay: 200 });

  open.state.remarks = '顾客要求';
  settleBookRefund(open);
  const [question] = await answeredBoxes();
  expect(question?.options.facts).toContainEqual(['退款金额', '350.00']);
  const [, posted] = post.mock.calls[0]!;
  // The whole 800.00 leave the book, while the ways add up to 50.00 + 300.00 + 200.00 = 550.00.
  expect(posted).toMatchObject({ rechargeAmount: -800 * yuan, rechargeAmountMod: -550 * yuan });
  expect(cashToPay.value).toBe('50.00');
});

test('what stands on the account is never posted again, whoever still lists it', async () => {
  const days = { begin: '2000-01-01', end: '2099-01-01' };
  const rows = await failedChanges.query({ text: '', thisTill: true, ...days });
  const left = (await failedChanges.detail(rows!.find(({ own }) => own === 100 * yuan)!))!;
  // Uses the same `left` each time, as somebody would whose list was read before the change was
  // finished.
  const finish = async () => {
    const end = repeatChange(left);
    await answeredBoxes();
    return end;
  };
  expect(await finish()).toBe(true);
  shop.startAnew();
  expect([await finish(), await cancelChange(left)]).toEqual([true, 'done']);
  // The test doesn't empty `shop.calls` in between, so this one posting stands for both repeats
  // and the cancelling together.
  expect(shop.calls.filter((method) => method === 'rechargeForMember')).toHaveLength(1);
});

test.each<[string, AccountRoad, string, Fault]>([
  ['top-up that a phone has paid', topUp, 'scanpay', 'answerLost'],
  ['top-up that was posted into silence', topUp, 'rechargeForMember', 'unreachable'],
  ['refund', refund, 'refund', 'answerLost'],
])('a %s is finished at another till: here it is only dropped', async (_, road, lost, fault) => {
  if (road === refund) await pressed(topUp, []);
  const records = 'queryMemberCardLog';
  // Without this the till would learn from the records in the same press that its posting hasn't
  // arrived, and nothing would be left in silence.
  if (fault === 'unreachable') shop.silent.add(records);
  shop.faults[lost] = fault;
  await pressed(road, []);
  shop.silent.clear();
  const own = holderOf(road.account);
  const here = own.sent!;
  // Takes the change out of this till's hands, so that the list finishes it as another till would.
  // It is put back below, still believing itself open.
  own.sent = null;
  const list = await failedChanges.query({
    text: '',
    thisTill: true,
    begin: '2000-01-01',
    end: '2099-01-01',
  });
  const row = list!.find(({ no }) => no === openedChange(here)!.salesNo)!;
  const there = repeatChange((await failedChanges.detail(row))!);
  await answeredBoxes();
  expect(await there).toBe(true);

  own.sent = here;
  const told: string[] = [];
  const posting = ['rechargeForMember', 'refundForMember'];
  expect(await pressed(road, posting, told)).toEqual([]);
  expect([own.sent, paymentAttempts.entries()]).toEqual([null, []]);
  // A change that was already posted here may end without a word. One that was still at its
  // payment has to tell the cashier that it has been done elsewhere.
  if (here.posting) return;
  expect(told).toEqual([expect.stringMatching(/^“.+”已经办理成功$/)]);
});

// Setting aside empties the account's holder, which leaves it free for a top-up, and keeps the
// refund under `waitingRefund`, where it can't be set aside again. The refusal was spent on the
// first booking, so finishing it now goes through and the bar is lifted.
test('a refund that can’t be booked bars its member from another one, and from no top-up', async () => {
  await pressed(topUp, []);
  shop.faults.updateSalesPayParam = 'refused';
  await pressed(refund, []);
  const holder = holderOf(refund.account);
  expect(mayWait(holder.sent!)).toBe(true);
  setAside(holder);
  const waiting = waitingRefund(refund.account.id)!;
  expect([holder.sent, mayWait(waiting.sent!)]).toEqual([null, false]);
  finishChange(waiting, newRunState());
  await answeredBoxes();
  expect(waitingRefund(refund.account.id)).toBeNull();
});

test('a top-up that a phone has paid and the store refuses: somebody has to give the money back', async () => {
  // A refusal is an answer: nothing was posted, yet the phone's money has moved by then. The
  // message must therefore give the store's reason and also say who has to return the money.
  shop.faults.rechargeForMember = 'refused';
  const told: string[] = [];
  await pressed(topUp, [], told);
  expect(told.at(-1)).toBe('库存服务忙\n顾客已付款，还没有入账。不能完成时，请联系管理员退款。');
});

test('a gift that the store can’t tell is missed before it is too late', async () => {
  // The top-up isn't stopped by this. The missing gift is pointed out in the question before
  // posting, with cancelling offered first.
  shop.faults.rechargePromotion = 'refused';
  press(topUp, '');
  const [question] = await answeredBoxes('请核对信息！');
  expect(question?.options).toMatchObject({
    cancelFirst: true,
    emphasis: expect.stringContaining('没有查到赠送金额：库存服务忙'),
  });
});

/**
 * Wide enough for rows of any day that the faked clock may show.
 */
const openedList = { text: '', thisTill: true, begin: '2000-01-01', end: '2099-01-01' };

test('a listed top-up whose pay way the shop has given up since is asked about, and not posted unpaid', async () => {
  const row = (await failedChanges.query(openedList))!.find(({ entry }) => entry?.memberId === 'm80000002')!;
  // The shop no longer knows the ways of this payment, which must not make it pass for one that
  // needs no asking. One `query` and no posting are expected.
  app.shopPayWays = app.shopPayWays.filter(({ type }) => !row.ways.includes(type));
  shop.calls.length = 0;
  const end = repeatChange((await failedChanges.detail(row))!);
  await answeredBoxes();
  const calls = shop.calls.filter((method) => ['query', 'rechargeForMember'].includes(method));
  expect([await end, calls]).toEqual([false, ['query']]);
});

test.each([
  ['a refund waits in the list', refund, 'refund', ['queryRefund', 'queryManyRefund']],
  ['a gift card is served anew', cardTopUp, 'scanpay', ['query', 'queryManyScanpay']],
])(
  'the provider can’t say what became of it: once it isn’t on its way any more, %s',
  async (_, road, moving, questions) => {
    if (road === refund) await pressed(topUp, []);
    // Faults are spent by the calls they hit, so this is set again before each new round of
    // questions.
    const cannotSay = () =>
      Object.assign(shop.faults, Object.fromEntries(questions.map((ask) => [ask, 'refused'])));
    shop.faults[moving] = 'unreachable';
    await pressed(road, []);
    const holder = holderOf(road.account);
    // The two ways out of an open change: to wait in the list, or to be forgotten.
    const leave = () => [mayWait(holder.sent!), mayBeForgotten(holder.sent!)];
    cannotSay();
    await pressed(road, []);
    // While the payment may still be on its way, a refund can already wait, but a gift card can be
    // neither set aside nor forgotten. After `waitForStore` the card may be forgotten.
    expect(leave()).toEqual([road === refund, false]);
    waitForStore();
    cannotSay();
    await pressed(road, []);
    expect(leave()).toEqual([road === refund, road === cardTopUp]);

    if (road === refund) setAside(holder);
    else {
      forgetUnpaid(holder);
      await answeredBoxes();
    }
    // A refund that waits keeps its attempt, because its money may have moved. Forgetting the gift
    // card's payment removes its attempt too.
    expect([holder.sent, paymentAttempts.entries().length]).toEqual([null, road === refund ? 1 : 0]);
    if (road !== refund) return;
    const row = (await failedChanges.query(openedList))!.find(
      ({ own, memberId }) => own < 0 && memberId === 'm80000002',
    )!;
    cannotSay();
    // Nobody can say whether the refund has reached the phone, so the question warns against
    // cancelling one that has. Confirmed, it also clears the attempt.
    const end = cancelChange((await failedChanges.detail(row))!);
    const [question] = await answeredBoxes();
    expect([await end, question?.text]).toEqual(['deleted', expect.stringContaining('已收到退款的请勿取消')]);
    expect(paymentAttempts.entries()).toEqual([]);
  },
);

test.each([
  ['has paid', 'answerLost', repeatChange, '现金已收', true, 1],
  ['hasn’t paid', 'unreachable', cancelChange, '还没有退还的，请退还顾客', 'deleted', 0],
] as const)('the phone %s: the cash beside it is seen to', async (_, fault, act, told, wanted, printed) => {
  const member = queryMsMemberById('m80000002')!;
  const form = { ...newTopUpForm(member, []), typed: 100 * yuan };
  const pay = newPayment(topUpPayScreen(form), topUpPayable(form), { paid() {} })!;
  // 40.00 in cash beside 60.00 by phone. The provider can speak only for the phone's part; whether
  // the cash is in the drawer or goes back has to be settled with the cashier.
  const payMoney = { cash: 40 * yuan, wxpay: 60 * yuan };
  Object.assign(pay.state, { combinationPay: true, payMoney, authcode: '130000000000000000' });
  shop.faults.scanpay = fault;
  settlePayment(pay);
  await answeredBoxes();
  waitForStore();
  const row = (await failedChanges.query(openedList))!.find(({ ways }) => ways.length > 1)!;
  const end = act((await failedChanges.detail(row))!);
  const boxes = await answeredBoxes();
  // The words on the button are joined to each text, since what is looked for may stand in either.
  const texts = boxes.map(({ text, options }) => `${text} ${options.confirm}`).join();
  expect([await end, texts, slips.length]).toEqual([wanted, expect.stringContaining(told), printed]);
});

test('a found top-up that names no book goes onto his card, also where the store gives an empty one', async () => {
  shop.close();
  const msMember = { id: 'm80000001', no: '1', name: '陈静', balance: 410 * yuan };
  // The store answers with a member and an empty book. The balance must then come from his card:
  // 410.00 before and 510.00 after a top-up of 100.00.
  shop = openCheckout({ queryMsMemberAndAcctBookDefByCondition: () => ({ msMember, msAcctBook: {} }) });
  openAccounts();
  const post = vi.spyOn(changeKinds.topUp, 'post');
  const row = (await failedChanges.query(openedList))!.find(({ own }) => own === 100 * yuan)!;
  repeatChange((await failedChanges.detail(row))!);
  await answeredBoxes();
  expect(post.mock.lastCall![1]).toMatchObject({ beforeBalance: 410 * yuan, afterBalance: 510 * yuan });
});

test('what a phone has paid for an order that is repaid already goes back to its customer', async () => {
  ask([MEMBERS, 'getMsMemberCreditAcctOrder', 'book-12']);
  const member = queryMsMemberById('m80000023')!;
  const book = {
    id: 'book-12',
    name: '信用卡',
    acctConfigId: '6',
    creditLimit: 500 * yuan,
    usedCredit: 220 * yuan,
    member,
  };
  const list = leftRepayments(book);
  const detail = (await list.detail((await list.query({ text: '' }))![0]!))!;
  const open = () => openRepayment(book, detail, detail.fail!, { ended() {}, givenUp() {} });
  shop.faults.rechargeForMember = 'refused';
  payDocument(open());
  const [told] = await answeredBoxes();
  expect([told?.title, told?.text]).toEqual(['还款提示', expect.stringContaining('把手机付的款退还顾客')]);
  // The first refusal is spent. Cancelling tries the posting as well, and only when that is
  // refused again does the phone's money go back.
  shop.faults.rechargeForMember = 'refused';
  cancelDocument(open());
  const [question, back] = await answeredBoxes();
  expect([question?.text, back?.options.facts]).toEqual([
    expect.stringContaining('库存服务忙'),
    [['wxpay', moneyText(detail.money)]],
  ]);
  expect((await list.query({ text: '' }))!.some(({ id }) => id === detail.id)).toBe(false);
});

test('what a phone has paid of a repayment stays paid, whatever the provider says later', async () => {
  const { book, form } = owedBook();
  const pay = newPayment(repaymentPayScreen(form), repaymentPayable(form), { paid() {} })!;
  const payMoney = { cash: 30 * yuan, wxpay: 70 * yuan };
  Object.assign(pay.state, { combinationPay: true, payMoney, authcode: '130000000000000000' });
  shop.faults.scanpay = 'answerLost';
  settlePayment(pay);
  await answeredBoxes();
  // The cashier's screen has cleared up meanwhile.
  for (const { key } of paymentAttempts.entries()) paymentAttempts.remove(key);

  const list = leftRepayments(book);
  const row = (await list.query({ text: '' }))!.find(({ own }) => own)!;
  // Opened anew for each act from the same row, so what was learnt about the phone's payment can't
  // come from the opened document.
  const open = () => openRepayment(book, { ...row, lines: [] }, row.fail!, { ended() {}, givenUp() {} });
  // Answers the first box as told and confirms the rest, then gives that box's title, its second
  // fact and the questions put to the provider. Within this test it hides the file's own
  // `pressed`.
  const pressed = async (act: typeof cancelDocument, answer: 'confirm' | 'cancel') => {
    shop.calls.length = 0;
    act(open());
    await vi.advanceTimersByTimeAsync(500);
    const { title, options } = messageBoxes[0]!;
    answerBox(messageBoxes[0]!.id, answer);
    await vi.advanceTimersByTimeAsync(500);
    // Goes through a copy, because answering a box changes the list itself.
    for (const { id } of [...messageBoxes]) answerBox(id, 'confirm');
    return [
      title,
      options.facts?.[1]?.[1],
      shop.calls.filter((method) => /^query(ManyScanpay)?$/.test(method)),
    ];
  };
  const asks = ['请核对现金', '30.00'];
  // Going on asks the provider once and learns that the phone has paid. Cancelling afterwards
  // relies on that and asks nothing, though the cashier had turned down the question about the
  // cash.
  expect(await pressed(payDocument, 'cancel')).toEqual([...asks, ['query']]);
  expect(await pressed(cancelDocument, 'cancel')).toEqual([...asks, []]);
  shop.faults.rechargeForMember = 'refused';
  cancelDocument(open());
  const [, , back] = await answeredBoxes();
  // Both parts go back, 70.00 to the phone and 30.00 in cash, and no trace of the payment may
  // remain.
  expect(back?.options.facts).toEqual([
    ['wxpay', '70.00'],
    ['cash', '30.00'],
  ]);
  expect([holderOf(repayment.account).sent, paymentTraces()]).toEqual([null, []]);
});

test('no phone has paid a repayment after all: whoever goes on with it reads which cash goes back', async () => {
  const { form } = owedBook();
  const pay = newPayment(repaymentPayScreen(form), repaymentPayable(form), { paid() {} })!;
  const payMoney = { cash: 30 * yuan, wxpay: 70 * yuan };
  Object.assign(pay.state, { combinationPay: true, payMoney, authcode: '130000000000000097' });
  settlePayment(pay);
  await answeredBoxes();
  // 70 s of faked time pass before the repayment is taken up again. The phone's 70.00 never came,
  // so only the 30.00 in cash are left to return.
  await vi.advanceTimersByTimeAsync(70_000);
  const done = finishRepayment(pay.holder);
  const [told] = await answeredBoxes();
  expect([await done, told?.text]).toEqual([
    false,
    expect.stringContaining('\n收到的现金30.00元还没有退还的，请退还顾客。'),
  ]);
});

test('a silent store is asked once what became of a payment, which stays open until it speaks', async () => {
  const asked = ['scanpay', 'query', 'queryManyScanpay'];
  shop.faults.scanpay = 'answerLost';
  await pressed(topUp, []);
  // The question's own answer is lost as well. The press must stop after one `query` and not go on
  // to `queryManyScanpay` or a new charge; the next press asks again and finishes the top-up.
  shop.faults.query = 'answerLost';
  expect(await pressed(topUp, asked)).toEqual(['query']);
  expect(paymentAttempts.entries()).toHaveLength(1);
  expect(await pressed(topUp, asked)).toEqual(['query']);
  expect([slips.at(-1)?.split(' ')[0], paymentAttempts.entries()]).toEqual(['voucher', []]);
});
