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
  ['GDL', 'recharge', ['商品储值卡']],
  ['GDL', 'credit', ['商品信用卡']],
  ['GDL', '', []],
  ['SDL', '', ['服务储值卡']],
])('a book for %s of the kind “%s” is offered as %j', (entityType, acctType, names) => {
  const book = { id: 'b1', acctConfigId: '7', name: '账本', entityType, acctType } as MsAcctBookDef;
  expect(booksToTopUp({ id: 'm1' }, [book], [], rules).map(({ name }) => name)).toEqual(names);
});
