import type { GoodsSalesPayDetail, LineShares } from '@/backend/contract/goods-record';
import type { ProofUse } from '@/global/member-proof/proof-uses';
import type { Money } from '@/services/money';
import type { Bargain, PayWayKey } from './payable';
import type { RunState } from './settle-run';
import type { PayPart } from './ways/pay-parts';

/** Points that pay beside the chosen ways. */
interface PaidPoints {
  typed: string;
  /** What they are worth; 0 until the store has said so, and after a refusal. */
  money: Money;
  /** What points may pay here, as far as the store has told. */
  most: Money | null;
}

/** What books and points pay for each line of the goods, and for the freight. */
export interface PayShares {
  lines: LineShares[];
  freight: GoodsSalesPayDetail[];
  /** What points may still pay for the goods beside the books, where the store has shared these. */
  leftForPoints?: Money;
}

/** One payment attempt. Each opening of the pay dialog makes a new one. */
export interface PayDialogState extends RunState {
  /** Sent with the save: the store takes two saves with one id for the same sale. */
  requestId: string;
  /** Null: no other sum was agreed on. */
  bargain: Bargain | null;
  /** Several pay ways share the amount. */
  combinationPay: boolean;
  /** The single pay way; empty while none is chosen. */
  paytype: PayWayKey;
  /** What rounding had made when the combination was begun, for screens that keep it. */
  keptRounding: Money;
  /** The pay ways of a combination in the order of choice, each with its amount. */
  payMoney: Record<PayWayKey, Money>;
  /** What the ways that are paid in parts are made of. */
  parts: Record<PayWayKey, PayPart[]>;
  /** Null: no points pay. */
  points: PaidPoints | null;
  shares: PayShares;
  /** The uses of his account for which the member has proved himself in this payment. */
  proved: ProofUse[];
  /** The cash that the customer handed over; null until somebody types it, which stands for what is due. */
  receivedMoney: Money | '' | null;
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
  /** The driver's slip, and the one for goods that are fetched. */
  isEnterSendPrinter: boolean;
  printSendNum: number;
  isEnterPickPrinter: boolean;
  printPickNum: number;
}

export const newPayDialogState = (printNum: number): Omit<PayDialogState, 'requestId'> => ({
  bargain: null,
  combinationPay: false,
  keptRounding: 0,
  paytype: '',
  payMoney: {},
  parts: {},
  points: null,
  shares: { lines: [], freight: [] },
  proved: [],
  receivedMoney: null,
  isReturnMemberCard: false,
  returnMemberMoney: null,
  authcode: '',
  isPayError: false,
  remarks: '',
  isEnterPrinter: true,
  printNum,
  isEnterSendPrinter: true,
  printSendNum: printNum,
  isEnterPickPrinter: true,
  printPickNum: printNum,
  paymentMessage: '',
  isEnterAccount: true,
  isUseEsc: true,
});

/** What the rounding rule and the store are told: the key of a single way, or the ways of a combination. */
export const chosenWays = (state: PayDialogState): PayWayKey | Record<PayWayKey, Money> =>
  state.combinationPay ? state.payMoney : state.paytype;
