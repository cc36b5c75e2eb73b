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
import type { KeyName } from '@/core/screen/key-names';
import type { BoxKind } from '@/core/screen/message-boxes';
import type { ProofUse } from '@/global/member-proof/proof-uses';
import { goOnWithGuide } from '@/global/missing-guide';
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
    /** The way that is chosen when the cashier goes back from several ways to one, where it isn't `atOpening`. */
    afterSeveral?: PayWayKey;
    /** The first of several ways, also after a single way that is fixed; null: there are never several. */
    severalBeginWith?: PayWayKey | null;
    /** While one way pays all, the arrow keys go through this many of the first ways. */
    byArrows?: number;
    /** While one way pays all, the customer's code chooses the way that takes it. */
    byCode?: true;
    /** What is told when a further way is chosen though the others bring more than is due. */
    tooMuch?: string;
    /** The same for a parent way's children. What is typed for them is also cut to what fits. */
    childrenTooMuch?: string;
    /** What is missing before the cashier can choose a way; null for nothing. */
    tooEarly?(): string | null;
    /** Asks for the coupon that is to pay. Until there is one, nothing in the payment changes. */
    chosen?(pay: PayDialog, way: ShopPayWay): void;
    /** Why a way can neither be chosen nor given up; what it brings is shown. Null: it can. */
    fixed?(pay: PayDialog, way: ShopPayWay): string | null;
  };
  /** The slip that prints beside the receipt: for the driver who brings the goods, or for goods that are fetched. */
  furtherSlip?(): 'send' | 'pick' | null;
  /** Further keys, for what the screen puts into the dialog. */
  keys?: Record<KeyName, () => void>;
  /**
   * The member's books of stored value and credit may pay; `services` is what is sold of each kind. `oneCredit`: a
   * single book of credit pays, and any book that is chosen after it takes its place. `acctPayOpen`: what the store is
   * told in place of the shop's setting.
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
   * The customer may pay less than is due, by any way. `rest` names what stays open, `nothing` says why he has to pay
   * something. `tooMuch` says why so much `change` can't be given; `cash` is null where none is paid. A third decimal
   * is refused with `tooFine`, and rounded without it.
   */
  takesLess?: {
    /** The field's name, where a note that is more than the customer wants to pay mustn't be typed. */
    received?: string;
    rest: string;
    nothing: string;
    tooFine?: string;
    tooMuch?(change: Money, cash: Money | null): string | null;
  };
  /** The customer has paid more before than he owes now: he gets the rest, over the way that is chosen. */
  paysBack?: true;
  /**
   * Payments to the shop's fixed QR code may miss the amount by `tolerance`; beyond it the cashier is asked whether
   * their sum takes its place. With `exactly` it never does, and the sum is checked once more when he confirms.
   */
  receipts?: { tolerance: Money; exactly?: true };
  /** What the cashier reads when he presses again while a payment is still under way. */
  tooSoon?: string;
  /** What asks for the code on the customer's phone; "请扫描授权码" without it. */
  asksForCode?: string;
  /** This way takes the code of any wallet. */
  anyCode?(pay: PayDialog, way: ShopPayWay): boolean;
  /** A single way is rounded only if it is cash; several ways keep the rounding that held when they were begun. */
  keepsRounding?: true;
  /** The member may have the change put on his card. */
  changeToCard?: true;
  /** For these uses of his account the member proves himself, where the shop wants it. */
  proofs?: ProofUse[];
  /**
   * A member who proved himself when he was looked up needs no second proof for his stored value; false: for this way
   * he does, unless an earlier proof still holds.
   */
  lookupProves?(way: PayWayKey): boolean;
  /** His stored value has paid for a part of the goods already: he proves himself whatever pays the rest. */
  usesStoredValue?(): boolean;
  settle: {
    /** Asks the cashier, where the shop wants that, before anything is checked. */
    confirm(pay: PayDialog): Promise<boolean>;
    /** Run in this order; the first refusal ends the walk. Some wait for somebody's answer. */
    checks: (SettleCheck | LaterCheck)[];
  };
  /** To the store each confirmation is a change of its own. Without this, all that one opening sends is one document. */
  changesAccount?: true;
  /** After the provider's clear no the saved document is charged again as it is: another way to pay needs a new document. */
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
  /** Where he is led once he has read the box. */
  leadsOn?: () => unknown;
  /** Nobody has clearly said no, so it may have been done all the same: only what was sent goes on. */
  unknown?: boolean;
}

export const inLine = (text: string): Refusal => ({ text });
export const inBox = (text: string, kind: BoxKind, title = '操作提示'): Refusal => ({
  text,
  box: { title, kind },
});

/** The cashier reads it and chooses a guide; then `action` runs again. */
export const lacksGuide = (told: Refusal, action: () => unknown): Refusal => ({
  ...told,
  leadsOn: () => goOnWithGuide(action),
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
  /** The cashier has closed the dialog. What was sent goes on in the next one. */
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
