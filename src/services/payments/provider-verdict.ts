/** What the payment provider's answer says of the money, to the shop or back to the customer. */
import type { ProviderAnswer } from '@/backend/contract/pay-ment';

export type Verdict =
  | 'taken'
  /** No money has moved, and none will any more. */
  | 'notTaken'
  /** It may still go through. */
  | 'open'
  /** He answers, and says nothing of the money. */
  | 'untold';

type Told = ProviderAnswer | null | undefined;

/** The bank has it, and takes its time. */
export const isAtBank = (answer: Told): boolean => ['2', '3'].includes(String(answer?.payStatus));

export const mayStillComplete = (answer: Told): boolean =>
  String(answer?.payStatus) === '0' || isAtBank(answer);

/** A refund's `payStatus` alone is enough to tell that it has failed. */
export function verdictOf(answer: Told, money: 'payment' | 'refund' = 'payment'): Verdict {
  if (answer?.trxstatus === '0000') return 'taken';
  if (mayStillComplete(answer)) return 'open';
  return answer?.trxstatus || (money === 'refund' && answer?.payStatus) ? 'notTaken' : 'untold';
}
