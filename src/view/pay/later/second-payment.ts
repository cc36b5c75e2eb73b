/**
 * A stored document whose payment was never finished is paid after all. The customer pays first and the document is
 * saved afterwards, so that in between only the till knows of his money. Before any other money is taken, the till asks
 * what became of the first payment.
 */
import { GOODS } from '@/backend/contract/classes';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { type Answer, answerTo } from '@/core/calls/backend';
import { agreesTo } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { moneyText, yuan } from '@/services/money';
import { type DocumentKind, documentKinds } from '@/services/payments/document-kinds';
import { takeStoredBefore } from '../earlier-payment';
import { type Charge, charge, newPayId } from '../online/charge';
import { unpaidRefusal } from '../online/confirm-paid';
import { book, keepUntilBooked } from '../online/online-booking';
import { newOnlineStage } from '../online/online-payment';
import type { PayDialogState } from '../pay-dialog-state';
import {
  inBox,
  inLine,
  type PayDialog,
  type PayScreen,
  type PayStep,
  type ReadyPayment,
  type Refusal,
  type SettleCheck,
} from '../pay-screen';
import type { Payable } from '../payable';
import { readyPayment } from '../ready-payment';
import { save } from '../save-document';
import { isLocked, keepAttempt, type SentDocument } from '../sent-document';
import {
  booksPayNoFreight,
  booksShared,
  cardsBesidePhone,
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
} from '../settle-checks';
import { noMoreThanTheChange } from '../ways/change-to-member-card';
import type { PaidFromBooks } from '../ways/member-books';
import { waysInUse } from '../ways/pay-way-choice';
import { paysWithPoints } from '../ways/points';
import { cashIn, settlesCash, tellCashToReturn } from './cash-beside-phone';
import {
  askAboutFirst,
  type FirstPayment,
  type FoundPayment,
  foundBooking,
  linesUnread,
  onlineLine,
  paidTwice,
  phoneInRecords,
} from './unfinished-payment';

/** A stored document whose customer pays first. */
export interface LaterPaid extends Payable {
  /** What is paid, as the provider reads it: "商品销售订单", … */
  purpose: string;
  /** Asked before every scan. */
  mayCharge(): Refusal | null;
  /** A scan has brought nothing, or nothing yet. */
  notPaid?: Charge['notPaid'];
  /** The phone's payment stands in `sent.online`. */
  save(sent: SentDocument): Answer<SettlementResult>;
}

/** What differs between stored documents for goods or services. */
export interface SecondPayment extends LaterPaid {
  /** What the customer has to pay, as the cashier reads it. */
  dueName: string;
  /** The ways that the shop allows for such a document, and what is told where it has none. */
  ways?: Pick<PayScreen['ways'], 'allowed' | 'noneAllowed' | 'fixed'>;
  takesLess?: PayScreen['takesLess'];
  /** Points are counted against the goods alone. */
  pointsWithoutFreight?: true;
  /** Whether the customer gives enough, where he may pay less than is due. */
  enough?: SettleCheck;
  /** What the member's books pay for, where that isn't goods, and what else differs. */
  booksPayFor?: Partial<Omit<NonNullable<PayScreen['books']>, 'takenBack'>>;
  /** What the member can't pay with, because it goes back with returned goods. */
  takenBack?: { books: PaidFromBooks['takenBack']; points: number };
  /** Its goods are sent home, and the driver has a slip of his own. */
  isSentHome?: boolean;
  /** The customer may leave a part to pay later by himself, which has to be above 0. */
  selfPay: boolean;
  /** Gift cards may pay beside a phone; with `ownCodes` each way takes only the codes of its own wallet. */
  cardsBesidePhone?: true;
  ownCodes?: true;
  /** It counts as paid once it is saved: the store isn't asked again. */
  paidWhenSaved?: true;
  /** Checks that only such documents need. */
  checks?: SettleCheck[];
  /** The shift in which it was sold can still take money. */
  shiftOpen?(): Refusal | null;
  goodsFit?(payment: ReadyPayment): Refusal | null;
}

/** `isOver`: the payment with which the document was saved can't go through any more. */
export function secondPayScreen(document: SecondPayment, first: FirstPayment, isOver: boolean): PayScreen {
  const { takenBack, shiftOpen, goodsFit } = document;
  const checks: SettleCheck[] = [
    ...(shiftOpen ? [shiftOpen] : []),
    ...(document.checks ?? []),
    document.enough ?? receivedMoneyFits,
    memberProved,
    booksShared,
    eachWay(
      memberKnown,
      partsComplete,
      ...(document.cardsBesidePhone ? [] : [cardsBesidePhone]),
      remarksGiven,
      paymentCodeFits,
    ),
    severalWays,
    ...(document.selfPay ? [selfPayWorth] : []),
    pointsFit,
    // Behind the points: they were counted before the last way was chosen, perhaps for a sum that was rounded up.
    booksPayNoFreight,
    noMoreThanTheChange,
    ...(goodsFit ? [(pay: PayDialog) => goodsFit(readyPayment(pay))] : []),
  ];
  return {
    ways: {
      allowed: waysInUse,
      noneAllowed: null,
      ...document.ways,
      atOpening: 'cash',
      afterSeveral: setting('posPayTypeDefault'),
      byArrows: 5,
    },
    books: { sells: 'goods', services: {}, ...document.booksPayFor, takenBack: takenBack?.books },
    points: {
      mayPay: paysWithPoints,
      dueName: document.dueName,
      takenBack: takenBack?.points,
      worthBefore: 'credit',
      withoutFreight: document.pointsWithoutFreight,
    },
    receipts: { tolerance: yuan },
    takesLess: document.takesLess,
    furtherSlip: () => (document.isSentHome ? 'send' : null),
    anyCode: ({ state }, { type }) => !document.ownCodes && state.combinationPay && type.includes('_yl'),
    changeToCard: true,
    proofs: ['memberPay', 'pointPay', 'staticCodePay'],
    settle: {
      confirm: asksToSettle,
      checks: checksAfterFirst(first, isOver, checks),
    },
    road: document.paidWhenSaved ? paidThenSaved(document, first) : laterRoad(document, first),
  };
}

/** A first payment that was found is only booked, whatever was entered beside it. */
export const checksAfterFirst = (
  first: FirstPayment,
  isOver: boolean,
  checks: SettleCheck[],
): PayScreen['settle']['checks'] => [
  firstPaymentOver(first, isOver),
  ...checks.map((check) => (pay: PayDialog) => (isLocked(pay.holder) ? null : check(pay))),
];

/** Paid, then saved; a first payment that was found is only booked. */
export const paidThenSaved = (
  { purpose, mayCharge, notPaid, save: send }: LaterPaid,
  { kind, booking }: FirstPayment,
): PayStep[] => [
  charge({ payId: newPayId, purpose, kind, mayCharge, notPaid }),
  saveUnlessPaid(send, kind),
  book(({ found = [] }, paid) => foundBooking(found, booking(paid))),
];

/** Saves a document that is named at the cashier's until the store has answered. `isNamed` false: it is named otherwise. */
export function saveNamed(
  tell: LaterPaid['save'],
  kind: DocumentKind,
  isNamed = (_: SentDocument) => true,
): PayStep {
  // It is found by the number that it had before.
  const keep = (sent: SentDocument) => isNamed(sent) && keepAttempt({ ...sent, saved: null }, kind);
  const step = save(tell, { keep });
  return {
    async run(sent) {
      if (sent.isStored) return null;
      const refusal = await step.run(sent);
      if (!refusal) takeStoredBefore(sent, documentKinds[kind].name);
      return refusal;
    },
  };
}

/** While the phone was paying, another till may have taken the money. */
function saveUnlessPaid(tell: LaterPaid['save'], kind: DocumentKind): PayStep {
  const step = saveNamed(tell, kind);
  return {
    async run(sent) {
      const refusal = await step.run(sent);
      const { confirmed } = sent.online;
      if (!refusal || refusal.unknown || !confirmed) return refusal;
      const { documentNo } = sent.payment;
      const paid = answerTo([GOODS, 'checkGoodsSalesPaySuccess', documentNo]);
      if (paid.end !== 'done' || (await phoneInRecords(documentNo)) !== 'missing') return refusal;
      sent.saveRefusal = undefined;
      return inBox(
        `${documentNo}${paidTwice}（交易号${confirmed.trxid}）。退还后请在收银页面确认。`,
        'warning',
      );
    },
  };
}

/** Paid, then saved; in the end the store says whether the document counts as paid. */
const laterRoad = (document: LaterPaid, first: FirstPayment): PayStep[] => [
  ...paidThenSaved(document, first),
  { run: unpaidRefusal },
];

export async function asksToSettle(): Promise<boolean> {
  return agreesTo({ title: '操作提示', text: '是否确认结算', kind: 'warning', cancel: '取消' });
}

/** Each confirmation asks about the first payment anew, until the provider has clearly said no. */
function firstPaymentOver(first: FirstPayment, wasOver: boolean) {
  let isOver = wasOver;
  return async (pay: PayDialog): Promise<Refusal | null> => {
    if (isOver) return null;
    const known = await askAboutFirst(first);
    if (!known) return inLine(linesUnread);
    const { verdict, lines } = known;
    if (verdict.end === 'paid') {
      if (!(await settlesCash(pay, lines))) return inLine(onlyCashLeft(lines));
      takeFound(pay, { lines, payment: verdict.payment }, first.kind);
    }
    if (verdict.end === 'unpaid') await tellCashToReturn(lines);
    isOver = verdict.end === 'unpaid' || verdict.end === 'none';
    return verdict.end === 'open' ? inLine(stillOpen(verdict.text, first.kind)) : null;
  };
}

const onlyCashLeft = (lines: UnfinishedPayLine[]): string =>
  `手机部分已付款，只收现金${moneyText(cashIn(lines))}元。收好后请再次确认。`;

/** Goods can be sold anew; whatever else was agreed on has to wait. */
const stillOpen = (text: string, kind: DocumentKind) => {
  const sellsAnew = kind === 'sale' ? '顾客不能等待时，请重新开单销售。' : '';
  return `原来的手机支付还没有结果：${text}\n现在没有收款，请勿另收现金。${sellsAnew}`;
};

/** The dialog shows the ways as the store has them, and can only book them. */
export function takeFound(pay: PayDialog, found: FoundPayment, kind: DocumentKind): void {
  const { state, holder } = pay;
  keepUntilBooked(found.payment, kind);
  Object.assign(state, recordedWays(found.lines));
  holder.sent = sentAsFound(found, { requestId: state.requestId, payment: readyPayment(pay) });
}

/** As if it had been sent with the payment that was found. */
export function sentAsFound(
  { lines, payment: paid }: FoundPayment,
  sent: Pick<SentDocument, 'account' | 'requestId' | 'payment'>,
): SentDocument {
  const { payWay = '', id = '' } = onlineLine(lines) ?? {};
  const { documentNo: salesNo, header } = sent.payment;
  const { salesDate = '' } = (header ?? {}) as { salesDate?: string };
  return {
    ...sent,
    saved: { salesNo, salesDate, paySeqWay: {} },
    isStored: true,
    refused: false,
    found: lines,
    online: { ...newOnlineStage(1), confirmed: paid, payWay, payId: id },
  };
}

export function recordedWays(lines: UnfinishedPayLine[]): Partial<PayDialogState> {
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
