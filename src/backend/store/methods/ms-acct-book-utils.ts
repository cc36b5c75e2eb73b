/*
 * Splits payments over a member's account books. The books are read for the cart, edited or
 * released as JSON text that the caller keeps, and finally spread over the goods and freight still
 * open.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { MsAcctBookUtils } from '@/backend/contract/ms-acct-book-utils';
import type { Answering } from '../answer';
import { withPointMarks } from '../records/goods/catalogue';
import { goodsBooks, goodsHaveChanged, released, withEdited } from '../records/payments/goods-books';
import { splitOverBooks } from '../records/payments/pay-shares';
import type { Shop } from '../records/shop/shop';

export const msAcctBookUtils = ({ db }: Shop): Answering<MsAcctBookUtils> => ({
  queryMsAcctBookInfos: (memberId, _kind, cart) => goodsBooks(db, memberId, fromJson(cart)),
  // Compares the books with the cart as it is now, so the caller learns whether goods changed
  // since.
  validateMsAcctGoodsChange: (_kind, books, cart) => ({
    changeFlag: goodsHaveChanged(db, fromJson(books), fromJson(cart)),
  }),
  calGoodsAcctBook: (_use, _kind, book, books) => withEdited(fromJson(book), fromJson(books)),
  cancelGoodsAcctBook: (books) => released(fromJson(books)),

  // Lines get their point marks from the catalogue before the split; without lines, as when only
  // freight is open, an empty list is used.
  calMemberCardList: (books, lines, wanted, goodsOpen, freightOpen) =>
    splitOverBooks({
      books: fromJson(books),
      lines: withPointMarks(db, lines ? fromJson(lines) : []),
      wanted: fromJson(wanted),
      goodsOpen: fromJson(goodsOpen),
      freightOpen: fromJson(freightOpen),
    }),
  selectPointPayFreight: () => true,
});
