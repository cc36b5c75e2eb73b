import { printerPos } from '@/printing/print-entry';
import type { Slip } from './slip';

/** One after the other, as they stand. */
export function printSlips(slips: Slip[]): void {
  for (const { data, tplType } of slips) printerPos(data, tplType);
}
