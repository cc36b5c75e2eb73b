/*
 * Runs the lists and both print kinds against a pretended store, without a screen. The tests of
 * the lists hold back each answer until they release it, which makes the order of questions and
 * answers exact; those of the kinds replace the bridge instead and compare what was sent, or what
 * became of the reply. The last one needs no store, since it only reads a reply. Application and
 * bridge are shared by the whole program, so a test sets what it needs before it acts.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import type { Answer } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import { newFoundRows } from './found-rows';
import { labels } from './labels';
import { posters } from './posters';
import { type Conditions, newConditions, type PrintRow } from './print-kind';
import { printersIn } from './printers';
import { newScannedRows } from './scanned-rows';

beforeEach(() => {
  // Assigned into the same object, because whoever imported it holds on to that one; user and
  // settings of one test don't reach the next.
  Object.assign(app, newApplication());
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

/**
 * A timer fires after the promise callbacks already queued, so whatever follows an answer, such as
 * the next question, has happened by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));
const goods = (barCode: string): PrintRow => ({ id: `g${barCode}`, barCode });
const done = <T>(data: T): Answer<T> => ({ end: 'done', data, info: '' });

/** Answers come when the test lets them, in its order. */
function slowStore<T>() {
  const asked: { what: string; answer: (answer: Answer<T>) => void }[] = [];
  const ask = (what: string) => new Promise<Answer<T>>((answer) => asked.push({ what, answer }));
  const answer = async (reply: Answer<T>) => {
    // The latest question is the open one as long as the code under test asks one at a time.
    asked.at(-1)!.answer(reply);
    await settled();
  };
  return { ask, answer, asked: () => asked.map(({ what }) => what) };
}

test('a page belongs to the search that was made, and one that isn’t full is the last', async () => {
  const store = slowStore<PrintRow[]>();
  const found = newFoundRows(({ texts }, page) => store.ask(`${texts.goodsCondition} ${page}`), 0);
  const conditions: Conditions = newConditions(labels);
  const search = (text: string) => {
    conditions.texts.goodsCondition = text;
    found.find(conditions);
  };
  const page = (length: number) => done(Array.from({ length }, (_, place) => goods(String(place))));

  search('milk');
  // Before the store has answered, somebody wants tea: the milk never comes into the list.
  search('tea');
  // This answers milk: its page is dropped, and only then is tea asked for.
  await store.answer(page(20));
  expect(found.state.rows).toHaveLength(0);
  await store.answer(page(20));
  // The search keeps a copy of the conditions, so the next page is still asked for tea.
  conditions.texts.goodsCondition = 'typed since';
  found.more();
  found.more();
  await store.answer({ end: 'unknown' });
  expect(found.state).toMatchObject({ refusal: '门店系统没有回应', left: 'more' });
  // After the refusal this asks nothing; only the wanted one below repeats page 1.
  found.more();
  found.more(true);
  await store.answer(page(3));
  // Three rows of twenty were the end, so not even a wanted page is asked for.
  found.more(true);
  expect(store.asked()).toEqual(['milk 0', 'tea 0', 'tea 1', 'tea 1']);
  expect([found.state.rows.length, found.state.left]).toEqual([23, 'nothing']);

  conditions.texts.goodsCondition = 'coffee';
  const reason = found.find(conditions);
  await store.answer({ end: 'refused', data: null, info: '维护中' });
  // The failed search hands its reason to the caller and leaves the 20 + 3 rows of tea in place.
  expect([await reason, found.state.rows.length, found.state.left]).toEqual(['维护中', 23, 'nothing']);
});

test('each scan stands in the list at once and in its place, whatever the store makes of it', async () => {
  const store = slowStore<PrintRow | null>();
  const { rows, add, askAgain, askAnew } = newScannedRows(store.ask);
  const shown = () => rows.map(({ barCode, told, checked }) => told ?? `${barCode}${checked ? ' ✓' : ''}`);

  for (const code of ['1', '2', 'box of 1', '3', '2', '4']) add(code);
  // Six scans, five rows: the second 2 joins the row that already waits.
  expect(shown()).toEqual(Array(5).fill('正在查询…'));
  await store.answer(done(goods('1')));
  await store.answer({ end: 'refused', data: null, info: '维护中' });
  // The box turns out to be the goods of the first row, so its own row goes and four remain.
  await store.answer(done(goods('1')));
  await store.answer({ end: 'unknown' });
  await store.answer(done(null));
  expect(shown()).toEqual(['1 ✓', '维护中', '门店系统没有回应', '没有查找到数据']);
  expect(store.asked()).toEqual(['1', '2', 'box of 1', '3', '4']);

  rows[0]!.checked = false;
  // Known goods are ticked again without a question; askAgain then asks for the three rows that
  // failed.
  add('1');
  askAgain();
  for (const code of ['2', '3', '4']) await store.answer(done(goods(code)));
  expect(shown()).toEqual(['1 ✓', '2 ✓', '3 ✓', '4 ✓']);

  // Another shop, while the last one still answers.
  rows[1]!.checked = false;
  add('5');
  askAnew();
  const [old, ...dear] = [100, 201, 202, 203, 204, 205];
  // This answer was asked for before askAnew, so its price of 100 must not stay: 5 is asked for
  // again last and gets 205.
  await store.answer(done({ ...goods('5'), price: old }));
  for (const [place, price] of dear.entries())
    await store.answer(done({ ...goods(String(place + 1)), price }));
  expect(shown()).toEqual(['1 ✓', '2', '3 ✓', '4 ✓', '5 ✓']);
  expect(rows.map(({ price }) => price)).toEqual(dear);
});

const choice = { printerName: 'P', copies: 3, paper: 'A4', orientation: 1 } as const;
const kinds = [{ id: 'k1', name: '饮料' }];
const item = (itemValue: string) => ({ itemKey: '', itemName: '', itemValue });

test.each<[string, string | null, () => Promise<unknown>, unknown[]]>([
  [
    'posters are landscape without a layout of the shop’s own',
    null,
    () => posters.printTicked([goods('1')], choice),
    ['PopDataPrintUtils', 'printPopData', '[{"id":"g1","barCode":"1"}]', 'P', 3, 'A4', 0],
  ],
  [
    'or with any word but "true" for it',
    'TRUE',
    () => posters.printAll({ ...newConditions(posters), texts: { nameOrNo: '茶' } }, choice),
    ['PopDataPrintUtils', 'printAllPopData', '', '', '茶', 'P', 3, 'A4', 0],
  ],
  [
    'with one they stand as chosen',
    'true',
    () => posters.printTicked([], choice),
    ['PopDataPrintCustUtils', 'printPopData', '[]', 'P', 3, 'A4', 1],
  ],
  [
    'labels go by the conditions that were set',
    null,
    () => labels.printAll({ ...newConditions(labels), kinds, barCodes: ['1'] }, choice),
    [
      'PrintPriceLabelUtils',
      'printAllPriceLable',
      'shop',
      '{"goodsCondition":"","barCodeListCon":["1"],"kindsCondition":"[\\"k1\\"]"}',
      'P',
      3,
      'A4',
    ],
  ],
  [
    'in another shop when one is chosen',
    null,
    () =>
      labels.query({ ...newConditions(labels), kinds, shop: { id: 'other', name: '', shopType: '' } }, 2, 20),
    ['PrintPriceLabelUtils', 'queryPrintGoodsInfos', 'other', '', null, '["k1"]', null, 2, 20],
  ],
])('%s', async (_, layout, act, sent) => {
  Object.assign(app, { currentUser: { officeId: 'shop' } });
  if (layout) app.settingGroups = { 'some.group': { 'popData.print.cust.flag': item(layout) } };
  const calls: unknown[] = [];
  useBridge({
    callSync: () => null,
    callAsync: (className, method, args, completion) => {
      // All calls run into one flat list, so a second call would make the comparison fail as well.
      calls.push(className.split('.').at(-1), method, ...args);
      completion(null, '{"result":"success","data":null}');
    },
  });
  await act();
  expect(calls).toEqual(sent);
});

test.each([
  ['{"packageBody":{"list":[{"id":"1"}]}}', { end: 'done', data: [{ id: '1' }] }],
  ['{"packageBody":{}}', { end: 'done', data: [] }],
  ['{"packageBody":null}', { end: 'done', data: [] }],
  ['{"packageBody":{"li', { end: 'unknown' }],
])('the screen goes on whatever it is told of posters: %s', async (data, answer) => {
  // The data are JSON text within the JSON reply, so a broken inner text still arrives as a
  // success.
  const reply = JSON.stringify({ result: 'success', data });
  useBridge({ callSync: () => null, callAsync: (_class, _method, _args, complete) => complete(null, reply) });
  expect(await posters.query(newConditions(posters), 1, 20)).toMatchObject(answer);
});

/**
 * A paper given as plain text serves as its own name and code; a record where a list belongs
 * yields no papers.
 */
const list = {
  printerNameList: ['P'],
  presetTpls: '["大",{"name":"小","code":"S"}]',
  presetMakeups: '{"not":"a list"}',
};
const papers = [
  { name: '大', code: '大' },
  { name: '小', code: 'S' },
];

test.each([
  ['beside the data', { data: 'ok', jsonMap: list }],
  ['in them', { data: { jsonMap: JSON.stringify(list) } }],
  ['as their record', { data: list }],
  ['as their text', { data: JSON.stringify(list) }],
])('the list of printers stands %s', (_, reply) => {
  expect(printersIn(reply, 'presetTpls')).toEqual({ names: ['P'], papers });
  expect(printersIn(reply, 'presetMakeups')).toEqual({ names: ['P'], papers: [] });
});
