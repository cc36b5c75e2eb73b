/** Goods that several senders share: who brings how many of each line, and what can't be. */
import type { DeliverySubject, SentUnits } from '@/backend/contract/send-home';
import { mostUnitDigits } from '@/services/goods/codes';
import type { DeliverableLine } from './delivery-screen';
import { newSender, type Sender } from './senders';

/** The units of one sender. Both warehouses share a column. */
export type SendColumn = keyof SentUnits;

export interface SplitRow extends Omit<DeliverableLine, 'wmsQuantity'>, Record<SendColumn, number> {
  /** Null: nobody says, so it is never short. */
  wmsQuantity: number | null;
  /** False once the cashier has gone on beyond the warehouse's stock. */
  checkWmsQuantity: boolean;
}

export interface DeliverySplit {
  rows: SplitRow[];
  /** The senders that the cashier has looked at, and all who have something to bring. */
  senders: Sender[];
  /** "3" for senders chosen by hand, or the shop's rule by which the warehouse sends all. */
  defaultDeliveryModeWms: string;
}

/** What is told when more would be sent than there is: while it is typed, and when it is confirmed. */
export interface TooMany {
  typed: string;
  confirmed: string;
}

export const moreThanBought: TooMany = {
  typed: '送货上门数量大于商品购买数量',
  confirmed: '存在商品的送货上门数量大于购买数量，请检查数据',
};

export const moreThanDeliverable: TooMany = {
  typed: '送货上门数量大于可送货上门数量',
  confirmed: '存在商品的送货上门数量大于可送货上门数量，请检查数据',
};

const eitherOr = '门店配送和物流配送只能选择一种';
const notFromWarehouse = '仓库代发不能添加不管控库存的商品！';

export function columnOf(sender: string): SendColumn {
  if (sender === 'logistics') return 'logisticsSendNum';
  return sender === 'wms' || sender === 'lwms' ? 'wmsSendNum' : 'shopSendNum';
}

/** Weighed goods come in parts of a unit, down to the gram. */
export const toTheGram = (units: number): number => Number(units.toFixed(3));

export const unitsOf = (row: SplitRow): number =>
  toTheGram(row.shopSendNum + row.logisticsSendNum + row.wmsSendNum);

export const unitsBy = (rows: readonly SplitRow[], column: SendColumn): number =>
  toTheGram(rows.reduce((sum, row) => sum + row[column], 0));

export const allUnits = (rows: readonly SplitRow[]): number =>
  toTheGram(rows.reduce((sum, row) => sum + unitsOf(row), 0));

/** The shop and a courier never share a delivery. */
const excludes: Partial<Record<SendColumn, SendColumn>> = {
  shopSendNum: 'logisticsSendNum',
  logisticsSendNum: 'shopSendNum',
};

const isExcluded = (rows: readonly SplitRow[], column: SendColumn): boolean => {
  const other = excludes[column];
  return other !== undefined && unitsBy(rows, other) > 0;
};

const isManaged = ({ manageMode }: SplitRow) => String(manageMode) !== '2';

const isShort = ({ wmsQuantity }: SplitRow, units: number) => wmsQuantity !== null && units > wmsQuantity;

interface Opening {
  /** By goods; null where the lines tell it themselves. */
  stock: Map<string, number> | null;
  subjects: readonly DeliverySubject[];
  /** The shop's rule, where it has the warehouse send all that it can. */
  rule: string | null;
  isTaday: Sender['isTaday'];
}

/** Nobody brings anything yet, unless the warehouse has all of it. */
export function newSplit(lines: readonly DeliverableLine[], opening: Opening): DeliverySplit {
  const { stock, subjects, rule, isTaday } = opening;
  const rows = lines.map(
    (line): SplitRow => ({
      ...line,
      shopSendNum: 0,
      logisticsSendNum: 0,
      wmsSendNum: 0,
      wmsQuantity: stock ? (stock.get(line.goodsId) ?? 0) : (line.wmsQuantity ?? null),
      checkWmsQuantity: true,
    }),
  );
  const warehouse = subjects.find(({ value }) => value === 'wms');
  const sendsAll =
    warehouse &&
    rule &&
    rows.length > 0 &&
    rows.every((row) => isManaged(row) && !isShort(row, row.salesNumber));
  if (!sendsAll) return { rows, senders: [newSender(subjects[0], isTaday)], defaultDeliveryModeWms: '3' };
  return {
    rows: rows.map((row) => ({ ...row, wmsSendNum: Math.max(0, row.salesNumber) })),
    senders: [newSender(warehouse, isTaday)],
    defaultDeliveryModeWms: rule,
  };
}

/** What comes of a key or a typed number. */
export interface SplitChange {
  rows: SplitRow[];
  refusal?: string;
  /** The warehouse has fewer: the cashier may go on, and what then stands there. */
  goesOn?: SplitRow[];
}

export interface Cell {
  at: number;
  column: SendColumn;
}

const withRow = (rows: readonly SplitRow[], at: number, change: Partial<SplitRow>): SplitRow[] =>
  rows.map((row, place) => (place === at ? { ...row, ...change } : row));

/** One unit more or less. What would be too many is simply not added. */
export function stepUnits(rows: SplitRow[], { at, column }: Cell, by: 1 | -1): SplitChange {
  const row = rows[at];
  if (!row) return { rows };
  const units = Math.max(0, toTheGram(row[column] + by));
  const stepped = (change: Partial<SplitRow> = {}) => withRow(rows, at, { [column]: units, ...change });
  if (by < 0) return { rows: row[column] > 0 ? stepped() : rows };
  if (isExcluded(rows, column)) return { rows, refusal: eitherOr };
  if (column === 'wmsSendNum' && !isManaged(row)) return { rows, refusal: notFromWarehouse };
  if (unitsOf(row) + 1 > row.salesNumber) return { rows };
  if (column === 'wmsSendNum' && row.checkWmsQuantity && isShort(row, units))
    return { rows, goesOn: stepped({ checkWmsQuantity: false }) };
  return { rows: stepped() };
}

const tooLong = new RegExp(`\\d{${mostUnitDigits + 1}}`);

/** The units in a text that was typed; null for what is none. */
export function typedNumber(text: string): number | null {
  if (tooLong.test(text)) return null;
  const units = Number(text.replace(/[^\d.]/g, ''));
  return Number.isNaN(units) ? null : toTheGram(units);
}

/** A number was typed. What is too many is cut off it. */
export function typeUnits(
  rows: SplitRow[],
  { at, column }: Cell,
  units: number,
  tooMany: TooMany,
): SplitChange {
  const row = rows[at];
  if (!row) return { rows };
  const typed = (count: number, change: Partial<SplitRow> = {}) =>
    withRow(rows, at, { [column]: count, ...change });
  if (units > 0 && isExcluded(rows, column)) return { rows: typed(0), refusal: eitherOr };
  const most = Math.max(0, toTheGram(row.salesNumber - unitsOf(row) + row[column]));
  if (column === 'wmsSendNum' && units > 0) {
    // The typed number stays to be seen, and the confirmation refuses it.
    if (!isManaged(row)) return { rows: typed(units), refusal: notFromWarehouse };
    if (row.checkWmsQuantity && isShort(row, units))
      return {
        rows: typed(Math.max(0, row.wmsQuantity ?? 0)),
        goesOn: typed(Math.min(units, most), { checkWmsQuantity: false }),
      };
  }
  return units > most ? { rows: typed(most), refusal: tooMany.typed } : { rows: typed(units) };
}

/** Why the goods can't be shared so. */
export function splitRefusal({ rows }: DeliverySplit, tooMany: TooMany): string | null {
  for (const row of rows) {
    if (row.shopSendNum > 0 && row.logisticsSendNum > 0) return eitherOr;
    if (unitsOf(row) > row.salesNumber) return tooMany.confirmed;
  }
  if (allUnits(rows) === 0) return '必须设置配送商品数量';
  const isRefused = rows.some((row) => row.wmsSendNum > 0 && !isManaged(row));
  return isRefused ? '仓库代发有不管控库存的商品，请重新配置！' : null;
}

/** Those who have something to bring. */
export const sendersOf = ({ rows, senders }: DeliverySplit): Sender[] =>
  senders.filter(({ deliveryMode }) => unitsBy(rows, columnOf(deliveryMode)) > 0);

/** Whoever has something to bring is among the senders, also where the cashier has never looked at him. */
export function completed(split: DeliverySplit, subjects: readonly DeliverySubject[]): DeliverySplit {
  const columns = new Set(split.senders.map(({ deliveryMode }) => columnOf(deliveryMode)));
  const missing = subjects.filter(({ value }) => {
    const column = columnOf(value);
    if (columns.has(column) || unitsBy(split.rows, column) === 0) return false;
    columns.add(column);
    return true;
  });
  return { ...split, senders: [...split.senders, ...missing.map((subject) => newSender(subject, '0'))] };
}
