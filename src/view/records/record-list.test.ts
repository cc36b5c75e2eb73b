/*
 * Drives a record list through what a cashier does, against stub stores, and checks that the open
 * record and its details belong together, when the store is asked, and what survives a new search.
 * Stubs that return plain values are answered within the call, so those tests check at once;
 * `openList` instead holds back each record's details until the test releases them. Timers are
 * faked because passing choices wait before they ask for details.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { newRecordList, type RecordFilter, type RecordScreen } from './record-list';

interface Row {
  id: string;
  name: string;
}

const rows: Row[] = [
  { id: '1', name: 'rice' },
  { id: '2', name: 'milk' },
  { id: '3', name: 'oil' },
];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A slow store: each record's details come when the test lets them, in whatever order. */
function openList() {
  const store = { rows: rows as Row[] | null, asked: [] as { id: string; answer: () => void }[] };
  const list = newRecordList<Row, string, RecordFilter>(
    {
      query: () => store.rows,
      idOf: ({ id }) => id,
      // Nothing resolves until `answer` is called, so a test can let an outdated answer arrive
      // after a newer one, or the other way round.
      detail: ({ id }) =>
        new Promise((resolve) => store.asked.push({ id, answer: () => resolve(`details of ${id}`) })),
    },
    { text: '', begin: '', end: '' },
  );
  list.load();
  return { list, store };
}

type Open = ReturnType<typeof openList>;

test.each<[string, (open: Open) => void, chosen: string | undefined]>([
  ['chooses another', ({ list }) => list.choose(rows[1]), '2'],
  [
    'comes back to it by way of another',
    ({ list }) => {
      // Row 1 is then asked for twice. `choose` numbers its choices and doesn't compare ids, so
      // only the answer to the last request counts.
      for (const row of [rows[1], rows[0]]) list.choose(row);
    },
    '1',
  ],
  [
    'holds an arrow key',
    ({ list }) => {
      // Both moves are passing: the second clears the timer of the first, and row 2's details are
      // never asked for.
      for (const by of [1, 1]) list.move(by, true);
    },
    '3',
  ],
  ['types what only another holds', ({ list }) => list.narrow('mil'), '2'],
  ['types what none holds', ({ list }) => list.narrow('tea'), undefined],
  [
    'asks anew when it has left the list',
    ({ list, store }) => {
      // Row 1 stood in place 0 and is gone, so the row now in place 0 is chosen, which is row 2.
      store.rows = rows.slice(1);
      list.load();
    },
    '2',
  ],
  [
    'asks anew, and the store says nothing',
    ({ list, store }) => {
      store.rows = null;
      list.load();
    },
    undefined,
  ],
])(
  'while its details are on their way, the cashier %s: no record ever has those of another',
  async (_, act, chosen) => {
    const open = openList();
    const { list, store } = open;
    act(open);
    // Lets the wait after passing choices run out, so that the details of the row that was reached
    // are asked for too.
    vi.runAllTimers();
    expect(list.chosen.value?.id).toBe(chosen);
    expect(list.record.value).toBeNull();
    // The latest answer first: the others are of records that nobody looks at any more.
    for (const { answer } of store.asked.toReversed()) {
      answer();
      // One turn of the microtask queue lets the answer reach the list before it is checked.
      await Promise.resolve();
      const record = list.record.value;
      expect(record?.detail ?? '').toBe(record ? `details of ${record.row.id}` : '');
    }
    expect(list.record.value?.row.id).toBe(chosen);
  },
);

test('a held key asks for one record’s details, the one on which it rests, and so does a number that is typed', () => {
  const { list, store } = openList();
  // Two steps reach the last of three rows. The other three are clamped to the same place and
  // change nothing, so they don't restart the wait.
  for (let step = 0; step < 5; step++) list.move(1, true);
  vi.runAllTimers();
  for (const typed of ['m', 'mi', 'mil', 'milk']) {
    list.narrow(typed);
    // 300 ms is less than the 500 ms that details wait, and each letter starts the wait anew, so
    // four letters ask for nothing.
    vi.advanceTimersByTime(300);
  }
  expect(store.asked.map(({ id }) => id)).toEqual(['1', '3']);
  vi.runAllTimers();
  expect(store.asked.map(({ id }) => id)).toEqual(['1', '3', '2']);
});

test('what is typed and not looked for yet comes first: nothing is done with the record found before', () => {
  const query = vi.fn(({ text }: RecordFilter) => rows.filter(({ name }) => name.includes(text)));
  const act = vi.fn();
  const list = newRecordList(
    { textIsForStore: true, query, idOf: ({ id }: Row) => id, detail: ({ name }) => name },
    { text: '' },
  );
  const { run } = list.onceRead({ run: () => act(list.record.value?.detail) });
  list.load();
  list.narrow('milk');
  // The press itself searches for "milk" and ends there. Acting in the same press would hit a
  // record that the cashier hasn't seen yet.
  run!();
  expect(act).not.toHaveBeenCalled();
  list.criteria.typing = () => {};
  run!();
  expect(act).not.toHaveBeenCalled();
  run!();
  expect(act.mock.calls).toEqual([['milk']]);
});

test('what is being typed beside the list is asked for by any key, and once; a guide is looked up first', () => {
  const query = vi.fn((_filter: RecordFilter & { member: string }): Row[] => []);
  const list = newRecordList(
    { query, idOf: ({ id }: Row) => id, detail: () => '' },
    { text: '', member: '' },
  );
  list.criteria.typing = () => {
    list.filter.member = '139';
  };
  list.load();
  // `load` clears `typing` before it takes the text, so the second call is a plain repetition with
  // the member already in the filter.
  list.load();
  expect(query.mock.calls.map(([{ member }]) => member)).toEqual(['139', '139']);
  // True from the taker means that it looks something up first, so `load` returns without a
  // question.
  list.criteria.typing = () => true;
  list.load();
  expect(query).toHaveBeenCalledTimes(2);
});

test('a press waits for the details of its record, once, and not for those of another', async () => {
  const { list, store } = openList();
  const acted: string[] = [];
  const press = () => list.whenRead(({ row, detail }) => acted.push(`${row.id}: ${detail}`));
  press();
  // Only one action can wait: the second press replaces the first, and the answer sets off a
  // single one. The press after the answer acts at once, which makes two entries.
  press();
  store.asked[0]!.answer();
  await vi.advanceTimersByTimeAsync(0);
  press();
  expect(acted).toEqual(['1: details of 1', '1: details of 1']);

  list.choose(rows[1]);
  press();
  // Choosing another record discards the waiting action, so the press meant for row 2 is not
  // carried out on row 3.
  list.choose(rows[2]);
  for (const { answer } of store.asked) answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(acted).toHaveLength(2);
});

test('a press asks a store again that was silent', () => {
  // The first null is a store that gave no details. `whenRead` then chooses the row again, gets
  // 'details' within the same call and acts.
  const answers = [null, 'details'];
  const list = newRecordList<Row, string, RecordFilter>(
    { query: () => rows, idOf: ({ id }) => id, detail: () => answers.shift() ?? null },
    { text: '', begin: '', end: '' },
  );
  list.load();
  const act = vi.fn();
  list.whenRead(act);
  expect(act).toHaveBeenCalledExactlyOnceWith({ row: rows[0], detail: 'details' });
});

test.each<[string, Partial<RecordScreen<Row, string, RecordFilter>>, string[], number]>([
  [
    'days are filled in, and a number is looked for a year back',
    { earliest: '2020' },
    ['/1/2', '9/2020/2'],
    0,
  ],
  ['days stand as they are', { keepsDays: true }, ['//2', '9//2'], 0],
  ['the text is only for the store', { keepsDays: true, textIsForStore: true }, ['//2', '9//2'], 3],
  [
    'without a text nobody is asked',
    { keepsDays: true, textIsForStore: true, missing: ({ text }) => (text ? null : { text: '请输入单号' }) },
    ['9//2'],
    3,
  ],
])('what the store is asked by: %s', (_, settings, asked, listed) => {
  const questions: string[] = [];
  const list = newRecordList<Row, string, RecordFilter>(
    {
      query({ text, begin, end }) {
        questions.push([text, begin, end].join('/'));
        return rows;
      },
      idOf: ({ id }) => id,
      detail: () => 'details',
      ...settings,
    },
    { text: '', begin: '1', end: '2' },
  );
  // With guarded days the emptied first day returns to '1', the one the list opened with; with
  // `keepsDays` it stays empty in the question.
  list.filter.begin = '';
  list.load();
  // Taking the boxes out also empties the shared list, so that none is left for the next test.
  expect(messageBoxes.splice(0).map(({ text }) => text)).toEqual(settings.missing ? ['请输入单号'] : []);
  list.narrow('9');
  // No row has the id '9', so the store is asked. Its three rows are still narrowed by '9' to
  // none, except where the text is only for the store.
  list.find('9');
  expect([questions, list.rows.value.length]).toEqual([asked, listed]);
});

test('typing only narrows what is there: the store is asked by Enter, by a key that needs a record, or for all again', () => {
  const query = vi.fn(({ text }: RecordFilter) => rows.filter(({ name }) => name.includes(text)));
  const act = vi.fn();
  const list = newRecordList(
    { query, idOf: ({ id }: Row) => id, detail: ({ name }) => name },
    { text: 'milk', begin: '', end: '' },
  );
  const { run } = list.onceRead({ run: act });
  list.load();
  for (const typed of ['o', 'oil']) list.narrow(typed);
  // The store had been asked for "milk" alone, so "oil" matches none of the loaded rows, though
  // the store has it.
  expect([list.chosen.value, query.mock.calls.length]).toEqual([null, 1]);
  run!();
  expect([list.chosen.value?.name, act.mock.calls.length, query.mock.calls.length]).toEqual(['oil', 0, 2]);
  list.narrow('rice');
  list.find('rice');
  expect([list.chosen.value?.name, query.mock.calls.length]).toEqual(['rice', 3]);
  // The loaded rows were found by "rice". Once that text is gone they are no longer the whole
  // list, so emptying the field asks the store again.
  list.narrow('');
  expect([list.rows.value, query.mock.calls.length]).toEqual([rows, 4]);
});

test('where only the store understands the text, a record that is listed is taken from the list', () => {
  const query = vi.fn(() => rows);
  const list = newRecordList<Row, string, RecordFilter>(
    { query, idOf: ({ id }) => id, detail: () => 'details', textIsForStore: true },
    { text: '' },
  );
  list.load();
  list.find('2');
  expect([list.record.value?.row.id, list.isUnasked(), query.mock.calls.length]).toEqual(['2', false, 1]);
  list.filter.text = 'milk';
  expect(list.isUnasked()).toBe(true);
  list.find('milk');
  expect([list.record.value?.row.id, list.isUnasked(), query.mock.calls.length]).toEqual(['1', false, 2]);
  // The rows still belong to "milk", so an empty text counts as not asked either.
  list.narrow('');
  expect(list.isUnasked()).toBe(true);
});

test('what was entered for the open record stays until the cashier agrees to open another', async () => {
  let listed = rows;
  const list = newRecordList<Row, { units: number }, RecordFilter>(
    {
      query: () => listed,
      idOf: ({ id }) => id,
      // A new object for each reading: units of 0 show that the details were read anew, and 3 that
      // the open ones were kept.
      detail: () => ({ units: 0 }),
      textIsForStore: true,
      hasEntered: ({ units }) => units > 0,
    },
    { text: '' },
  );
  const entered = () => [list.record.value?.row.id, list.record.value?.detail.units];
  list.load();
  list.record.value!.detail.units = 3;
  // The rows go, but the open record is kept as `unlisted` because something was entered for it.
  list.clearList();
  expect([list.rows.value, entered()]).toEqual([[], ['1', 3]]);
  listed = rows.slice(1);
  list.load();
  expect([list.rows.value, entered()]).toEqual([listed, ['1', 3]]);
  const typeNextCustomer = () => {
    list.criteria.typing = () => {};
    list.load();
  };
  for (const turn of [
    () => list.turnTo(listed[0]!),
    () => list.move(1),
    () => list.find('2'),
    typeNextCustomer,
  ]) {
    turn();
    answerBox(messageBoxes[0]!.id, 'cancel');
    await vi.runAllTimersAsync();
    expect([entered(), messageBoxes.length]).toEqual([['1', 3], 0]);
  }
  // The open record's own slip is no other record: nothing is asked.
  list.turnTo(list.chosen.value!);
  expect([entered(), messageBoxes.length]).toEqual([['1', 3], 0]);
  // No listed id is "milk", so the store is asked and its first row is wanted. The question to the
  // cashier comes only after that answer.
  list.find('milk');
  answerBox(messageBoxes[0]!.id, 'confirm');
  await vi.runAllTimersAsync();
  expect(entered()).toEqual(['2', 0]);
  list.choose(rows[0]);
  // A record that has left the list stays open also when it is read anew.
  list.choose(list.chosen.value!);
  expect(entered()).toEqual(['1', 0]);
  // Nothing is entered now, so the new search may replace the open record with the first one
  // listed.
  list.load();
  expect(entered()).toEqual([listed[0]!.id, 0]);
});

test('of a record that is gone only its row goes, and the text still narrows the list', () => {
  const query = vi.fn(() => rows);
  const list = newRecordList<Row, string, RecordFilter>(
    { query, idOf: ({ id }) => id, detail: () => 'details' },
    { text: '' },
  );
  list.load();
  const left = rows.filter(({ id }) => id !== '2');
  list.choose(rows[1]);
  list.drop('2');
  expect([list.rows.value, list.chosen.value, query.mock.calls.length]).toEqual([left, left[0], 1]);
  list.narrow('nothing like it');
  // The text still hides the row that is left, so nothing can be chosen, though row 3 is still
  // loaded.
  list.drop(left[0]!.id);
  expect([list.rows.value, list.chosen.value]).toEqual([[], null]);
});

test('a record that was found beyond the chosen days stays when the store is asked again, until others are chosen', () => {
  const store = { '2026': [rows[0]!], '1': [] as Row[], '2': [] as Row[] };
  const list = newRecordList<Row, string, RecordFilter>(
    {
      query: ({ begin }) => store[begin as keyof typeof store],
      idOf: ({ id }) => id,
      detail: () => 'details',
      earliest: '2026',
    },
    { text: '', begin: '1', end: '2' },
  );
  list.load();
  list.find('1');
  expect(list.chosen.value?.id).toBe('1');
  // The same text and days are asked as before, so the question again goes back to 2026 and not to
  // day 1.
  list.load({ afterSlips: false });
  expect(list.chosen.value?.id).toBe('1');
  // Another first day makes it a different question, which keeps to the chosen days and finds
  // nothing.
  list.filter.begin = '2';
  list.load();
  expect(list.chosen.value).toBeNull();
});

test('where it may stay, a search without hits leaves the record open with its details', () => {
  const store = { rows };
  const list = newRecordList<Row, object, RecordFilter>(
    {
      query: () => store.rows,
      idOf: ({ id }) => id,
      detail: () => ({}),
      textIsForStore: true,
      staysOpen: true,
    },
    { text: '' },
  );
  list.load();
  const open = list.record.value;
  store.rows = [];
  // Thirteen digits are taken for an article's code. Found in vain, it leaves the open record that
  // of the customer being served.
  list.find('6999010100043');
  expect([list.record.value, list.isOfBefore.value]).toEqual([open, false]);
  list.find('tea');
  expect([list.rows.value, list.record.value, list.isOfBefore.value]).toEqual([[], open, true]);
  // After "tea" was looked for in vain the open record already counts as that of the customer
  // before, and an article's code must not undo that.
  list.find('6999010100043');
  expect(list.isOfBefore.value).toBe(true);
  expect(list.record.value?.detail).toBe(open?.detail);
  store.rows = rows.slice(1);
  // Now there are hits, so `staysOpen` no longer holds the old record and the first row is chosen.
  list.find('');
  expect([list.chosen.value?.id, list.isOfBefore.value]).toEqual(['2', false]);
});
