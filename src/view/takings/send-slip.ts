/** A slip on its way to the store: the form in which it travels, and what became of it. */
import { SHIFTS } from '@/backend/contract/classes';
import type { PictureChange, TakingsDetail, TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import { toJson } from '@/backend/contract/json-text';
import { asItCame, withSet } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { dateTimeNow, dayOf } from '@/core/dates';
import { handOverScreen } from '@/core/start/shift-check';
import { changeStatus } from '@/services/display-filters';
import { inYuan, type Money, moneyText } from '@/services/money';
import { type SentOnce, type Unanswered, unansweredOf } from '@/services/sent-once';
import { hasFailed, statusOf } from './load-slip';
import { printDemand } from './printed-slip';
import { hasChanges, type SlipDraft, storedPictures } from './slip-draft';
import type { SlipRow } from './slip-rows';
import { slipTotal } from './slip-totals';
import type { TakingsScreen } from './takings-screens';
import { takingsShop } from './takings-shop';

/** A slip as it was sent, whatever is typed afterwards: request, repetition and print read only this. */
export interface SentSlip {
  isCorrection: boolean;
  /** The cashier has changed the slip: only then do its amounts in the store prove that it has arrived. */
  isChanged: boolean;
  /** The screen prints it. */
  hasVoucher: boolean;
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
    isChanged: hasChanges(draft),
    hasVoucher: screen.lists,
    slip,
    rows: rows.map(sentRow),
    pictures: screen.hasPictures ? pictureChanges(draft, isCorrection) : null,
    salesTotal: draft.salesTotal,
  };
}

/** What the system reckons travels in yuan, everything else in units. */
const sentRow = ({ reckoned, childPayList, toSplit: _, ...row }: SlipRow): TakingsDetail =>
  withSet(row, {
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

/** The slip's own number and amounts say whether it has arrived. */
export const slipOnce: SentOnce<SentSlip, { beginTime?: string } | boolean> = {
  kind: 'takingsSlip',
  get screen() {
    return handOverScreen();
  },
  keyOf: ({ slip }) => slip.id,
  nameOf: ({ slip, rows, isCorrection }) =>
    `${isCorrection ? '更正' : '提交'}缴款单 ${slip.id} ${moneyText(slipTotal(rows, takingsShop()))} 元`,
  send({ isCorrection, slip, rows, pictures }, named) {
    const method = isCorrection ? 'updateGoodsShiftCycle' : 'submitShiftCycleSettle';
    return answerTo(
      [SHIFTS, method, asItCame(slip), asItCame(rows), pictures ? toJson(pictures) : ''],
      named,
    );
  },
  look(sent) {
    const { id, beginTime } = sent.slip;
    const period = [`${dayOf(beginTime)} 00:00:00`, dateTimeNow()] as const;
    const slips = answerTo([SHIFTS, 'queryOfficeGoodsShiftCycle', '', ...period, true]);
    const found = slips.end === 'done' ? slips.data?.find((slip) => slip.id === id) : undefined;
    if (!found) return null;
    const detail = answerTo([SHIFTS, 'queryGoodsShiftCycleDetail', id]);
    const kept = detail.end === 'done' && !Array.isArray(detail.data) ? detail.data : null;
    const stored = kept?.demandDetail ?? [];
    const status = statusOf(found);
    const list: [string, string][] = [
      [`缴款单 ${id}`, changeStatus(status, 'demand')],
      ...stored.map((row): [string, string] => [
        row.payName,
        `${moneyText(row.payMoney)} ${row.remarks || ''}`,
      ]),
    ];
    if (status === '0') return { has: false, list };
    const isThere =
      detail.end === 'done' && amountsIn(stored) === amountsIn(sent.rows) && hasPictures(sent, found);
    // A correction may have arrived and failed its check once more.
    if (sent.isCorrection && hasFailed(found))
      return { has: isThere ? sent.isChanged || null : detail.end === 'done' ? false : null, list };
    return { has: isThere || null, list };
  },
  finish(sent) {
    if (!sent.hasVoucher) return;
    if (sent.isCorrection) printDemand('更新缴款单凭证', sent, 'update');
    else printDemand('缴款单凭证', sent, 'submit');
  },
};

/** Rows without an amount may be missing, and their order may be another. */
const amountsIn = (rows: TakingsDetail[]): string =>
  rows
    .filter(({ payMoney, remarks }) => payMoney || remarks)
    .map(({ payType, payMoney, remarks }) => JSON.stringify([payType, payMoney, remarks || '']))
    .sort()
    .join();

function hasPictures({ slip, pictures }: SentSlip, { imgInfoList = [] }: TakingsSlip): boolean {
  const added = pictures?.filter(({ type }) => type === 'add').length ?? 0;
  return !pictures?.length || imgInfoList.length === (slip.imgInfoList?.length ?? 0) + added;
}

/** The slip as it was sent, while it waits for its answer. Until then it can't be changed. */
export const waitingSlip = (id: string): Unanswered<SentSlip> | undefined =>
  unansweredOf(slipOnce).find(({ sent }) => sent.slip.id === id);
