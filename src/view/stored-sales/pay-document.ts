/** Looks for the customer's money. If it is found, the document is complete; otherwise he pays now. */

import { showBox, warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { nameOfWay } from '@/services/payments/pay-ways';
import { bringsMoney } from '@/view/pay/brought-money';
import { askAboutLast } from '@/view/pay/earlier-payment';
import { linesUnread, onlineLine } from '@/view/pay/later/unfinished-payment';
import { paymentKind } from '@/view/pay/online/online-payment';
import { mayBeStored } from '@/view/pay/sent-document';
import { finishPayment } from './finish-payment';
import {
  askAboutMoney,
  firstRefusal,
  holdsCash,
  type KnownMoney,
  mayStillBePaid,
  memberOf,
  type OpenDocument,
  onlyGoesOn,
  openPayment,
  type PayAnew,
} from './open-document';
import { takenForDocument, toReturn } from './taken-money';

/**
 * `inOtherWays`: a coupon that was to pay a part doesn't any more. Then nobody has to be asked whether the customer has
 * paid, and what his phone may have paid all the same is looked for before he pays anything else.
 */
export async function payDocument(open: OpenDocument, inOtherWays = false): Promise<void> {
  const begun = onlyGoesOn(open) ? await askAboutSent(open) : null;
  if (begun === 'paid') await finishPayment(open);
  if (begun === 'paid' || begun === 'open') return;
  if (begun === 'givenUp') open.holder.sent = null;
  const refusal = open.mayAsk('repeat', inOtherWays);
  if (refusal !== null) {
    await warn(refusal);
    return;
  }
  const hasPaid = begun ? false : open.asksCashier ? await askCashier() : !inOtherWays;
  if (hasPaid === null) return;
  const known = await askAboutMoney(open);
  if (known.end === 'taken' && !(await holdsCash(open, known.found))) return;
  if (known.end === 'unread') await warn(linesUnread);
  else if (hasPaid || !open.payAnew) await lookedFor(open, known);
  else await notPaid(open, open.payAnew, known);
}

/**
 * What was sent and not answered may be hours old: the customer may have got his money back, or want to pay otherwise
 * now. Once the store can't get it any more, it is given up for another payment.
 */
async function askAboutSent(open: OpenDocument): Promise<'paid' | 'open' | 'givenUp'> {
  const { payment, saved, online } = open.holder.sent!;
  if (saved || online.confirmed || !bringsMoney(payment)) return (await holdsCash(open)) ? 'paid' : 'open';
  const answer = await askAboutLast(payment);
  if (answer === 'confirm') return 'paid';
  const isGivenUp = answer === 'other' && !(await mayStillBePaid(open, '现在不能重新收款'));
  return isGivenUp ? 'givenUp' : 'open';
}

/** Null: he hasn't answered. */
async function askCashier(): Promise<boolean | null> {
  const answer = await showBox({
    title: '请确认客户是否支付成功?',
    text: '请根据客户实际支付情况,进行选择!',
    kind: 'warning',
    confirm: '支付成功',
    cancel: '支付失败',
    noEscape: true,
  }).answer;
  return answer === 'closed' ? null : answer === 'confirm';
}

const notFound = '系统未查询到支付成功信息,请稍后再试,并保留客户支付凭据(如支付截图等)';

/** The customer says that he has paid. Nothing else is taken. */
async function lookedFor(open: OpenDocument, known: KnownMoney): Promise<void> {
  if (known.end === 'taken') await finishPayment(open, known.found);
  else if (known.end === 'none' && known.lacksLines) await warn('没有查找到数据');
  else if (known.end === 'none' && open.noPhone) await warn(open.noPhone, { title: '' });
  else if (known.end === 'none') tellInPassing('该单没有手机支付，无需查询');
  else if (known.end === 'open' && known.noNumbers) await warn(paymentKind.noNumbers, { kind: 'error' });
  else {
    // The screen that had sent it may begin anew.
    if (known.end === 'unpaid' && !open.payAnew) open.holder.sent = null;
    await warn(open.notFound ?? notFound);
  }
}

/** The customer says that he hasn't paid. The cashier learns what the provider says, and the dialog opens. */
async function notPaid(open: OpenDocument, payAnew: PayAnew, known: KnownMoney): Promise<void> {
  const asSent = () => payAnew.asSent(memberOf(open));
  if (known.end === 'taken') {
    const { found } = known;
    if (open.booksAtOnce) {
      await finishPayment(open, found);
      return;
    }
    const way = found ? onlineLine(found.lines)?.payWay : open.holder.sent?.online.payWay;
    if (open.foundAfterAll)
      await showBox({ text: nameOfWay(way ?? '') + open.foundAfterAll, kind: 'success' }).answer;
    openPayment(open, asSent(), { found });
    return;
  }
  const isOpen = known.end === 'open';
  if (isOpen && open.firstMustBeOver && !known.begun) {
    await warn(`${known.text}\n顾客可能已付款，现在不能重新收款。`);
    return;
  }
  const facts = isOpen && !open.holder.sent?.refused ? [] : await takenForDocument(open);
  const texts = [failedText(open, known), facts.length > 0 ? toReturn : ''].filter(Boolean);
  if (texts.length > 0) {
    const answer = await warn(texts.join('\n'), { title: '', noEscape: true, facts });
    if (answer !== 'confirm') return;
  }
  if (isOpen && known.begun) {
    openPayment(open, asSent());
    return;
  }
  const { sent } = open.holder;
  if (sent) sent.isToReturn = !mayBeStored(sent);
  await openAnew(open, payAnew, !isOpen);
}

/** Empty where the cashier has nothing to read: the customer pays otherwise anyway, or no phone was to pay. */
function failedText({ asksCashier }: OpenDocument, known: KnownMoney): string {
  const isOpen = known.end === 'open';
  if (!isOpen && (known.end !== 'unpaid' || !asksCashier)) return '';
  const next = isOpen ? '确认收款时会再次查询' : '请在原单重新支付!';
  return `${nameOfWay(known.way)}(原支付)查询失败:${known.text}, ${next}`;
}

async function openAnew(open: OpenDocument, payAnew: PayAnew, firstIsOver: boolean): Promise<void> {
  const refusal = firstRefusal(...payAnew.checks);
  if (refusal !== null) {
    await warn(refusal);
    return;
  }
  const member = memberOf(open);
  const another = payAnew.asNew ? await payAnew.asNew(member) : payAnew.asSent(member);
  if (another) openPayment(open, another, { firstIsOver });
}
