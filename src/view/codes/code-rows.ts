/**
 * Codes of single pieces: one row for each unit of the goods, whichever lines the units stand on. Rows in, rows out.
 */
import type { GoodsBaseRecord, SecurityCodeRow } from '@/backend/contract/goods-record';

/** What a row takes from its goods. A code that was scanned with them comes along. */
export type CodedGoods = Pick<
  GoodsBaseRecord,
  | 'goodsId'
  | 'goodsName'
  | 'barCode'
  | 'salesPrice'
  | 'securityCodeFlag'
  | 'useSrmFlag'
  | 'specialBottomCode'
  | 'checkBottomCode'
  | 'checkRegularExpression'
  | 'seriesNumber'
  | 'securityCode'
  | 'inputCode'
  | 'newSeriesNumber'
  | 'newSecurityCode'
> & { dealPrice?: number };

/** What a piece can be known by. */
export type CodePart = 'seriesNumber' | 'securityCode';

const fields: Record<string, CodePart[]> = {
  '1': ['seriesNumber', 'securityCode'],
  '2': ['securityCode'],
};

/** What each piece of such goods needs; nothing for goods without codes. */
export const fieldsOf = ({ securityCodeFlag = '' }: Pick<SecurityCodeRow, 'securityCodeFlag'>): CodePart[] =>
  fields[securityCodeFlag] ?? [];

export const missingField = (row: SecurityCodeRow): CodePart | undefined =>
  fieldsOf(row).find((field) => !row[field]);

export const isBegun = (row: SecurityCodeRow) => Boolean(row.seriesNumber || row.securityCode);

/** Units that still lack a code, of those that need one now. */
export const missingCodes = (rows: readonly SecurityCodeRow[], needed: number): number =>
  Math.max(needed - rows.filter((row) => !missingField(row)).length, 0);

/** The rows that can be spared: empty ones first, then the last. */
export function spareRows(rows: readonly SecurityCodeRow[], count: number): SecurityCodeRow[] {
  const fromTheEnd = rows.toReversed();
  const empty = fromTheEnd.filter((row) => !isBegun(row));
  return [...empty, ...fromTheEnd.filter(isBegun)].slice(0, Math.max(count, 0));
}

export const noCode = { securityCode: '', inputCode: '', newSeriesNumber: '', newSecurityCode: '' };

/** The rows brought in step with the units. A code that came with the goods belongs to the first new one. */
export function rowsFor(
  goods: CodedGoods,
  units: number,
  rows: readonly SecurityCodeRow[],
): SecurityCodeRow[] {
  const spare = spareRows(rows, rows.length - units);
  const kept = rows.filter((row) => !spare.includes(row));
  const added = Array.from({ length: units - kept.length }, (_, place) =>
    place === 0 ? newRow(goods) : { ...newRow(goods), ...noCode, seriesNumber: '' },
  );
  return [...kept, ...added];
}

const newRow = (goods: CodedGoods): SecurityCodeRow => ({
  goodsId: goods.goodsId,
  goodsName: goods.goodsName,
  dealPrice: goods.dealPrice,
  salesPrice: goods.salesPrice,
  securityCodeFlag: goods.securityCodeFlag ?? '',
  seriesNumber: goods.seriesNumber ?? '',
  securityCode: goods.securityCode ?? '',
  inputCode: goods.inputCode || goods.securityCode || '',
  newSeriesNumber: goods.newSeriesNumber ?? '',
  newSecurityCode: goods.newSecurityCode ?? '',
  useSrmFlag: goods.useSrmFlag || '0',
  specialBottomCode: goods.specialBottomCode ?? '',
  checkBottomCode: goods.checkBottomCode ?? '',
  checkRegularExpression: goods.checkRegularExpression ?? '',
});
