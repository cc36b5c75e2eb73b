/*
 * Checks the rows for children and the limits for birthdays against one fixed day. Settings are
 * written into the shared `app`, from which the code under test reads them, and `app` is refilled
 * before each test. Rows come from `babiesOf` or `newBabies`, are changed in place, and then go to
 * `babiesRefusal` or `sentBabies`.
 */
import { beforeEach, expect, test } from 'vitest';
import type { BabyRecord } from '@/backend/contract/ms-member-utils';
import { app, newApplication } from '@/core/application';
import { addBaby, type Babies, babiesOf, babiesRefusal, newBabies, sentBabies } from './babies';
import { babyBirthdays, birthdayRefusal, lunarText, memberBirthdays } from './birthdays';

/**
 * The expected limits follow from this day: 18 years back is 2008-03-10, 280 days ahead is
 * 2026-12-15. Changing it means working them out again.
 */
const today = '2026-03-10';

const record = (seq: string, babyBirth: string | null): BabyRecord => ({
  id: `b${seq}`,
  seq,
  babyBirth,
  babyName: `宝宝${seq}`,
  babySex: '2',
  feedingMethod: null,
});
/**
 * Replaces all setting groups, so a second call within a test drops what the first one set.
 */
const set = (values: Record<string, string>) => {
  const items = Object.entries(values).map(([itemKey, itemValue]) => [
    itemKey,
    { itemKey, itemName: '', itemValue },
  ]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
};

// Filled in place, because the modules under test hold the same `app` object.
beforeEach(() => {
  Object.assign(app, newApplication());
});

test('the store’s children find their rows; the expected one is whose birthday is still to come', () => {
  const records = [record('5', '2024-05-20'), record('3', '2020-06-01'), record('1', today)];
  // The records come unsorted. A birthday today still counts as born, since only a later day makes
  // a child expected; number 2 leaves its empty place among the born.
  const { born, expected } = babiesOf([...records, record('2', '2026-08-01')], false, today);
  expect(born.map(({ seq, checked }) => [seq, checked])).toEqual([
    ['1', true],
    ['3', true],
    ['5', true],
  ]);
  expect(expected).toMatchObject({ id: 'b2', seq: '2', checked: true, babyBirth: '2026-08-01' });

  // A date that has passed stays where it was, until somebody says that the child is born.
  expect(babiesOf([record('0', '2026-03-01')], false, today).expected.babyBirth).toBe('2026-03-01');
});

// Numbers 1 and 2 are held by empty rows, 3 and 5 by records, so 4 is the only one free. The rows
// without a name read "1null" and "2null".
test('another child gets the first free number, and a sixth none', () => {
  const babies = babiesOf([record('3', '2020-06-01'), record('5', '2024-05-20')], false, today);
  expect(addBaby(babies, '林芳')).toBeNull();
  expect(babies.born.map(({ seq, babyName }) => seq + babyName)).toEqual([
    '1null',
    '2null',
    '3宝宝3',
    '4林芳的宝宝4',
    '5宝宝5',
  ]);
  expect(addBaby(babies, '林芳')).toBe('仅支持添加五个宝宝信息');
});

/**
 * `place` is an index into the born rows, not a child's number: 0 is the first child.
 */
const change =
  (place: number, row: Partial<Babies['expected']>) =>
  ({ born }: Babies) =>
    Object.assign(born[place]!, row);
/**
 * `Object.assign` returns its target, which is truthy, so the `&&` merely chains the two changes.
 */
const expecting =
  (row: Partial<Babies['expected']>, pregnant = false) =>
  (babies: Babies) =>
    Object.assign(babies, { pregnant }) && Object.assign(babies.expected, { checked: true, ...row });
/**
 * The new row gets number 3 and so index 2; three rows are enough to count as told.
 */
const added = (babies: Babies) => {
  addBaby(babies, '');
  babies.born[2]!.checked = false;
};
const baby = { checked: true, babyName: '小禾', babyBirth: '2024-05-20' };

// The two dates refused for their range lie one day outside it, 2008-03-09 and 2026-12-16. The
// child from 2001 passes only because his birthday equals `known`, which skips the range.
test.each<[string, (babies: Babies) => unknown, string | null]>([
  ['no child', () => {}, '请填写宝宝信息'],
  ['a row that was added, even unticked', added, null],
  ['pregnant and nothing else', (babies) => Object.assign(babies, { pregnant: true }), null],
  ['a whole child', change(0, baby), null],
  ['no name', change(0, { ...baby, babyName: ' ' }), '请输入一胎姓名'],
  ['no birthday', change(1, { ...baby, babyBirth: '' }), '请选择二胎生日'],
  ['a sex that there is not', change(0, { ...baby, babySex: '7' }), '请选择一胎性别'],
  [
    'too old',
    change(0, { ...baby, babyBirth: '2008-03-09' }),
    '一胎生日设置超出最小值限制，请用时间选择器选择正确时间',
  ],
  [
    'grown up since the store knows it',
    change(0, { ...baby, babyBirth: '2001-01-01', known: '2001-01-01' }),
    null,
  ],
  ['expected without a date', expecting({}), '请选择预产期'],
  ['expected without a date by a pregnant member', expecting({}, true), null],
  [
    'expected too late',
    expecting({ babyBirth: '2026-12-16' }),
    '宝宝预计生日设置超出最大值限制，请用时间选择器选择正确时间',
  ],
])('the children may be sent, where the shop wants one: %s', (_, fill, refusal) => {
  // Without this setting the row with no child would give null.
  set({ isRegisterBaby: 'true' });
  const babies = newBabies();
  fill(babies);
  expect(babiesRefusal(babies, today)).toBe(refusal);
});

// For a known member a birthday is enough to be sent, so the unticked first child goes along; the
// empty second row has none and stays out.
test('of a new member only ticked children are sent, of a known one also those who leave', () => {
  const babies = babiesOf([record('1', '2024-05-20')], false, today);
  babies.born[0]!.checked = false;
  Object.assign(babies.expected, { checked: true, babyBirth: '2026-08-01' });
  const sent = (editing: boolean) =>
    sentBabies(babies, editing).map(({ seq, checked, mabyBaby }) => [seq, checked, mabyBaby]);
  expect(sent(false)).toEqual([['0', true, true]]);
  expect(sent(true)).toEqual([
    ['1', false, undefined],
    ['0', true, true],
  ]);
});

// With "1,6" the born range runs from six years back to one year back.
test.each<[string, Record<string, string>, boolean, [string, string], [string, string]]>([
  ['nobody pregnant', {}, false, ['2008-03-10', '2026-12-15'], ['2008-03-10', '2026-12-15']],
  ['pregnant', {}, true, ['2008-03-10', '2026-03-10'], ['2026-03-10', '2026-12-15']],
  [
    'children may be taken out',
    { posMemberDeleteBabyInfo: 'true', babyAgeRange: '1,6' },
    false,
    ['2020-03-10', '2025-03-10'],
    ['2026-03-10', '2026-12-15'],
  ],
])('days for children born and expected: %s', (_, settings, pregnant, born, expected) => {
  set(settings);
  const days = babyBirthdays(today, pregnant);
  expect([days.born, days.expected].map(({ min, max }) => [min, max])).toEqual([born, expected]);
});

test('a member is neither too young nor too old, and a setting with one age only counts for nothing', () => {
  set({ msAgeRange: '18,100' });
  const adults = memberBirthdays('2024-02-29');
  // 2006 has no 29 February, so 18 years back ends on the 28th; 1924 is a leap year and keeps the
  // 29th.
  expect(adults).toEqual({ min: '1924-02-29', max: '2006-02-28' });
  expect(birthdayRefusal('2006-03-01', adults, '会员')).toContain('会员生日设置超出最大值限制');
  expect(birthdayRefusal('', adults, '会员')).toBeNull();
  // The missing second age turns the sum into NaN, so 0 to 100 years applies.
  set({ msAgeRange: '18' });
  expect(memberBirthdays(today)).toEqual({ min: '1926-03-10', max: today });
});

// The second day falls in a leap month, which the text marks with 闰.
test.each([
  ['1990-10-05', '8月17'],
  ['2023-04-01', '闰2月11'],
  ['', ''],
])('%s in the lunar calendar', (day, text) => {
  expect(lunarText(day)).toBe(text);
});
