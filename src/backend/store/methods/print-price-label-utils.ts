/*
 * Looks up goods for price labels, resolves a scanned code and files print jobs of the kind
 * 'labels'. Both printing methods end in filePrintJob: one is handed its rows as JSON, the other
 * finds them with the labelRows search that also fills the paged list.
 */
import { fromJson, type JsonText } from '@/backend/contract/json-text';
import type { PrintPriceLabelUtils } from '@/backend/contract/print-price-label-utils';
import type { Answering } from '../answer';
import { LABEL_PRINTERS } from '../example-shop/label-printers';
import { filePrintJob, labelRows, scannedLabel } from '../records/goods/print-jobs';
import type { Shop } from '../records/shop/shop';

/**
 * Null, undefined and empty text all come out as null, while the text '[]' is parsed to an empty
 * array.
 */
const listIn = (json: JsonText<string[]> | null | undefined) => (json ? fromJson(json) : null);

export const printPriceLabelUtils = ({ db }: Shop): Answering<PrintPriceLabelUtils> => ({
  queryPrintGoodsInfos: (_shopId, text, barCodes, kindIds, brandIds, page, size) =>
    labelRows(
      db,
      { text, barCodes: listIn(barCodes), kindIds: listIn(kindIds), brandIds: listIn(brandIds) },
      { page, size },
    ),
  queryScanPrintGoods: (_shopId, code) => scannedLabel(db, code) ?? null,
  getPrinterList: () => ({ jsonMap: LABEL_PRINTERS }),
  printPriceLable: (goods, printerName, copies, paper) =>
    filePrintJob(db, 'labels', { rows: fromJson(goods), printerName, copies, paper }),
  // Finds its own rows and gives labelRows no page, so the caller sends the search condition
  // instead of the goods.
  printAllPriceLable: (_shopId, condition, printerName, copies, paper) => {
    // kindsCondition and brandCondition are JSON text inside the JSON condition, so they are
    // parsed a second time below; barCodeListCon is used as it comes.
    const { goodsCondition = '', barCodeListCon, kindsCondition, brandCondition } = fromJson(condition);
    const rows = labelRows(db, {
      text: goodsCondition,
      barCodes: barCodeListCon ?? null,
      kindIds: listIn(kindsCondition),
      brandIds: listIn(brandCondition),
    });
    return filePrintJob(db, 'labels', { rows, printerName, copies, paper });
  },
});
