import type { JsonBack, JsonText } from './json-text';
import type { PrinterListAnswer } from './print-jobs';

/** Goods as their shelf label shows them. Rows travel back whole, with what was edited. */
export interface LabelRow {
  id: string;
  barCode: string;
  goodsName: string;
  spec: string;
  unit: string;
  salesPrice: number;
  /** @otherwise salesPrice */
  memberPrice: number;
}

/** Which goods get a label; conditions that were never set are absent. */
export interface LabelCondition {
  /** A barcode or a name. */
  goodsCondition?: string;
  barCodeListCon?: string[];
  kindsCondition?: JsonText<string[]>;
  brandCondition?: JsonText<string[]>;
}

export interface PrintPriceLabelUtils {
  /** Pages count from 0. */
  queryPrintGoodsInfos(
    shopId: string,
    goodsCondition: string,
    barCodes: JsonText<string[]> | null,
    kindIds: JsonText<string[]> | null,
    brandIds: JsonText<string[]> | null,
    page: number,
    size: number,
  ): LabelRow[];
  queryScanPrintGoods(shopId: string, goodsCondition: string): LabelRow | null;
  getPrinterList(): PrinterListAnswer;
  printPriceLable(
    goods: JsonBack<LabelRow[]>,
    printerName: string,
    copies: number,
    labelType: string,
  ): unknown;
  printAllPriceLable(
    shopId: string,
    condition: JsonText<LabelCondition>,
    printerName: string,
    copies: number,
    labelType: string,
  ): unknown;
}
