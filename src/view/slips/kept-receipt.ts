/** The last receipt as the till itself keeps it, for when the store can't tell the last sale. */
import type { Slip } from './slip';

export function keepReceipt({ data, tplType }: Slip): void {
  localStorage.setItem('lastPrintData', JSON.stringify(data));
  localStorage.setItem('lastPrintType', tplType);
}

export function keptReceipt(): Slip | null {
  const text = localStorage.getItem('lastPrintData');
  return text ? { data: JSON.parse(text), tplType: localStorage.getItem('lastPrintType') || 'sales' } : null;
}
