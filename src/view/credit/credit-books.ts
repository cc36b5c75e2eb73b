/** What a member has taken on credit: he and his books come with one answer, and only together. */
import { MEMBERS } from '@/backend/contract/classes';
import type {
  CreditAcct,
  CreditAcctOrder,
  CreditOrderLine,
  CreditRepaymentLog,
} from '@/backend/contract/credit-orders';
import type { Member } from '@/backend/contract/member';
import { showBox } from '@/core/screen/message-boxes';
import { mayRepayCredit } from '@/global/credit-reminder';
import { askStore } from '@/view/records/ask-store';
import type { RecordFilter, RecordScreen } from '@/view/records/record-list';

export interface CreditMember {
  /** Null: nobody knows whose the books are, so nothing of them can be repaid. */
  member: Member | null;
  books: CreditAcct[];
}

/** A book that the store knows by its id. */
export interface CreditBook extends CreditAcct {
  id: string;
  member: Member | null;
}

/** Null: nothing came, and the cashier was told why. */
export function findCredit(memberId: string | null, condition: string | null): CreditMember | null {
  if (!mayRepayCredit()) return null;
  const found = askStore(
    null,
    [MEMBERS, 'getMsMemberHaveCreditAcct', memberId, condition],
    (data) => data && { member: data.msMember ?? null, books: data.creditAcctList ?? [] },
  );
  if (found && !found.member) showBox({ text: '查无此会员', kind: 'warning' });
  return found;
}

interface CreditOrder {
  order: CreditAcctOrder;
  lines: CreditOrderLine[];
}

export const ordersOf = ({ id }: CreditBook): RecordScreen<CreditAcctOrder, CreditOrder, RecordFilter> => ({
  query: () =>
    askStore(null, [MEMBERS, 'getMsMemberCreditAcctOrder', id], (data) => data?.creditAcctOrderList ?? []),
  idOf: (order) => order.id,
  detail: (order) =>
    askStore(null, [MEMBERS, 'getMsMemberCreditAcctOrderDetail', order.salesId, order.orderType], (data) => ({
      order,
      lines: data?.creditAcctOrderDetailList ?? [],
    })),
});

export const repaymentsOf = ({
  id,
}: CreditBook): RecordScreen<CreditRepaymentLog, CreditRepaymentLog, RecordFilter> => ({
  query: () =>
    askStore(null, [MEMBERS, 'getCreditRepaymentLogList', id], (data) => data?.creditRepaymentLogList ?? []),
  idOf: ({ billId, salesId }) => `${billId} ${salesId}`,
  // A row is whole by itself.
  detail: (repayment) => repayment,
});
