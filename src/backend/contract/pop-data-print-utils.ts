import type { JsonBack, JsonText } from './json-text';
import type { PrinterListAnswer } from './print-jobs';

/** What a poster says of one of the goods. Rows travel back whole, with what was edited. */
export interface PosterRow {
  id: string;
  /** With which list it came from the back office. */
  importNo: string;
  popName: string;
  barCode: string;
  goodsName: string;
  spec: string;
  salesPrice: number;
  popPrice: number;
  beginDate: string;
  endDate: string;
}

/** 0 landscape, 1 portrait. */
export type Orientation = 0 | 1;

/** The store lays the posters out, and prints them. */
export interface PosterPrinting {
  printPopData(
    rows: JsonBack<PosterRow[]>,
    printerName: string,
    copies: number,
    makeup: string,
    orientation: Orientation,
  ): unknown;
  /** Prints all that the three conditions find. */
  printAllPopData(
    importNo: string,
    goodsName: string,
    nameOrNo: string,
    printerName: string,
    copies: number,
    makeup: string,
    orientation: Orientation,
  ): unknown;
}

export interface PopDataPrintUtils extends PosterPrinting {
  /** Pages count from 1. */
  queryPopDataInfoList(
    importNo: string,
    goodsName: string,
    nameOrNo: string,
    page: number,
    size: number,
  ): JsonText<{ packageBody: { list?: PosterRow[] } }>;
  getPrinterList(): PrinterListAnswer;
}
