/** Dates as texts, in the till's own time. */
import dayjs, { type ConfigType } from 'dayjs';

/** In this order, each at its first place in the text; the hour stands without a leading zero. */
const parts = { y: 'YYYY', m: 'MM', d: 'DD', h: 'H', i: 'mm', s: 'ss' };

/** As slips print it. What is stored or compared has two digits for each part. */
export function dateFormat(pattern = '', date: ConfigType = new Date()): string {
  const at = dayjs(date);
  return Object.entries(parts).reduce(
    (text, [letter, format]) => text.replace(letter, at.format(format)),
    pattern || 'y-m-d h:i:s',
  );
}

/** Empty for a missing or unreadable date. */
export function datafomat(value: ConfigType, format = 'YYYY-MM-DD'): string {
  const date = dayjs(value ?? '');
  return date.isValid() ? date.format(format) : '';
}

/** The day, as "yyyy-MM-dd". */
export const daysAgo = (days: number): string => dayjs().subtract(days, 'day').format('YYYY-MM-DD');

/** The same moment or one some minutes later, in a form that can be compared. */
export const dateTimeAt = (at: ConfigType = new Date(), minutesLater = 0): string =>
  dayjs(at).add(minutesLater, 'minute').format('YYYY-MM-DD HH:mm:ss');

export const dateTimeNow = (): string => dateTimeAt();
