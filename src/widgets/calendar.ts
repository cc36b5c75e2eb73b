/** Dates as people type them and as a calendar shows them. A day is "yyyy-MM-dd", with a time " HH:mm:ss" after it. */
import dayjs from 'dayjs';
import { dayOf, momentOf } from '@/core/dates';

/** Year, month and day, and the time where one was typed; any sign may stand between them, "年" as well as "-". */
const parts = /^(\d{4})\D(\d{1,2})\D(\d{1,2})(?:\D+(\d{1,2})\D(\d{1,2})(?:\D(\d{1,2}))?)?\D?$/;

/** Figures without a sign between them: "20240301 0905". */
const separated = (text: string) =>
  text
    .trim()
    .replace(/^(\d{4})(\d{2})(\d{2})(?!\d)/, '$1-$2-$3')
    .replace(/ (\d{2})(\d{2})(\d{2})?$/, (_, ...clock) => ` ${clock.slice(0, 3).filter(Boolean).join(':')}`);

/** "20240301", "2024-3-1", "2024-3-1 9:05": a day and its time, empty for none. Null for half a date and for no date. */
export function readDate(text: string): { day: string; time: string } | null {
  const found = parts.exec(separated(text));
  if (!found) return null;
  const typed = found.slice(1).map((part) => Number(part ?? 0));
  const [year = 0, month = 0, day = 0, hour, minute, second] = typed;
  const at = dayjs(new Date(year, month - 1, day, hour, minute, second));
  // The machine moves on what no calendar or clock has: February 30 to March.
  const real = [at.year(), at.month() + 1, at.date(), at.hour(), at.minute(), at.second()];
  if (real.some((part, place) => part !== typed[place])) return null;
  return { day: dayOf(at), time: found[4] ? at.format('HH:mm:ss') : '' };
}

/** Six weeks from Monday, among which the whole month stands. */
export function weeksOf(month: string): string[][] {
  const first = dayjs(month).startOf('month');
  const monday = first.subtract((first.day() + 6) % 7, 'day');
  const week = (number: number) =>
    Array.from({ length: 7 }, (_, place) => dayOf(monday.add(number * 7 + place, 'day')));
  return Array.from({ length: 6 }, (_, number) => week(number));
}

export const movedBy = (day: string, by: number, unit: 'month' | 'year'): string =>
  dayOf(dayjs(day).add(by, unit));

const lunar = new Intl.DateTimeFormat('zh-CN-u-ca-chinese', { dateStyle: 'medium' });

/** "廿三"; a month begins with its name: "腊月". */
export function lunarDay(day: string): string {
  const parts = lunar.formatToParts(dayjs(day).toDate());
  const part = (type: string) => parts.find((each) => each.type === type)?.value ?? '';
  return part('day') === '初一' ? part('month') : part('day');
}

/** How a field shows what it holds. */
export const shownDate = (value: string | null | undefined, withTime: boolean): string =>
  withTime ? momentOf(value) : dayOf(value);
