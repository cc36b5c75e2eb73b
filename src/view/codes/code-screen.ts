import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { CodeRules } from './code-faults';

/** What a screen that asks for codes tells the dialog. */
export interface CodeScreen {
  /** The dialog's element id. */
  name: string;
  /** A row for each unit; what isn't needed now is locked. */
  units(goodsId: string): { all: number; needed: number };
  /** How the store is to look at a code: "1" for a sale. */
  checkType(goodsId: string): string;
  /** The earlier sale by which the codes of returned goods are cut out of their labels. */
  split: { salesId: string; businessType: string } | null;
  rules: CodeRules;
  /** What else speaks against the codes of these goods, once none stands twice. */
  refusal?(goodsId: string, rows: readonly SecurityCodeRow[]): string | null;
  /** Whether a scanned text is the next goods for the cart, and no code of these. Left out where no cart waits. */
  isForCart?(code: string, goodsId: string): boolean;
  saved(goodsId: string, rows: SecurityCodeRow[]): void;
  /** Takes the units of these rows away, as they stand in the screen's list. Null: rows go, quantities stay. */
  removeUnits: ((rows: SecurityCodeRow[]) => Promise<boolean>) | null;
}
