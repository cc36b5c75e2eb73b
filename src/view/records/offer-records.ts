import { listenToKeys } from '@/core/screen/keys';
import { type Operations, offerOperations } from '@/core/screen/operations';
import { findLateSlips } from './late-slips';
import type { RecordFilter, RecordList } from './record-list';
import { type Search, searchKeys } from './search-keys';

/** Until its screen closes, the list is searched by key, and what can be done with its records is offered. */
export function offerRecords<Row extends object, Detail, Filter extends RecordFilter>(
  records: RecordList<Row, Detail, Filter>,
  operations: Partial<Operations>,
  search?: Search<Filter>,
): void {
  const { keys, findScanned } = searchKeys(records, search);
  const all = { search_pay_data_btn: () => records.load(), ...operations };
  offerOperations(all, findScanned ? findLateSlips(findScanned, Object.keys(all)) : {});
  listenToKeys({ place: 'screen', keys });
}
