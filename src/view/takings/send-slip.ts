/** A slip on its way to the store: the form in which it travels, and what became of it. */
import type { PictureChange, TakingsDetail, TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import { toJson } from '@/backend/contract/json-text';
import { answerTo } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { inYuan, type Money } from '@/services/money';
import { hasFailed, statusOf } from './load-slip';
import { type SlipDraft, storedPictures } from './slip-draft';
import type { SlipRow } from './slip-rows';
import type { TakingsScreen } from './takings-screens';

const SHIFTS = 'com.qom.pos.goods.GoodsShiftCycleUtils';

/** It stays as it is, whatever is typed afterwards: request, repetition and voucher read only this. */
export interface SentSlip {
  isCorrection: boolean;
  slip: TakingsSlip;
  rows: TakingsDetail[];
  /** Null on a screen without pictures. */
  pictures: PictureChange[] | null;
  salesTotal: Money;
}

export function frozenSlip(draft: SlipDraft, screen: TakingsScreen): SentSlip {
  const isCorrection = statusOf(draft.slip) !== '0';
  const slip = { ...draft.slip, ...(screen.hasPictures ? { imgInfoList: storedPictures(draft) } : {}) };
  // The running shift bears the time at which its screen was opened.
  if (!isCorrection && screen.lists) slip.payTime = dateTimeNow();
  if (!isCorrection && draft.bankId) slip.bankId = draft.bankId;
  const rows = screen.lists ? draft.rows : draft.rows.filter(({ able }) => able !== 'false');
  return {
    isCorrection,
    slip,
    rows: rows.map(sentRow),
    pictures: screen.hasPictures ? pictureChanges(draft, isCorrection) : null,
    salesTotal: draft.salesTotal,
  };
}

/** What the system reckons travels in yuan, everything else in units. */
const sentRow = ({ reckoned, childPayList, ...row }: SlipRow): TakingsDetail => ({
  ...row,
  payMoney: row.payMoney || 0,
  realFee11: null,
  ...(reckoned === undefined ? {} : { autoPayMoney: inYuan(reckoned) }),
  ...(childPayList && {
    childPayList: childPayList.map((terminal) => ({ ...terminal, payMoney: terminal.payMoney || 0 })),
  }),
});

/** The store hears of removed pictures with a correction only. */
function pictureChanges({ slip, added, removed }: SlipDraft, isCorrection: boolean): PictureChange[] {
  const additions = added.map(({ name, path }) => ({ cycleId: slip.id, name, type: 'add' as const, path }));
  const deletions = removed.map((address) => ({
    cycleId: slip.id,
    name: '',
    type: 'del' as const,
    path: address.split('pos/img/').at(-1)!,
  }));
  return isCorrection ? [...additions, ...deletions] : additions;
}

/** "missing": the store holds the slip as it was before. "unknown": it doesn't say. */
export type Arrival =
  | { end: 'arrived'; info: string; nextBegin?: string }
  | { end: 'refused'; info: string }
  | { end: 'missing' | 'unknown' };

/** Sends a slip once. What was sent before is looked for first, and sent again only when the store doesn't have it. */
export function sendSlip(sent: SentSlip, isRepeated: boolean): Arrival {
  const before = isRepeated ? lookFor(sent) : 'missing';
  if (before === 'arrived') return { end: 'arrived', info: '' };
  if (before === 'unknown') return { end: 'unknown' };

  const method = sent.isCorrection ? 'updateGoodsShiftCycle' : 'submitShiftCycleSettle';
  const pictures = sent.pictures ? toJson(sent.pictures) : '';
  const answer = answerTo([SHIFTS, method, toJson(sent.slip), toJson(sent.rows), pictures]);
  if (answer.end === 'done') {
    const next = typeof answer.data === 'object' ? answer.data?.beginTime : undefined;
    return { end: 'arrived', info: answer.info, nextBegin: next };
  }
  // The refusal of a repetition may only mean that the first one has come through after all.
  if (answer.end === 'refused' && !isRepeated) return answer;
  const after = lookFor(sent);
  if (after === 'arrived') return { end: 'arrived', info: '' };
  return answer.end === 'refused' ? answer : { end: after };
}

function lookFor(sent: SentSlip): 'arrived' | 'missing' | 'unknown' {
  const { id, beginTime } = sent.slip;
  const period = [`${beginTime.slice(0, 10)} 00:00:00`, dateTimeNow()] as const;
  const list = answerTo([SHIFTS, 'queryOfficeGoodsShiftCycle', '', ...period, true]);
  const found = list.end === 'done' ? list.data?.find((slip) => slip.id === id) : undefined;
  if (!found) return 'unknown';
  if (statusOf(found) === '0') return 'missing';
  // A correction may have arrived and failed its check once more.
  return sent.isCorrection && hasFailed(found) ? lookForCorrection(sent, found) : 'arrived';
}

function lookForCorrection(sent: SentSlip, found: TakingsSlip): 'arrived' | 'missing' | 'unknown' {
  const answer = answerTo([SHIFTS, 'queryGoodsShiftCycleDetail', found.id]);
  if (answer.end !== 'done') return 'unknown';
  const stored = answer.data && !Array.isArray(answer.data) ? answer.data.demandDetail : [];
  const content = (rows: TakingsDetail[]) =>
    JSON.stringify(rows.map(({ payType, payMoney, remarks }) => [payType, payMoney, remarks || '']));
  const added = sent.pictures?.filter(({ type }) => type === 'add').length ?? 0;
  const pictures = (sent.slip.imgInfoList?.length ?? 0) + added;
  const isThere = content(stored) === content(sent.rows) && (found.imgInfoList?.length ?? 0) === pictures;
  return isThere ? 'arrived' : 'missing';
}
