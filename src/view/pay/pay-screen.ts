/**
 * What one screen wants of the pay dialog. The dialog is the same everywhere: screens differ by this setting
 * and by what is paid, and the dialog never asks which screen is open.
 */
import type { ShopPayWay } from '@/core/application';
import type { Answer } from '@/core/calls/backend';
import type { BoxKind } from '@/core/screen/message-boxes';
import type { Money } from '@/services/money';
import type { OnlineStage } from './online-payment';
import type { ChildPay, PayDialogState } from './pay-dialog-state';
import type { Payable, PayWayKey } from './payable';

export interface PayScreen {
  ways: {
    /** The pay ways to choose from, in the shop's order. */
    allowed(): ShopPayWay[];
    /** Where a sale can't go on without an allowed pay way: what the cashier is told in place of the dialog. */
    noneAllowed: string | null;
  };
  settle: {
    /** Asks the cashier, where the shop wants that, before anything is checked. */
    confirm(pay: PayDialog): Promise<boolean>;
    /** Run in this order; the first refusal ends the walk. */
    checks: SettleCheck[];
  };
  /** From the checked payment to the paid document. Some documents are saved first, others paid first. */
  road: PayStep[];
  /** How far the document's online payment has come; null while the document has none. */
  online?(): OnlineStage | null;
}

/** Null: the payment may go on. */
export type SettleCheck = (pay: PayDialog) => Refusal | null;

export interface Refusal {
  text: string;
  /** Shown as a message box; otherwise the text stands in the dialog's message line. */
  box?: { title: string; kind: BoxKind };
  /** Escape stays locked until the next refusal. */
  locksEscape?: boolean;
  /** The document may exist already, so nothing more may be sent from this dialog: only Escape is left. */
  mayExist?: boolean;
}

export const inLine = (text: string): Refusal => ({ text });
export const inBox = (text: string, kind: BoxKind, title = '操作提示'): Refusal => ({
  text,
  box: { title, kind },
});

/** Why the store hasn't done what it was told, as the cashier reads it. */
export const reasonOf = (answer: Exclude<Answer<unknown>, { end: 'done' }>): string =>
  answer.end === 'unknown' ? '门店系统没有回应' : answer.info || '请求失败';

export interface PayStep {
  /** Null: go on with the next step. */
  run(payment: ReadyPayment): Refusal | null | Promise<Refusal | null>;
  /** Takes money online. After a refusal the next attempt is for the same document. */
  online?: true;
}

/** The pay ways of a combination as the store books them. Amounts are texts of whole units. */
export type PayMap = Record<PayWayKey, string | ChildPay[]>;

/** A checked payment, frozen when the cashier confirmed it. */
export interface ReadyPayment {
  /** All that the cashier had entered. */
  entered: PayDialogState;
  paytype: PayWayKey | PayMap;
  /** The goods after cash rounding. */
  total: Money;
  gainsLoss: Money;
  freight: Money;
  freightDiscount: Money;
  credit: Money;
  /** What the customer had to pay now, and what he gave. */
  stillDue: Money;
  receivedMoney: Money;
  /** Change that goes to the member's card. */
  returnMemberMoney: Money;
}

export interface PayEvents {
  /** The dialog is gone. What follows a paid document is the screen's own. */
  paid(): void;
  /** The cashier leaves a document whose online payment failed to the records. */
  redirectRepeatPay(): void;
}

export interface PayDialog {
  readonly screen: PayScreen;
  readonly payable: Payable;
  readonly events: PayEvents;
  readonly state: PayDialogState;
}
