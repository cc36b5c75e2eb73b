/**
 * Money that goes back to a customer. The records know neither the cart nor the till's member: a screen hands over
 * copies, and says by one `RefundScreen` how its kind of refund goes.
 */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { SaleInfo } from '@/backend/contract/promotion';
import type { PromotionAcctBook, RefundType, ReturnLine } from '@/backend/contract/returns';
import type { GoodsSales, GoodsSalesPay } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import type { Answer, Named } from '@/core/calls/backend';
import { type Money, moneyText } from '@/services/money';
import type { DocumentKind } from '@/services/payments/document-kinds';
import type { Seen, SentOnce, Trail } from '@/services/sent-once';
import type { Refusal } from '@/view/pay/pay-screen';
import type { PayWayKey } from '@/view/pay/payable';
import type { DocumentHolder, SentDocument } from '@/view/pay/sent-document';
import type { RunState } from '@/view/pay/settle-run';
import type { RoundedAmount } from './refund-rounding';
import type { RouteRules } from './route-rules';

/** Made whole by its screen, from copies. */
export interface Refund {
  /** Null: a return without a sale, or another document. */
  sale: GoodsSales | null;
  /** An order or a bill that is paid back whole, and the records in which its refund is finished. */
  document?: { kind: DocumentKind; no: string };
  /** Without a sale shop, cashier and time are those of the counter. */
  context?: SaleInfo;
  scale: RefundType;
  /** All lines of the sale. Those that stay with the customer have 0 units. */
  lines: ReturnLine[];
  codes: Record<string, SecurityCodeRow[]>;
  member: Member | null;
  guide: GuideRecord | null;
}

/** The number by which the store knows how the sale or document was paid; empty for a return without a sale. */
export const paidNo = ({ sale, document }: Refund): string => sale?.salesNo ?? document?.no ?? '';

export const returnedLines = ({ lines }: Pick<Refund, 'lines'>): ReturnLine[] =>
  lines.filter(({ salesReturnNo }) => salesReturnNo > 0);

/** The payment over the provider that is given back. Its numbers belong to one pay line of the sale. */
export interface OriginalTrade {
  /** The pay line, by which the store tells whether all of the payment goes back. */
  payLineId: string;
  /** Under this the provider was asked for the money, and for this sale. */
  requestNo: string;
  salesId: string;
  tradeNo: string;
  channelNo: string;
  date: string;
  /** It paid for more than this sale, so it never goes back as a whole. */
  isPartOfPayment: boolean;
  /** No more goes back over it. */
  most: Money;
}

/** One amount that goes back. Dialog, request and slip all read the same list. */
export interface RefundEntry {
  way: PayWayKey;
  /** The member's book, or the child pay; empty where the way has no parts. */
  part: string;
  name: string;
  money: Money;
  /** Of a member's money: what he had paid in, and what was given to him. */
  own: Money;
  gift: Money;
  points: number;
  /** The code of a brand's coupon. */
  couponCode: string;
  locked: boolean;
  /** What the shop's rule forces back this way. */
  atLeast: Money;
  /** What it had when the cashier left it out. */
  leftOut?: Money;
  /** False: a coupon's child pay, sent along but not refunded. */
  paidBack: boolean;
  trade: OriginalTrade | null;
}

/** What the store says of a refund before its dialog opens. Each check fills in its own part. */
export interface KnownFacts {
  /** Cash that stays in the shop, because the sale had earned a rebate. */
  rebate: Rebate | null;
  /** Points that the goods had earned, and that are taken back with them. */
  points: number;
  /** Stored value that a promotion had given: as it is sent, and as it is shown. */
  promotionBooks: { sent: PromotionAcctBook[]; shown: PromotionAcctBook[] };
  /** What else the cashier has to know, such as why the member's points stay as they are. */
  notice: string;
}

export interface RefundFacts extends KnownFacts {
  /** How it was paid; asked once. None: it couldn't be learnt, or there is no sale. */
  payLines(): GoodsSalesPay[];
}

interface Rebate {
  /** All that the goods had earned. */
  earned: Money;
  /** What the member's book doesn't cover of it. */
  money: Money;
  /** Of this no more is kept back than the refund itself. */
  isCapped?: boolean;
  /** What the cashier has agreed to; empty when there was nothing to ask. */
  question: string;
}

/** Null: the refund goes on. May ask the cashier. */
export type RefundCheck = (refund: Refund, facts: RefundFacts) => Promise<Refusal | null>;

/** A check of the refund with its ways and amounts, as the cashier is about to confirm it. */
export type ConfirmCheck = (ready: ReadyRefund) => Promise<Refusal | null>;

/** What one screen wants of a refund: one value for each screen. */
export interface RefundScreen {
  /** What the store files for it, as the cashier reads it: 退货单. */
  name: string;
  /** Where the refund hangs once it was sent. It outlives the dialog, so that the next press goes on with it. */
  holder: RefundHolder;
  /**
   * What goes back of all that was `paid` for it, and how far rounding has changed it. No more than is `left` of the
   * whole sale.
   */
  amount(refund: Refund, paid: Money, left?: Money): RoundedAmount;
  /** How it was paid, each line with what this refund takes from it. Never asked for a return without a sale. */
  payLines(refund: Refund): Answer<GoodsSalesPay[]>;
  /** Of this much on the member's card, what he had paid in; the rest was given to him. */
  paidIn(refund: Refund, money: Money): Answer<{ realMoney: Money }>;
  /** In this order, until the dialog opens. */
  before: RefundCheck[];
  routes(refund: Refund, shopHasRule: boolean): RouteRules;
  /** Beside remarks the dialog asks for the reason, as the shop wants them. */
  asksReason: boolean;
  /** What the cashier confirms: "是否确认退货". */
  question: string;
  /** For whoever confirms again too soon. */
  tooSoon: string;
  /** At the confirmation, in this order. */
  checks: ConfirmCheck[];
  /** The cashier has agreed to all of it. Right before it is saved. */
  agreed?(ready: ReadyRefund): void;
  /** What the cashier reads until it is saved. */
  waits?: string;
  /** Tells the store exactly what stands in the sent refund, under its request id. */
  save(sent: SentRefund, named: Named): Answer<SettlementResult>;
  /** Whether the store has it, by its own records. */
  look(sent: SentRefund, trail: Trail): Seen<SettlementResult> | null;
  /** What the cashier reads of a refusal, where it isn't the store's word alone. */
  refused?(sent: SentRefund, reason: string): Refusal;
  /** For a refund that the holder doesn't keep: how it waits for its answer when the till has died meanwhile. */
  waitsAs?: SentOnce<SentRefund, SettlementResult>;
  online: OnlineRefundKind;
  /** The customer has his money: slips, records, and the screen for the next one. */
  done(sent: SentRefund): void;
}

export interface OnlineRefundKind {
  /** As the store books the payment: "refund", "退款订单". */
  type: string;
  purpose: string;
  /** All that was paid over the provider goes back. */
  isWhole(ready: ReadyRefund, entry: RefundEntry): boolean;
  /** What the store books beside the money. */
  parameters?(ready: ReadyRefund): Record<string, unknown>;
  /** The store takes a new refund in place of one that the provider has refused. */
  isReplaced?: boolean;
}

/** What the cashier sees and enters in the dialog. */
export interface RefundState extends RunState {
  requestId: string;
  readonly openedAt: string;
  /** Nothing of it is rounded, whatever way it goes. */
  readonly isExact?: boolean;
  /** One way takes all, and the cashier may choose another. */
  readonly isSingle: boolean;
  readonly entries: RefundEntry[];
  /** What is due as the screen has worked it out, and what the customer had paid in all. */
  readonly amount: RoundedAmount;
  readonly paid: Money;
  /** Of a part: what was paid for the whole sale and hasn't gone back yet. */
  readonly left?: Money;
  /** Due for the chosen ways, before a rebate is kept back. */
  total: Money;
  /** One plain sentence about money that can't go back as it came. */
  notice: string;
  reason: string;
  remarks: string;
  /** When the cashier last confirmed, in milliseconds. */
  triedAt: number;
}

/** A checked refund, frozen when the cashier confirmed it. Request, slip and notices read only this. */
export interface ReadyRefund {
  date: string;
  /** Empty: the store numbers the refund when it saves it. */
  documentNo: string;
  refund: Refund;
  facts: KnownFacts;
  couponNotes: string[];
  entered: RefundState;
  /** The ways with an amount. */
  entries: RefundEntry[];
  /** What was due after rounding, and what the customer gets. Neither counts coupons. */
  total: Money;
  gainsLoss: Money;
  paidOut: Money;
  /** What coupons had paid. */
  coupons: Money;
}

export type SentRefund = SentDocument<ReadyRefund>;

/** As the cashier calls it. */
export const refundName = (kind: string, { payment: { refund, paidOut } }: SentRefund): string =>
  [kind, paidNo(refund), moneyText(paidOut)].filter(Boolean).join(' ');

export interface RefundHolder extends DocumentHolder<ReadyRefund> {
  /**
   * Writes down a refund that the store takes only once, before its first call and before its money moves. False: it
   * would be lost with the till.
   */
  keep?(sent: SentRefund): boolean;
}
