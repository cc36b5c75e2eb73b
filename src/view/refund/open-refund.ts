/** From the settle key to the dialog: checks, plan, and what the cashier sees first. */

import { reactive, shallowRef } from 'vue';
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dateTimeNow, today } from '@/core/dates';
import { followLateCodes } from '@/core/screen/late-codes';
import { setting } from '@/core/settings';
import { transSysDict } from '@/services/display-filters';
import type { Money } from '@/services/money';
import { roundingRule } from '@/services/payments/cash-rounding';
import { newRequestId } from '@/services/request-id';
import { mayBeGivenUp } from '@/view/pay/give-up';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { isLocked } from '@/view/pay/sent-document';
import { type MoneyBack, type ShopRefunds, selfPayState } from './money-back';
import { checkRefund, paidByCoupon, tellRefusal } from './opening-checks';
import type { RefundPlan } from './plan-draft';
import { planWithoutSale } from './plan-one-way';
import { planRefund } from './plan-refund';
import {
  paidNo,
  type ReadyRefund,
  type Refund,
  type RefundFacts,
  type RefundScreen,
  type RefundState,
} from './refund';
import { takeOff } from './refund-entries';
import { chosenWay, type OpenRefund, paidOut, putAllOn } from './refund-inputs';
import { getGainsLossCash, inWholeFen, mayRoundUp, type RoundedAmount } from './refund-rounding';
import { isWhole } from './route-rules';
import { settleRefund } from './settle-refund';

/**
 * Shallow, because only the exchange of one refund for another is tracked here; what changes
 * within the dialog lives in `state`, which is reactive itself.
 */
const shown = shallowRef<OpenRefund | null>(null);
/** Checks ask the cashier, and meanwhile no second refund begins. */
let isOpening = false;

/** The refund on screen. */
export const currentRefund = (): OpenRefund | null => shown.value;

/**
 * Takes only the dialog away. What was sent stays with the screen's holder, from which
 * `openRefund` shows it again.
 */
export function closeRefund(): void {
  shown.value = null;
}

/** Checks the refund, plans where its money goes, and shows the dialog; or finishes the one that was sent. */
export async function openRefund(refund: Refund, screen: RefundScreen): Promise<void> {
  if (isOpening || shown.value) return;
  const { sent } = screen.holder;
  if (sent && isLocked(screen.holder)) {
    // The `refund` passed in is set aside: the dialog shows what was entered when the refund was
    // sent, and neither checks nor a new plan are made.
    const open = asSent(sent.payment, screen);
    shown.value = open;
    // Where nobody knows whether the store has it, the cashier may also give it up.
    if (!mayBeGivenUp(screen.holder)) await settle(open);
    return;
  }
  isOpening = true;
  try {
    const refusal = await prepare(refund, screen);
    if (refusal) tellRefusal(refusal);
  } finally {
    // Also when a check throws; a flag left standing would turn away later refunds.
    isOpening = false;
  }
}

/** The cashier confirms what the dialog shows. */
export async function settle(open: OpenRefund): Promise<void> {
  // Without a sent refund the dialog stays, and the cashier can confirm again. Otherwise it closes
  // before `done` runs, so that a refund opened from there isn't turned away.
  const sent = await settleRefund(open);
  if (!sent) return;
  closeRefund();
  open.screen.done(sent);
}

/**
 * Checks first, then the amount, then the plan that spreads it over the ways, and only then the
 * dialog. Null means that the dialog is shown or, if more codes have come meanwhile, that nothing
 * is.
 */
async function prepare(refund: Refund, screen: RefundScreen): Promise<Refusal | null> {
  const haveMoreCome = followLateCodes();
  const wasPaid = paidNo(refund) !== '';
  let answer: ReturnType<RefundScreen['payLines']> | undefined;
  // The pay lines are asked for at most once, when first needed, so the checks and the plan work
  // from the same answer.
  const asked = () => {
    answer ??= screen.payLines(refund);
    return answer;
  };
  // A failed query looks like an empty list to the checks. The failure itself is told further
  // down, before the test for empty lines, or it would pass for a sale without data.
  const checked = await checkRefund(refund, screen.before, () => {
    const told = wasPaid ? asked() : null;
    return (told?.end === 'done' && told.data) || [];
  });
  if ('refusal' in checked) return checked.refusal;
  const { facts } = checked;
  // Without a sale no payment limits the refund. A sum of 0 from failed or missing pay lines isn't
  // used, since both cases return before the amount is worked out.
  const paid = wasPaid ? sumOfLines(facts.payLines()) : Number.MAX_SAFE_INTEGER;
  let amount: RoundedAmount;
  let plan: RefundPlan;
  let rest: GoodsSalesPay[] | undefined;
  if (wasPaid) {
    const told = asked();
    if (told.end !== 'done') return inBox(refusalIn(told), 'error');
    if (facts.payLines().length === 0) return inBox('没有查找到数据', 'warning');
    const rule = answerTo([GOODS, 'queryGoodsSalesPayConfig']);
    if (rule.end !== 'done') return inBox(refusalIn(rule), 'error');
    // Only a part that may be rounded up can exceed what earlier returns have left, so only then
    // is the store asked a second time.
    if (!isWhole(refund) && mayRoundUp(roundingRule())) {
      // Of 5 sold with 2 already returned, this asks for 3, whatever number is being returned now.
      const open = screen.payLines(withAllThatIsLeft(refund));
      if (open.end !== 'done') return inBox(refusalIn(open), 'error');
      rest = open.data ?? [];
    }
    // An undefined `rest` stays undefined, which `goodsAmount` takes as no limit; an empty list
    // gives a limit of 0.
    amount = screen.amount(refund, paid, rest && sumOfLines(rest));
    const money = { ...moneyBack(refund, facts, amount), left: rest };
    // An answer without `goodsSalesPayConfig` counts as no rule at all, and the routes are told
    // so.
    const shop = shopRefunds(rule.data?.goodsSalesPayConfig ? rule.data : null);
    plan = planRefund(money, screen.routes(refund, shop.rule !== null), shop);
  } else {
    amount = screen.amount(refund, paid);
    plan = planWithoutSale(amount.total, refund.member !== null, shopRefunds(null));
  }
  if (haveMoreCome()) return null;
  // This `left` leaves out coupon lines, unlike the limit for the amount above. With 80 in cash
  // and 20 by coupon left, the amount is limited by 100 but the rounding of the entries by 80.
  shown.value = newOpenRefund({ refund, screen, facts, couponNotes: plan.couponNotes }, plan, {
    amount,
    paid,
    left: rest && sumOfLines(rest.filter((line) => !paidByCoupon(line))),
  });
  return null;
}

const sumOfLines = (lines: GoodsSalesPay[]): Money => lines.reduce((sum, { payMoney }) => sum + payMoney, 0);

/** The last return of the sale, as if it came now: it would take all that earlier ones have left. */
const withAllThatIsLeft = (refund: Refund): Refund => ({
  ...refund,
  scale: 'FULL',
  lines: refund.lines.map((line) => ({
    ...line,
    salesReturnNo: line.salesNumber - (line.returnToltalNum ?? 0),
  })),
});

const shopRefunds = (rule: ShopRefunds['rule']): ShopRefunds => ({
  rule,
  ways: app.shopPayWays,
  forbidden: setting('posForbidPaytype'),
  offline: setting('posSalesRefundPayType'),
  standIn: setting('onlinePayRefundWay'),
  toCard: setting('isOpenRefundMembrPay'),
  cardFirst: setting('defaultRefundMemberPay'),
  changesLater: setting('isRefundChangeMoney'),
  childName: transSysDict,
});

/**
 * `roundedUp` counts only a gain on a part: a `gainsLoss` of 300 gives 300, while -300, or any
 * rounding of a whole refund, gives 0.
 */
const moneyBack = (refund: Refund, facts: RefundFacts, { total, gainsLoss }: RoundedAmount): MoneyBack => ({
  lines: facts.payLines(),
  total,
  roundedUp: isWhole(refund) ? 0 : Math.max(0, gainsLoss),
  isWhole: isWhole(refund),
  isFull: refund.scale === 'FULL',
  selfPaid: selfPayState(refund.sale) === '1' || facts.payLines().some((line) => line.selfPayHasPaid),
  today: today(),
});

function newOpenRefund(
  checked: Omit<OpenRefund, 'state'>,
  { isSingle, entries, message, roundsCash }: RefundPlan,
  money: Pick<RefundState, 'amount' | 'paid' | 'left'>,
): OpenRefund {
  const { refund, facts } = checked;
  // A part always counts as rounded, so `isExact` is left to whole refunds over several ways whose
  // plan doesn't round cash.
  const isRounded = roundsCash || !isWhole(refund);
  const state: RefundState = reactive({
    requestId: newRequestId(),
    openedAt: dateTimeNow(),
    isSingle,
    entries,
    ...money,
    isExact: !isSingle && !isRounded,
    notice: [message, facts.notice].filter(Boolean).join(';'),
    total: money.amount.total,
    reason: '',
    remarks: '',
    triedAt: 0,
    paymentMessage: '',
    isEnterAccount: true,
    isUseEsc: true,
  });
  const open = { ...checked, state };
  // A plan marked single has to bring a chosen way, which then takes the whole amount; the
  // rounding and rebate steps of the other branch are passed over.
  if (isSingle) putAllOn(open, chosenWay(state)!);
  else roundAndKeepBack(open);
  return open;
}

/**
 * The order matters: the entries are rounded, the total is read from them, and only then is the
 * rebate kept back. With a total of 100 and a rebate of 15, the total stays 100 and 15 is to come
 * off the entries; a rebate of 120 is cut to 100.
 */
function roundAndKeepBack({ state, facts }: OpenRefund): void {
  if (state.isExact) inWholeFen(state.entries);
  else getGainsLossCash(state.entries, roundingRule(), state.left);
  state.total = paidOut(state);
  takeOff(state.entries, Math.min(state.total, facts.rebate?.money ?? 0), 'cash');
}

/** What was entered for a refund that has been sent. */
const asSent = ({ refund, facts, couponNotes, entered }: ReadyRefund, screen: RefundScreen): OpenRefund => ({
  refund,
  screen,
  facts,
  couponNotes,
  state: reactive({ ...entered, paymentMessage: '', isEnterAccount: true, isUseEsc: true }),
});
