/** From the confirm button of the refund dialog to the customer's money. */
import { copyOf } from '@/core/calls/kept-records';
import { dateTimeNow } from '@/core/dates';
import { setting } from '@/core/settings';
import { totallength } from '@/services/display-filters';
import { moneyText } from '@/services/money';
import { filterEmoji } from '@/services/remarks';
import { newRequestId } from '@/services/request-id';
import { inBox, type PayStep, type Refusal } from '@/view/pay/pay-screen';
import { type SavedOnce, savedOnce, saveOnce } from '@/view/pay/save-document';
import { isLocked, mayBeStored } from '@/view/pay/sent-document';
import { noRoom } from '@/view/pay/settle-payment';
import { ask, settleRun, takeSteps } from '@/view/pay/settle-run';
import { bookRefund, onlineEntry, payBack } from './online-refund';
import { type ReadyRefund, type RefundScreen, refundName, type SentRefund } from './refund';
import { isPaidBack, sharesOf } from './refund-entries';
import { newSent } from './refund-holder';
import {
  amountRefusal,
  calMemberPayMoney,
  couponsIn,
  gainsLossOf,
  type OpenRefund,
  paidOut,
} from './refund-inputs';

/** Null: it isn't done, and the dialog has said why. */
export async function settleRefund(open: OpenRefund): Promise<SentRefund | null> {
  const { state, screen } = open;
  const goesOn = isLocked(screen.holder);
  let ready: ReadyRefund;
  const freeze = () => {
    ready = readyRefund(open);
    return null;
  };
  const checks = [
    () => amountRefusal(open),
    () => reasonRefusal(open),
    () => calMemberPayMoney(open),
    freeze,
    ...screen.checks.map((check) => () => check(ready)),
    () => ask({ text: screen.question, facts: moneyBack(ready) }),
    () => intervalRefusal(open),
  ];
  const done = await settleRun(state, {
    waits: screen.waits,
    confirm: () => true,
    checks: goesOn ? [] : checks,
    send: () => send(open, goesOn ? null : ready),
  });
  const { sent } = screen.holder;
  if (!done || !sent) return null;
  screen.holder.sent = null;
  return sent;
}

/** Whoever presses again and again has to wait from his last press on. */
function intervalRefusal({ state, screen }: OpenRefund): Refusal | null {
  if (!setting('checkRefundInterval')) return null;
  const isTooSoon = Date.now() - state.triedAt < setting('refundIntervalMillSecond');
  state.triedAt = Date.now();
  return isTooSoon ? inBox(screen.tooSoon, 'error') : null;
}

/** The store's records take so many characters; a Chinese one counts as two. */
const longestRemarks = 255;

/** The cursor goes there once he has read it, and the box has given it back. */
const lacks = (field: string, text: string): Refusal => ({
  ...inBox(text, 'error', ''),
  leadsOn: () => setTimeout(() => document.querySelector<HTMLElement>(field)?.focus()),
});

function reasonRefusal({ state, screen }: OpenRefund): Refusal | null {
  const { asksReason } = screen;
  if (asksReason && setting('refundReason') && !state.reason)
    return lacks('[name=returnOrderReason]', '请选择退货原因');
  if (asksReason && setting('refundRemarks') && !state.remarks)
    return lacks('#refund_remarks_id', '请填写退货原因');
  return totallength(state.remarks) > longestRemarks ? inBox('备注信息不能超出255字', 'warning') : null;
}

/** What the customer gets, and how. */
const moneyBack = ({ entries }: ReadyRefund): [name: string, money: string][] =>
  entries.filter(isPaidBack).map(({ name, money }) => [name, moneyText(money)]);

function readyRefund({ refund, facts, couponNotes, state }: OpenRefund): ReadyRefund {
  const { entries, total } = state;
  const ready: ReadyRefund = {
    date: dateTimeNow(),
    documentNo: '',
    refund,
    facts,
    couponNotes,
    entered: { ...state, remarks: filterEmoji(state.remarks) },
    entries: entries.filter(({ money }) => money > 0).map((entry) => ({ ...entry, ...sharesOf(entry) })),
    total,
    gainsLoss: gainsLossOf(state),
    paidOut: paidOut(state),
    coupons: couponsIn(state),
  };
  return copyOf(ready);
}

/** The store takes two saves with one id for the same refund. */
export const filing = ({
  name,
  save,
  look,
  refused,
  holder,
  waitsAs,
}: RefundScreen): SavedOnce<ReadyRefund> => ({
  ...savedOnce,
  paysBack: true,
  nameOf: (sent) => refundName(name, sent),
  send: save,
  look,
  refused,
  keep: holder.keep,
  waitsAs,
  needsNumber: ({ payment }) =>
    onlineEntry(payment) ? `${name}已经登记，款项还没有退回顾客。请到单据列表中找到该单，完成退款。` : null,
});

/** Saved, then paid back, then booked. */
const roadOf = (screen: RefundScreen): PayStep<ReadyRefund>[] => [
  saveOnce(filing(screen)),
  payBack(screen),
  bookRefund(screen),
];

async function send({ screen, state }: OpenRefund, ready: ReadyRefund | null): Promise<Refusal | null> {
  const { holder } = screen;
  if (ready) {
    const begun = newSent(state.requestId, ready);
    if (holder.keep?.(begun) === false) return noRoom;
    holder.sent = begun;
    screen.agreed?.(ready);
  }
  const sent = holder.sent!;
  const wasPosted = sent.posting !== undefined;
  const refusal = await takeSteps(roadOf(screen), sent);
  if (!refusal || refusal.unknown) return refusal;
  // What the store has, or may have, goes on as it is; only a clear refusal lets the cashier begin anew.
  const { attempts, uncertain, confirmed } = sent.online;
  const isReplaced = attempts > 0 && !uncertain && !confirmed && screen.online.isReplaced;
  if (mayBeStored(sent) && !isReplaced) return refusal;
  holder.sent = null;
  // What was sent before may still arrive: with a new id another refund isn't taken for it.
  if (wasPosted || isReplaced) state.requestId = newRequestId();
  return refusal;
}
