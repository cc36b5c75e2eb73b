/** Books that pay for certain goods of the cart, before anything else does. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type {
  GoodsAcctBook,
  GoodsAcctBookGoods,
  GoodsAcctBooks,
} from '@/backend/contract/ms-acct-book-utils';
import type { ServiceLine } from '@/backend/contract/service-line';
import { type Db, first } from '../../database';
import { payingBooks, type StoredBook } from '../members/member-books';
import { covers, isForCertainGoods } from './pay-shares';

/** Goods of the cart with what they cost where the book pays for them. */
interface CoveredGoods extends GoodsAcctBookGoods {
  goodsName?: string;
  money: number;
}

/** The goods sell at their retail price. */
const AT_RETAIL = 'origin';

type CartLine = SalesGoodsLine | ServiceLine;

/** What a line is and costs where the book pays for it; null where it doesn't. */
function coveredLine(book: StoredBook, line: CartLine): CoveredGoods | null {
  const acctBookUse = true;
  if ('transactionPrice' in line) {
    const { id = '', cardName, cardTypeNo = '', transactionPrice, cardNumber } = line as ServiceLine;
    const isCovered = book.entityType === 'SDL' && book.serviceList?.split(',').includes(cardTypeNo);
    const money = transactionPrice * cardNumber;
    return isCovered && money >= 0 ? { goodsId: id, goodsName: cardName, acctBookUse, money } : null;
  }
  const { goodsId, goodsName, salesNumber, salesPrice, dealPrice } = line as SalesGoodsLine;
  if (dealPrice < 0 || !isForCertainGoods(book) || !covers(book, line as SalesGoodsLine)) return null;
  const price = book.usePriceMode === AT_RETAIL ? salesPrice : dealPrice;
  return { goodsId, goodsName, acctBookUse, money: price * salesNumber };
}

function coveredGoods(book: StoredBook, lines: CartLine[]): CoveredGoods[] {
  const goods = new Map<string, CoveredGoods>();
  for (const line of lines) {
    const covered = coveredLine(book, line);
    const earlier = goods.get(covered?.goodsId ?? '')?.money ?? 0;
    if (covered) goods.set(covered.goodsId, { ...covered, money: earlier + covered.money });
  }
  return [...goods.values()];
}

function priced(book: GoodsAcctBook, uses: (goods: GoodsAcctBookGoods) => boolean): GoodsAcctBook {
  const goods = (book.msAcctBookGoodsList as CoveredGoods[]).map((each) => ({
    ...each,
    acctBookUse: uses(each),
  }));
  const paid = goods.filter(({ acctBookUse }) => acctBookUse);
  return {
    ...book,
    msAcctBookGoodsList: goods,
    goodsMoney: paid.reduce((sum, { money }) => sum + money, 0),
  };
}

const together = (msAcctBookList: GoodsAcctBook[]): GoodsAcctBooks => ({
  msAcctBookList,
  totalGoodsMoney: msAcctBookList.reduce((sum, { goodsMoney }) => sum + goodsMoney, 0),
});

/** The books that pay for something in the cart. Goods that two of them cover are paid by the first. */
export function goodsBooks(db: Db, memberId: string, lines: CartLine[]): GoodsAcctBooks {
  const taken = new Set<string>();
  const books = payingBooks(db, memberId).map((book) => {
    const { id: defId, name, usePriceMode, balance, giftBalance } = book;
    const msAcctBookGoodsList = coveredGoods(book, lines);
    const found = { defId, name, usePriceMode, totalBalance: balance + giftBalance, goodsMoney: 0 };
    const offered = priced({ ...found, msAcctBookGoodsList }, ({ goodsId }) => !taken.has(goodsId));
    for (const { goodsId } of msAcctBookGoodsList) taken.add(goodsId);
    return offered;
  });
  return together(books.filter(({ msAcctBookGoodsList }) => msAcctBookGoodsList.length > 0));
}

/** Whether the cart has other goods, quantities or prices than the books were worked out for. */
export function goodsHaveChanged(db: Db, books: GoodsAcctBook[], lines: CartLine[]): boolean {
  const owner = first<{ memberId: string }>(
    db,
    'select memberId from memberBook where id = ?',
    books[0]?.defId ?? '',
  );
  const workedOut = (list: GoodsAcctBook[]) =>
    JSON.stringify(
      list.map(({ defId, msAcctBookGoodsList }) => [
        defId,
        (msAcctBookGoodsList as CoveredGoods[]).map(({ goodsId, money }) => [goodsId, money]),
      ]),
    );
  return (
    owner !== undefined &&
    workedOut(books) !== workedOut(goodsBooks(db, owner.memberId, lines).msAcctBookList)
  );
}

/** The cashier has chosen the goods of one book: no other book pays for them too. */
export function withEdited(edited: GoodsAcctBook, books: GoodsAcctBook[]) {
  const msAcctBookItem = priced(edited, ({ acctBookUse }) => acctBookUse);
  const paid = msAcctBookItem.msAcctBookGoodsList
    .filter(({ acctBookUse }) => acctBookUse)
    .map(({ goodsId }) => goodsId);
  const others = (book: GoodsAcctBook) =>
    priced(book, ({ goodsId, acctBookUse }) => acctBookUse && !paid.includes(goodsId));
  const list = books.map((book) => (book.defId === edited.defId ? msAcctBookItem : others(book)));
  return { ...together(list), msAcctBookItem };
}

export const released = (books: GoodsAcctBook[]): GoodsAcctBooks =>
  together(books.map((book) => priced(book, () => false)));
