/** May this payment go on with the money that the cashier says was received? */
import { setting } from '@/core/settings';

interface ReceivedMoney {
  /** As typed, in money units; what is no number is refused. */
  received: string | number;
  /** Due for the goods. */
  total: number;
  /** The chosen pay way, or in a combination its ways with their amounts. */
  payWay: string | Record<string, unknown>;
  combination: boolean;
  /** Something was entered, as the caller has made sure. */
  entered?: boolean;
  points?: number;
  freight?: number;
  freightDiscount?: number;
}

export interface StaticCodeMoney extends ReceivedMoney {
  /** Paid by static codes. */
  staticCode?: number;
  /** The part of the change that goes to the member card. */
  toMemberCard?: number;
  /** Paid in cash. */
  cash?: number;
}

/** Why the payment is refused; an empty text refuses without a word, null lets it pass. */
type ReceivedRefusal = string | null;

/** 100 yuan are never given as change: more likely the amount was mistyped. */
const tooMuch = 1_000_000;
const tooMuchText = '找零金额不能大于等于100！';
const tooLittleText = '不合理的实收金额！';
const onlyCashText = '仅允许现金支付找零';

/** Less than a fen too much or too little stops nobody where static codes may be part of the payment. */
const nearlyNothing = 90;
const cashTolerance = 10;

const dueFor = ({ total, freight = 0, freightDiscount = 0 }: ReceivedMoney) =>
  total + freight - freightDiscount;
const paidWith = ({ received, points = 0 }: ReceivedMoney) => Number(received) + points;
const changeOf = (money: ReceivedMoney) => paidWith(money) - dueFor(money);

function amountMissing(money: ReceivedMoney): boolean {
  const { combination, entered = true } = money;
  const nothing = dueFor(money) > 0 && paidWith(money) === 0 && !entered && !combination;
  const received = Number(money.received);
  return nothing || !Number.isInteger(received) || received < 0;
}

/** The plain check; `shortfallPasses` for a pre-sale, where the rest is paid later. */
export function checkValidReceiveMoney(money: ReceivedMoney, shortfallPasses = false): ReceivedRefusal {
  if (amountMissing(money)) return '请输入金额';
  const change = changeOf(money);
  const refusal = change >= tooMuch ? tooMuchText : change < 0 && !shortfallPasses ? tooLittleText : null;
  // In a combination the cashier is still about to enter the amounts.
  return refusal && money.combination && Number(money.received) === 0 ? '' : refusal;
}

/** The check of a pay dialog that offers static codes. Only cash gives change. */
export function checkValidReceiveMoneyForStaticCodePay(money: StaticCodeMoney): ReceivedRefusal {
  if (amountMissing(money)) return '请输入金额';
  const change = changeOf(money);
  if (change < -nearlyNothing) return tooLittleText;
  if (change <= nearlyNothing) return null;
  if (money.payWay === 'cash') return change >= tooMuch ? tooMuchText : null;

  const cash = money.cash ?? 0;
  const byStaticCode =
    typeof money.payWay === 'object' && 'static_code_pay' in money.payWay ? (money.staticCode ?? 0) : 0;
  if (setting('posStaticcodepayTransferMember') && byStaticCode > 0)
    return changeToCard(change, cash, byStaticCode - money.total, money.toMemberCard ?? 0);
  if (change >= tooMuch) return tooMuchText;
  return change > cash + cashTolerance || cash < cashTolerance ? onlyCashText : null;
}

/** What the static codes paid too much must go to the member card; the rest of the change comes from cash. */
function changeToCard(change: number, cash: number, excess: number, toMemberCard: number): ReceivedRefusal {
  const staticExcess = excess > cashTolerance ? excess : 0;
  const fromCash = change - staticExcess;
  if (toMemberCard < staticExcess) return '静态码支付金额不能用于找零，只允许用于转存会员卡';
  if (fromCash > cash) return toMemberCard > 0 ? '仅允许现金和静态码支付零钱转存' : onlyCashText;
  return fromCash >= tooMuch ? tooMuchText : null;
}
