/** An unpaid document is given up. What its customer has paid after all completes it instead. */
import { refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { tellInPassing, warnInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { fen, moneyText } from '@/services/money';
import { documentKinds } from '@/services/payments/document-kinds';
import { forgetPayment } from '@/services/payments/payment-traces';
import { takenFacts } from '@/view/pay/earlier-payment';
import { sentParts, storedParts } from '@/view/pay/later/cash-beside-phone';
import { linesUnread, nameOfWay, onlineLine, payLinesOf } from '@/view/pay/later/unfinished-payment';
import type { Refusal } from '@/view/pay/pay-screen';
import { isLocked, type SentDocument } from '@/view/pay/sent-document';
import { finishPayment, storedPayment } from './finish-payment';
import { askAboutMoney, holdsCash, markAsEnded, mayStillBePaid, type OpenDocument } from './open-document';

export async function cancelDocument(open: OpenDocument): Promise<void> {
  if (!open.cancel) return;
  const refusal = open.mayAsk('cancel');
  if (refusal !== null) {
    await warn(refusal);
    return;
  }
  // Read before the question: after a clear no the till forgets what was sent, and the cash beside the phone is still
  // in the drawer.
  const { sent } = open.holder;
  const known = await askAboutMoney(open);
  if (known.end === 'taken') {
    if (await holdsCash(open, known.found)) await finishPayment(open, known.found, paysPhoneBack(open));
    else warnInPassing('顾客已用手机付款，订单没有取消。要退款请先完成收款，再退货。');
  } else if (known.end === 'unread') await warn(`${linesUnread}订单没有取消。`);
  else if (known.end === 'open' && !known.onlyCustomerKnows && !setting('posOnlineCancelFlag'))
    await warn(`${known.text}\n顾客可能已付款，订单没有取消。`);
  else if (!(await mayStillBePaid(open, '订单没有取消'))) {
    const unsure = known.end === 'open' ? `还不知道顾客是否已付款：${known.text}\n` : '';
    await askToCancel(open, open.cancel, unsure, sent);
  }
}

/** The store won't put what the phone has paid onto its account, such as for an order that was repaid meanwhile. */
const paysPhoneBack =
  (open: OpenDocument) =>
  ({ text }: Refusal) =>
    askToCancel(open, open.cancel!, `${text}\n顾客的手机已付款。取消后请退还顾客。\n`);

/** What the customer gets back: all that his phone has paid for an account, and the cash beside it. */
async function takenForAccount(
  { payLines }: OpenDocument,
  sent: SentDocument | null,
): Promise<[string, string][]> {
  const lines = (await payLines?.()) ?? [];
  const { phone, cash } = sent && lines.length === 0 ? sentParts(sent.payment) : storedParts(lines);
  const { confirmed } = sent?.online ?? {};
  const taken = [
    { name: nameOfWay(phone?.way ?? ''), money: (confirmed && phone?.money) || 0 },
    { name: nameOfWay('cash'), money: cash },
  ];
  return taken.filter(({ money }) => money >= fen).map(({ name, money }) => [name, moneyText(money)]);
}

/** What the customer has handed over: for a last payment that the store never got, or else beside his phone. */
async function takenByHand(
  { no, payLines = () => payLinesOf(no) }: OpenDocument,
  sent: SentDocument | null,
): Promise<[string, string][]> {
  if (sent && isLocked({ sent })) return takenFacts(sent.payment);
  const lines = (await payLines()) ?? [];
  return onlineLine(lines) ? takenFacts(storedPayment(no, lines)) : [];
}

async function askToCancel(
  open: OpenDocument,
  { question, buttons = { confirm: '是', cancel: '否' }, run, done }: NonNullable<OpenDocument['cancel']>,
  known: string,
  begun: SentDocument | null = null,
): Promise<void> {
  const answer = await warn(known + question, { ...buttons, cancelFirst: true });
  if (answer !== 'confirm') return;
  const isForAccount = open.holder.account !== undefined;
  const sent = open.holder.sent ?? begun;
  // Read before it is cancelled: the store may not keep the pay lines.
  const facts = await (isForAccount ? takenForAccount : takenByHand)(open, sent);
  const cancelled = run();
  if (cancelled.end === 'refused') {
    await warn(refusalIn(cancelled), { kind: 'error' });
    return;
  }
  const document = `${documentKinds[open.kind].name}${open.no}`;
  const isSure = cancelled.end === 'done';
  if (isSure) tellInPassing(done);
  const texts = [
    isSure ? '' : `没有收到门店系统的答复，${document}可能已经取消，请在列表中核对。`,
    // The document may have been left open by anybody, days ago.
    facts.length > 0 || (isForAccount && known) ? '收到的款项没有入账，还没有退还的请退还顾客。' : '',
  ].filter(Boolean);
  if (texts.length > 0) warn(texts.join('\n'), { facts });
  markAsEnded(open, 'cancelled');
  // The cashier knows what goes back to the customer, and nothing is left to finish.
  if (isForAccount) forgetPayment(open.asked?.no ?? open.no);
  open.holder.sent = null;
  open.changed.givenUp(isSure ? open.no : undefined);
}
