/*
 * Runs the guide question against a fake store that answers over the bridge. A call puts its
 * question into askedGuide and its messages into messageBoxes before its promise is settled, so
 * the tests read both first and then end the question where they need its result. Application,
 * question and boxes are shared by the whole module graph, and are therefore reset around each
 * test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import type { GuideRecord } from '@/services/people/guides';
import { askedGuide, endGuideQuestion, pickGuide, pickGuideOrNone, type WantedGuide } from './guide-picker';

const guides = [
  { id: 'g1', no: '2001', name: '孙丽' },
  { id: 'g1', no: '2001', name: '孙丽' },
  { id: 'S2', no: '2002', name: '孙强' },
];

beforeEach(() => {
  Object.assign(app, newApplication());
  useBridge({
    // The text is looked for in number and name joined: 孙 finds three records, which are two
    // people once the repeated g1 is dropped.
    callSync: (_, __, [text]) =>
      JSON.stringify({
        result: 'success',
        data: guides.filter(({ no, name }) => (no + name).includes(String(text))),
      }),
    callAsync: () => {},
  });
});
afterEach(() => {
  endGuideQuestion();
  messageBoxes.splice(0);
});

const refuses = ({ id }: { id: string }) => (id.startsWith('S') ? '该导购为服务馆员工，请重新选择' : null);

// The columns are what is wanted, the ids offered (null: no question opens) and the messages
// shown. A refusal with an empty text still removes 2002, but gives no reason, so the general
// message appears instead.
test.each<[string, WantedGuide, string[] | null, string[]]>([
  ['a single match needs no list', { type: 'shop', text: '2001' }, null, []],
  ['unless his password is wanted', { type: 'shop', text: '2001', returns: true }, ['g1'], []],
  ['several are offered, each once', { type: 'shop', text: '孙' }, ['g1', 'S2'], []],
  ['a recommending guide is always chosen', { type: 'recommended', text: '2001', lines: [] }, ['g1'], []],
  ['nobody of that name', { type: 'shop', text: '周' }, null, ['未查询到导购信息']],
  [
    'nor one who isn’t offered',
    { type: 'shop', text: '2002', refuses: () => '' },
    null,
    ['未查询到导购信息'],
  ],
  [
    'the one named may not sell this',
    { type: 'shop', text: '2002', refuses },
    null,
    ['该导购为服务馆员工，请重新选择'],
  ],
])('%s', async (_, wanted, offered, told) => {
  app.funConfig = { isCheckRefundGuideAuth: true };
  app.settingGroups = {
    'qom-pos.properties': {
      posIdenticalPriceGoodsSupportDifferentSalesGuid: { itemKey: '', itemName: '', itemValue: 'true' },
    },
  };
  // Not awaited here: with a question open the promise stays pending until somebody answers.
  const picked = pickGuide(wanted);
  expect(askedGuide.value?.guides.map(({ id }) => id) ?? null).toEqual(offered);
  expect(messageBoxes.map(({ text }) => text)).toEqual(told);
  if (!offered && told.length === 0) expect((await picked)?.id).toBe('g1');
});

test.each<[string, () => string, string]>([
  ['refuses', () => JSON.stringify({ result: 'error', info: '服务忙' }), '服务忙'],
  [
    'is silent',
    () => {
      throw new Error('the store is gone');
    },
    '门店系统没有回应',
  ],
])('a store that %s is named, and nobody is taken', async (_, callSync, reason) => {
  useBridge({ callSync, callAsync: () => {} });
  // One message only: findGuides stops when the call has failed, before it would add that no guide
  // was found.
  expect(await pickGuide({ type: 'shop', text: '2001' })).toBe(null);
  expect(messageBoxes.map(({ text }) => text)).toEqual([reason]);
});

test.each<[string, [answer?: null], GuideRecord | null]>([
  ['stays where nobody takes his place', [], guides[0] as GuideRecord],
  ['can be taken off, though there is no other', [null], null],
])('who is chosen %s', async (_, answer, left) => {
  // The text matches g1 alone, but a guide chosen before keeps it from being taken at once, so a
  // question is open to be ended.
  const picked = pickGuide({ type: 'shop', text: '2001' }, guides[0] as GuideRecord);
  endGuideQuestion(...answer);
  expect(await picked).toBe(left);
});

test('where guides of all shops count, one is taken by his number, and the list begins with this shop’s', async () => {
  const ask = (range: string) => (range === 'all' ? guides : guides.slice(0, 1)) as GuideRecord[];
  const wanted = { type: 'shop', ofAllShops: true, ask } as const;
  expect(await pickGuide({ ...wanted, text: '2002' })).toMatchObject({ id: 'S2' });
  // This shop has one guide as well, but he isn't taken at once while the range can still be
  // widened to all shops.
  pickGuide(wanted);
  expect(askedGuide.value).toMatchObject({ range: 'shop', guides: [{ id: 'g1' }] });
});

test.each([
  ['nobody is credited', null],
  ['the cashier thinks better of it', undefined],
])('a guide who may be left out: %s', async (_, end) => {
  const picked = pickGuideOrNone(null);
  expect(askedGuide.value?.guides).toHaveLength(2);
  endGuideQuestion(end);
  // Unlike pickGuide, which turns undefined into the guide chosen before, this hands both endings
  // on as they are.
  expect(await picked).toBe(end);
});
