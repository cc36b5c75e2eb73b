/*
 * Runs a single book through booksToTopUp and flattens the groups into their names and rewards
 * ids, so that a wrong group, a lost book or an unexpected reward shows in one list.
 */
import { expect, test } from 'vitest';
import type { MsAcctBookDef } from '@/backend/contract/account-changes';
import { booksToTopUp } from './offered-books';

const rules = {
  offered: ['goods', 'service'],
  severalBooks: true,
  credit: true,
  hidesExpired: false,
  now: new Date(),
};

test.each([
  ['GDL', 'recharge', ['商品储值卡', '7']],
  // No money is paid for it that could earn anything.
  ['GDL', 'credit', ['商品信用卡', '']],
  ['GDL', '', []],
  ['SDL', '', ['服务储值卡', '7']],
])('a book for %s of the kind “%s” is offered as %j, with its rewards', (entityType, acctType, offered) => {
  const book = { id: 'b1', acctConfigId: '7', name: '账本', entityType, acctType } as MsAcctBookDef;
  const groups = booksToTopUp({ id: 'm1' }, [book], [], rules);
  // No group flattens to an empty list, as for GDL without an acctType: goods want exactly
  // 'recharge'.
  expect(groups.flatMap(({ name, books }) => [name, ...books.map(({ rewardsId }) => rewardsId)])).toEqual(
    offered,
  );
});
