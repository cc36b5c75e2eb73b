import { fromJson } from '@/backend/contract/json-text';
import type { MsAcctBookUtils } from '@/backend/contract/ms-acct-book-utils';
import type { Answering } from '../answer';
import { withPointMarks } from '../records/goods/catalogue';
import { goodsBooks, goodsHaveChanged, released, withEdited } from '../records/payments/goods-books';
import { splitOverBooks } from '../records/payments/pay-shares';
import type { Shop } from '../records/shop/shop';

export const msAcctBookUtils = ({ db }: Shop): Answering<MsAcctBookUtils> => ({
  // No book of the example shop pays for services.
  queryMsAcctBookInfos: (memberId, kind, lines) =>
    goodsBooks(db, memberId, kind === 'G' ? fromJson(lines) : []),
  validateMsAcctGoodsChange: (_kind, books, lines) => ({
    changeFlag: goodsHaveChanged(db, fromJson(books), fromJson(lines)),
  }),
  calGoodsAcctBook: (_use, _kind, book, books) => withEdited(fromJson(book), fromJson(books)),
  cancelGoodsAcctBook: (books) => released(fromJson(books)),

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
