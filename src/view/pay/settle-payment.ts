/** From the confirm button of the pay dialog to the paid document. */
import { warn } from '@/core/screen/message-boxes';
import { newRequestId } from '@/services/request-id';
import { newOnlineStage } from './online/online-payment';
import { closePayDialog } from './open-pay-dialog';
import { inLine, type PayDialog, type PayStep, type ReadyPayment, type Refusal } from './pay-screen';
import { readyPayment } from './ready-payment';
import {
  type DocumentHolder,
  dropAttempt,
  isLocked,
  keepAttempt,
  mayBeStored,
  type SentDocument,
} from './sent-document';
import { settleRun, takeSteps } from './settle-run';

/** The cashier confirms. Resolves when the run is over. */
export async function settlePayment(pay: PayDialog): Promise<void> {
  const { state, screen, holder } = pay;
  // What was sent has been asked and checked, and the store may have it.
  const goesOn = isLocked(holder);
  if (!goesOn && !hasPayWay(pay)) {
    warn('请选择支付方式', { kind: 'error' });
    return;
  }
  const { confirm, checks } = screen.settle;
  const paid = await settleRun(state, {
    confirm: () => goesOn || confirm(pay),
    checks: goesOn ? [] : checks.map((check) => () => check(pay)),
    send: () => send(pay),
  });
  if (!paid) return;
  // Before the slips: a till that dies over them doesn't take the account's next change for this one.
  if (holder.account) dropAttempt(holder.sent!);
  closePayDialog();
  pay.events.paid();
  holder.sent = null;
}

const hasPayWay = ({ state }: PayDialog) =>
  state.combinationPay ? Object.keys(state.payMoney).length > 0 : state.paytype !== '';

export const noRoom = inLine('本机磁盘已满或不能写入，无法记录这笔款项，没有提交。请先清理磁盘。');

async function send(pay: PayDialog): Promise<Refusal | null> {
  const { holder, state, screen } = pay;
  if (!isLocked(holder) && !chargesAgain(pay) && !begin(holder, newDocument(pay))) return noRoom;
  // The customer's phone shows each code only once.
  holder.sent!.payment.entered.authcode = state.authcode;
  const wasPosted = holder.sent!.posting !== undefined;
  const refusal = await goOn(holder, screen.road);
  // The store hasn't got what was sent: should it arrive all the same, another payment isn't taken for it.
  if (refusal && wasPosted && !isLocked(holder) && !(holder.sent && mayBeStored(holder.sent)))
    state.requestId = newRequestId();
  if (refusal && holder.sent?.online.attempts) Object.assign(state, { authcode: '', isPayError: true });
  return refusal;
}

const chargesAgain = ({ screen, holder }: PayDialog): boolean =>
  screen.chargesAgain === true && Boolean(holder.sent?.isStored);

/** False: what hangs on an account would be lost with the till. */
export function begin(holder: DocumentHolder, begun: SentDocument): boolean {
  if (begun.account && !keepAttempt(begun)) return false;
  holder.sent = begun;
  return true;
}

/** What was sent takes the steps that it hasn't taken yet. Null: all is done. */
export async function goOn(holder: DocumentHolder, road: PayStep[]): Promise<Refusal | null> {
  const sent = holder.sent!;
  const refusal = await takeSteps(road, sent);
  if (!refusal) return null;
  const { uncertain, confirmed, attempts } = sent.online;
  sent.refused = !refusal.unknown && !uncertain && !confirmed;
  // What went out before may have arrived all the same, and only a till that remembers it names it.
  if (sent.refused && (sent.saved || !mayBeStored(sent))) dropAttempt(sent);
  // Neither store nor provider knows anything of it.
  if (sent.refused && attempts === 0 && !mayBeStored(sent)) holder.sent = null;
  return refusal;
}

/**
 * Another payment for a document that the store has saved goes out under the same id. An account is changed anew: its
 * refused change stays as it is, and another amount isn't taken for it.
 */
function newDocument(pay: PayDialog): SentDocument {
  const { account, sent } = pay.holder;
  const payment = readyPayment(pay);
  const earlier = account ? null : sent;
  return {
    account,
    requestId: pay.screen.changesAccount ? newRequestId() : payment.entered.requestId,
    payment,
    saved: earlier?.saved ?? null,
    isStored: earlier ? earlier.isStored && isPaidAlike(earlier.payment, payment) : false,
    earlierPayments:
      earlier && mayBeStored(earlier) ? [...(earlier.earlierPayments ?? []), earlier.payment] : [],
    online: newOnlineStage(earlier?.online.attempts),
    refused: false,
  };
}

function isPaidAlike(one: ReadyPayment, other: ReadyPayment): boolean {
  const money = ({ date, documentNo, entered, lines, ...figures }: ReadyPayment) => JSON.stringify(figures);
  return money(one) === money(other);
}
