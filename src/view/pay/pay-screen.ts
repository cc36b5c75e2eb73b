/**
 * What one screen wants of the pay dialog. The dialog is the same everywhere: screens differ by this setting
 * and by what is paid, and the dialog never asks which screen is open.
 */
import type { PointsForCash } from '@/backend/contract/goods-base-utils';
import type { GoodsSalesPayDetail, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import type { PayingBook } from '@/backend/contract/ms-member-utils';
import type { OtherPayInfo, SettlementPayMap, StaticCodeReceipt } from '@/backend/contract/pay-parts';
import type { ShopPayWay } from '@/core/application';
import type { KeyName } from '@/core/screen/keys';
import type { BoxKind } from '@/core/screen/message-boxes';
import type { ProofUse } from '@/global/member-proof/proof-uses';
import type { Money } from '@/services/money';
import type { PayDialogState } from './pay-dialog-state';
import type { Payable, PayWayKey } from './payable';
import type { SavedOnce } from './save-document';
import type { DocumentHolder, SentDocument, SentMoney } from './sent-document';
import type { PaidFromBooks } from './ways/member-books';

/** An input that isn't named isn't offered. */
export interface PayScreen {
  ways: {
    /** The pay ways to choose from, in the shop's order. */
    allowed(): ShopPayWay[];
    /** Where a sale can't go on without an allowed pay way: what the cashier is told in place of the dialog. */
    noneAllowed: string | null;
    /** One way pays everything. */
    single?: true;
    /** The way that is chosen first, where it is allowed. */
    atOpening: PayWayKey;
    /** The one that is chosen when the cashier comes back from several, where that is another. */
    afterSeveral?: PayWayKey;
    /** With this one several ways begin, also in the place of one that is fixed; null: they never do. */
    severalBeginWith?: PayWayKey | null;
    /** While one way pays all, the arrows go through so many of the first. */
    byArrows?: number;
    /** Of single ways the customer's code chooses the one that takes it. */
    byCode?: true;
    /** What is told when a further way is chosen though the others bring more than is due. */
    tooMuch?: string;
    /** The same of a parent way's children, which never bring more: what is typed is cut to what fits. */
    childrenTooMuch?: string;
    /** What is missing before the cashier can choose a way; null for nothing. */
    tooEarly?(): string | null;
    /** Asks for the coupon that is to pay. Until there is one, nothing in the payment changes. */
    chosen?(pay: PayDialog, way: ShopPayWay): void;
    /** Why a way can neither be chosen nor given up; what it brings is shown. Null: it can. */
    fixed?(pay: PayDialog, way: ShopPayWay): string | null;
  };
  /** What prints beside the receipt: for who brings the goods, or for who fetches them. */
  furtherSlip?(): 'send' | 'pick' | null;
  /** Further keys, for what the screen puts into the dialog. */
  keys?: Record<KeyName, () => void>;
  /**
   * The member's books of stored value and credit pay for this; `services` as it is sold by kind. `oneCredit`: a single
   * book of credit pays, and any book that is chosen after it takes its place. `acctPayOpen`: what the store is told in
   * place of the shop's setting.
   */
  books?: Omit<PaidFromBooks, 'lines' | 'total' | 'freight' | 'goodsCardsPay'> & {
    oneCredit?: true;
    acctPayOpen?: false;
  };
  /**
   * Points pay for members who may use them; `dueName` is what the shop calls the amount due. Those `taken` by the
   * document's promotions pay nothing more, nor do those that are `takenBack` with goods that he has handed back.
   * Their worth is asked for what is still due, or for what was due before the `credit`. `withoutFreight`: they are counted
   * against the goods alone, though they may pay for the freight too.
   */
  points?: {
    mayPay(member: Member): boolean;
    dueName: string;
    taken?: number;
    takenBack?: number;
    worthBefore?: 'credit';
    withoutFreight?: true;
  };
  /**
   * The customer may pay less, over any way: what the rest is called, and why nothing isn't enough. `tooMuch` says why
   * he can't give so much more, of which the cash was a part; null where none is paid in cash. A third decimal is refused
   * as `tooFine`, or rounded without it.
   */
  takesLess?: {
    rest: string;
    nothing: string;
    tooFine?: string;
    tooMuch?(change: Money, cash: Money | null): string | null;
  };
  /** The customer has paid more before than he owes now: he gets the rest, over the way that is chosen. */
  paysBack?: true;
  /**
   * Payments to the shop's fixed QR code may miss the amount by so much before the cashier is asked. With `exactly` he
   * isn't: their sum never takes its place, and it is looked at once more when he confirms.
   */
  receipts?: { tolerance: Money; exactly?: true };
  /** What a press is told while the one before is still at work. */
  tooSoon?: string;
  /** What asks for the code on the customer's phone; "请扫描授权码" without it. */
  asksForCode?: string;
  /** This way takes the code of any wallet. */
  anyCode?(pay: PayDialog, way: ShopPayWay): boolean;
  /** Of single ways only cash is rounded, and several keep what rounding had made when they were begun. */
  keepsRounding?: true;
  /** The member may have the change put on his card. */
  changeToCard?: true;
  /** For these uses of his account the member proves himself, where the shop wants it. */
  proofs?: ProofUse[];
  /**
   * Whoever has proved himself when he was looked up needs no second proof for his stored value; false: by this way he
   * does, unless an earlier one still holds.
   */
  lookupProves?(way: PayWayKey): boolean;
  /** His stored value has paid for a part of the goods already: he proves himself whatever pays the rest. */
  usesStoredValue?(): boolean;
  settle: {
    /** Asks the cashier, where the shop wants that, before anything is checked. */
    confirm(pay: PayDialog): Promise<boolean>;
    /** Run in this order; the first refusal ends the walk. Some ask somebody who takes his time. */
    checks: (SettleCheck | LaterCheck)[];
  };
  /** Each confirmation is another change to the store. Without it all of one opening are one document. */
  changesAccount?: true;
  /** After the provider's clear no the saved document is charged again as it is: another way to pay takes a new one. */
  chargesAgain?: true;
  /** What the store never answered can be given up, where nothing else leads away from it. */
  givesUp?: SavedOnce;
  /** From the checked payment to the paid document. Some documents are saved first, others paid first. */
  road: PayStep[];
  /** The cart or form on which the sent document hangs. Without one it hangs on the document's number. */
  holder?: DocumentHolder;
}

/** Null: the payment may go on. */
export type SettleCheck = (pay: PayDialog) => Refusal | null;
type LaterCheck = (pay: PayDialog) => Promise<Refusal | null>;

export interface Refusal {
  text: string;
  /** Shown as a message box; otherwise the text stands in the dialog's message line. */
  box?: { title: string; kind: BoxKind };
  /** Opens what the cashier has to see to before he confirms again. */
  opens?: () => void;
  /** Nobody has clearly said no, so it may have been done all the same: only what was sent goes on. */
  unknown?: boolean;
}

export const inLine = (text: string): Refusal => ({ text });
export const inBox = (text: string, kind: BoxKind, title = '操作提示'): Refusal => ({
  text,
  box: { title, kind },
});

/** A step is run again with the next confirmation, and does only what isn't done yet. */
export interface PayStep<Payment extends SentMoney = ReadyPayment> {
  /** Null: go on with the next step. */
  run(sent: SentDocument<Payment>): Refusal | null | Promise<Refusal | null>;
}

export type PayMap = SettlementPayMap;

/** A checked payment, frozen when the cashier confirmed it. */
export interface ReadyPayment {
  /** When he confirmed it, as slips show it. */
  date: string;
  /** The number that the document had then; empty before its first save. */
  documentNo: string;
  header?: object;
  /** The document's member and goods; nothing that is sent or printed reads those of the screen. */
  member: Member | null;
  /** Each line with what books and points pay for it, and what they pay for the freight. */
  lines: SalesGoodsLine[];
  freightShares: GoodsSalesPayDetail[];
  /** All that the cashier had entered. */
  entered: PayDialogState;
  /** One way, or several: points beside a single way make two of it. */
  paytype: PayWayKey | PayMap;
  /** The ways that a customer pays with his phone, as the shop had them then. */
  online: PayWayKey[];
  points: number;
  receipts: StaticCodeReceipt[];
  references: OtherPayInfo[];
  /** The goods after cash rounding. */
  total: Money;
  gainsLoss: Money;
  freight: Money;
  freightDiscount: Money;
  credit: Money;
  /** What the customer had to pay now, and what he gave, both with the worth of his points. */
  stillDue: Money;
  receivedMoney: Money;
  /** Change that goes to the member's card. */
  returnMemberMoney: Money;
}

export interface PayEvents {
  /** The dialog is gone. What follows a paid document is the screen's own. */
  paid(): void;
  /** The cashier has closed it. What was sent goes on with the next one. */
  left?(): Promise<void>;
  /** Where the cashier may leave a document whose online payment failed: what the button says and does. */
  wayOut?: { name: string; leave(): void };
}

/** What the store was asked once for this payment. */
interface AskedOnce {
  books?: PayingBook[];
  points?: PointsForCash;
}

export interface PayDialog {
  readonly screen: PayScreen;
  readonly payable: Payable;
  readonly events: PayEvents;
  readonly state: PayDialogState;
  readonly asked: AskedOnce;
  readonly holder: DocumentHolder;
}
