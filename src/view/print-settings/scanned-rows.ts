/** Goods that were scanned one by one. Each scan stands in the list at once, and the store says later what it is. */
import { reactive } from 'vue';
import { type Answer, refusalIn } from '@/core/calls/backend';
import type { PrintRow } from './print-kind';

/** Until the store has told the goods, a row says in their place what is known of the code. */
export type ScannedRow = PrintRow & { told?: string };

/** The class by which the field that is being edited is found. */
export const editClass = ({ id }: PrintRow, field: string): string => `edit_${id}_${field}`;

/** Told of a code while the store is asked for its goods. */
export const ASKING = '正在查询…';

export function newScannedRows(find: (code: string) => Promise<Answer<PrintRow | null>>) {
  const rows = reactive<ScannedRow[]>([]);
  const waiting: ScannedRow[] = [];
  let isAsking = false;

  /** In the order of the scans, one at a time: slips and payments need their places too. */
  async function askInTurn(): Promise<void> {
    if (isAsking) return;
    isAsking = true;
    for (let row = waiting.shift(); row; row = waiting.shift()) take(row, await find(row.barCode));
    isAsking = false;
  }

  function take(row: ScannedRow, answer: Answer<PrintRow | null>): void {
    const goods = answer.end === 'done' ? answer.data : null;
    if (!goods) {
      row.told = answer.end === 'done' ? '没有查找到数据' : refusalIn(answer);
      return;
    }
    // A box and a single piece may be scanned by other codes than the label's.
    const same = rows.find((other) => other !== row && !other.told && other.barCode === goods.barCode);
    if (same) {
      same.checked = true;
      rows.splice(rows.indexOf(row), 1);
    } else Object.assign(row, goods, { checked: row.checked ?? true, told: undefined });
  }

  function ask(row: ScannedRow): void {
    row.told = ASKING;
    waiting.push(row);
    askInTurn();
  }

  return {
    rows,
    /** Goods that are in the list already are only ticked. Gives the place of their row. */
    add(code: string): number {
      const known = rows.findIndex(({ barCode }) => barCode === code);
      const place = known < 0 ? rows.push({ id: code, barCode: code, told: '' }) - 1 : known;
      const row = rows[place]!;
      if (row.told === undefined) row.checked = true;
      else if (row.told !== ASKING) ask(row);
      return place;
    },
    /** Asks again for the codes of which the store hasn't told the goods. */
    askAgain(): void {
      for (const row of rows) if (row.told !== undefined && row.told !== ASKING) ask(row);
    },
    /** Asks for all codes again: another shop has other prices. */
    askAnew(): void {
      waiting.length = 0;
      for (const row of rows) ask(row);
    },
  };
}
