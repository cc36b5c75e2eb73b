/** Birthdays of members and their children: which days are possible, and what the lunar calendar calls them. */
import dayjs from 'dayjs';
import { dayOf } from '@/core/dates';
import { setting } from '@/core/settings';

/** The first and the last day possible, "yyyy-MM-dd". */
export interface DayRange {
  min: string;
  max: string;
}

/** Youngest and oldest in years, as "0,18"; a setting that doesn't name both counts for nothing. */
function ages(text: string, otherwise: [number, number]): [number, number] {
  const [youngest = Number.NaN, oldest = Number.NaN] = text.split(',').map((age) => Number.parseInt(age, 10));
  return Number.isNaN(youngest + oldest) ? otherwise : [Math.max(youngest, 0), oldest];
}

function bornBetween([youngest, oldest]: [number, number], today: string): DayRange {
  const yearsAgo = (years: number) => dayOf(dayjs(today).subtract(years, 'year'));
  return { min: yearsAgo(oldest), max: yearsAgo(youngest) };
}

export const memberBirthdays = (today: string): DayRange =>
  bornBetween(ages(setting('msAgeRange'), [0, 100]), today);

/** No pregnancy has longer to go. */
const longestWait = 280;

/**
 * Days for children born and expected. While nobody is pregnant, and the shop never takes a child out, each field
 * accepts the days of both: an expected date can become a birthday, and back.
 */
export function babyBirthdays(today: string, pregnant: boolean): { born: DayRange; expected: DayRange } {
  const born = bornBetween(ages(setting('babyAgeRange'), [0, 18]), today);
  const latest = dayOf(dayjs(today).add(longestWait, 'day'));
  if (pregnant || setting('posMemberDeleteBabyInfo')) return { born, expected: { min: today, max: latest } };
  const both = { min: born.min, max: latest };
  return { born: both, expected: both };
}

/** Why a birthday isn't possible; null when it is, or when the field is empty. `whose` begins the text. */
export function birthdayRefusal(day: string, { min, max }: DayRange, whose: string): string | null {
  if (!day) return null;
  if (!dayjs(day).isValid()) return `${whose}生日输入时间无效，请用时间选择器选择正确时间`;
  if (day > max) return `${whose}生日设置超出最大值限制，请用时间选择器选择正确时间`;
  return day < min ? `${whose}生日设置超出最小值限制，请用时间选择器选择正确时间` : null;
}

const lunar = new Intl.DateTimeFormat('zh-CN-u-ca-chinese-nu-latn', { month: 'numeric', day: 'numeric' });

/** "8月17", in a leap month "闰2月11"; nothing for no day. */
export function lunarText(day: string | null): string {
  if (!day || !dayjs(day).isValid()) return '';
  const part = (type: 'month' | 'day') =>
    lunar.formatToParts(dayjs(day).toDate()).find((each) => each.type === type)?.value;
  return `${part('month')}月${part('day')}`;
}
