/** Where posters and labels come out, and on what. Sizes are plain names or have a code beside them. */

import { toJson } from '@/backend/contract/json-text';
import type { PaperKind, PrinterList } from '@/backend/contract/print-jobs';

const POSTER_SIZES: PaperKind[] = [
  { name: 'A4 海报', code: 'A4' },
  { name: 'A5 海报', code: 'A5' },
  { name: 'A6 台卡', code: 'A6' },
];

export const POSTER_PRINTERS: PrinterList = {
  printerNameList: ['办公室激光打印机', '服务台彩色打印机'],
  presetMakeups: toJson(POSTER_SIZES),
};

export const LABEL_PRINTERS: PrinterList = {
  printerNameList: ['标价签打印机', '服务台彩色打印机'],
  presetTpls: toJson<PaperKind[]>(['标准标价签 70×38mm', '会员标价签 70×38mm', '冷柜标价签 60×30mm']),
};
