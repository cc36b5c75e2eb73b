/**
 * One change of an account: money comes onto it, or goes back to its customer. It is made whole when the cashier is
 * asked, and travels in a `SentDocument`: posting, slip, notices and whatever goes on later read nothing else.
 */
import type { MsCardRecharge, MsMemberRecharge } from '@/backend/contract/account-changes';
import type { Member } from '@/backend/contract/member';
import type { SettlementResult } from '@/backend/contract/settlement';
import type { PrintData } from '@/printing/content/print-data';
import { inYuan, type Money, moneyText } from '@/services/money';
import type { SentDocument } from '@/view/pay/sent-document';
import type { OriginalTrade } from '@/view/refund/refund';
import type { Balances } from './balances';
import type { ChangeName } from './change-kinds';

export interface BookChange {
  /** How it goes on, after a restart too. */
  kind: ChangeName;
  /** What changes, as the cashier reads it: 会员卡, a book's name, a card's number. */
  book: string;
  /** Nobody owns a gift card. */
  member: Member | null;
  /** As it is posted; the numbers of a payment by phone join it. */
  posted: MsMemberRecharge | MsCardRecharge;
  /**
   * What the slip prints, but for the number that the store gives the change; one copy unless `copies` says more. Open
   * changes stand on the disk with this field's name.
   */
  voucher: PrintData;
  copies?: number;
  /** Of a book of credit: its slip tells what is still owed of this. */
  creditLimit?: Money;
  /** The notice that the member gets; his name and numbers join it when it goes out. */
  notice?: { code: string; parameters: Record<string, string> };
  /** The payment that is given back. */
  trade?: OriginalTrade;
}

/** The payment carries the change as the record of what is paid. */
export const changeOf = ({ payment }: Pick<SentDocument, 'payment'>): BookChange =>
  payment.header as BookChange;

/** The numbers under which the store has opened the change. */
export interface OpenedChange extends SettlementResult {
  /** The pay line that the provider is told. */
  payLine: string;
  /** The store's record of the payment; empty for a gift card. */
  onlinePayId: string;
  /** What is to move over the provider, where the store has said so. */
  phoneMoney?: Money;
}

/**
 * For a payment that was found in the store's records, the numbers come from its pay line and from the change itself.
 */
export function openedChange({
  saved,
  online,
  payment,
}: Pick<SentDocument, 'saved' | 'online' | 'payment'>): OpenedChange | null {
  if (!saved || 'payLine' in saved) return saved as OpenedChange | null;
  const { payId: payLine, payWay } = online;
  const { onlinePayId } = changeOf({ payment }).posted as MsMemberRecharge;
  return { ...saved, paySeqWay: { [payLine]: payWay }, payLine, onlinePayId: onlinePayId ?? '' };
}

/** With the member's own book, which may have been opened since. */
export type BookBalances = Balances & { id?: string };

/** The same change of an account that holds something else by now. A top-up that is found paid says so. */
export function withBalances(change: BookChange, { before, after, ...book }: BookBalances): BookChange {
  const { posted, voucher, notice, creditLimit } = change;
  const balances = { beforeBalance: before, afterBalance: after };
  const isTopUp = change.kind === 'topUp';
  const told =
    notice?.parameters.memberBalance?.replace(
      /[-\d.]+/,
      isTopUp ? String(inYuan(after)) : moneyText(after),
    ) ?? '';
  return {
    ...change,
    posted: { ...posted, ...balances, ...book, ...(isTopUp ? { repeatPay: true } : {}) },
    voucher: {
      ...voucher,
      ...(creditLimit === undefined
        ? { balance: moneyText(after) }
        : { remainingMoney: moneyText(creditLimit - after) }),
    },
    notice: notice && { ...notice, parameters: { ...notice.parameters, memberBalance: told } },
  };
}
