/**
 * Dates as texts, in the till's own time. The store tells them as texts, as numbers or not at all: whatever a record
 * holds can be handed in, and nothing gives an empty text.
 */
import dayjs, { type ConfigType } from 'dayjs';

export function datafomat(value: ConfigType, format = 'YYYY-MM-DD'): string {
  const date = dayjs(value ?? '');
  return date.isValid() ? date.format(format) : '';
}

/** "2027-01-31". */
export const dayOf = (date: ConfigType): string => datafomat(date);
/** "2027-01-31 08:05:09": as the store is told, and what can be compared. */
export const momentOf = (date: ConfigType): string => datafomat(date, 'YYYY-MM-DD HH:mm:ss');
/** "2027-01-31 08:05". */
export const minuteOf = (date: ConfigType): string => datafomat(date, 'YYYY-MM-DD HH:mm');
/** "01-31 08:05": for lists, where the year is plain. */
export const shortMomentOf = (date: ConfigType): string => datafomat(date, 'MM-DD HH:mm');

export const dateTimeNow = (): string => momentOf(new Date());
export const daysAgo = (days: number): string => dayOf(dayjs().subtract(days, 'day'));
export const today = (): string => daysAgo(0);
export const monthAgo = (): string => dayOf(dayjs().subtract(1, 'month'));

/** The letters of a pattern, replaced in this order, each at its first place; the hour has no leading zero. */
const parts = { y: 'YYYY', m: 'MM', d: 'DD', h: 'H', i: 'mm', s: 'ss' };

export function dateFormat(pattern = '', date: ConfigType = new Date()): string {
  const at = dayjs(date);
  return Object.entries(parts).reduce(
    (text, [letter, format]) => text.replace(letter, at.format(format)),
    pattern || 'y-m-d h:i:s',
  );
}

/** "2027-01-31 8:05:09": only slips print it so. */
export const slipTime = (date?: ConfigType): string => dateFormat('', date);
