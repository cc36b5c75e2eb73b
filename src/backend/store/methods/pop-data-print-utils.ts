/*
 * Files print jobs for posters and lists the rows and printers to choose from. Both printing
 * methods end in the same kind of job and differ in where the rows come from: the caller's text or
 * a search.
 */
import { fromJson, toJson } from '@/backend/contract/json-text';
import type { PopDataPrintUtils, PosterPrinting } from '@/backend/contract/pop-data-print-utils';
import type { Answering } from '../answer';
import { POSTER_PRINTERS } from '../example-shop/label-printers';
import { filePrintJob, posterRows } from '../records/goods/print-jobs';
import type { Shop } from '../records/shop/shop';

export const posterPrinting = ({ db }: Shop): Answering<PosterPrinting> => ({
  printPopData: (rows, printerName, copies, paper, orientation) =>
    filePrintJob(db, 'posters', { rows: fromJson(rows), printerName, copies, paper, orientation }),
  printAllPopData: (importNo, goodsName, nameOrNo, printerName, copies, paper, orientation) => {
    // Searches as the list does but without a page, so the job isn't limited to the rows on show.
    const rows = posterRows(db, [importNo, goodsName, nameOrNo]);
    return filePrintJob(db, 'posters', { rows, printerName, copies, paper, orientation });
  },
});

export const popDataPrintUtils = (shop: Shop): Answering<PopDataPrintUtils> => ({
  ...posterPrinting(shop),
  // Callers count pages from 1 and posterRows from 0, so page 1 is asked for as 0. The answer is
  // JSON text, not an object.
  queryPopDataInfoList: (importNo, goodsName, nameOrNo, page, size) =>
    toJson({
      packageBody: { list: posterRows(shop.db, [importNo, goodsName, nameOrNo], { page: page - 1, size }) },
    }),
  getPrinterList: () => ({ jsonMap: POSTER_PRINTERS }),
});
