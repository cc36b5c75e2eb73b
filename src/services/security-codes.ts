/** Serial and anti-counterfeit codes of single pieces: cut out of a scanned label, and checked. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { CheckedCode } from '@/backend/contract/goods-sales-detail-extend-utils';
import { type BackendReply, formatErrorInfo, nodeAjax } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';

/** "1": the supplier's system knows the goods, and its codes come from the input. */
const isLinked = (row: SecurityCodeRow) => row.useSrmFlag === '1';

/** The code within what was scanned; unchanged when it can't be cut, which the cashier is told. */
export function splitSecurityCode(row: SecurityCodeRow): string {
  const scanned = (isLinked(row) ? row.inputCode : row.securityCode) ?? '';
  if (!scanned) return '';
  const { tenantId = '', goodsId, specialBottomCode = '', salesId = '', businessType = '' } = row;
  let code = scanned;
  nodeAjax(
    [
      'com.qom.pos.goods.GoodsLogisticsCodeUtils',
      'splitSecurityCode',
      tenantId,
      goodsId,
      scanned,
      specialBottomCode,
      salesId,
      businessType,
    ],
    {
      success: ({ data }) => {
        code = data ?? scanned;
      },
      error: ({ info, data }) =>
        showBox({ title: '操作提示', text: formatErrorInfo(info), kind: data ? 'warning' : 'error' }),
      // The code stays as it was scanned; the check before the payment looks at it again.
      unreachable: console.error,
    },
  );
  return code;
}

/**
 * Checks a row's code and takes over the numbers that the supplier's system gives back. The cashier is told of a
 * refusal; the row goes on with what it has.
 */
export function checkValidSecurityCode(row: SecurityCodeRow, checkType: string): void {
  const { goodsId, securityCode } = row;
  if (!securityCode) return;
  Object.assign(row, { newSeriesNumber: '', newSecurityCode: '' });

  const takeOver = (answer: CheckedCode | null | undefined) => {
    if (!isLinked(row)) return;
    row.newSeriesNumber = answer?.newSeriesNumber || securityCode;
    row.securityCode = row.newSeriesNumber;
    if (answer?.newSecurityCode) row.newSecurityCode = answer.newSecurityCode;
  };
  const accept = ({ data, info }: BackendReply<unknown>) => {
    const answer = data as CheckedCode | null;
    takeOver(answer);
    if (answer?.verifyMode === 'WEAK')
      showBox({ title: '操作提示', text: formatErrorInfo(info), kind: 'warning' });
  };
  nodeAjax(
    [
      'com.qom.pos.goods.GoodsSalesDetailExtendUtils',
      'checkValidBottomCode',
      goodsId,
      securityCode,
      checkType,
    ],
    {
      alert: true,
      success: accept,
      callback: accept,
      error: ({ data, info }) => {
        console.error(info);
        takeOver(data as CheckedCode | null);
      },
      unreachable: console.error,
    },
  );
}
