/** The printers of the store's machine, and what somebody has chosen for a job. */
import type { PaperKind, PrinterList } from '@/backend/contract/print-jobs';
import { formatErrorInfo, nodeAjaxLater } from '@/core/calls/backend';
import { isRecord } from '@/core/is-record';
import type { PrintChoice, PrintKind } from './print-kind';

interface Paper {
  name: string;
  code: string;
}

export interface Printers {
  names: string[];
  papers: Paper[];
}

export const parsed = (value: unknown): unknown => {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return null;
  }
};

const listOf = <T>(value: unknown): T[] => {
  const list = parsed(value);
  return Array.isArray(list) ? list : [];
};

/** The list stands in the answer's data, as record or text, or beside them. */
export function printersIn(
  reply: { data?: unknown; jsonMap?: unknown },
  papersOf: PrintKind['paper']['list'],
): Printers | null {
  const data = parsed(reply.data);
  const places = [reply.jsonMap, isRecord(data) ? data.jsonMap : null, data].map(parsed);
  const list = places.find((place) => isRecord(place) && 'printerNameList' in place) as
    | Partial<PrinterList>
    | undefined;
  if (!list) return null;
  return {
    names: listOf<string>(list.printerNameList),
    papers: listOf<PaperKind>(list[papersOf]).map((paper) =>
      typeof paper === 'string' ? { name: paper, code: paper } : paper,
    ),
  };
}

/** The printers, or why there are none. */
export const askForPrinters = ({ printersOf, paper }: PrintKind): Promise<Printers | string> =>
  new Promise((resolve) =>
    nodeAjaxLater([printersOf, 'getPrinterList'], (reply) => {
      if (reply?.result !== 'success') resolve(formatErrorInfo(reply?.info) || '门店系统没有回应');
      else resolve(printersIn(reply, paper.list) ?? '没有查找到数据');
    }),
  );

/** Only the first thing that is missing. */
export function choiceRefusal({ printerName, copies, paper }: PrintChoice, kind: PrintKind): string | null {
  if (!printerName) return '请选择打印机';
  if (!copies) return '请输入需要打印的份数';
  return paper ? null : kind.paper.lacking;
}
