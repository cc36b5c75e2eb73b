/**
 * The texts of a slip's variables. They are written into the template's JSON text, so a line break inside
 * them is the two characters backslash and "n".
 */
import type { ConfigType } from 'dayjs';
import { dayOf } from '@/core/dates';
import type { Figure } from './print-data';
import { lineWidth, type SlipSettings } from './slip-settings';

export const lineBreak = '\\n';

export const spaces = (count: number): string => ' '.repeat(Math.max(0, count));

/** A rule on a line of its own, after which the text goes on at once. */
export const ruleLine = (settings: SlipSettings): string => lineBreak + '-'.repeat(lineWidth(settings));

export const separator = (settings: SlipSettings): string => ruleLine(settings) + lineBreak;

/** Counts characters, not columns on paper. */
export const fitSpace = (text: string, width: number): string => text.padEnd(width);

/** Columns on paper: Chinese characters take two. */
export function displayColumns(text: string): number {
  let columns = 0;
  for (const character of text) columns += character.codePointAt(0)! <= 128 ? 1 : 2;
  return columns;
}

/** The first characters of a text; none is cut in two. */
export const firstCharacters = (text: string, count: number): string =>
  text.length <= count ? text : [...text].slice(0, Math.max(0, count)).join('');

/** Sums and products of weighed quantities carry binary remainders: 0.1 + 0.2 is 0.3 on a slip. */
export const plainNumber = (value: Figure | null | undefined): number =>
  Number(Number(value ?? 0).toFixed(6));

/** What a quantity costs, in whole money units. */
export const lineAmount = (quantity: Figure, price: Figure | undefined): number =>
  Math.round(Number(quantity) * Number(price ?? 0));

export const withoutQuotes = (text: string | undefined): string => (text ?? '').replaceAll('"', '');

/** Numbers come first, by size; other keys keep their order. */
export function numbersFirst<T>(groups: Map<string, T>): [string, T][] {
  const isNumber = ([key]: [string, T]) => /^(0|[1-9]\d*)$/.test(key);
  const entries = [...groups];
  const numbered = entries.filter(isNumber).sort(([one], [other]) => Number(one) - Number(other));
  return [...numbered, ...entries.filter((entry) => !isNumber(entry))];
}

/** Without white space and backslashes. */
export const transSpecialChar = (text: string | undefined): string => (text ?? '').replace(/[\s\\]/g, '');

/** When a coupon or card can be used, in words; empty where it says nothing about it. */
export function validity(from: ConfigType, to: ConfigType, until = '~'): string {
  const [start, end] = [dayOf(from), dayOf(to)];
  if (start && end) return `有效时间：${start}${until}${end}`;
  if (start) return `开始时间：${start}`;
  return end ? `截止时间：${end}` : '';
}
