/** What the text in the scan field stands for. */
import { cleanCode, type GoodsCondition, isCouponNumber } from '@/services/goods/codes';

type CodeKind = 'empty' | 'coupon' | 'scanToBuyOrder' | 'package' | 'goods';

export function codeKind(code: string): CodeKind {
  if (code === '' || /[\r\n]/.test(code)) return 'empty';
  if (isCouponNumber(code)) return 'coupon';
  if (code.length > 3 && code.startsWith('SMG')) return 'scanToBuyOrder';
  if (code.length > 3 && code.startsWith('PAK')) return 'package';
  return 'goods';
}

/** What stands in the field without the quantity before it, which may still wait for its code: "3*". */
export function apartFromQuantity(field: string): GoodsCondition {
  const quantity = quantityBefore(field);
  return { condition: field.slice(quantity.length), count: Number.parseInt(quantity, 10) || undefined };
}

/** The goods were found by a part of their name or code, and by no whole code. */
export function isPartOf(
  typed: string,
  { goodsName, barCode, no }: { goodsName: string; barCode?: string; no?: string },
): boolean {
  const { condition } = apartFromQuantity(cleanCode(typed));
  return (
    ![barCode, no].includes(condition) &&
    [goodsName, barCode, no].some((each) => each?.toLowerCase().includes(condition.toLowerCase()))
  );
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
