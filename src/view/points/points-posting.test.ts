// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MEMBERS } from '@/backend/contract/classes';
import { ask } from '@/core/calls/backend';
import { cashToPay } from '@/core/screen/cash-to-pay';
import type { PrintData } from '@/printing/content/print-data';
import { sendOnce, unanswered } from '@/services/sent-once';
import { type Fault, openCheckout, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { movedOnce, OWNER, type Posting, pointsMoved, postings } from './points-fixture';
import { exchangeOnce, type SentExchange, type SentWithdrawal, withdrawOnce } from './points-posting';

/**
 * Never emptied between tests, so a test has to look at the last slip only.
 */
const slips: PrintData[] = [];
vi.mock('@/printing/print-entry', () => ({ printerPos: (data: PrintData) => slips.push(data) }));

/**
 * Each test starts with a till of its own. One that needs other answers closes it and puts another
 * in `till`, which `afterEach` then closes.
 */
let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
});
afterEach(() => till.close());

/** The look at the member, at his exchanges or at his withdrawals comes to nothing. */
const noLook = {
  queryMsMemberByMemberId: 'unreachable',
  queryPointExchangeReturnEntity: 'unreachable',
  queryWithdrawRecord: 'unreachable',
};

// The number is the press that succeeds. A lost answer still needs only one, because the look at
// the store's records proves the posting. If the looks fail as well, the first press ends in doubt
// and the second settles it.
test.each(
  (Object.keys(postings) as Posting[]).flatMap((posting) =>
    (
      [
        ['is answered', {}, 1],
        ['is refused', { [posting]: 'refused' }, 2],
        ['never arrives', { [posting]: 'unreachable' }, 3],
        ['isn’t answered', { [posting]: 'answerLost' }, 1],
        ['isn’t answered, nor what became of it', { [posting]: 'answerLost', ...noLook }, 2],
      ] as [string, Record<string, Fault>, number][]
    ).map(([what, faults, presses]) => [posting, what, faults, presses] as const),
  ),
)('%s that %s is done once', async (posting, _, faults, presses) => {
  // Opened before the faults are set, since opening asks for the member and `noLook` would make
  // that fail.
  const press = postings[posting]()!;
  Object.assign(till.faults, faults);
  // Every press before the last has to say false: with 3 presses the loop runs twice, with 1 not
  // at all.
  for (let before = 1; before < presses; before++) {
    expect(await press()).toBe(false);
    waitForStore();
  }
  expect(await press()).toBe(true);
  // The whole list is compared, so an exchange posted twice would show as [-400, -400] and fail.
  expect(till.read(pointsMoved(posting))).toEqual(movedOnce(posting));
  expect(unanswered).toEqual([]);
});

test('what was paid out in cash isn’t told as money on the card', async () => {
  // Both are opened before either is pressed, so they are about the same sale.
  const inCash = postings.pointWithdrawSubmit()!;
  const ontoCard = postings.pointWithdrawSubmit('1')!;
  Object.assign(till.faults, { pointWithdrawSubmit: 'answerLost', ...noLook });
  expect(await inCash()).toBe(false);
  // The points are gone by now, but as cash. A true here would tell the cashier that they went
  // onto the card. Nothing may stay unanswered either.
  expect(await ontoCard()).toBe(false);
  expect(unanswered).toEqual([]);
});

test.each([
  ['0', '2.60'],
  ['1', ''],
] as const)('whoever learns later that points were paid out (%s) reads what to hand over', (kind, cash) => {
  // The value is shared by all tests, so one left by an earlier case could pass for this one's.
  cashToPay.value = '';
  const withdrawal = { number: 267, exchangeMoney: '2.60', payWay: 'cash', withdrawType: kind };
  // Null stands for a record that isn't known. The cash has to be shown from the withdrawal alone,
  // and only for type '0'.
  withdrawOnce.finish({ member: { id: 'm1' }, withdrawal, copies: 1 } as SentWithdrawal, null);
  expect(cashToPay.value).toBe(cash);
});

// False means surely not done, null means undecided. Even a movement of 200, the very number of
// the item's points, proves nothing without a matching record.
test.each([
  ['no points have moved', [], false],
  ['others have moved, or these in the store’s own way', [200], null],
])('an exchange that its list doesn’t have is missing only where %s', (_, moved, has) => {
  till.close();
  const createDate = '2026-03-01 09:05:03';
  till = openCheckout({
    queryPointExchangeReturnEntity: () => [],
    queryMsLoyaltyPointRecord: () => moved.map((points) => ({ points, createDate })),
  });
  const sent = { member: { id: 'm1' }, item: { points: 200 }, guide: null } as SentExchange;
  expect(exchangeOnce.look!(sent, { since: '2026-03-01', others: [] })).toMatchObject({ has });
});

test('points of sales that the store doesn’t name are each proven by a record of their own', () => {
  till.close();
  const record = { number: 59, payWay: 'cash', withdrawType: '0', createDate: '2026-03-01 09:05:03' };
  const records = [
    { ...record, id: '1', number: 178 },
    { ...record, id: '2' },
    { ...record, id: '3' },
  ];
  till = openCheckout({ queryWithdrawRecord: () => records });
  // With an empty `salesId` a record is matched by number, way of payment and type. Record 1 has
  // 178 instead of 59 and never fits.
  const sale = { salesId: '', withdrawStatus: '0', exchangeMoney: '0.50', oldExchangeMoney: 0.59, info: '' };
  const withdrawal = { ...sale, number: 59, payWay: 'cash', withdrawType: '0' as const };
  const seen = (...others: string[]) =>
    withdrawOnce.look!({ member: { id: 'm1' }, withdrawal, copies: 1 }, { since: '2026-03-01', others });
  // Records that other postings have claimed are passed over: with none claimed '2' is found, with
  // '2' claimed '3', and with both claimed the points count as not paid out.
  expect([seen(), seen('2'), seen('2', '3')]).toMatchObject([
    { has: true, record: '2' },
    { has: true, record: '3' },
    { has: false },
  ]);
});

test('of several cards for his points a member reads every number', async () => {
  const member = ask([MEMBERS, 'queryMsMemberByMemberId', OWNER])!;
  // Three pieces have to be within the member's 2600 points, or the exchange would be refused.
  const item = ask([MEMBERS, 'queryPointExchangeEntity', '', 'S'])!.find(({ points }) => 3 * points <= 2600)!;
  const sent = { member, item: { ...item, salesNumber: 3, points: 3 * item.points }, guide: null };
  const end = await sendOnce(exchangeOnce, sent);
  const made = end.end === 'done' ? end.data : null;
  exchangeOnce.finish(sent, made);
  // The member has other cards too.
  const numbers = till.read((db) =>
    db.prepare('select serviceNo from serviceCard where salesNo = ?').pluck().all(made?.salesNo),
  );
  expect(numbers).toHaveLength(3);
  expect(slips.at(-1)?.exchangeEntity).toBe(`${item.ext2}(${numbers.join('、')})`);
});
