/** What is printed from a list of goods: posters and shelf labels are one record each, and the screen knows neither. */
import type { POSTERS, PRICE_LABELS } from '@/backend/contract/classes';
import type { UseableShop } from '@/backend/contract/login-control';
import type { Orientation } from '@/backend/contract/pop-data-print-utils';
import type { PrinterList } from '@/backend/contract/print-jobs';
import type { Answer } from '@/core/calls/backend';
import { namesOf, type Picked } from '@/services/goods/kinds-and-brands';

/** As the store gave it. It travels back whole, with its marks and what was edited. */
export interface PrintRow {
  id: string;
  barCode: string;
  checked?: boolean;
  /** Fields by their names, and `edit_` before the name of a field that is being edited. */
  [field: string]: unknown;
}

export interface Column {
  field: string;
  title: string;
  /** Its share of the width. */
  width: number;
  /** Whole money units. */
  isMoney?: true;
  isEditable?: boolean;
}

export interface Conditions {
  texts: Record<string, string>;
  kinds: Picked[];
  brands: Picked[];
  /** From an imported list. */
  barCodes: string[];
  shop: UseableShop | null;
}

/** What the printer dialog asks for. */
export interface PrintChoice {
  printerName: string;
  copies: number;
  paper: string;
  orientation: Orientation;
}

export interface PrintKind {
  title: string;
  /** What one row stands for. */
  rowName: string;
  columns(): Column[];
  /** The text conditions by name, as they are read. Scans go into the first. */
  texts: Record<string, string>;
  /** Only goods are narrowed by kinds, brands and imported codes, and scanned one by one into a list of their own. */
  scan?: (code: string, conditions: Conditions) => Promise<Answer<PrintRow | null>>;
  /** Why nothing can be looked for or printed at this moment. */
  refusal?: (conditions: Conditions) => string | null;
  /** The shops among which the operator has to choose; null where there is no choice. */
  shops?: () => UseableShop[] | null;
  /** A search without a condition lists everything; otherwise it is refused. */
  listsAll: boolean;
  /** The number of the first page. */
  firstPage: 0 | 1;
  query(conditions: Conditions, page: number, size: number): Promise<Answer<PrintRow[]>>;

  noneTicked: string;
  paper: { title: string; lacking: string; list: Exclude<keyof PrinterList, 'printerNameList'> };
  /** Portrait can be chosen. */
  turns: () => boolean;
  /** What the cashier reads meanwhile. */
  busy: string;
  printersOf: typeof POSTERS | typeof PRICE_LABELS;
  printTicked(rows: PrintRow[], choice: PrintChoice): Promise<Answer<unknown>>;
  printAll(conditions: Conditions, choice: PrintChoice): Promise<Answer<unknown>>;
}

export const newConditions = ({ texts }: PrintKind): Conditions => ({
  texts: Object.fromEntries(Object.keys(texts).map((name) => [name, ''])),
  kinds: [],
  brands: [],
  barCodes: [],
  shop: null,
});

/** A condition that isn't typed, as it is read; taking it away is one press. */
interface ChosenCondition {
  name: 'kinds' | 'brands' | 'barCodes';
  text: string;
}

export const chosenConditions = ({ kinds, brands, barCodes }: Conditions): ChosenCondition[] =>
  (
    [
      { name: 'kinds', text: kinds.length > 0 ? `分类：${namesOf(kinds)}` : '' },
      { name: 'brands', text: brands.length > 0 ? `品牌：${namesOf(brands)}` : '' },
      { name: 'barCodes', text: barCodes.length > 0 ? `导入的 ${barCodes.length} 个条码` : '' },
    ] as const
  ).filter(({ text }) => text);

/** All of them, for whoever is about to print what they find. */
export const conditionTexts = ({ texts }: PrintKind, conditions: Conditions): string[] => [
  ...Object.entries(conditions.texts).flatMap(([name, text]) => (text ? `${texts[name]}：${text}` : [])),
  ...chosenConditions(conditions).map(({ text }) => text),
];
