/** Some sales gave their member a rebate, which goes back with the goods. */
import { all, type Db, first } from '../../database';
import { logChange } from '../members/account-log';
import { memberBooks, putIntoBook, type StoredBook } from '../members/member-books';

/** The kind of the book in which rebates stand. */
const REBATES = '2';

interface Rebate {
  earned: number;
  memberId: string;
  book: StoredBook | undefined;
}

/** What a sale gave that hasn't gone back yet. */
export function rebateOf(db: Db, salesNo: string): Rebate | null {
  const sale = first<{ memberId: string; infoJson: string }>(
    db,
    'select memberId, infoJson from sale where salesNo = ?',
    salesNo,
  );
  const earned: number = JSON.parse(sale?.infoJson ?? '{}').rebate ?? 0;
  const isBack =
    all(db, `select id from accountLog where salesNo = ? and operType = 'r'`, salesNo).length > 0;
  if (!sale || !earned || isBack) return null;
  const { memberId } = sale;
  const book = memberBooks(db, memberId).find(({ bookKindId }) => bookKindId === REBATES);
  return { earned, memberId, book };
}

/** The first goods that come back take all of it along. */
export function takeRebateBack(db: Db, salesNo: string): void {
  const rebate = rebateOf(db, salesNo);
  if (!rebate?.book) return;
  const { memberId, book, earned } = rebate;
  putIntoBook(db, book.id, -earned, 0);
  logChange(db, { memberId, bookId: book.id, salesNo, operType: 'r', own: 0, gift: earned });
}
