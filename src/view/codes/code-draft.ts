/** A row of the screen's list while its codes are being entered. */
import { reactive } from 'vue';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { checkValidSecurityCode, splitSecurityCode } from '@/services/goods/security-codes';
import { type CodePart, noCode } from './code-rows';
import type { CodeScreen } from './code-screen';

export interface CodeDraft {
  readonly stored: SecurityCodeRow;
  readonly row: SecurityCodeRow;
  /** What stands in the fields; it counts once it has been taken. */
  readonly typed: Record<CodePart, string>;
  /** To be taken away together with others. */
  readonly chosen: { yes: boolean };
}

/** What the fields held when they were last taken. */
export const textsOf = ({ seriesNumber = '', inputCode, securityCode }: SecurityCodeRow) => ({
  seriesNumber,
  // Of goods that the supplier's system knows another number is kept than the code that was scanned.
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
export function take({ row, typed }: CodeDraft, { split, checkType }: CodeScreen): BoxOptions | null {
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

/** As if the text had never been in the field. */
export function putBack({ row, typed }: CodeDraft, before: SecurityCodeRow): void {
  Object.assign(row, before);
  Object.assign(typed, textsOf(row));
}
