/** Codes as they are scanned or typed: full-width characters, coupons, quantities before them, long ones, shopping bags. */
import { rule } from '../validation-rules';

/** Full-width characters of a Chinese keyboard in their plain forms. */
export const ToCDB = (text: string | null | undefined): string =>
  (text ?? '').replace(/[\u3000\uff01-\uff5e]/g, (wide) =>
    wide === '\u3000' ? ' ' : String.fromCharCode(wide.charCodeAt(0) - 0xfee0),
  );

/** The code as it goes on: without blanks, full-width characters made plain. */
export const cleanCode = (text: string): string => ToCDB(text.replaceAll(' ', ''));

/** A member's coupon begins with the day on which it was given. */
export const isCouponNumber = (code: string): boolean =>
  code.length >= 20 && code.startsWith('20') && rule('date')?.r.test(code.slice(0, 8)) === true;

export interface GoodsCondition {
  condition: string;
  /** Units asked for; undefined when no quantity was given. */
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

/** An unknown code may be a whole web address: its beginning is enough to recognise it. */
export const shortened = (text: string, longest: number): string =>
  text.length > longest ? `${text.slice(0, longest)}…` : text;

/** `bags` are the barcodes of shopping bags between commas, compared as they are written. */
export const isShopBag = (bags: string, barCode: string | undefined): boolean =>
  Boolean(bags && barCode) && bags.split(',').includes(barCode as string);

/** A shopping bag costs nothing in the sale; its slip shows what it would cost. */
export function doGwdPrice(
  bags: string,
  goods: { barCode: string; salesPrice: number; printPrice?: number; dealPrice?: number },
): void {
  if (!isShopBag(bags, goods.barCode)) return;
  goods.printPrice = goods.salesPrice;
  goods.dealPrice = 0;
}

/** Units have no more digits than this: a longer row of them is a mobile or a code. */
export const mostUnitDigits = 5;
