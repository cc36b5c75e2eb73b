import type { BoxOptions } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';

/** Opens a screen of records, which finds the unpaid document by the number left for it under `key`. */
export function openRecords(address: string, key: string, value = ''): void {
  localStorage.setItem(key, value);
  runOperation('redirectPath', address);
}

/** Under a box that tells of an unpaid document: its records open where it is paid or cancelled, and find it by `key`. */
export const leadsTo = (address: string, key: string, value?: string): BoxOptions => ({
  confirm: '去取消或重新支付',
  cancel: '关闭',
  onConfirm: () => openRecords(address, key, value),
});
