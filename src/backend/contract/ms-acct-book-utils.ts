import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';

/** Stored value that pays for certain goods only; the kind is "G" for goods and "S" for services. */
export interface MsAcctBookUtils {
  queryMsAcctBookInfos(
    memberId: string,
    kind: 'G' | 'S',
    lines: JsonText<SalesGoodsLine[]>,
  ): { msAcctBookList: unknown[]; totalGoodsMoney: number };
  /** Whether the goods that the books cover have changed. */
  validateMsAcctGoodsChange(
    kind: 'G' | 'S',
    books: JsonText<unknown[]>,
    lines: JsonText<SalesGoodsLine[]>,
  ): { changeFlag: boolean };
}
