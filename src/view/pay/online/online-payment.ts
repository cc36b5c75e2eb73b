/**
 * Moves money over the provider, to the shop or back to the customer, and knows neither document nor screen. Money moves
 * once: an attempt whose end isn't known is asked about before anything else.
 */
import type { ProviderAnswer } from '@/backend/contract/pay-ment';
import type { Answer } from '@/core/calls/backend';
import { showBusy } from '@/core/screen/busy-overlay';
import { setting } from '@/core/settings';
import { mayStillComplete, type Verdict, verdictOf } from '@/services/payments/provider-verdict';
import { knownLater } from '@/services/sent-once';
import { inBox, inLine, type Refusal } from '../pay-screen';
import { otherWayText } from '../ways/pay-way-choice';

/** The provider's answer for money that was taken. */
export type ConfirmedPayment = ProviderAnswer & Required<Pick<ProviderAnswer, 'reqsn' | 'trxid'>>;

export interface OnlineStage {
  attempts: number;
  /** Money may have been taken: the provider is asked before anything else. */
  uncertain: boolean;
  /** Money was taken. It only has to be booked. */
  confirmed: ConfirmedPayment | null;
  booked: boolean;
  /** When the money was last asked for, while nobody has answered that. */
  silentSince?: string;
  /** The provider's last answer didn't say what became of the money. */
  isUntold?: boolean;
  /** The pay line of the last attempt. */
  payWay: string;
  payId: string;
}

export const newOnlineStage = (attempts = 0): OnlineStage => ({
  attempts,
  uncertain: false,
  confirmed: null,
  booked: false,
  payWay: '',
  payId: '',
});

/** How an attempt ended, as far as anybody has said. */
export interface Outcome {
  /** "silent": nobody has answered at all. */
  verdict: Verdict | 'silent';
  answer?: ProviderAnswer;
}

/** What differs between a payment and a refund: the cashier's texts, and the channel's number. */
export interface TransferKind {
  asking: string;
  /** Why it hasn't gone through, or not yet. */
  failed(answer: ProviderAnswer | undefined): string;
  /** The money has moved, but without its numbers. */
  noNumbers: string;
  /** The channel's number; empty without one. */
  channelNo(answer: ProviderAnswer): string;
}

export const paymentKind: TransferKind = {
  asking: '正在查询支付信息...请稍等',
  failed: (answer) => (answer?.trxstatus ? answer.errmsg || '请检查网络或检查配置!' : '支付接口异常!'),
  noNumbers: '交易失败,交易单号错误,请重新支付！',
  channelNo: ({ chnltrxid, ordertrxid }) => chnltrxid || ordertrxid || '',
};

export interface Transfer {
  kind: TransferKind;
  stage: OnlineStage;
  /** Stands in where the provider's answer leaves it out. Undefined: the answer has to name the document. */
  documentNo?: string;
  /** Null: the provider can only be asked, because the customer has shown no new code. */
  send: (() => Promise<Outcome>) | null;
  /** `isLater`: somebody comes back to an attempt. Right after it the money may still be on its way. */
  ask(isLater: boolean): Outcome | Promise<Outcome>;
  /** At the provider's yes, before anything else. */
  taken(paid: ConfirmedPayment): void;
  /** Asked before every attempt. Null: it may be made. */
  mayCharge(repeat: boolean): Refusal | null | Promise<Refusal | null>;
  /** An attempt has brought nothing, or nothing yet. */
  notPaid(text: string): void;
  /** The provider has said yes before, and the store hasn't heard of it yet: nothing that he says later makes that a no. */
  wasTaken(): boolean;
}

/** Null: the money was taken. */
export async function takeMoney(transfer: Transfer): Promise<Refusal | null> {
  const { stage } = transfer;
  if (stage.confirmed) return null;
  const unpaid = stage.uncertain ? await askForMoney(transfer) : null;
  if (stage.confirmed) return null;
  // An open payment may still go through. Without a new code nothing can be charged.
  if (unpaid && (stage.uncertain || !transfer.send)) return unpaid;
  return attempt(transfer);
}

async function attempt(transfer: Transfer): Promise<Refusal | null> {
  const { stage, send, mayCharge } = transfer;
  // After a refusal the customer may want to pay otherwise, and the amount was typed in place of a code.
  if (!send) return inLine(stage.attempts > 0 ? `请扫描授权码。${otherWayText}` : '请扫描授权码');
  const refusal = await mayCharge(stage.attempts > 0);
  if (refusal) return refusal;
  stage.attempts += 1;
  // Until the answer has come, money may have moved.
  stage.uncertain = true;
  const outcome = await send();
  if (outcome.verdict !== 'silent') stage.silentSince = undefined;
  // The busy overlay goes in the next turn; until then no field under it can take the cursor.
  await new Promise((resolve) => setTimeout(resolve));
  const isOnItsWay = outcome.verdict !== 'taken' && mayStillComplete(outcome.answer);
  const asks = isOnItsWay && setting('posRepeatTimes') > 0;
  return asks ? askForMoney(transfer, false) : learn(transfer, outcome);
}

/** Asks the provider what became of the last attempt. Null: the money was taken. */
export async function askForMoney(transfer: Transfer, isLater = true): Promise<Refusal | null> {
  const end = showBusy(transfer.kind.asking, true);
  await new Promise((resolve) => setTimeout(resolve, 20));
  try {
    return learn(transfer, await transfer.ask(isLater));
  } finally {
    end();
  }
}

/** The provider can't say what became of a payment that can't be on its way to him any more: only the customer knows. */
export const onlyCustomerKnows = ({ online, payment }: Begun): boolean =>
  online.uncertain && online.isUntold === true && !knownLater(online.silentSince ?? payment.date);

interface Begun {
  online: OnlineStage;
  payment: { date: string };
}

/** How a question to the provider ended. */
export function outcomeOf(reply: Answer<ProviderAnswer>, money?: 'refund'): Outcome {
  if (reply.end === 'unknown') return { verdict: 'silent' };
  const answer = (reply.data as ProviderAnswer | null) ?? undefined;
  const verdict = verdictOf(answer, money);
  // Under a refusal his yes proves nothing.
  return { verdict: verdict === 'taken' && reply.end === 'refused' ? 'open' : verdict, answer };
}

/** The two ends of a call that moves money. */
export const endsOf = (tell: (outcome: Outcome) => void, money?: 'refund') =>
  [
    (answer: ProviderAnswer) => tell({ verdict: 'taken', answer }),
    (silence: string, data?: ProviderAnswer) =>
      tell(outcomeOf(silence ? { end: 'unknown' } : { end: 'refused', data, info: '' }, money)),
  ] as const;

/** Asks at once, and has the provider wait for an end only where his first answer leaves it open. */
export function askTwice(ask: () => Outcome, askPatiently: () => Outcome): Outcome {
  const first = ask();
  const isLeftOpen = first.verdict === 'open' || first.verdict === 'untold';
  return isLeftOpen && setting('posRepeatTimes') > 0 ? askPatiently() : first;
}

function learn(
  { kind, stage, documentNo, taken, notPaid, wasTaken }: Transfer,
  { verdict, answer }: Outcome,
): Refusal | null {
  if (verdict !== 'taken' || !answer) {
    const wasPaid = wasTaken();
    const isLeftOpen = verdict !== 'notTaken' || wasPaid;
    stage.isUntold = verdict === 'untold' && !wasPaid;
    // What the provider has never heard of may still be on its way to him.
    const later = isLeftOpen && !stage.isUntold ? '' : knownLater(stage.silentSince);
    const text = [kind.failed(answer), later && `请${later}再次查询`].filter(Boolean).join('，');
    stage.uncertain = isLeftOpen || later !== '';
    notPaid(text);
    return inLine(text);
  }
  const { trxid } = answer;
  const reqsn = answer.reqsn || documentNo;
  if (!reqsn || !trxid || !kind.channelNo(answer)) {
    // The money has moved, but without its numbers nothing can be booked yet.
    stage.uncertain = true;
    console.error('交易成功但缺少交易单号：', JSON.stringify(answer));
    return inBox(kind.noNumbers, 'error', '');
  }
  const confirmed = { ...answer, reqsn, trxid };
  // On the disk before the store is told: a till that dies now still knows of the money.
  taken(confirmed);
  Object.assign(stage, { uncertain: false, confirmed });
  return null;
}
