/*
 * Checks that rows which the store has found by a text aren't wrongly hidden by the list's own
 * narrowing. The settings of several real screens are combined with a stub store that gives the
 * same two rows whatever is asked, so differences in the result come from the screens' settings.
 */
import { expect, test } from 'vitest';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import { billRecords } from '@/view/delivery-bills/bill-records';
import { deliverableSales } from '@/view/delivery-conversion/deliverable-sales';
import { newFilter, orderRecords } from '@/view/pre-sales/order-records';
import { salesRecords } from '@/view/sales-records/stored-documents';
import { phoneRecords } from '@/view/web-orders/order-records';
import { newRecordList } from './record-list';

const mobile = '13900000002';
const sales = deliverableSales({ from: '' });
const preSales = orderRecords(preSaleModels.pre_activity, newFilter());

test.each<[string, object, string, string[]]>([
  ['sales to send home by a mobile', sales, mobile, ['A1', 'A2']],
  ['sales to send home by a number', sales, 'A2', ['A1', 'A2']],
  ['phone orders by a mobile', phoneRecords, mobile, ['A1', 'A2']],
  ['phone orders by a number', phoneRecords, 'a2', ['A2']],
  ['pre-sales by a mobile', preSales, mobile, ['A1', 'A2']],
  ['pre-sales by a number', preSales, 'A3', []],
  ['sales by a mobile', salesRecords({} as never), mobile, []],
  ['delivery bills by a mobile', billRecords, mobile, []],
])('what is shown of rows that the store has found: %s', (_, screen, text, shown) => {
  const list = newRecordList(
    {
      ...screen,
      // These three come after the spread and replace the screen's own. The rows hold nothing but
      // an id, so plain matching could never find the mobile in them.
      query: () => ['A1', 'A2'].map((id) => ({ id })),
      idOf: ({ id }) => id,
      detail: () => 'details',
    },
    { text },
  );
  list.load();
  expect(list.rows.value.map(({ id }) => id)).toEqual(shown);
  // Without rows `shown[0]` is undefined, and no record may be open either.
  expect(list.record.value?.row.id).toBe(shown[0]);
});
