/** What an account holds before a change and after it. Records in, records out. */
import type { MsAcctBookDef } from '@/backend/contract/account-changes';
import type { Member } from '@/backend/contract/member';
import type { Money } from '@/services/money';

export interface Balances {
  before: Money;
  after: Money;
}

/** Amounts of a refund are below 0. */
interface MovedMoney {
  own: Money;
  gift: Money;
}

export const cardBalance = ({ balance, exchangeBalance }: Member): Money =>
  Number(balance || 0) + Number(exchangeBalance || 0);

/** `book` is null for the member's card, and for a book that the store doesn't give. */
export function balancesOf(member: Member, book: MsAcctBookDef | null, { own, gift }: MovedMoney): Balances {
  if (book?.acctType === 'credit') {
    const { availableCredit = 0, creditLimit = 0, usedCredit = 0 } = book;
    return { before: availableCredit, after: creditLimit - usedCredit + Math.abs(own) };
  }
  const before = book ? Number(book.balance || 0) + Number(book.giftBalance || 0) : cardBalance(member);
  return { before, after: before + own + gift };
}
