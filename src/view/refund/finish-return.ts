/**
 * After the customer has his money: slip, drawer and records. One that fails stops neither the others nor the return.
 */
import { attempt } from '@/core/attempt';
import { setting } from '@/core/settings';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { proofWays } from '@/global/member-proof/proof-uses';
import { fileProof } from '@/global/member-proof/proofs';
import { rememberReturn } from './confirm-checks';
import { pointsTakenBack, tellRefusal } from './opening-checks';
import type { SentRefund } from './refund';
import { type PrintedPoints, printRefund, returnSlip } from './refund-slip';

export function finishReturn(sent: SentRefund): void {
  const { payment, saved } = sent;
  const { member } = payment.refund;
  const { salesNo, salesDate } = saved!;
  console.log(`退货成功: salesId=${salesNo}`);
  attempt('退货时间', () => rememberReturn(payment));
  attempt('授权记录', () => addSalesGrantPermissionsRecord('refund', salesNo));
  attempt('认证记录', () => {
    if (!member || proofWays('msReturnGooods', member).length === 0) return;
    fileProof(member, { businessType: 'refundSales', businessNo: salesNo, businessDate: salesDate });
  });
  attempt('打印', () => printRefund(sent, returnSlip(sent, pointsAfter(sent))));
}

/** The member's points after the return, as the store counts them: those that he had paid with are his again. */
function pointsAfter({ payment: { refund } }: SentRefund): PrintedPoints {
  if (!setting('usePosPointLimit') || !refund.member) return undefined;
  const answer = pointsTakenBack(refund, true);
  if (answer.end === 'failed') tellRefusal(answer.refusal);
  if (answer.end === 'failed' || !answer.points) return undefined;
  const { remainPointAmount, refundPointAmount } = answer.points;
  return { memberPoint: -refundPointAmount, memberPointTotal: remainPointAmount - refundPointAmount };
}
