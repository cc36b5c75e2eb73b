/** The last receipt as the till itself keeps it, for when the store can't tell the last sale. */
import type { SlipType } from '@/printing/content/slip-kinds';
import type { Slip } from './slip';

export function keepReceipt({ data, tplType }: Slip): void {
  localStorage.setItem('lastPrintData', JSON.stringify(data));
  localStorage.setItem('lastPrintType', tplType);
}

export function keptReceipt(): Slip | null {
  const text = localStorage.getItem('lastPrintData');
  const tplType = (localStorage.getItem('lastPrintType') || 'sales') as SlipType;
  return text ? { data: JSON.parse(text), tplType } : null;
}
