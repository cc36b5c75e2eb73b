/** A document that was sent without an answer, and stands in the store's records. */
import { GOODS } from '@/backend/contract/classes';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { answerTo } from '@/core/calls/backend';
import type { Seen } from '@/services/sent-once';

/** Null: they can't be read. */
export function filedPayLines(salesNo: string): UnfinishedPayLine[] | null {
  const lines = answerTo([GOODS, 'queryGoodsSalesAllGoodsSalesPay', salesNo]);
  return lines.end === 'done' ? (lines.data ?? []) : null;
}

/** Pay id to pay way of all its pay lines. Null: they can't be read. */
export function filedPayWays(salesNo: string): SettlementResult['paySeqWay'] | null {
  const lines = filedPayLines(salesNo);
  return lines && Object.fromEntries(lines.map(({ id, payWay }) => [id, payWay]));
}

/** The document as the store's answer would have told it. Null: its pay lines can't be read, without which no money moves. */
export function filedAs(salesNo: string, salesDate = ''): Seen<SettlementResult> | null {
  const paySeqWay = filedPayWays(salesNo);
  return paySeqWay && { has: true, record: salesNo, told: { salesNo, salesDate, paySeqWay } };
}
