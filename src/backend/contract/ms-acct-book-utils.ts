import type { GoodsSalesPayDetail, LineShares, SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { MemberPayEntry } from './pay-parts';
import type { ServiceLine } from './service-line';
import type { JsonOrEmpty } from './settlement';

/** A member's stored value that pays for certain goods of the cart. All its fields go back to the store. */
export interface GoodsAcctBook {
  defId: string;
  name: string;
  /** "origin": the goods that it pays for sell at their retail price. */
  usePriceMode: string;
  msAcctBookGoodsList: GoodsAcctBookGoods[];
  /** What it pays for this cart; it may be more than it holds. */
  goodsMoney: number;
  totalBalance: number;
  /** Set once the member's card for this book was read. */
  validName?: string;
}

export interface GoodsAcctBookGoods {
  goodsId: string;
  /** The book pays for these goods. */
  acctBookUse: boolean;
}

export interface GoodsAcctBooks {
  msAcctBookList: GoodsAcctBook[];
  /** What they pay for the cart together. */
  totalGoodsMoney: number;
}

/** How books share an amount among themselves, the cart and the freight. */
export interface MemberPaySplit {
  /** What they pay together: at most what was wanted. */
  totalGoodsMoney: number;
  /** The books, each with its `useMoney`, and as much of them as the store repeats. */
  selectedMemberPayList: (Pick<MemberPayEntry, 'id' | 'useMoney'> & Partial<MemberPayEntry>)[];
  /** The stored-value shares of each line. */
  salesGoodsList: LineShares[];
  freightPayDetailList: GoodsSalesPayDetail[];
  /** What points may still pay for the goods. */
  remainOrderExchangeAmount: number;
}

type Cart = JsonText<(SalesGoodsLine | ServiceLine)[]>;

/** The kind of a sale is "G" for goods and "S" for services, which then stand in the place of goods. */
export interface MsAcctBookUtils {
  queryMsAcctBookInfos(memberId: string, kind: 'G' | 'S', cart: Cart): GoodsAcctBooks;
  /** Whether the goods that the books cover have changed. */
  validateMsAcctGoodsChange(
    kind: 'G' | 'S',
    books: JsonText<GoodsAcctBook[]>,
    cart: Cart,
  ): {
    /** @vital */
    changeFlag: boolean;
  };
  /** The books after the cashier has changed for which goods one of them pays. */
  calGoodsAcctBook(
    use: boolean,
    kind: 'G' | 'S',
    book: JsonText<GoodsAcctBook>,
    books: JsonText<GoodsAcctBook[]>,
  ): GoodsAcctBooks & { msAcctBookItem: GoodsAcctBook };
  /** The books, none of which pays any more. */
  cancelGoodsAcctBook(books: JsonText<GoodsAcctBook[]>): GoodsAcctBooks;

  /** The amounts that are still open don't contain `paidBefore`. A freight alone has no lines. */
  calMemberCardList(
    books: JsonText<MemberPayEntry[]>,
    lines: JsonOrEmpty<SalesGoodsLine[]>,
    wanted: JsonText<number>,
    goodsOpen: JsonText<number>,
    freightOpen: JsonText<number>,
    paidBefore: JsonText<number>,
  ): MemberPaySplit;
  selectPointPayFreight(): boolean;
}
