/** Serial and anti-counterfeit codes of single pieces: cut out of a scanned label, and checked. */
import { CODES, LOGISTICS_CODES } from '@/backend/contract/classes';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { CheckedCode } from '@/backend/contract/goods-sales-detail-extend-utils';
import { answerTo, refusalIn, type Undone } from '@/core/calls/backend';
import { type BoxKind, type BoxOptions, warn } from '@/core/screen/message-boxes';

/** "1": the supplier's system knows the goods, and its codes come from the input. */
const isLinked = (row: SecurityCodeRow) => row.useSrmFlag === '1';

/** The code within what was scanned; unchanged when it can't be cut, with what the cashier is to be told of it. */
export function splitSecurityCode(row: SecurityCodeRow): { code: string; refusal: BoxOptions | null } {
  const scanned = (isLinked(row) ? row.inputCode : row.securityCode) ?? '';
  if (!scanned) return { code: '', refusal: null };
  const { tenantId = '', goodsId, specialBottomCode = '', salesId = '', businessType = '' } = row;
  const answer = answerTo([
    LOGISTICS_CODES,
    'splitSecurityCode',
    tenantId,
    goodsId,
    scanned,
    specialBottomCode,
    salesId,
    businessType,
  ]);
  if (answer.end === 'refused')
    return { code: scanned, refusal: refusalBox(answer, answer.data ? 'warning' : 'error') };
  // Without an answer the code stays as it was scanned; the check before the payment looks at it again.
  return { code: (answer.end === 'done' && answer.data) || scanned, refusal: null };
}

const refusalBox = (answer: Undone, kind: BoxKind): BoxOptions => ({
  title: '操作提示',
  text: refusalIn(answer),
  kind,
});

/**
 * Checks a row's code and takes over the numbers that the supplier's system gives back. Answers why the store refuses
 * the code; the row goes on with what it has.
 */
export function checkValidSecurityCode(row: SecurityCodeRow, checkType: string): BoxOptions | null {
  const { goodsId, securityCode } = row;
  if (!securityCode) return null;
  Object.assign(row, { newSeriesNumber: '', newSecurityCode: '' });
  const answer = answerTo([CODES, 'checkValidBottomCode', goodsId, securityCode, checkType]);
  if (answer.end === 'unknown') return null;

  const checked = answer.data as CheckedCode | null;
  if (isLinked(row)) {
    row.newSeriesNumber = checked?.newSeriesNumber || securityCode;
    row.securityCode = row.newSeriesNumber;
    if (checked?.newSecurityCode) row.newSecurityCode = checked.newSecurityCode;
  }
  if (answer.end === 'refused') return refusalBox(answer, 'error');
  if (checked?.verifyMode === 'WEAK') warn(answer.info);
  return null;
}
