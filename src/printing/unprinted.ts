/** The slips that customers lack. Their cashiers serve the next ones by then, so telling them takes no key. */
import { shallowRef } from 'vue';
import { moneyText } from '@/services/money';
import type { PrintData } from './content/print-data';

interface Unprinted {
  /** Number and sum. */
  slip: string;
  /** Why it isn't there, and what to do about it. */
  text: string;
}

export const unprinted = shallowRef<readonly Unprinted[]>([]);

/** False for a further copy, of which the cashier reads already. */
export function noteUnprinted(data: PrintData, name: string, text: string): boolean {
  const slip = named(data, name);
  if (unprinted.value.some((each) => each.slip === slip && each.text === text)) return false;
  unprinted.value = [...unprinted.value, { slip, text }];
  return true;
}

function named(data: PrintData, name: string): string {
  const { salesNo, exchangeNo, paySeq, demandId, ticketId, totalPrice, gainsLoss = 0 } = data;
  const sum = totalPrice === undefined ? '' : moneyText(Number(totalPrice) - Number(gainsLoss));
  return `${salesNo || exchangeNo || paySeq || demandId || ticketId || name} ${sum}`.trim();
}

/** The cashier has read of these. */
export function forgetUnprinted(read: readonly Unprinted[] = unprinted.value): void {
  unprinted.value = unprinted.value.filter((each) => !read.includes(each));
}
