/** Onto which of his books a member can put money, and from which he gets it back. Records in, records out. */
import type { MsAcctBookDef } from '@/backend/contract/account-changes';
import type { Member } from '@/backend/contract/member';
import type { MemberBook } from '@/backend/contract/ms-member-utils';
import { dayOf } from '@/core/dates';
import type { Money } from '@/services/money';
import { type UseStatus, validity } from '@/view/members/balance-rows';
import { cardBalance } from './balances';

/** As the shop's parameters name them; those for credit have one name. */
type GroupType = 'member' | 'goods' | 'credit' | 'service' | 'all' | 'salesRebate';

export interface OfferedBook {
  /** By this it is chosen. */
  key: string;
  group: GroupType;
  name: string;
  /** The member's own book; empty for his card, and for one that he doesn't have yet. */
  id: string;
  /** As the store is told of it; empty for his card. */
  configId: string;
  /** By this it is asked what money earns here; empty where only the cashier's own amount can be had. */
  rewardsId: string;
  balance: Money;
  own: Money;
  gift: Money;
  openDate: string;
  useStatus: UseStatus;
  useTimeSlot: string;
  useEndTime: string;
  /** Of a credit book. */
  credit: { limit: Money; used: Money } | null;
}

export interface BookGroup {
  type: GroupType;
  name: string;
  /** The member's card and his rebates are books without others beside them. */
  isAlone: boolean;
  books: OfferedBook[];
}

/** What the shop and this moment say about them. */
export interface BookRules {
  offered: string[];
  /** It runs several books for each member, or credit, or neither. */
  severalBooks: boolean;
  credit: boolean;
  hidesExpired: boolean;
  now: Date;
}

const cardName = '会员卡';

/** In this order on the screen. */
const kinds: { type: GroupType; name: string; isCredit: boolean; covers: string[] }[] = [
  { type: 'goods', name: '商品储值卡', isCredit: false, covers: ['GDL', 'BDL', 'KDL', 'DDL'] },
  { type: 'credit', name: '商品信用卡', isCredit: true, covers: ['GDL', 'BDL', 'KDL', 'DDL'] },
  { type: 'credit', name: '服务信用卡', isCredit: true, covers: ['SDL'] },
  { type: 'credit', name: '通用信用卡', isCredit: true, covers: ['ALL'] },
  { type: 'service', name: '服务储值卡', isCredit: false, covers: ['SDL'] },
  { type: 'all', name: '通用储值卡', isCredit: false, covers: ['ALL'] },
];

/** Rebates stand in a book of this kind, and are offered by the till's own list of books. */
const REBATES = '2';

function offeredBook(book: MsAcctBookDef, group: GroupType, now: Date): OfferedBook {
  const { id, acctConfigId, name, useEndtime, effTime, createDate } = book;
  const [own, gift] = [Number(book.balance || 0), Number(book.giftBalance || 0)];
  const { creditLimit: limit = 0, usedCredit: used = 0, availableCredit = 0 } = book;
  const isCredit = group === 'credit';
  return {
    key: `${acctConfigId} ${id ?? ''}`,
    group,
    name,
    id: id ? String(id) : '',
    configId: String(acctConfigId),
    // Nobody pays for a book that is opened for credit, so it earns nothing.
    rewardsId: isCredit ? '' : String(acctConfigId),
    balance: isCredit ? availableCredit : own + gift,
    own,
    gift,
    openDate: dayOf(effTime || createDate),
    ...validity(book, now, 'YYYY-MM-DD'),
    useEndTime: useEndtime ?? '',
    credit: isCredit ? { limit, used } : null,
  };
}

/** The member's card; where the store hasn't given its book, nobody knows what money earns there. */
function memberCard(member: Member, books: MsAcctBookDef[], now: Date): OfferedBook {
  const own = books.find(({ type, entityType }) => type === 'MEMBER' && !entityType);
  const gift = Number(member.exchangeBalance || 0);
  const balance = cardBalance(member);
  return {
    key: 'member',
    group: 'member',
    name: cardName,
    id: '',
    configId: '',
    rewardsId: own ? String(own.acctConfigId) : '',
    balance,
    own: balance - gift,
    gift,
    openDate: dayOf(member.createDate),
    ...validity({}, now),
    useEndTime: '',
    credit: null,
  };
}

const rebateBook = (book: MemberBook, now: Date): OfferedBook => ({
  ...offeredBook({ ...book, acctConfigId: REBATES }, 'salesRebate', now),
  name: '商品返利储值卡',
  rewardsId: '',
});

/** `rebates`: the till's own list of his books. */
export function booksToTopUp(
  member: Member,
  books: MsAcctBookDef[],
  rebates: MemberBook[],
  rules: BookRules,
): BookGroup[] {
  const { offered, credit, now } = rules;
  const card: BookGroup = {
    type: 'member',
    name: cardName,
    isAlone: true,
    books: [memberCard(member, books, now)],
  };
  const groups = groupsOf(books, rules).filter(({ type }) =>
    type === 'credit' ? credit : offered.includes(type),
  );
  const back = rebates.filter(({ name }) => name === '返利').map((book) => rebateBook(book, now));
  return [
    ...(offered.includes('member') ? [card] : []),
    ...groups,
    ...(offered.includes('salesRebate')
      ? back.map(
          (book): BookGroup => ({ type: 'salesRebate', name: book.name, isAlone: true, books: [book] }),
        )
      : []),
  ];
}

/** Of each kind those that the member has; credit never goes back. */
export function booksToPayOut(member: Member, books: MsAcctBookDef[], rules: BookRules): BookGroup[] {
  const held = groupsOf(books, rules)
    .filter(({ type }) => type !== 'credit')
    .map((group) => ({ ...group, books: group.books.filter(({ id }) => id) }))
    .filter(({ books: his }) => his.length > 0);
  const card: BookGroup = {
    type: 'member',
    name: cardName,
    isAlone: true,
    books: [memberCard(member, books, rules.now)],
  };
  return [card, ...held].filter(({ type }) => rules.offered.includes(type));
}

function groupsOf(books: MsAcctBookDef[], { severalBooks, hidesExpired, now }: BookRules): BookGroup[] {
  const known = books.filter(
    ({ acctConfigId, type }) => String(acctConfigId) !== REBATES && type !== 'MEMBER',
  );
  return kinds
    .filter(({ isCredit }) => severalBooks || isCredit)
    .map(({ type, name, isCredit, covers }) => ({
      type,
      name,
      isAlone: false,
      books: known
        .filter(
          ({ entityType, acctType }) =>
            covers.includes(entityType) &&
            // Of goods there may be books of a kind that no till knows.
            (type === 'goods' ? acctType === 'recharge' : (acctType === 'credit') === isCredit),
        )
        .map((book) => offeredBook(book, type, now))
        .filter(({ useStatus }) => !(severalBooks && hidesExpired && useStatus === '2')),
    }))
    .filter(({ books }) => books.length > 0);
}
