/**
 * The step that saves a document. This is how the till knows whether the store has a sale:
 *
 * 1. A sale goes out under its request id, and the store takes each id once. `posting` says that it has gone out; where
 *    a till that dies would lose it, it is on the disk before the call.
 * 2. An answer with the sale's number is a yes. It is kept in `saved`, and that payment isn't sent again.
 * 3. A refusal is a no. After a call without an answer it proves nothing for a while (`knownLater`), as the store may still
 *    be at work. An ordinary sale can be paid otherwise all the same (`staysFree`), thanks to rule 5.
 * 4. Silence is neither. The next press sends the same again, and a store that has the sale already answers with its number.
 * 5. As long as the store has the sale, or may get it, `mayBeStored` says so, and another payment for the same goods keeps
 *    the request id: there are never two sales of them.
 *
 * So it goes with `save`. What the store's records can be searched for goes by `saveOnce`: after silence they decide.
 */
import type { SettlementResult } from '@/backend/contract/settlement';
import { type Answer, refusalIn } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { pick } from '@/core/pick';
import { onlinePayJournal } from '@/services/payments/payment-journal';
import { newRequestId } from '@/services/request-id';
import {
  type Answered,
  forgetAside,
  keepAside,
  knownLater,
  othersNow,
  type SentEnd,
  type SentOnce,
  type Submitted,
  send,
  whatBecameOf,
} from '@/services/sent-once';
import { inBox, inLine, type PayStep, type ReadyPayment, type Refusal } from './pay-screen';
import { dropAttempt, keepAttempt, type SentDocument, type SentMoney } from './sent-document';

const noNumber = inBox('POS前台数据异常，请确认是否支付成功', 'error');

/**
 * Saves a sale. All that one cart sends goes out under one request id, whatever the cashier changes, and `tell` tells the
 * store exactly what stands in the sent document. `keep` writes that down before each call: a till that dies meanwhile goes
 * on with it. With `staysFree` the customer may pay otherwise after any refusal, though an earlier call may still arrive.
 */
export const save = <Payment extends SentMoney = ReadyPayment>(
  tell: (sent: SentDocument<Payment>) => Answer<SettlementResult>,
  { staysFree = false, keep }: { staysFree?: boolean; keep?(sent: SentDocument<Payment>): unknown } = {},
): PayStep<Payment> => ({
  run(sent) {
    if (sent.isStored) return null;
    const before = sent.posting;
    Object.assign(sent, { posting: { silentSince: dateTimeNow() }, saveRefusal: undefined });
    keep?.(sent);
    const answer = tell(sent);
    const unclear = (said = ''): Refusal => ({
      ...inLine((said && `${said}。`) + unansweredText(sent)),
      unknown: true,
    });
    if (answer.end === 'unknown') return unclear(answer.info);
    if (answer.end === 'refused') {
      sent.posting = before;
      // Until this is written down, a till that dies takes the refusal for silence.
      keep?.(sent);
      const reason = refusalIn(answer);
      if (!staysFree && knownLater(before?.silentSince)) return unclear(reason);
      sent.saveRefusal = reason;
      return inLine(refusalOf(sent, reason));
    }
    if (!answer.data?.salesNo) {
      sent.posting = before ?? {};
      return { ...noNumber, unknown: true };
    }
    Object.assign(sent, { saved: answer.data, isStored: true, posting: undefined });
    // Money that was taken before went out with the document.
    if (sent.online.confirmed) {
      sent.online.booked = true;
      onlinePayJournal.remove(sent.online.confirmed.reqsn);
    }
    if (!sent.account && (keep || sent.online.confirmed)) dropAttempt(sent);
    return null;
  },
});

/** What the store takes once for each request id, and how its records tell whether it has it. */
export interface Posted<Payment extends SentMoney, Told>
  extends Omit<Answered<SentDocument<Payment>, Told>, 'hasRequestId'> {
  /** As the cashier calls it, with its amount. */
  nameOf(sent: SentDocument<Payment>): string;
  refused?(sent: SentDocument<Payment>, reason: string): Refusal;
  /** Writes the document down before each call, where it doesn't hang on an account. */
  keep?(sent: SentDocument<Payment>): unknown;
  /** Where nothing else is written down: how it is cleared up after the till has died. */
  waitsAs?: SentOnce<SentDocument<Payment>, Told>;
}

export const submittedOf = <Payment extends SentMoney>(
  sent: SentDocument<Payment>,
  { nameOf }: Pick<Posted<Payment, unknown>, 'nameOf'>,
): Submitted<SentDocument<Payment>> => {
  const { requestId: submission, payment, posting } = sent;
  return { name: nameOf(sent), date: payment.date, submission, sent, others: [], ...posting };
};

function keepAccount(sent: SentDocument<SentMoney>): void {
  if (sent.account) keepAttempt(sent as SentDocument);
}

/** After silence the same goes out again. If that is refused, only the store's records say what became of the first call. */
export const post = <Payment extends SentMoney = ReadyPayment, Told = unknown>(
  once: Posted<Payment, Told>,
): PayStep<Payment> => ({
  async run(sent) {
    const rules = { ...once, hasRequestId: true } as const;
    const isFirst = !sent.posting;
    // Another payment may have gone out under the same request id: its answers aren't those of this one.
    sent.posting ??= {
      submission: newRequestId(),
      name: once.nameOf(sent),
      others: othersNow(),
      silentSince: dateTimeNow(),
    };
    const posting = sent.posting;
    posting.isMissing = false;
    const begun = submittedOf(sent, once);
    const remember = () => Object.assign(posting, pick(begun, ['isRepeated', 'silentSince']));
    // A till that dies now has to know that the store may have it.
    const keep = () => {
      remember();
      if (once.waitsAs) keepAside(once.waitsAs, begun);
      else (once.keep ?? keepAccount)(sent);
    };
    if (isFirst) keep();
    const end = await (isFirst ? send(rules, begun) : whatBecameOf(rules, begun, keep));
    remember();
    if (once.waitsAs && (end.end === 'done' || end.end === 'refused')) forgetAside(once.waitsAs, sent);
    if (end.end === 'done') {
      posting.answer = end.data;
      return null;
    }
    if (end.end !== 'refused') {
      posting.isMissing = end.end === 'missing';
      const paid = paidText(sent);
      return { ...inLine(paid ? `${paid}还没有保存结果。${end.info}` : end.info), unknown: true };
    }
    sent.posting = undefined;
    return once.refused?.(sent, end.info) ?? inLine(refusalOf(sent, end.info));
  },
});

/** Finds out what became of a document, without sending it again. */
export async function lookedFor<Payment extends SentMoney, Told>(
  once: Posted<Payment, Told>,
  sent: SentDocument<Payment>,
): Promise<SentEnd<SentDocument<Payment>, Told>> {
  const end = await whatBecameOf(once, submittedOf(sent, once), () => {});
  if (once.waitsAs && end.end !== 'unknown') forgetAside(once.waitsAs, sent);
  return end;
}

/** A document that the store would take for another one if it were sent anew. */
export interface SavedOnce<Payment extends SentMoney = ReadyPayment>
  extends Posted<Payment, SettlementResult> {
  paysBack?: true;
  /** What the cashier reads where the money can't move without the document's number. Null: all goes on. */
  needsNumber(sent: SentDocument<Payment>): string | null;
}

export const savedOnce = {
  isWhole: (saved: SettlementResult | null) => Boolean(saved?.salesNo),
  lacksData: noNumber.text,
  recordIn: ({ salesNo }: SettlementResult) => salesNo,
};

/** For a document that the cashier has found among the store's records: the till knows no more of it. */
export const foundByHand: SettlementResult = { salesNo: '', salesDate: '', paySeqWay: {} };

export function takeSaved<Payment extends SentMoney>(
  { needsNumber }: SavedOnce<Payment>,
  sent: SentDocument<Payment>,
  saved: SettlementResult | null,
): Refusal | null {
  sent.posting = undefined;
  const text = saved ? null : needsNumber(sent);
  if (text !== null) return inBox(text, 'warning');
  Object.assign(sent, { saved: saved ?? foundByHand, isStored: true });
  return null;
}

export function saveOnce<Payment extends SentMoney = ReadyPayment>(
  once: SavedOnce<Payment>,
): PayStep<Payment> {
  const step = post(once);
  return {
    async run(sent) {
      if (sent.isStored) return null;
      const refusal = await step.run(sent);
      return refusal ?? takeSaved(once, sent, sent.posting?.answer as SettlementResult | null);
    },
  };
}

const moved = ({ paysBack }: SentDocument<SentMoney>): string => (paysBack ? '退款' : '收款');

/** What was paid already is named, so that somebody can finish it elsewhere, or pay it back. */
function paidText(sent: SentDocument<SentMoney>): string | null {
  const { confirmed } = sent.online;
  return confirmed && `已${moved(sent)}（交易号${confirmed.trxid}），单据${sent.payment.documentNo}`;
}

function refusalOf(sent: SentDocument<SentMoney>, reason: string): string {
  const paid = paidText(sent);
  return paid ? `${paid}尚未保存：${reason}。请再次确认，不会重复${moved(sent)}。` : reason;
}

function unansweredText(sent: SentDocument<SentMoney>): string {
  const paid = paidText(sent);
  return paid
    ? `${paid}没有收到保存结果。请再次确认，不会重复${moved(sent)}。`
    : '没有收到保存结果，请再次确认，不会重复保存。';
}
