/** The codes of single pieces: how their makers print them, and which of them are good. */
import type { GoodsBaseRecord, SecurityCodeRow } from '@/backend/contract/goods-record';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';

/** A label is a web address that ends in the goods' barcode and the piece's code. */
const LABEL = /^https?:\/\/.+\/(\w+)\/(\w+)$/;

export function readLabel(text: string): { barCode: string; code: string } | null {
  const [, barCode, code] = LABEL.exec(text) ?? [];
  return barCode && code ? { barCode, code } : null;
}

type Coded = Pick<GoodsBaseRecord, 'barCode' | 'useSrmFlag' | 'specialBottomCode'>;

export const codedGoods = (db: Db, goodsId: string): Coded | undefined =>
  first<Coded>(db, 'select barCode, useSrmFlag, specialBottomCode from goods where id = ?', goodsId);

/** The code on a label of these goods. Any other text is left as it is. */
export function codeWithin(db: Db, goodsId: string, text: string): string {
  const label = readLabel(text);
  return label && label.barCode === codedGoods(db, goodsId)?.barCode ? label.code : text;
}

/** The supplier's system knows a piece by a serial number, which it finds by the code. */
export const suppliersNumbers = (code: string) => ({
  newSeriesNumber: `SN${code.slice(2)}`,
  newSecurityCode: code,
});

/** What the goods query tells of the piece whose label was scanned. */
export function codeFields({ useSrmFlag }: Coded, code: string): Partial<GoodsBaseRecord> {
  if (useSrmFlag !== '1') return { securityCode: code, inputCode: code };
  const numbers = suppliersNumbers(code);
  return { securityCode: numbers.newSeriesNumber, inputCode: code, ...numbers };
}

/** A code that is refused, or that is left to the cashier; neither for a good one. */
interface Verdict {
  refusal?: string;
  doubt?: string;
}

/** The makers' codes have twelve characters. As with the phones of the customers, the last two say how a code fares. */
export function verdictOn(db: Db, goodsId: string, code: string, mustBeUnsold: boolean): Verdict {
  if (code === codedGoods(db, goodsId)?.specialBottomCode) return {};
  if (!/^88\w{10}$/.test(code)) return { refusal: `不是该商品的防伪码：${code}` };
  if (code.endsWith('91')) return { refusal: `防伪码不存在，请核对商品真伪：${code}` };
  if (mustBeUnsold && isSold(db, code)) return { refusal: alreadySold(code) };
  return code.endsWith('92') ? { doubt: `防伪码尚未登记，请核对商品：${code}` } : {};
}

const isSold = (db: Db, code: string) =>
  first(db, 'select code from soldCode where code = ?', code) !== undefined;

/** A code that all pieces may carry belongs to every sale. */
export const isSoldBy = (db: Db, goodsId: string, code: string, salesNo: string): boolean =>
  code === codedGoods(db, goodsId)?.specialBottomCode ||
  first(db, 'select code from soldCode where code = ? and salesNo = ?', code, salesNo) !== undefined;

const alreadySold = (code: string) => `防伪码已销售：${code}`;

/** The pieces that have a code, each with that of its maker. */
export const codesOf = (rows: Record<string, SecurityCodeRow[]> = {}) =>
  Object.values(rows)
    .flat()
    .flatMap(({ goodsId, securityCode, newSecurityCode }) =>
      securityCode ? [{ goodsId, code: newSecurityCode || securityCode }] : [],
    );

/** A code leaves the shop once. */
export function useUpCodes(
  db: Db,
  salesNo: string,
  rows: Record<string, SecurityCodeRow[]> | undefined,
): void {
  for (const { goodsId, code } of codesOf(rows)) {
    if (code === codedGoods(db, goodsId)?.specialBottomCode) continue;
    if (change(db, 'insert or ignore into soldCode values (?, ?)', code, salesNo) === 0)
      throw new Refusal(alreadySold(code));
  }
}
