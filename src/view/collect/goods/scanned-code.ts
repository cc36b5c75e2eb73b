/** What the text in the scan field stands for. */
import { ToCDB } from '@/services/goods/codes';
import { rule } from '@/services/validation-rules';

/** The code as it goes on: without blanks, full-width characters made plain. */
export const cleanCode = (text: string): string => ToCDB(text.replaceAll(' ', ''));

type CodeKind = 'empty' | 'coupon' | 'scanToBuyOrder' | 'package' | 'goods';

export function codeKind(code: string): CodeKind {
  if (code === '' || /[\r\n]/.test(code)) return 'empty';
  if (code.length >= 20 && code.startsWith('20') && rule('date')?.r.test(code.slice(0, 8))) return 'coupon';
  if (code.length > 3 && code.startsWith('SMG')) return 'scanToBuyOrder';
  if (code.length > 3 && code.startsWith('PAK')) return 'package';
  return 'goods';
}

export interface GoodsCondition {
  condition: string;
  /** Units asked for; undefined leaves them to the goods. */
  count?: number;
}

/** Digits only, and at most five: two codes scanned into one another are no quantity. */
export const isQuantity = (text: string): boolean => /^\d{1,5}$/.test(text);

/** Reads "3*1184" as three units of 1184; null for an asterisk in any other form. */
export function readQuantityForm(code: string): GoodsCondition | null {
  if (!code.includes('*')) return { condition: code };
  const [count = '', condition = ''] = code.split('*');
  if ((count !== '' && !isQuantity(count)) || condition === '') return null;
  return { condition, count: count === '' ? undefined : Number(count) };
}

/** What stands in the field without the quantity before it, which may still wait for its code: "3*". */
export function apartFromQuantity(field: string): GoodsCondition {
  const quantity = quantityBefore(field);
  return { condition: field.slice(quantity.length), count: Number.parseInt(quantity, 10) || undefined };
}

const quantityBefore = (field: string): string => /^\d{0,5}\*/.exec(field)?.[0] ?? '';

/**
 * The code of a scan whose first or last characters went elsewhere, because a box came or went in its middle:
 * the field holds the others, after a quantity perhaps.
 */
export function joinedCode(field: string, scanned: string): string {
  if (!scanned || field.endsWith(scanned)) return field;
  const quantity = quantityBefore(field);
  return scanned.startsWith(field.slice(quantity.length)) ? quantity + scanned : scanned;
}
