/** The shop's slips of a period: how they are searched for, and which one stands open first. */

import { reactive } from 'vue';
import { SHIFTS } from '@/backend/contract/classes';
import type { TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import { answerTo } from '@/core/calls/backend';
import { daysAgo, today } from '@/core/dates';
import { type DatedFilter, wholeDays } from '@/view/records/record-list';
import { statusOf } from './load-slip';

export interface SlipSearch extends DatedFilter {
  /** Empty for all. */
  status: string;
  /** The till whose slips are listed; empty for all. */
  machineCode: string;
}

export const newSearch = (machineCode: string): SlipSearch => ({
  text: '',
  status: '',
  begin: daysAgo(10),
  end: today(),
  machineCode,
});

/** Null when the store doesn't answer. The slips are reactive: their state changes while they are shown. */
export function findSlips(search: SlipSearch, again: boolean): TakingsSlip[] | null {
  const { status, machineCode } = search;
  const answer = answerTo([SHIFTS, 'queryOfficeGoodsShiftCycle', status, ...wholeDays(search), again]);
  if (answer.end !== 'done') return null;
  const code = machineCode.toLowerCase();
  return (answer.data ?? [])
    .filter(({ machineId }) => !code || String(machineId).toLowerCase() === code)
    .map((slip) => reactive(slip));
}

/** What isn't handed over yet, the oldest first. */
export const openSlips = (slips: TakingsSlip[] | null): TakingsSlip[] =>
  (slips ?? [])
    .filter((slip) => statusOf(slip) === '0')
    .sort((one, other) => (one.beginTime < other.beginTime ? -1 : 1));
