import { printerPos } from '@/printing/print-entry';
import type { Slip } from './slip';

/** Copies of which none is marked as a reprint. */
export function printAlike({ data, tplType }: Slip, copies: number): void {
  for (let copy = 0; copy < copies; copy++) printerPos(data, tplType);
}
