/*
 * Checks the renaming of a template's field and the refusal of a new name on one small template,
 * which is built afresh for each use because a rename changes the items themselves.
 */
import { expect, test } from 'vitest';
import { nameRefusal, renameField } from './template-file';

const template = () => ({
  header: [{ name: 'a', as: 'A', size: 2 }, 'no item', { name: 'b' }],
  footer: { total: { name: 'c', as: 'C' } },
});

test('a field is renamed in its place, in every item of its section and in no other', () => {
  const { header, footer } = template();
  renameField(header, 'name', 'title');
  // Compared as text, since toEqual would overlook the order of the keys.
  expect(JSON.stringify(header)).toBe('[{"title":"a","as":"A","size":2},"no item",{"title":"b"}]');
  expect(footer).toEqual(template().footer);
});

test.each([
  ['size', 'as', '字段“as”已经存在'],
  ['size', '', '字段名不能为空'],
  ['size', 'size', null],
  ['as', 'line', null],
])('%s may become "%s": %s', (from, to, refusal) => {
  expect(nameRefusal(template().header, from, to)).toBe(refusal);
});
