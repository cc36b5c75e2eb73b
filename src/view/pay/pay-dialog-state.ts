import type { Money } from '@/services/money';
import type { PayWayKey } from './payable';

/** One way within a pay way that has several, such as one kind of voucher. */
export interface ChildPay {
  key: string;
  name: string;
  useMoney: Money;
}

/** One payment attempt. Each opening of the pay dialog makes a new one. */
export interface PayDialogState {
  /** Sent with the save: the store takes two saves with one id for the same sale. */
  readonly requestId: string;
  /** Several pay ways share the amount. */
  combinationPay: boolean;
  /** The single pay way; empty while none is chosen. */
  paytype: PayWayKey;
  /** The pay ways of a combination in the order of choice, each with its amount. */
  payMoney: Record<PayWayKey, Money>;
  /** What the chosen parent pay ways are made of. */
  ext3PayList: Record<PayWayKey, ChildPay[]>;
  /** The cash that the customer handed over; the other pay ways take exactly what is due. */
  receivedMoney: Money | '';
  /** The change goes to the member's card: all of it, or what was typed. */
  isReturnMemberCard: boolean;
  returnMemberMoney: Money | null;
  /** The code on the customer's phone. */
  authcode: string;
  /** An online payment of this document has failed; the next attempt is for the same document. */
  isPayError: boolean;
  remarks: string;
  isEnterPrinter: boolean;
  printNum: number;
  paymentMessage: string;
  /** The payment may be confirmed. */
  isEnterAccount: boolean;
  /** The dialog may be closed. */
  isUseEsc: boolean;
}

export const newPayDialogState = (printNum: number): Omit<PayDialogState, 'requestId'> => ({
  combinationPay: false,
  paytype: '',
  payMoney: {},
  ext3PayList: {},
  receivedMoney: '',
  isReturnMemberCard: false,
  returnMemberMoney: null,
  authcode: '',
  isPayError: false,
  remarks: '',
  isEnterPrinter: true,
  printNum,
  paymentMessage: '',
  isEnterAccount: true,
  isUseEsc: true,
});

/** What the rounding rule and the store are told: the key of a single way, or the ways of a combination. */
export const chosenWays = (state: PayDialogState): PayWayKey | Record<PayWayKey, Money> =>
  state.combinationPay ? state.payMoney : state.paytype;
