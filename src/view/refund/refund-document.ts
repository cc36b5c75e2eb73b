/** An order or a delivery's bill is given up: all that was paid for it goes back, and no goods of a sale with it. */
import { GOODS, SEND_HOME } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { answerTo } from '@/core/calls/backend';
import type { DocumentKind } from '@/services/payments/document-kinds';
import { expiredBooks } from './confirm-checks';
import { openRefund } from './open-refund';
import type { OnlineRefundKind, RefundScreen } from './refund';
import { refundHolderOf } from './refund-holder';
import type { RoundedAmount } from './refund-rounding';

export interface PaidDocument
  extends Pick<RefundScreen, 'routes' | 'question' | 'save' | 'look' | 'done'>,
    Partial<Pick<RefundScreen, 'before' | 'checks' | 'refused'>> {
  no: string;
  /** Says in which records the refund is finished. */
  kind: DocumentKind;
  member: Member | null;
  /** What was paid for it, and what rounding had changed of that. */
  paid: RoundedAmount;
  online: Omit<OnlineRefundKind, 'isWhole'>;
}

/** Opens the refund, or goes on with the one that was sent. */
export const refundDocument = (document: PaidDocument): Promise<void> =>
  openRefund(
    {
      sale: null,
      document: { kind: document.kind, no: document.no },
      scale: 'FULL',
      lines: [],
      codes: {},
      member: document.member,
      guide: null,
    },
    screenOf(document),
  );

const screenOf = ({ no, paid, online, before = [], checks = [], ...own }: PaidDocument): RefundScreen => ({
  ...own,
  name: '退款单',
  holder: refundHolderOf(no),
  amount: () => paid,
  payLines: () => answerTo([GOODS, 'queryGoodsSalesPayForRefund', no]),
  paidIn: (_, money) => answerTo([SEND_HOME, 'calculateChangeMoney', no, 'memberpay', String(money)]),
  before,
  asksReason: false,
  tooSoon: '退款中，请勿重复操作',
  checks: [expiredBooks, ...checks],
  online: { ...online, isWhole: (_, { trade }) => trade?.isPartOfPayment === false },
});
