/** Posters and shelf labels of the shop's goods. Nothing is printed here: each job is filed. */
import type { PosterRow } from '@/backend/contract/pop-data-print-utils';
import type { LabelRow } from '@/backend/contract/print-price-label-utils';
import { Reply } from '../../answer';
import { all, type Db, first } from '../../database';
import { fileRecord } from '../shop/filed-records';
import { containing } from './catalogue';

/** Without a size: all of them. */
interface Page {
  page: number;
  size: number;
}
const ALL: Page = { page: 0, size: -1 };

interface LabelSearch {
  /** A barcode or a part of the name. */
  text: string;
  /** Null: of any. */
  barCodes: string[] | null;
  kindIds: string[] | null;
  brandIds: string[] | null;
}

const LABEL = `
  select id, barCode, goodsName, spec, unitName as unit, salesPrice, memberPrice1 as memberPrice from goods`;

export function labelRows(db: Db, search: LabelSearch, { page, size } = ALL): LabelRow[] {
  const { text, barCodes, kindIds, brandIds } = search;
  const lists = { barCode: barCodes, kindCode: kindIds, brandId: brandIds };
  const asked = Object.entries(lists).filter(([, values]) => values?.length);
  // One value holds a whole list: an imported one may have thousands of codes.
  const tests = asked.map(([column]) => `and ${column} in (select value from json_each(?))`);
  return all<LabelRow>(
    db,
    `${LABEL} where (barCode = ? or no = ? or goodsName like ? escape '\\') ${tests.join(' ')}
     order by goodsName, id limit ? offset ?`,
    text,
    text,
    containing(text),
    ...asked.map(([, values]) => JSON.stringify(values)),
    size,
    page * size,
  );
}

export const scannedLabel = (db: Db, code: string): LabelRow | undefined =>
  first<LabelRow>(db, `${LABEL} where barCode = ? or no = ?`, code, code);

/** The chain advertises each kind of goods for a month, at the price of its best members. */
export const posterRows = (
  db: Db,
  [importNo, goodsName, nameOrNo]: [importNo: string, goodsName: string, nameOrNo: string],
  { page, size } = ALL,
): PosterRow[] =>
  all<PosterRow>(
    db,
    `select 'pop-' || id as id, 'HB' || kindCode as importNo, kindName || '特惠月' as popName, barCode, goodsName,
       spec, salesPrice, memberPrice2 as popPrice, date('now', 'localtime', 'start of month') as beginDate,
       date('now', 'localtime', 'start of month', '+1 month', '-1 day') as endDate
     from goods join goodsKind using (kindCode)
     where (? = '' or 'HB' || kindCode = ?) and goodsName like ? escape '\\'
       and (barCode = ? or no = ? or goodsName like ? escape '\\')
     order by kindCode, goodsName, id limit ? offset ?`,
    importNo,
    importNo,
    containing(goodsName),
    nameOrNo,
    nameOrNo,
    containing(nameOrNo),
    size,
    page * size,
  );

interface PrintJob {
  rows: object[];
  printerName: string;
  copies: number;
  paper: string;
  orientation?: number;
}

export function filePrintJob(db: Db, kind: 'posters' | 'labels', job: PrintJob): Reply<true> {
  fileRecord(db, kind, JSON.stringify(job));
  const { rows, copies, paper, printerName } = job;
  const info = `示例门店不打印，只记录：${printerName}，${paper}，${rows.length} 种商品各 ${copies} 份`;
  return new Reply(true, { info });
}
