import { keyCapOf } from '@/core/screen/shortcuts';
import type { RecordFilter, RecordList } from './record-list';

export interface ShopFilter {
  finished: boolean;
  thisTill: boolean;
  begin: string;
}

/** Where else to look for a slip: it may be older, come from another till, or its payment be open. */
export const elsewhere = ({ finished, thisTill, begin }: ShopFilter): string =>
  [
    `${begin} 之前的请修改日期`,
    ...(thisTill ? [`${keyCapOf('switchSalesMachine')} 查全店`] : []),
    `${keyCapOf('switchSalesStatus')} 查${finished ? '未完成' : '已完成'}的单据`,
  ].join('，');

/**
 * Shows the record with this number, finished or not. Its number isn't left in the search field: the next search is the
 * cashier's own.
 */
export async function showWherever<Row extends object, Detail, Filter extends ShopFilter & RecordFilter>(
  records: RecordList<Row, Detail, Filter>,
  no: string,
  finished: boolean,
): Promise<void> {
  const searchOnAsChosen = records.keepFinished();
  for (const status of [finished, !finished]) {
    Object.assign(records.filter, { finished: status, text: '' });
    searchOnAsChosen();
    await records.load({ text: no, anyAge: true, afterSlips: true });
    // Meanwhile the next slip may have been scanned.
    if (records.chosen.value || !records.state.loaded || records.filter.text) return;
  }
}
