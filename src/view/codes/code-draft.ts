/** A row of the screen's list while its codes are being entered. */
import { reactive } from 'vue';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { checkValidSecurityCode, splitSecurityCode } from '@/services/goods/security-codes';
import { type CodedGoods, type CodePart, noCode, rowsFor } from './code-rows';
import type { CodeScreen } from './code-screen';

export interface CodeDraft {
  readonly stored: SecurityCodeRow;
  readonly row: SecurityCodeRow;
  /** What stands in the fields; it counts once it has been taken. */
  readonly typed: Record<CodePart, string>;
  /** Ticked, to be taken away together with others. */
  readonly chosen: { yes: boolean };
}

/** What the fields held when they were last taken. */
export const textsOf = ({ seriesNumber = '', inputCode, securityCode }: SecurityCodeRow) => ({
  seriesNumber,
  // For goods in the supplier's system the row keeps another number than the code that was scanned.
  securityCode: inputCode || securityCode || '',
});

export const draftOf = (stored: SecurityCodeRow): CodeDraft => ({
  stored,
  row: reactive({ ...stored }),
  typed: reactive(textsOf(stored)),
  chosen: reactive({ yes: false }),
});

/**
 * Each new code is cut out of its label and checked, once. Answers what the cashier is told when the store refuses it.
 * The code stays all the same: the check before the payment decides.
 */
export function take(
  { row, typed }: CodeDraft,
  { split, checkType }: Pick<CodeScreen, 'split' | 'checkType'>,
): BoxOptions | null {
  const code = typed.securityCode;
  row.seriesNumber = typed.seriesNumber;
  if (code === textsOf(row).securityCode) return null;
  Object.assign(row, noCode, { securityCode: code, inputCode: code });
  if (!code) return null;
  const cut = splitSecurityCode({ ...row, ...split });
  row.securityCode = row.inputCode = cut.code;
  const refusal = checkValidSecurityCode(row, checkType(row.goodsId));
  typed.securityCode = textsOf(row).securityCode;
  return cut.refusal ?? refusal;
}

/** The goods whose label was scanned. A label ends in the code of one piece, and names the barcode before that. */
export const goodsOnLabel = <Goods extends { barCode?: string }>(
  goods: readonly Goods[],
  label: string,
): Goods | undefined => {
  const parts = label.split('/').slice(0, -1);
  return goods.find(({ barCode }) => barCode && parts.includes(barCode));
};

/** A row with the code on the label. A code that the store refuses stays all the same, as one that was entered does. */
export function rowFromLabel(
  goods: CodedGoods,
  label: string,
  screen: Pick<CodeScreen, 'split' | 'checkType'>,
): SecurityCodeRow {
  const draft = draftOf(rowsFor({ ...goods, ...noCode }, 1, [])[0]!);
  draft.typed.securityCode = label;
  const refusal = take(draft, screen);
  if (refusal) showBox(refusal);
  return { ...draft.row };
}

/** As if the text had never been in the field. */
export function putBack({ row, typed }: CodeDraft, before: SecurityCodeRow): void {
  Object.assign(row, before);
  Object.assign(typed, textsOf(row));
}
