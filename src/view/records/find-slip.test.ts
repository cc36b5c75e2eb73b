/*
 * Scans slip numbers into a list over a small in-memory store, then checks which record is open
 * and which criteria are left in the filter. The list starts on day 2 with finished records of
 * this till, so the sales S1, S2 and S3 are reached only when the search widens. The store answers
 * by promise, which lets one search overtake another.
 */
import { expect, test } from 'vitest';
import { effectScope, reactive } from 'vue';
import { findSlip, slipPlaces } from './find-slip';
import { newRecordList } from './record-list';
import { showWherever } from './which-records';

/** S1 was sold here, S2 at another till; part of each came back today. S3 waits for its money. */
const stored = [
  { id: 'R1', of: 'S1', day: '2', finished: true, thisTill: true },
  { id: 'R2', of: 'S2', day: '2', finished: true, thisTill: true },
  { id: 'S1', of: '', day: '1', finished: true, thisTill: true },
  { id: 'S2', of: '', day: '1', finished: true, thisTill: false },
  { id: 'S3', of: '', day: '1', finished: false, thisTill: true },
  { id: 'R8', of: 'S8', day: '2', finished: true, thisTill: true },
];

function openList() {
  // The list wraps this filter in `reactive` again, which hands back the same proxy, so the tests
  // read here what the list has changed.
  const filter = reactive({ text: '', begin: '2', end: '2', thisTill: true, finished: true });
  const list = effectScope().run(() =>
    newRecordList(
      {
        // Only the first day bounds the rows. A search at any age asks from day '0', the
        // `earliest` below, while `filter.begin` itself stays '2'.
        query: async ({ text, begin, finished, thisTill }: typeof filter) =>
          stored.filter(
            (row) =>
              row.day >= begin &&
              row.finished === finished &&
              (row.thisTill || !thisTill) &&
              `${row.id} ${row.of}`.includes(text),
          ),
        idOf: ({ id }) => id,
        detail: ({ id }) => id,
        earliest: '0',
      },
      filter,
    ),
  )!;
  return { list, filter };
}

// S2 takes three questions: finished ones of this till give only R2, unfinished ones give nothing,
// and finished ones of the whole shop give S2.
test.each([
  ['a sale of which a part came back', 'S1', 'S1'],
  ['such a sale of another till', 'S2', 'S2'],
  ['a sale that waits for its money', 'S3', 'S3'],
  ['a sale of which only the return is left', 'S8', 'R8'],
  ['nothing', 'S9', undefined],
])('the slip of the next customer opens his own record: %s', async (_, number, opened) => {
  const { list, filter } = openList();
  await list.load();
  // The slip before had to be looked for.
  await findSlip(list, 'S1', slipPlaces({}));
  // For S8 the first place gives R8, which names it; no place holds S8 itself, so that list is put
  // back and R8 opens. For S9 the list from before the search returns, and none of its rows holds
  // the number.
  await findSlip(list, number, slipPlaces({}));
  expect(list.record.value?.detail).toBe(opened);
  // The list that stands again is narrowed by the number alone.
  if (opened !== number) expect(filter).toMatchObject({ text: number, thisTill: true, finished: true });
});

type List = ReturnType<typeof openList>['list'];

test.each<[string, (list: List) => unknown, boolean]>([
  ['was scanned', (list) => findSlip(list, 'S3', slipPlaces({})), true],
  ['was led to', (list) => showWherever(list, 'S3', false), true],
  [
    'was scanned among unfinished ones, as the cashier had chosen,',
    async (list) => {
      // Choosing unfinished records by hand clears `slipAnywhere`, so `keepFinished` finds no
      // choice of finished ones to go back to.
      await list.show({ finished: false });
      await findSlip(list, 'S3', slipPlaces({}));
    },
    false,
  ],
])('after a sale without its money %s the next search is as before', async (_, open, finished) => {
  const { list, filter } = openList();
  await list.load();
  await open(list);
  expect([list.record.value?.detail, filter.finished]).toEqual(['S3', false]);
  // The same text asked again still means the same slip, so the search stays among unfinished
  // records and keeps S3.
  await list.load();
  expect(filter.finished).toBe(false);
  // Something typed beside the list makes the next `load` a new search, which ends the exception
  // made for the slip.
  list.criteria.typing = () => list.criteria.forgetText();
  await list.load();
  expect(filter.finished).toBe(finished);
});

test('a slip that is scanned while the store looks for another stays the one that is looked for', async () => {
  const { list, filter } = openList();
  const shown = showWherever(list, 'S9', true);
  // The answer for S9 is still on its way here. `load` drops an answer once a later question has
  // raised `lastQuery`.
  await findSlip(list, 'S8', slipPlaces({}));
  await shown;
  expect([list.record.value?.detail, filter.text, filter.finished]).toEqual(['R8', 'S8', true]);
  const again = showWherever(list, 'S9', true);
  list.narrow('S');
  await again;
  expect([filter.text, filter.finished]).toEqual(['S', true]);
});
