/*
 * Checks who has to prove himself at the lookup, and what a member keeps when a newer record of
 * him arrives, with settings and member held in the shared `app`.
 */
import { afterEach, expect, test } from 'vitest';
import type { MemberBook } from '@/backend/contract/ms-member-utils';
import { app, newApplication } from '@/core/application';
import { provesAtLookup, renewMsMember, setMsMember } from './current-member';

afterEach(() => void Object.assign(app, newApplication()));

test('who proves himself is told by his whole level, not by a part of another one', () => {
  const parameters = { checkNormalMemberQry: 'true', 'pos.memberlevelyh.code.qry': '10, 11' };
  const entries = Object.entries(parameters);
  app.settingGroups = {
    'qom-pos.properties': Object.fromEntries(
      entries.map(([itemKey, itemValue]) => [itemKey, { itemKey, itemName: '', itemValue }]),
    ),
  };
  // The setting "10, 11" is compared level by level: "1" is part of both texts and still doesn't
  // match, and an empty level never does.
  expect(['1', '10', '11', ''].map((levelId) => provesAtLookup({ id: 'm1', levelId }))).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

test('after a top-up the member has his new balances, and keeps the limits and books that the answer lacks', () => {
  const books = ['b1', 'b2'].map((id) => ({ id, balance: 10000, giftBalance: 0 }) as MemberBook);
  setMsMember({
    id: 'm1',
    balance: 0,
    singleLimitType: '1',
    singleLimitValue: 50000,
    acctBookDefList: books,
  });
  // The record has neither limits nor books, so both come from the member before; then only book
  // b2 takes the new balance of 30000.
  renewMsMember({ id: 'm1', balance: 20000 }, { ...books[1]!, balance: 30000 });
  const renewed = {
    balance: 20000,
    singleLimitValue: 50000,
    acctBookDefList: [books[0], { ...books[1], balance: 30000 }],
  };
  expect(app.msMember).toMatchObject(renewed);
  // Somebody else's account was topped up.
  renewMsMember({ id: 'm2', balance: 0 });
  expect(app.msMember).toMatchObject(renewed);
});
