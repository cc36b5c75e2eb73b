/** A sale that was left unpaid: what is known of its customer's money, and the dialog that takes or books it. */
import type { Member } from '@/backend/contract/member';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { type Answer, answerTo, reasonOf } from '@/core/calls/backend';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import type { DocumentKind } from '@/services/payments/document-kinds';
import { queryMsMemberById } from '@/services/people/current-member';
import { chargeOf, type SecondPayment, takeFound } from '@/view/pay/later/second-payment';
import {
  askAboutFirst,
  type FirstPayment,
  type FoundPayment,
  headOf,
  type Verdict,
} from '@/view/pay/later/unfinished-payment';
import { askAboutCharge } from '@/view/pay/online/charge';
import { openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog, PayScreen } from '@/view/pay/pay-screen';
import { type DocumentHolder, endedInRecords, isLocked, type SentDocument } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';

export interface OpenSale extends SaleKind {
  detail: StoredSaleDetail;
  salesNo: string;
  /** What the till has sent for it itself. */
  holder: DocumentHolder;
  /** The store has changed it. */
  done(): void;
}

/** What is done differently for a sale of its own and for that of an exchange. */
export interface SaleKind {
  kind: DocumentKind;
  /** Why its money isn't even looked for; null where nothing stands against it. */
  barred(): string | null;
  /** A brand's coupon has paid: the cashier isn't asked whether his customer has. */
  paidByCoupon: boolean;
  /** Money that is found is booked at once, whatever the cashier has said. */
  booksAtOnce: boolean;
  /** As it is paid by what was sent or found. */
  document(member: Member | null): SecondPayment;
  /** As it is paid anew. Null: it can't be, and the cashier knows why. */
  newPayment(member: Member | null): Promise<SecondPayment | null>;
  payScreen(document: SecondPayment, first: FirstPayment, firstIsOver: boolean): PayScreen;
  /** It is paid: slips, records and notices. */
  paid(sent: SentDocument): void;
  cancel(): Answer<unknown>;
  texts: {
    /** There is no such record, or nothing of it is to pay. */
    notUnpaid: string;
    askToCancel: string;
    cancelled: string;
  };
}

export const warn = (text: string, more: BoxOptions = {}) =>
  showBox({ title: '操作提示', text, kind: 'warning', ...more }).answer;

/** The first refusal is told, and ends the walk. */
export async function allAgree(...checks: (() => string | null)[]): Promise<boolean> {
  for (const check of checks) {
    const refusal = check();
    if (refusal === null) continue;
    await warn(refusal);
    return false;
  }
  return true;
}

/** Only the till that sold may finish a sale. */
export const isFromHere =
  ({ salesNo }: OpenSale, purpose: 'repeat' | 'cancel') =>
  (): string | null =>
    reasonOf(answerTo(['com.qom.pos.goods.GoodsBaseUtils', 'checkSamePosSales', salesNo, purpose]));

export type KnownMoney =
  /** It only has to be booked, or saved with the sale where the till has taken it itself. */
  | { end: 'taken'; found?: FoundPayment }
  /** `begun`: by the till itself, so that only this payment can go on. */
  | (Extract<Verdict, { end: 'open' }> & { begun?: true })
  | Exclude<Verdict, { end: 'paid' | 'open' }>
  | { end: 'unread' };

const firstOf = ({ salesNo, kind }: OpenSale): FirstPayment => ({
  no: salesNo,
  booking: () => headOf(kind, salesNo),
});

/** What the till was charging itself comes before the payment with which the sale was saved. */
export async function askAboutMoney(sale: OpenSale): Promise<KnownMoney> {
  const { holder, document } = sale;
  const { sent } = holder;
  if (sent?.online.uncertain) {
    const refusal = await askAboutCharge(sent, chargeOf(document(null)));
    if (refusal && sent.online.uncertain) return { end: 'open', text: refusal.text, begun: true };
    if (refusal) holder.sent = null;
  }
  if (holder.sent?.online.confirmed) return { end: 'taken' };
  const first = await askAboutFirst(firstOf(sale));
  if (!first) return { end: 'unread' };
  const { verdict, lines } = first;
  return verdict.end === 'paid' ? { end: 'taken', found: { lines, payment: verdict.payment } } : verdict;
}

/** Null: he doesn't exist, or nobody answers. Then nothing of his can pay. */
export function memberOf({ detail }: OpenSale): Member | null {
  const { memberId } = detail.goodssales;
  const member = memberId ? queryMsMemberById(memberId) : null;
  if (memberId && !member) warn('会员信息有误,请核对订单！');
  return member ?? null;
}

/** With a payment that was found the dialog can only book it. */
export function openPayment(sale: OpenSale, opening: Opening = {}): PayDialog | null {
  const { salesNo, holder, done } = sale;
  const { found, firstIsOver = false, document = sale.document(memberOf(sale)) } = opening;
  const paid = () => {
    endedInRecords.set(salesNo, 'paid');
    sale.paid(holder.sent!);
    done();
  };
  const pay = openPayDialog(sale.payScreen(document, firstOf(sale), firstIsOver), document, { paid });
  if (pay && found) takeFound(pay, found);
  return pay;
}

interface Opening {
  found?: FoundPayment;
  /** Nobody can pay any more as it was agreed when the sale was saved. */
  firstIsOver?: boolean;
  document?: SecondPayment;
}

/** Nothing is left to ask the cashier: what was sent or found is finished at once. */
export async function finishPayment(sale: OpenSale, found?: FoundPayment): Promise<void> {
  const pay = openPayment(sale, { found });
  if (pay) await settlePayment(pay);
}

/** Money was taken, or the sale was saved without an answer: it only goes on. */
export const onlyGoesOn = ({ holder }: OpenSale): boolean =>
  isLocked(holder) && !holder.sent!.online.uncertain;
