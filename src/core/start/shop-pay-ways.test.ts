/*
 * Runs small hand-made parameter tables through `buildShopPayWays` and reads single fields of the
 * result. `item` makes an entry that is enabled and offline unless told otherwise, and `build`
 * turns the entries into a table with the same dictionary each time. So a test varies just the
 * fields that decide order, keys, children or the question for details.
 */
import { expect, test } from 'vitest';
import type { ParameterGroup, PosParamItem } from '@/backend/contract/global';
import { buildShopPayWays, loginOrder, refreshOrder } from './shop-pay-ways';

const item = (itemKey: string, more: Partial<PosParamItem>): PosParamItem => ({
  itemKey,
  itemName: itemKey,
  itemValue: 'true',
  ext1: 'offOnline',
  ...more,
});

function build(items: PosParamItem[], { order = loginOrder, withMemberCard = true } = {}) {
  // Keys like way0 keep the order of insertion, and the case of equal entries relies on it: '1'
  // and '01' differ by 0, so the stable sort leaves them as they came.
  const table: ParameterGroup = Object.fromEntries(items.map((entry) => [entry.itemKey, entry]));
  const mapUsableDict = { bank: { b1: '工行', b2: '建行' } };
  return buildShopPayWays({ table, mapUsableDict, withMemberCard, withOtherInfo: ['voucher'] }, order);
}

const names = (payWays: { type: string }[]) => payWays.map(({ type }) => type);

test('enabled pay ways get the keys in their order, and never F8', () => {
  const items = Array.from({ length: 20 }, (_, place) => item(`way${place}`, { ext9: String(place) }));
  // The disabled fourth entry keeps its place but uses up no key, so F4 goes to the fifth. The
  // other 19 take nine plain keys and eight with Ctrl; the last two get the prefix twice.
  items[3]!.itemValue = 'false';
  expect(build(items).map(({ shortcut }) => shortcut)).toEqual([
    'F1',
    'F2',
    'F3',
    '',
    'F4',
    'F5',
    'F6',
    'F7',
    'F9',
    'F10',
    'CTRL+F2',
    'CTRL+F3',
    'CTRL+F4',
    'CTRL+F5',
    'CTRL+F6',
    'CTRL+F7',
    'CTRL+F9',
    'CTRL+F10',
    'CTRL+CTRL+F2',
    'CTRL+CTRL+F3',
  ]);
});

// A missing text is NaN at login, so its length 0 puts it first. After a refresh it counts as
// Number(''), which is 0, and stands between -1 and 1.
test.each([
  ['numbers by size', ['10', '2'], ['2', '10'], ['2', '10']],
  ['texts by length, or by letters after a refresh', ['ab', 'c'], ['c', 'ab'], ['ab', 'c']],
  [
    'a missing text before or between numbers',
    ['1', undefined, '-1'],
    [undefined, '-1', '1'],
    ['-1', undefined, '1'],
  ],
  ['equal ones as in the table', ['1', '01'], ['1', '01'], ['1', '01']],
])('the order: %s', (_, given, atLogin, atRefresh) => {
  const items = given.map((ext9, place) => item(`way${place}`, { ext9 }));
  expect(build(items).map(({ ext9 }) => ext9)).toEqual(atLogin);
  expect(build(items, { order: refreshOrder }).map(({ ext9 }) => ext9)).toEqual(atRefresh);
});

test('items without an online type are no pay ways; "memberpay" needs member cards', () => {
  const items = [
    item('cash', {}),
    item('memberpay', {}),
    item('spare', { ext1: undefined }),
    item('bank', {}),
  ];
  expect(names(build(items))).toEqual(['cash', 'memberpay', 'bank']);
  // Items are filtered before the keys are dealt, so bank moves up from F3 to F2.
  expect(build(items, { withMemberCard: false }).map(({ type, shortcut }) => [type, shortcut])).toEqual([
    ['cash', 'F1'],
    ['bank', 'F2'],
  ]);
});

test('child pay ways and the question for other details', () => {
  // voucher names a dictionary but isn't marked 'parents'; scan is marked, but its dictionary
  // doesn't exist. Both get an empty list.
  const [parent, voucher, online] = build([
    item('transfer', { ext2: 'parents', ext3: 'bank' }),
    item('voucher', { ext3: 'bank' }),
    item('scan', { ext1: 'online', ext2: 'parents', ext3: 'unknown' }),
  ]);
  expect(parent?.child).toEqual([
    { key: 'b1', name: '工行' },
    { key: 'b2', name: '建行' },
  ]);
  expect([voucher?.child, voucher?.otherInfoType, online?.child, online?.otherInfoType]).toEqual([
    [],
    'other',
    [],
    null,
  ]);
});
