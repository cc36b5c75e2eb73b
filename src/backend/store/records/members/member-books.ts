/** What a member has beside his card: books of stored value, credit to repay, and cards that pay from a book. */
import type { MemberBook, MemberRfCard, PayingBook } from '@/backend/contract/ms-member-utils';
import type { DisabledAcctBook } from '@/backend/contract/returns';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first } from '../../database';
import { sum, YUAN } from '../../money';

export interface StoredBook extends PayingBook {
  /** Empty for a kind that nobody can open any more. */
  bookKindId: string;
  /** "origin": goods that it pays for in the cart sell at their retail price. */
  usePriceMode: string;
}

export const memberBooks = (db: Db, memberId: string): StoredBook[] =>
  all<StoredBook>(db, 'select * from memberBook where memberId = ? order by rowid', memberId);

export const storedValue = (db: Db, memberId: string): MemberBook[] =>
  memberBooks(db, memberId).filter(({ acctType }) => acctType !== 'credit');

function usable({ useStartTime = '', useEndtime }: MemberBook): boolean {
  const now = dateTimeText();
  return useStartTime <= now && (!useEndtime || useEndtime >= now);
}

const usableBooks = (db: Db, memberId: string) => storedValue(db, memberId).filter(usable);

/** What can be taken from a book: of credit, which has no balance, what is still free. */
export const heldBy = ({ acctType, balance, giftBalance, creditLimit = 0, usedCredit = 0 }: StoredBook) =>
  acctType === 'credit' ? creditLimit - usedCredit : balance + giftBalance;

/** What the member can pay from beside his card. */
export const payingBooks = (db: Db, memberId: string): StoredBook[] =>
  memberBooks(db, memberId)
    .filter(usable)
    .map((book) => (book.acctType === 'credit' ? { ...book, availableCredit: heldBy(book) } : book));

/** What was paid into a book pays before what was given to its member. */
export function takeFromBook(db: Db, { id, acctType, balance }: PayingBook, money: number): void {
  if (acctType === 'credit') {
    change(db, 'update memberBook set usedCredit = usedCredit + ? where id = ?', money, id);
    return;
  }
  const own = Math.min(money, balance);
  change(
    db,
    'update memberBook set balance = balance - ?, giftBalance = giftBalance - ? where id = ?',
    own,
    money - own,
    id,
  );
}

/** Money comes back, of which a part had been given. On a credit book there is less to repay. */
export const putIntoBook = (db: Db, id: string, own: number, given: number): void => {
  change(
    db,
    `update memberBook set usedCredit = usedCredit - iif(acctType = 'credit', ?, 0),
       balance = balance + iif(acctType = 'credit', 0, ?), giftBalance = giftBalance + iif(acctType = 'credit', 0, ?)
     where id = ?`,
    own + given,
    own,
    given,
    id,
  );
};

export const moneyInBooks = (db: Db, memberId: string): number =>
  usableBooks(db, memberId).reduce((sum, { balance, giftBalance }) => sum + balance + giftBalance, 0);

/** Of these books the ones that can't be used any more. */
export const disabledBooks = (db: Db, ids: string[]): DisabledAcctBook[] =>
  ids
    .flatMap((id) => first<StoredBook>(db, 'select * from memberBook where id = ?', id) ?? [])
    .filter((book) => !usable(book))
    .map(({ id, name, acctType }) => ({
      id,
      name,
      acctTypeName: acctType === 'credit' ? '信用账本' : '储值账本',
    }));

export const creditToRepay = (db: Db, memberId: string): number =>
  first<{ money: number }>(
    db,
    'select coalesce(sum(usedCredit), 0) as money from memberBook where memberId = ?',
    memberId,
  )!.money;

/** Why a member on credit gets no goods of this worth; null when he does, and where he has no credit. */
export function creditRefusal(db: Db, memberId: string, worth: number): string | null {
  const books = payingBooks(db, memberId).filter(({ acctType }) => acctType === 'credit');
  const free = sum(books.map(heldBy));
  if (books.length === 0 || worth <= free) return null;
  return `本次取货商品${(worth / YUAN).toFixed(2)}元，超过会员信用账本可用额度${(free / YUAN).toFixed(2)}元`;
}

interface CardRow {
  cardNo: string;
  cardSeq: string;
  printedNo: string;
  bookId: string | null;
  memberId: string | null;
}

/** The card by its number or serial; refused when it pays for somebody else. */
function cardOf(db: Db, memberId: string, column: 'cardNo' | 'cardSeq', value: string): CardRow {
  const card = first<CardRow>(
    db,
    `select rfCard.*, memberBook.memberId from rfCard left join memberBook on memberBook.id = rfCard.bookId
     where rfCard.${column} = ?`,
    value,
  );
  if (!card) throw new Refusal('未找到该会员实体卡');
  if (card.bookId && card.memberId !== memberId) throw new Refusal('该实体卡已绑定其他会员');
  return card;
}

export function readRfCard(db: Db, memberId: string, cardNo: string): MemberRfCard {
  const { cardSeq, bookId } = cardOf(db, memberId, 'cardNo', cardNo);
  return { needBindCard: bookId ? '0' : '1', cardNo, cardSeq, msAcctBookDefId: bookId ?? '' };
}

/** Binds a card to the first book from which its member can pay; who types its printed number has it in his hands. */
export function bindRfCard(db: Db, memberId: string, typedNo: string, cardSeq: string): MemberRfCard {
  const { printedNo, bookId, cardNo } = cardOf(db, memberId, 'cardSeq', cardSeq);
  if (typedNo !== printedNo) throw new Refusal('卡号与实体卡不符');
  if (!bookId) {
    const [book] = usableBooks(db, memberId);
    if (!book) throw new Refusal('该会员没有可绑定的储值卡');
    change(db, 'update rfCard set bookId = ? where cardSeq = ?', book.id, cardSeq);
  }
  return readRfCard(db, memberId, cardNo);
}
