/**
 * An amount of money is a whole number of units, 10000 to the yuan; what the cashier sees and types is yuan.
 * The way between the two works on decimal digits, because binary fractions lose halves: 1.005 would become 1.
 */
import { setting } from '@/core/settings';

/** Whole units: how the till reckons. */
export type Money = number;

declare const counted: unique symbol;

/** Yuan and fen, as other programs count. A figure in units doesn't pass for either. */
export type Yuan = number & { readonly [counted]: 'yuan' };
type Fen = number & { readonly [counted]: 'fen' };

export const fen: Money = 100;
export const jiao: Money = 1000;
export const yuan: Money = 10000;

/** Nobody can pay less than a fen. */
export const toFen = (money: Money): Money => Math.round(money / fen) * fen;

type Figure = string | number | null | undefined;

/** A percentage is kept as 100 times the figure shown. */
type FigureKind = 'percent';

const scaleDigits = (kind?: FigureKind) => (kind === 'percent' ? 2 : 4);

/** Units per yuan, as the shop's parameters have it. */
export const moneyscale = (): number => 10 ** setting('moneyscaledigit');

export const inYuan = (money: Money): Yuan => (money / moneyscale()) as Yuan;
export const inFen = (amount: Yuan): Fen => Math.round(amount * 100) as Fen;

/** Stands for `digits` divided by ten to the power of `places`. */
interface Decimal {
  digits: bigint;
  places: number;
}

/** Nothing at all counts as zero; a text that is no number gives null. */
function readDecimal(value: Figure): Decimal | null {
  const text = String(value ?? '').trim() || '0';
  const parts = /^([+-]?)(\d*)\.?(\d*)(?:e([+-]?\d{1,2}))?$/i.exec(text);
  if (!parts) return null;
  const [, sign = '', whole = '', fraction = '', exponent = '0'] = parts;
  if (whole + fraction === '') return null;
  const digits = BigInt(whole + fraction);
  return { digits: sign === '-' ? -digits : digits, places: fraction.length - Number(exponent) };
}

const shifted = ({ digits, places }: Decimal, by: number): Decimal => ({ digits, places: places + by });

/** The digits that stay when `places` decimals are kept; halves go away from zero. */
function roundedDigits(value: Decimal, places: number): bigint {
  const surplus = value.places - places;
  if (surplus <= 0) return value.digits * 10n ** BigInt(-surplus);
  const unit = 10n ** BigInt(surplus);
  const half = value.digits < 0n ? -unit / 2n : unit / 2n;
  return (value.digits + half) / unit;
}

function roundedText(value: Decimal, places: number): string {
  const digits = roundedDigits(value, places);
  if (places === 0) return String(digits);
  const shown = String(digits < 0n ? -digits : digits).padStart(places + 1, '0');
  return `${digits < 0n ? '-' : ''}${shown.slice(0, -places)}.${shown.slice(-places)}`;
}

/**
 * Units as the figure that the cashier sees: 123456 is "12.35". The number 0 is "0", an absent value is empty,
 * and a text that is no number stays as it is.
 */
export function convertToWebData(value: Figure, kind?: FigureKind): string {
  if (value === 0) return '0';
  if (value === undefined || value === '') return '';
  const units = readDecimal(value);
  return units ? roundedText(shifted(units, scaleDigits(kind)), 2) : String(value);
}

/** Units as slips print them, by the shop's scale: always with two decimals; nothing at all is "0.00". */
export function moneyText(units: Figure): string {
  const amount = readDecimal(units);
  return amount ? roundedText(shifted(amount, setting('moneyscaledigit')), 2) : String(units);
}

/** A typed figure in whole units, as text: "12.34" is "123400". A text that is no number stays as it is. */
export function convertToDBData(value: string | number | null, kind?: FigureKind): string {
  const figure = readDecimal(value);
  return figure ? roundedText(shifted(figure, -scaleDigits(kind)), 0) : String(value);
}

/** What a money field shows for the text typed: from the third decimal on it is rounded to `decimals`. */
export function typedFigure(text: string, decimals: number): string {
  const tooLong = (text.split('.')[1] ?? '').length > 2;
  const figure = tooLong ? readDecimal(text) : null;
  return figure ? roundedText(figure, decimals) : text;
}

/** The same, cut instead of rounded: 9.999 gives 9.99. */
export function cutFigure(text: string, decimals: number): string {
  const [whole = '', fraction] = text.split('.');
  return fraction === undefined ? whole : `${whole}.${fraction.slice(0, decimals)}`;
}

/** Digits with at most one point among them: no sign, no blank. What is being typed ("12.", ".5") counts. */
export const isUnsignedFigure = (text: string): boolean => /^\d*\.?\d*$/.test(text);
