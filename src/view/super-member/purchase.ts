/** What a member buys: grade, coupon and guide, made whole when he pays. Until then they are chosen one by one. */
import { MEMBERSHIPS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { MemberTicket } from '@/backend/contract/member-ticket';
import type {
  SuperMemberGrade,
  SuperMemberInstance,
  SuperMemberSaleType,
} from '@/backend/contract/ms-super-member-util';
import type { SettlementResult } from '@/backend/contract/settlement';
import { type Answer, answerTo } from '@/core/calls/backend';
import type { Money } from '@/services/money';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { type DocumentHolder, holderOf, keepAttempt, type SentDocument } from '@/view/pay/sent-document';

export interface Purchase {
  kind: SuperMemberSaleType;
  grade: SuperMemberGrade;
  /** The coupon as the store has applied it. */
  coupon: MemberTicket | null;
  guide: GuideRecord;
  /** The shop for which a telesales till sells. */
  salesDepartId?: string;
}

export interface Choice {
  grade: SuperMemberGrade | null;
  coupon: MemberTicket | null;
  guide: GuideRecord | null;
}

export const nothingChosen = (): Choice => ({ grade: null, coupon: null, guide: null });

/** What coupons leave of the price. */
export const priceOf = ({ grade, coupon }: Pick<Choice, 'grade' | 'coupon'>): Money =>
  Math.max(0, (grade?.gradePrice ?? 0) - Number(coupon?.money ?? 0));

/** The store has worked out the coupon for the grade before, so another grade drops it. */
export const withGrade = ({ guide }: Choice, grade: SuperMemberGrade | null): Choice => ({
  grade,
  coupon: null,
  guide,
});

/** The grades that can be chosen, and what their member has. */
interface Offer {
  /** Empty where they are for everybody. */
  memberId: string;
  grades: SuperMemberGrade[];
  owned: SuperMemberInstance[];
}

export const noOffer = (memberId = ''): Offer => ({ memberId, grades: [], owned: [] });

export function gradesOnSale(): Answer<Offer> {
  const answer = answerTo([MEMBERSHIPS, 'queryMsSupperMember']);
  return answer.end === 'done' ? { ...answer, data: { ...noOffer(), grades: answer.data ?? [] } } : answer;
}

/** An answer without data leaves the grades that were shown before, with the member whose they are. */
export function gradesToRenew(memberId: string, before: Offer): Answer<Offer> {
  const answer = answerTo([MEMBERSHIPS, 'queryRenewSuperMemberInfo', memberId]);
  if (answer.end !== 'done') return answer;
  const { data } = answer;
  const offer = data
    ? { memberId, grades: data.superMemberList, owned: [data.msMemberSuperInfo].flat() }
    : { ...before, owned: [] };
  return { ...answer, data: offer };
}

/** The payment carries the purchase as the record of what is paid. */
export const purchaseOf = ({ payment }: Pick<SentDocument, 'payment'>): Purchase =>
  payment.header as Purchase;

/** `validTime`: first and last day of a membership that begins at once. */
export type SavedPurchase = SettlementResult & { validTime?: string | null };

/** Each member has one open purchase, whichever screen has begun it. */
export const purchaseHolder = (memberId: string): DocumentHolder =>
  holderOf({ kind: 'superMember', id: memberId });

/**
 * Hands a saved purchase over to the records, where it goes on by its number, so that the member may buy another. Where
 * that can't be written to the disk it stays with him: an open payment must outlive a restart.
 */
export function leaveToRecords(holder: DocumentHolder): string | undefined {
  const { sent } = holder;
  const no = sent?.saved?.salesNo;
  if (!sent || !no) return undefined;
  const left = { ...sent, account: undefined, payment: { ...sent.payment, documentNo: no } };
  if (keepAttempt(left, 'superMember')) {
    holderOf(no).sent = left;
    holder.sent = null;
  }
  return no;
}

/** The purchases that this till has begun and not finished, also before a restart. */
export const unfinishedPurchases = (): SentDocument[] =>
  paymentAttempts.entries().flatMap(({ kind, document }) => {
    const { account } = document as SentDocument;
    return (kind === 'superMember' && account && purchaseHolder(account.id).sent) || [];
  });
