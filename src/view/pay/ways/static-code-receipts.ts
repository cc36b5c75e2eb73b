/** What customers paid to the shop's fixed QR code: which receipts pay for a document, and where one is found. */

import dayjs from 'dayjs';
import { GOODS } from '@/backend/contract/classes';
import type { StaticCodeReceipt } from '@/backend/contract/pay-parts';
import { ownShopId } from '@/core/application';
import { askAloud } from '@/core/calls/ask-aloud';
import { setting } from '@/core/settings';
import { type Money, moneyscale } from '@/services/money';
import type { PayDialog } from '../pay-screen';
import { type PayPart, sumOf } from './pay-parts';

declare module '@/core/screen/operations' {
  interface Operations {
    /** Shows payments to the fixed QR code, used up or not. */
    findStaticCode(): void;
  }
}

/** From the first second of one day to the last of another, as date fields hold them. */
interface Period {
  begin: string;
  end: string;
}

const since = (first: dayjs.Dayjs): Period => ({
  begin: first.format('YYYY-MM-DD 00:00:00'),
  end: dayjs().format('YYYY-MM-DD 23:59:59'),
});

/** What the cashier reads where a day of the period is missing. */
export const missingDay = ({ begin, end }: Period): string =>
  (!begin && '开始时间不能为空') || (!end && '结束时间不能为空') || '';

export const lastMonth = (): Period => since(dayjs().subtract(1, 'month'));

/** How far the receipts may miss an amount, where the shop decides on it. */
export const shopTolerance = (): Money => Math.round(setting('staticCodePayDiff') * moneyscale());

const partOf = (receipt: StaticCodeReceipt): PayPart => ({
  key: receipt.id,
  name: receipt.channelOrderNo,
  useMoney: 0,
  most: receipt.surplusSettlementMoney,
  record: receipt,
});

export const receiptOf = ({ record }: PayPart): StaticCodeReceipt => record as StaticCodeReceipt;

/** The receipts that can still pay, none of which does yet. */
export function selectStaticCodePayList(
  { payable }: PayDialog,
  text: string,
  period: Period,
  channelNo = '',
): PayPart[] {
  const shop = ownShopId();
  const mobile = payable.member()?.mobile ?? null;
  const found = askAloud([
    GOODS,
    'selectStaticCodePayList',
    shop,
    period.begin,
    period.end,
    text,
    channelNo.trim() || null,
    mobile,
  ]);
  return (found ?? []).map(partOf);
}

/** Whether receipts come near enough to the amount for the cashier not to be asked. */
export const comesTo = ({ screen }: PayDialog, wanted: Money, parts: PayPart[]): boolean =>
  Math.abs(sumOf(parts) - wanted) <= (screen.receipts?.tolerance ?? 0);

interface ReceiptQuestion extends Period {
  channelOrderNo: string;
  id: string;
  receiveMoney: Money | '';
  surplusSettlementMoney: Money | '';
  memberMobile: string;
}

export const newReceiptQuestion = (): ReceiptQuestion => ({
  ...since(dayjs().subtract(7, 'day')),
  channelOrderNo: '',
  id: '',
  receiveMoney: '',
  surplusSettlementMoney: 0,
  memberMobile: '',
});

/** Used up or not. */
export function searchStaticCode(question: ReceiptQuestion): StaticCodeReceipt[] {
  const { begin, end, channelOrderNo, id, receiveMoney, surplusSettlementMoney, memberMobile } = question;
  const found = askAloud([
    GOODS,
    'getStaticCodeData',
    ownShopId(),
    begin,
    end,
    channelOrderNo,
    id,
    String(receiveMoney),
    String(surplusSettlementMoney),
    memberMobile.trim(),
  ]);
  return found ?? [];
}

/** Receipts that wait too long: the shop looks after them. "bule" is the mark's settled name, and shows as blue. */
export function ageMark({ receiveTime }: StaticCodeReceipt): 'bule' | 'red' | undefined {
  const days = dayjs().startOf('day').diff(dayjs(receiveTime).startOf('day'), 'day');
  if (days > 30) return 'red';
  return days >= 24 ? 'bule' : undefined;
}
