import type { BoxOptions } from '@/core/screen/message-boxes';
import { leave, openScreen } from '@/core/screen/navigation';
import { type DocumentKind, documentKinds } from '@/services/payments/document-kinds';

/**
 * Opens the records in which an unpaid document is brought to an end, and has them find it by its number: also where the
 * shop keeps them out of the menu. `currentPos` false: another till's sale, which can only be looked at here.
 */
export function openRecords(kind: DocumentKind, no = '', currentPos = true): void {
  const { address, key } = documentKinds[kind];
  leave(key, no);
  openScreen(currentPos ? address : `${address}?model=${JSON.stringify({ currentPos })}`);
}

/** The buttons of a box that tells of an unpaid document: they lead to its records, where it is paid or cancelled. */
export const leadsTo = (kind: DocumentKind, no?: string): BoxOptions => ({
  confirm: '去取消或重新支付',
  cancel: '关闭',
  cancelFirst: true,
  onConfirm: () => openRecords(kind, no),
});
