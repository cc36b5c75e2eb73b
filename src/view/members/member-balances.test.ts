/*
 * Checks how a member's card and books become rows, use states and a total, and when the books are
 * loaded again. The first test calls the calculation directly with a fixed clock. The second opens
 * the balances through a test shop, and its steps build on each other, because the shown balances
 * are one shared object.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { MemberBook } from '@/backend/contract/ms-member-utils';
import { messageBoxes } from '@/core/screen/message-boxes';
import { queryMsMemberById } from '@/services/people/current-member';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { balancesOf } from './balance-rows';
import { memberBalances, openMemberBalances } from './member-balances';

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  shop = openCheckout();
});
afterEach(() => shop.close());

const now = new Date(2026, 2, 10, 12);
const book = (more: Partial<MemberBook>) =>
  ({ id: 'b', balance: 20000, giftBalance: 5000, ...more }) as MemberBook;

// 20000 is shown as 2.00 and 5000 as 0.50. Card 2.00 and book 2.50 make 4.50; the book that has
// ended drops out of the total, the one that begins later doesn't.
test.each<[string, Partial<MemberBook>, string, string, string]>([
  ['no bounds', {}, '1', '长期有效', '4.50'],
  ['begins later', { useStartTime: '2026-03-10 12:00:01' }, '0', '2026-03-10 12:00:01生效', '4.50'],
  ['has ended', { useEndtime: '2026-03-10 11:59:59' }, '2', '2026-03-10 11:59:59后失效', '2.00'],
  [
    'between both',
    { useStartTime: '2026-01-01', useEndtime: '2027-01-01' },
    '1',
    '2026-01-01 00:00:00 ~ 2027-01-01 00:00:00',
    '4.50',
  ],
])('a book beside the card: %s', (_, more, useStatus, useTimeSlot, total) => {
  const member = { id: 'm', balance: 20000 };
  // The book with the empty id gets no row: the list below has to match in length too.
  const balances = balancesOf(member, [book(more), book({ id: '' })], false, now);
  expect(balances.rows).toMatchObject([
    { name: '会员卡', balance: '2.00', giftBalance: '0.00', useStatus: '1' },
    { id: 'b', balance: '2.50', rechargeBalance: '2.00', giftBalance: '0.50', useStatus, useTimeSlot },
  ]);
  expect(balances.total).toBe(total);
});

test('a failed load shows the card alone and isn’t kept; the same record keeps its rows and its tab', () => {
  const member = queryMsMemberById('m80000010')!;
  shop.faults.getMsMemberAcctBookRemain = 'unreachable';
  openMemberBalances(member);
  expect(memberBalances).toMatchObject({ open: true, total: '150.00', rows: [{ name: '会员卡' }] });
  expect(messageBoxes.map(({ text }) => text)).toEqual(['门店系统没有回应']);

  openMemberBalances(member);
  expect(memberBalances.rows).toHaveLength(4);
  memberBalances.tab = '2';
  shop.calls.length = 0;
  // Records are compared by identity. The same object asks nobody and keeps tab 2; the copy below,
  // though equal in content, is loaded anew and starts on tab 1.
  openMemberBalances(member);
  expect([memberBalances.tab, shop.calls]).toEqual(['2', []]);
  openMemberBalances({ ...member });
  expect([memberBalances.tab, shop.calls]).toEqual(['1', ['getMsMemberAcctBookRemain']]);
});
