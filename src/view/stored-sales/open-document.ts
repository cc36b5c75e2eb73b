/** A document that was left unpaid: what is known of its customer's money, and the dialog that takes or books it. */
import { GLOBAL, GOODS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { type Answer, answerLater, answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { documentKinds } from '@/services/payments/document-kinds';
import { queryMsMemberById } from '@/services/people/current-member';
import { knownLater } from '@/services/sent-once';
import { holdsItsCash, sentParts, storedParts } from '@/view/pay/later/cash-beside-phone';
import { type LaterPaid, takeFound } from '@/view/pay/later/second-payment';
import {
  askAboutFirst,
  type FirstPayment,
  type FoundPayment,
  onlineLine,
  type PaymentEnd,
  payLinesOf,
  phoneInRecords,
} from '@/view/pay/later/unfinished-payment';
import { askAboutCharge } from '@/view/pay/online/charge';
import { onlyCustomerKnows } from '@/view/pay/online/online-payment';
import { currentPayDialog, openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog, PayScreen, PayStep } from '@/view/pay/pay-screen';
import {
  type DocumentHolder,
  endedInRecords,
  heardAsPaid,
  isLocked,
  mayBeStored,
  type SentDocument,
} from '@/view/pay/sent-document';
import { tellChange } from './repaid-sale';

/** What the questions and the dialog need of a document. Its kind says the rest. */
export interface OpenDocument extends FirstPayment {
  /** Empty where the document has no member. */
  memberId: string;
  /** What the till has sent for it itself. */
  holder: DocumentHolder;
  /** The numbers by which a cart that is kept at the cashier's may know the document. */
  inCarts?: string[];
  /** Why the cashier may not go on with it; null when he may. `inOtherWays`: without the coupon that was to pay a part. */
  mayAsk(purpose: 'repeat' | 'cancel', inOtherWays?: boolean): string | null;
  /** Whether the store lists it as paid now. Null: it doesn't say. */
  isListedAsPaid?(): boolean | null;
  /** Puts the money onto an account, once it is booked. The `header` that this needs is kept with the payment. */
  post?: PayStep;
  header?: object;
  /** The cashier is asked whether his customer has paid. */
  asksCashier: boolean;
  /** What is told where no money is found, where that isn't the usual text. */
  notFound?: string;
  /** Money that is found is booked at once, whatever the cashier has said. */
  booksAtOnce: boolean;
  /** What the cashier reads, after the way's name, before the dialog opens to book such money. */
  foundAfterAll?: string;
  /** The first payment has to be over before another one opens; otherwise each confirmation asks again. */
  firstMustBeOver: boolean;
  /** How the customer can pay once more. Null: he can't, and his first payment is only asked about. */
  payAnew: PayAnew | null;
  /** What a box tells where no phone was to pay; without it a passing notice says so. */
  noPhone?: string;
  cancel: {
    question: string;
    buttons?: { confirm: string; cancel: string };
    run(): Answer<unknown>;
    done: string;
  } | null;
  /** It is paid: slips, records and notices. */
  paid(sent: SentDocument): void;
  changed: Changed;
}

/** What its screen shows afterwards. */
export interface Changed {
  /** The customer has paid, or has his money back. */
  ended(no: string): void;
  /** It is cancelled or deleted. Without its number the store hasn't said so, and only the list can tell. */
  givenUp(no?: string): void;
}

export interface PayAnew {
  /** Run in this order before the dialog opens; the first refusal is told. */
  checks: (() => string | null)[];
  /** The payment that completes what was sent or found. */
  asSent(member: Member | null): AnotherPayment;
  /** A new payment, where it differs from `asSent`. Null: it can't be made, and the cashier knows why. */
  asNew?(member: Member | null): Promise<AnotherPayment | null>;
}

export interface AnotherPayment {
  document: LaterPaid;
  /** `firstIsOver`: the payment with which the document was saved can't go through any more. */
  screen(firstIsOver: boolean): PayScreen;
}

/** The first refusal ends the walk. */
export function firstRefusal(...checks: (() => string | null)[]): string | null {
  for (const check of checks) {
    const refusal = check();
    if (refusal !== null) return refusal;
  }
  return null;
}

/** Only the till that sold may finish a sale. */
export const otherTill = (salesNo: string, purpose: 'repeat' | 'cancel') => (): string | null =>
  refusalIn(answerTo([GOODS, 'checkSamePosSales', salesNo, purpose]));

export const noRoomOnDisk = (): string | null => refusalIn(answerTo([GLOBAL, 'isHaveFreeSpace']));

export type KnownMoney =
  /** The money only has to be booked, or saved with the document where the till has taken it itself. */
  | { end: 'taken'; found?: FoundPayment }
  /** `begun`: by the till itself, so that only this payment can go on. */
  | (Extract<PaymentEnd, { end: 'open' }> & { way: string; begun?: true })
  | (Extract<PaymentEnd, { end: 'unpaid' }> & { way: string })
  | { end: 'none'; lacksLines: boolean }
  | { end: 'unread' };

/** Asks first about what the till was charging itself, then about the payment with which the document was saved. */
export async function askAboutMoney(document: OpenDocument): Promise<KnownMoney> {
  const { holder, payAnew } = document;
  const { sent } = holder;
  if (sent?.online.uncertain) {
    const refusal = await askAboutCharge(sent);
    const way = sent.online.payWay;
    if (refusal && sent.online.uncertain)
      return {
        end: 'open',
        text: refusal.text,
        way,
        begun: true,
        onlyCustomerKnows: onlyCustomerKnows(sent),
      };
    // What was sent isn't forgotten: the cash beside the phone may still be in the drawer.
    if (refusal) sent.refused = true;
    // Nobody could pay it anew, so this was the payment with which it was saved.
    if (refusal && !payAnew) return { end: 'unpaid', text: refusal.text, way };
  }
  const { online, found } = holder.sent ?? {};
  if (online?.booked || (online?.confirmed && (payAnew || found))) return { end: 'taken' };
  if (online?.confirmed) {
    // A document that can't be paid anew is booked by the store's pay lines, or, for an account without any, as the
    // till has begun it.
    const lines = await (document.payLines?.() ?? payLinesOf(document.no));
    if (lines?.length === 0 && holder.account) return { end: 'taken' };
    return lines ? { end: 'taken', found: { lines, payment: online.confirmed } } : { end: 'unread' };
  }
  const first = await askAboutFirst(document);
  if (!first) return { end: 'unread' };
  const { verdict, lines } = first;
  // Without its lines nobody knows which part the phone was to pay, and a no to the whole sum says nothing.
  if (verdict.end === 'unpaid' && lines.length === 0 && document.asked?.payWay?.includes(','))
    return { end: 'open', text: verdict.text, way: '', onlyCustomerKnows: true };
  if (verdict.end === 'paid') return { end: 'taken', found: { lines, payment: verdict.payment } };
  if (verdict.end === 'none') return { end: 'none', lacksLines: lines.length === 0 };
  return { ...verdict, way: onlineLine(lines)?.payWay ?? '' };
}

/** The cash that was to be paid beside the phone is in the drawer; without it the document isn't paid. */
export async function holdsCash({ holder, payAnew }: OpenDocument, found?: FoundPayment): Promise<boolean> {
  const { account, sent } = holder;
  // For an account's payment that this till has sent itself, all the cash that was handed over counts: its change is
  // told once all is done.
  if (found && !(account && sent)) return holdsItsCash(storedParts(found.lines));
  const wasAsked = !found && !payAnew && (sent!.found !== undefined || sent!.online.booked);
  return wasAsked || holdsItsCash(sentParts(sent!.payment));
}

/** Null: there is no such member, or nobody answers. Then none of his money can pay. */
export function memberOf({ memberId }: OpenDocument): Member | null {
  const member = memberId ? queryMsMemberById(memberId) : null;
  if (memberId && !member) warn('会员信息有误,请核对订单！');
  return member ?? null;
}

/** With a payment that was found the dialog can only book it. */
export function openPayment(
  open: OpenDocument,
  { document, screen }: AnotherPayment,
  { found, firstIsOver = false }: { found?: FoundPayment; firstIsOver?: boolean } = {},
): PayDialog | null {
  const shown = screen(firstIsOver);
  // It was paid while the shop still took such money.
  if (found) shown.ways.noneAllowed = null;
  const pay = openPayDialog(shown, document, {
    paid: () => isPaid(open),
    async left() {
      await isPaidAfterAll(open);
    },
  });
  if (pay && found) takeFound(pay, found, open.kind);
  return pay;
}

export function isPaid(open: OpenDocument): void {
  markAsEnded(open, 'paid');
  open.paid(open.holder.sent!);
  open.changed.ended(open.no);
}

export const bookedText = ({ kind, no }: Pick<OpenDocument, 'kind' | 'no'>): string =>
  `${documentKinds[kind].name}${no}已经入账，请打印小票`;

/** Where the last answer was lost, the store may have booked it all. Then only the slip is missing. Null: nobody says. */
export async function isPaidAfterAll(open: OpenDocument): Promise<boolean | null> {
  const { holder, no } = open;
  // Also after a refusal, which says nothing of what was sent before it.
  if (!holder.sent || holder.account || !mayBeStored(holder.sent)) return false;
  const { payment, earlierPayments = [] } = holder.sent;
  const { documentNo } = payment;
  const paid = await answerLater([GOODS, 'checkGoodsSalesPaySuccess', documentNo]);
  if (paid.end === 'unknown') return null;
  // A store that is only busy refuses too.
  const isBooked = paid.end === 'done' || (open.isListedAsPaid ? open.isListedAsPaid() : false);
  if (isBooked === null) return null;
  if (!isBooked || (await phoneInRecords(documentNo)) !== 'there' || currentPayDialog()) return false;
  heardAsPaid(documentNo);
  markAsEnded(open, 'paid');
  const booked = bookedText(open);
  // Nobody knows which of several payments the store has taken.
  if (earlierPayments.length > 0) tellInPassing(`${booked}，并按小票核对付给顾客的现金`);
  else tellChange(payment, booked);
  open.changed.ended(no);
  return true;
}

/**
 * What was sent and not answered may still arrive. The cashier is told that it has, or when to try again: `stays` says
 * what isn't done now.
 */
export async function mayStillBePaid(open: OpenDocument, stays: string): Promise<boolean> {
  const isPaid = await isPaidAfterAll(open);
  if (isPaid) return true;
  const later = isPaid === null ? '稍后' : knownLater(open.holder.sent?.posting?.silentSince);
  if (later) await warn(`刚才的收款没有收到门店系统的答复，可能还会入账。${stays}，请${later}再试。`);
  return later !== '';
}

/** The document's cart may be kept at the cashier's, and has to know of its end. */
export function markAsEnded({ inCarts = [] }: OpenDocument, end: 'paid' | 'cancelled'): void {
  for (const no of inCarts) endedInRecords.set(no, end);
}

/** Money was taken, or the document was saved without an answer: the payment can only be finished. */
export const onlyGoesOn = ({ holder, payAnew }: OpenDocument): boolean =>
  isLocked(holder) &&
  !holder.sent!.online.uncertain &&
  (payAnew !== null || holder.sent!.found !== undefined);
