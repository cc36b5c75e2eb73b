/** What a member holds: his card and his further books, each with the time for which it is valid. */
import dayjs from 'dayjs';
import type { Member } from '@/backend/contract/member';
import type { MemberBook } from '@/backend/contract/ms-member-utils';
import { datafomat, dayOf } from '@/core/dates';
import { type Money, moneyText } from '@/services/money';

/** "0": not yet valid, "1": valid, "2": expired. */
export type UseStatus = '0' | '1' | '2';

export interface MemberBalanceEntry {
  name: string;
  /** The book's; the card has none. */
  id?: string;
  /** In yuan: all, what was paid in, and what was given. */
  balance: string;
  rechargeBalance: string;
  giftBalance: string;
  openDate: string | null;
  openCardOfficeName: string;
  useStatus: UseStatus;
  useTimeSlot: string;
}

const always = '长期有效';

function cardRow({ balance, exchangeBalance, createDate }: Member): MemberBalanceEntry {
  const [paid, given] = [Number(balance || 0), Number(exchangeBalance || 0)];
  return {
    name: '会员卡',
    ...amounts(paid, given),
    openDate: createDate ?? null,
    openCardOfficeName: '',
    useStatus: '1',
    useTimeSlot: always,
  };
}

const amounts = (paid: Money, given: Money) => ({
  balance: moneyText(paid + given),
  rechargeBalance: moneyText(paid),
  giftBalance: moneyText(given),
});

function bookRow(book: MemberBook, now: Date): MemberBalanceEntry {
  return {
    name: book.name,
    id: book.id,
    ...amounts(Number(book.balance || 0), Number(book.giftBalance || 0)),
    openDate: dayOf(book.effTime || book.createDate) || null,
    openCardOfficeName: book.openCardOfficeName,
    ...validity(book, now),
  };
}

/** When a book can be used, and the words for it. */
export function validity(
  { useStartTime, useEndtime }: Pick<MemberBook, 'useStartTime' | 'useEndtime'>,
  now: Date,
  format = 'YYYY-MM-DD HH:mm:ss',
) {
  const [start, end] = [useStartTime, useEndtime].map((time) => datafomat(time, format));
  let useStatus: UseStatus = '1';
  if (start && dayjs(useStartTime).isAfter(now)) useStatus = '0';
  if (end && dayjs(useEndtime).isBefore(now)) useStatus = '2';
  const slots = [start && `${start}生效`, end && `${end}后失效`].filter(Boolean);
  return { useStatus, useTimeSlot: start && end ? `${start} ~ ${end}` : slots[0] || always };
}

/** The card first, then the books; the total may leave expired ones out. */
export function balancesOf(
  member: Member,
  books: readonly MemberBook[],
  countsExpired: boolean,
  now = new Date(),
) {
  const held = books.filter(({ id }) => id).map((book) => ({ book, row: bookRow(book, now) }));
  const total = held
    .filter(({ row }) => countsExpired || row.useStatus !== '2')
    .reduce(
      (sum, { book }) => sum + Number(book.balance || 0) + Number(book.giftBalance || 0),
      Number(member.balance || 0) + Number(member.exchangeBalance || 0),
    );
  return { rows: [cardRow(member), ...held.map(({ row }) => row)], total: moneyText(total) };
}
