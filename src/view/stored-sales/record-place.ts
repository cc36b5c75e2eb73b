/** Where a document is brought to an end whose money was left open. */
import { hasScreen } from '@/core/screen/navigation';
import { captionOf } from '@/core/screen/shortcuts';
import { type DocumentKind, documentKinds } from '@/services/payments/document-kinds';
import { openRecords } from '@/view/records/leads-to';

export interface RecordPlace {
  kind: DocumentKind;
  /** By which its records find it. */
  no: string;
}

/** Some records have no screen yet. */
export const hasRecords = (kind: DocumentKind): boolean => hasScreen(documentKinds[kind].address);

/** As the function menu calls them. */
export const recordsName = (kind: DocumentKind): string => captionOf(documentKinds[kind].entry);

export function openPlace({ kind, no }: RecordPlace): void {
  const { address, key } = documentKinds[kind];
  openRecords(address, key, no);
}
