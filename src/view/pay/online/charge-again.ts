/** A phone payment has failed, and the customer's phone is to pay for the same document once more. */

import { toJson } from '@/backend/contract';
import { GLOBAL, GOODS } from '@/backend/contract/classes';
import type { SalesInfo } from '@/backend/contract/settlement';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { agreesTo } from '@/core/screen/message-boxes';
import { inLine, type Refusal } from '../pay-screen';
import { payWayText } from '../payment-figures';
import type { SentDocument } from '../sent-document';

/** Null: the phone may be charged. `check` is asked last: what speaks against this document. */
export async function chargeAgainRefusal(check: () => Answer<unknown> | null): Promise<Refusal | null> {
  const room = answerTo([GLOBAL, 'isHaveFreeSpace']);
  if (room.end !== 'done') return inLine(refusalIn(room));
  const text = '是否继续重新支付';
  if (!(await agreesTo({ title: '操作提示', text, kind: 'warning', cancel: '取消' }))) return inLine('');
  const checked = check();
  return checked === null || checked.end === 'done' ? null : inLine(refusalIn(checked));
}

/** Several ways must still fit together; `figures` is what the document says of itself beside them. */
export function waysFit({ payment }: SentDocument, figures: Partial<SalesInfo> = {}): Answer<unknown> | null {
  if (typeof payment.paytype === 'string') return null;
  const info = {
    memberId: payment.member?.id ?? '',
    memberNo: payment.member?.no ?? '',
    realPay: payment.total,
    receivedMoney: payment.receivedMoney,
    salesMemberPoint: payment.points,
    receivePaymentDefList: payment.receipts,
    ...figures,
  };
  const call = [GOODS, 'checkGoodsSalesPay'] as const;
  return answerTo([...call, true, toJson(info), payWayText(payment)]);
}
