/** What the cashier may change in the dialog: the single way, or the amounts of several. */
import { app } from '@/core/application';
import { refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { fen, jiao, type Money, moneyText } from '@/services/money';
import { getGainsLoss, roundingRule } from '@/services/payments/cash-rounding';
import { inBox, inLine, type Refusal } from '@/view/pay/pay-screen';
import type { PayWayKey } from '@/view/pay/payable';
import { onlineReminder } from './money-back';
import type { KnownFacts, Refund, RefundEntry, RefundScreen, RefundState } from './refund';
import { isPaidBack, sumOf } from './refund-entries';
import { payableCash } from './refund-rounding';

/** A refund on the screen. */
export interface OpenRefund {
  readonly refund: Refund;
  readonly screen: RefundScreen;
  readonly facts: KnownFacts;
  readonly couponNotes: string[];
  readonly state: RefundState;
}

/** Where the refund's money goes. Screens that pay back without goods show the same ways. */
export type OpenWays = Pick<OpenRefund, 'state' | 'facts'>;

/** What goes out is the sum of the ways. */
export const paidOut = ({ entries }: RefundState): Money => sumOf(entries.filter(isPaidBack));

/** What coupons had paid. They don't come back, and the store counts them all the same. */
export const couponsIn = ({ entries }: Pick<RefundState, 'entries'>): Money =>
  sumOf(entries.filter((entry) => !isPaidBack(entry)));

/** What rounding adds to the worth of the goods, or takes from it. */
export const gainsLossOf = (state: RefundState): Money => state.total + couponsIn(state) - unrounded(state);

/** What the goods are worth without what a coupon had paid of them. */
export const unrounded = ({
  amount: { total, gainsLoss, roundedBefore = 0 },
}: Pick<RefundState, 'amount'>): Money => total - gainsLoss + roundedBefore;

/** Below 0 the rebate takes more than goes back. Some shops let the customer off with that. */
export function dueBack({ state, facts: { rebate } }: OpenWays): Money {
  const due = state.total - (rebate?.money ?? 0);
  return rebate?.isCapped ? Math.max(0, due) : due;
}

/** Why nothing can go back: the rebate takes more than the refund gives. Empty where it doesn't. */
export function rebateTooHigh(open: OpenWays): string {
  const due = dueBack(open);
  return due < 0 ? `需扣回的返利比应退金额多${moneyText(-due)}元，不能退款` : '';
}

export const chosenWay = ({ entries }: RefundState): RefundEntry | undefined =>
  entries.find(({ money }) => money > 0) ?? entries[0];

/**
 * Cash is rounded, unless the sale's own rounding comes back. Another way gives to the fen, but no more than was paid;
 * where the shop rounds every way it gives what cash would have given before, and a phone never more than it has paid.
 */
function totalOver({ amount, paid, isExact, total }: RefundState, { way, trade }: RefundEntry): Money {
  if (isExact) return amount.total;
  const rule = roundingRule();
  const exact = amount.total - amount.gainsLoss;
  if (way !== 'cash') {
    const given = rule.isAllPayTypeGainLoss ? total : Math.min(exact, paid);
    return Math.min(given, trade?.most ?? given);
  }
  return amount.gainsLoss === 0 ? getGainsLoss(exact, 'cash', rule).gainsLossTotalPrice : amount.total;
}

/** What several ways have to give before their cash is rounded. */
const exactTotal = (state: RefundState): Money =>
  state.isExact ? state.total : state.amount.total - couponsIn(state);

/** Of several ways the cash is rounded, however much of the money the cashier has put on it. */
function roundAnew({ state }: OpenWays): void {
  const rule = roundingRule();
  const { left = Number.POSITIVE_INFINITY } = state;
  const cash = state.entries.find(({ way }) => way === 'cash');
  state.total = exactTotal(state);
  if (state.isExact || rule.isAllPayTypeGainLoss || !cash?.money) return;
  const others = paidOut(state) - cash.money;
  const share = state.total - others;
  if (share > 0) state.total = others + payableCash(share, rule, left - others);
}

/** All of the money goes this way. */
export function putAllOn({ state, facts }: OpenWays, chosen: RefundEntry): void {
  state.total = totalOver(state, chosen);
  const due = Math.max(0, dueBack({ state, facts }));
  for (const entry of state.entries) entry.money = entry === chosen ? due : 0;
}

const isReminded = (way: PayWayKey) => way.includes('wxpay') || way.includes('alipay');

/** The cashier chooses the single way; of several he takes one in or leaves it out. */
export function changeRefundPayType(open: OpenWays, entry: RefundEntry): void {
  const { state } = open;
  if (entry.locked) return;
  state.paymentMessage = '';
  if (!state.isSingle) {
    if (entry.money > 0) {
      entry.leftOut = entry.money;
      enterMoney(open, entry, 0);
    } else if (entry.leftOut) enterMoney(open, entry, entry.leftOut);
    else autoPayInputValue(open, entry);
    return;
  }
  putAllOn(open, entry);
  state.notice = isReminded(entry.way) ? onlineReminder(state.total) : '';
}

/** Without reminders of online money that the cashier has since given back another way. */
export const noticeNow = ({ notice, entries }: RefundState): string =>
  notice
    .split(';')
    .filter((text) => {
      const [, amount] = /在线支付金额:([\d.]+)会直接退回/.exec(text) ?? [];
      return !amount || entries.some(({ trade, money }) => trade && moneyText(money) === amount);
    })
    .join(';');

/**
 * Over the provider no more goes back than he had brought. What of a member's money was given to him is worked out
 * when the amounts stand.
 */
export function enterMoney(open: OpenWays, entry: RefundEntry, money: Money): void {
  entry.money = Math.min(money, entry.trade?.most ?? money);
  roundAnew(open);
}

/** An empty amount offers what the others leave: cash as the shop pays it out, another way to the fen. */
export function autoPayInputValue(open: OpenWays, entry: RefundEntry): void {
  const { state, facts } = open;
  if (entry.locked || entry.money > 0 || state.isSingle || dueBack(open) <= paidOut(state)) return;
  enterMoney(open, entry, exactTotal(state) - (facts.rebate?.money ?? 0) - paidOut(state));
  if (entry.way === 'cash') entry.money += dueBack(open) - paidOut(state);
}

/**
 * The cashier has changed the amount on the member's card: the store says how much of it he had paid in, and the rest
 * was given to him.
 */
export function calMemberPayMoney({ refund, screen, state }: OpenRefund): Refusal | null {
  const card = state.entries.find(({ way, part }) => way === 'memberpay' && part === '');
  const isKnown = !card?.money || card.own + card.gift === card.money;
  if (state.isSingle || isKnown) return null;
  const answer = screen.paidIn(refund, card.money);
  if (answer.end !== 'done') return inBox(refusalIn(answer), 'error');
  if (!answer.data) return inBox('没有查找到数据', 'warning');
  card.own = answer.data.realMoney;
  card.gift = card.money - card.own;
  return null;
}

/** Why these amounts can't go out. */
export function amountRefusal(open: OpenRefund): Refusal | null {
  const { state } = open;
  const tooHigh = rebateTooHigh(open);
  if (tooHigh) return inLine(tooHigh);
  const [due, out] = [dueBack(open), paidOut(state)];
  if (Math.abs(out - due) > jiao)
    return inLine(`各方式合计${moneyText(out)}元，应退${moneyText(due)}元，请修改`);
  if (out === 0 && setting('isRefundMoneyZero')) return inLine('退款金额为0，不能退款');
  const { isSingle, entries } = state;
  // Of a single way rounding or a rebate may have taken something.
  const isShort = (entry: RefundEntry) =>
    isSingle ? entry.atLeast > 0 && entry !== chosenWay(state) : entry.money <= entry.atLeast - fen;
  const short = entries.find(isShort);
  if (!short) return null;
  const name = app.shopPayWays.find(({ type }) => type === short.way)?.name ?? '';
  const rule = isSingle ? '不可更改' : `退款金额必须大于等于${moneyText(short.atLeast)}`;
  return inBox(` 原支付方式【${name}】强制原路退回，${rule}`, 'error');
}
