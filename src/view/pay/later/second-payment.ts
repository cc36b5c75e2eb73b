/**
 * A stored document whose payment was never finished is paid after all. The customer pays first and the document is
 * saved afterwards, so that in between only the till knows of his money. What became of the first payment comes before
 * any other money.
 */
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import type { Answer } from '@/core/calls/backend';
import { agreesTo } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { yuan } from '@/services/money';
import { type Charge, charge, newPayId } from '../online/charge';
import { unpaidRefusal } from '../online/confirm-paid';
import { book, keepUntilBooked } from '../online/online-booking';
import { newOnlineStage } from '../online/online-payment';
import type { PayDialogState } from '../pay-dialog-state';
import { inLine, type PayDialog, type PayScreen, type ReadyPayment, type Refusal } from '../pay-screen';
import type { Payable } from '../payable';
import { readyPayment } from '../ready-payment';
import { save } from '../save-document';
import { isLocked, type SentDocument } from '../sent-document';
import {
  booksPayNoFreight,
  booksShared,
  eachWay,
  memberKnown,
  memberProved,
  partsComplete,
  paymentCodeFits,
  pointsFit,
  receivedMoneyFits,
  remarksGiven,
  selfPayWorth,
  severalWays,
  type WayCheck,
} from '../settle-checks';
import { noMoreThanTheChange } from '../ways/change-to-member-card';
import type { PaidFromBooks } from '../ways/member-books';
import { chosenOnlineWay, waysInUse } from '../ways/pay-way-choice';
import { paysWithPoints } from '../ways/points';
import {
  askAboutFirst,
  type FoundPayment,
  foundBooking,
  linesUnread,
  onlineLine,
} from './unfinished-payment';

/** All that differs between stored documents. */
export interface SecondPayment extends Payable {
  /** What the provider is told is paid: "商品销售订单", … */
  purpose: string;
  /** As the store books a payment that was found: "sales", "exchange". */
  type: string;
  /** What the customer has to pay, as the cashier reads it. */
  dueName: string;
  /** What he can't pay with, because goods that came back take it with them. */
  takenBack?: { books: PaidFromBooks['takenBack']; points: number };
  /** He may leave a part for later, which then has to be worth it. */
  selfPay: boolean;
  /** The shift in which it was sold can still take money. */
  shiftOpen(): Refusal | null;
  goodsFit(payment: ReadyPayment): Refusal | null;
  /** Asked before every scan. */
  mayCharge(): Refusal | null;
  /** The phone's payment stands in `sent.online`. */
  save(sent: SentDocument): Answer<SettlementResult>;
}

/** `isOver`: nobody can pay any more as it was agreed when the document was saved. */
export function secondPayScreen(document: SecondPayment, isOver: boolean): PayScreen {
  const checks = [
    document.shiftOpen,
    receivedMoneyFits,
    memberProved,
    booksShared,
    eachWay(memberKnown, partsComplete, cardsBesidePhone, remarksGiven, paymentCodeFits),
    booksPayNoFreight,
    severalWays,
    ...(document.selfPay ? [selfPayWorth] : []),
    pointsFit,
    noMoreThanTheChange,
    (pay: PayDialog) => document.goodsFit(readyPayment(pay)),
  ];
  return {
    ways: {
      allowed: waysInUse,
      noneAllowed: null,
      atOpening: 'cash',
    },
    books: { sells: 'goods', services: {}, takenBack: document.takenBack?.books },
    points: { mayPay: paysWithPoints, dueName: document.dueName, takenBack: document.takenBack?.points },
    receipts: { tolerance: yuan },
    anyCode: ({ state }, { type }) => state.combinationPay && type.includes('_yl'),
    changeToCard: true,
    proofs: ['memberPay', 'pointPay', 'staticCodePay'],
    settle: {
      confirm: asksToSettle,
      checks: [
        firstPaymentOver(isOver),
        // A payment that was found is only booked, whatever was entered beside it.
        ...checks.map((check) => (pay: PayDialog) => (isLocked(pay.holder) ? null : check(pay))),
      ],
    },
    road: [
      charge(chargeOf(document)),
      save(document.save),
      book(({ found = [], payment }) => foundBooking(found, payment.documentNo, document.type)),
      { run: unpaidRefusal },
    ],
  };
}

export const chargeOf = ({ purpose, mayCharge }: SecondPayment): Charge => ({
  payId: newPayId,
  purpose,
  mayCharge,
});

async function asksToSettle(): Promise<boolean> {
  return agreesTo({ title: '操作提示', text: '是否确认结算', kind: 'warning', cancel: '取消' });
}

const cardsBesidePhone: WayCheck = (pay, { type }) =>
  type === 'card_pay' && setting('posCardPayAndOnlinePay') && chosenOnlineWay(pay)
    ? '礼金卡支付不能与在线支付组合支付,请选择其他支付方式'
    : null;

/** Each confirmation asks anew, until the provider has clearly said no. */
function firstPaymentOver(wasOver: boolean) {
  let isOver = wasOver;
  return async (pay: PayDialog): Promise<Refusal | null> => {
    if (isOver) return null;
    const first = await askAboutFirst(pay.payable.documentNo());
    if (!first) return inLine(linesUnread);
    const { verdict, lines } = first;
    if (verdict.end === 'paid') takeFound(pay, { lines, payment: verdict.payment });
    isOver = verdict.end === 'unpaid' || verdict.end === 'none';
    return verdict.end === 'open' ? inLine(stillOpen(verdict.text)) : null;
  };
}

const stillOpen = (text: string) =>
  `原来的手机支付还没有结果：${text}\n现在没有收款，请勿另收现金。顾客不能等待时，请重新开单销售。`;

/** The dialog shows the ways as the store has them, and can only book them. */
export function takeFound(pay: PayDialog, { lines, payment }: FoundPayment): void {
  const { state, holder, payable } = pay;
  const { payWay = '', id = '' } = onlineLine(lines) ?? {};
  keepUntilBooked(payment);
  Object.assign(state, recordedWays(lines));
  holder.sent = {
    requestId: state.requestId,
    payment: readyPayment(pay),
    saved: { salesNo: payable.documentNo(), salesDate: '', paySeqWay: {} },
    isStored: true,
    mayBeStored: true,
    refused: false,
    found: lines,
    online: { ...newOnlineStage(1), confirmed: payment, payWay, payId: id },
  };
}

function recordedWays(lines: UnfinishedPayLine[]): Partial<PayDialogState> {
  const paying = lines.filter(({ info1 }) => info1 !== 'recharge');
  const payMoney: Record<string, number> = {};
  for (const { payWay, payMoney: money } of paying) payMoney[payWay] = (payMoney[payWay] ?? 0) + money;
  const [only = '', ...more] = Object.keys(payMoney);
  const isSingle = more.length === 0;
  return {
    points: null,
    parts: {},
    shares: { lines: [], freight: [] },
    receivedMoney: null,
    isReturnMemberCard: false,
    returnMemberMoney: null,
    authcode: '',
    combinationPay: !isSingle,
    paytype: isSingle ? only : '',
    payMoney: isSingle ? {} : payMoney,
  };
}
