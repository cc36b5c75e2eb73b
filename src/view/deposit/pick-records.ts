/** What was fetched, and when. */

import { reactive } from 'vue';
import { DEPOSITS } from '@/backend/contract/classes';
import type { DepositPickLogLine, DepositPickLogRow } from '@/backend/contract/deposit';
import { daysAgo, today } from '@/core/dates';
import { warn } from '@/core/screen/message-boxes';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, newRecordList, type RecordScreen, wholeDays } from '@/view/records/record-list';

/**
 * `text` comes with DatedFilter and is sent as the pick-up's number, so these two fields narrow
 * the search beside it.
 */
interface PickFilter extends DatedFilter {
  /** The member's number or mobile. */
  member: string;
  goods: string;
}

const pickScreen: RecordScreen<DepositPickLogRow, DepositPickLogLine[], PickFilter> = {
  query: (asked) =>
    askStore(
      null,
      [
        DEPOSITS,
        'findDepositPickLog',
        asked.member.trim(),
        asked.text.trim(),
        asked.goods.trim(),
        ...wholeDays(asked),
      ],
      (found) => {
        // Null and an empty list are treated alike: the cashier is warned and the list gets no
        // rows.
        if (!found?.length) warn('没有查到取货记录!', { kind: 'error' });
        return found ?? [];
      },
    ),
  idOf: ({ takeOutId }) => takeOutId,
  // The store is asked with the number and the date of the row together, so both have to come from
  // the same row.
  detail: ({ takeOutId, pickDate }) =>
    askStore(null, [DEPOSITS, 'findDepositPickLogDetail', takeOutId, pickDate], (found) => found ?? []),
  textIsForStore: true,
  keepsDays: true,
  // One empty day is enough for the text; null means that both are there.
  missing: ({ begin, end }) => (begin && end ? null : { text: '请选择取货时间段' }),
};

/**
 * Built anew at each call, so that the days are counted from today also on a till that has run
 * past midnight, and no two searches share an object.
 */
const newPickFilter = (): PickFilter => ({
  text: '',
  member: '',
  goods: '',
  begin: daysAgo(7),
  end: today(),
});

export function openPicks() {
  const filter = reactive(newPickFilter());
  const records = newRecordList(pickScreen, filter);
  /** The pick-up's number narrows later searches too, until somebody takes it away. */
  const show = (takeOutId: string) => records.show({ ...newPickFilter(), text: takeOutId });
  return { filter, records, show };
}
