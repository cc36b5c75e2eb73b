import { expect, test } from 'vitest';
import { kindRows, toggledKind } from './kinds-and-brands';

const kinds = kindRows([
  { id: '12', kindName: '零食', parentKindId: '10' },
  { id: '10', kindName: '食品', parentKindId: '1' },
  { id: '20', kindName: '日用品', parentKindId: '1' },
  { id: '11', kindName: '饮料', parentKindId: '10' },
  { id: '111', kindName: '茶', parentKindId: '11' },
]);

test('kinds stand below the one that they belong to', () => {
  expect(kinds.map(({ name, depth }) => `${depth} ${name}`)).toEqual([
    '0 食品',
    '1 零食',
    '1 饮料',
    '2 茶',
    '0 日用品',
  ]);
});

test('a kind is ticked and unticked with all below it, and those above stay as they are', () => {
  const press = (...names: string[]) =>
    names
      .map((name) => kinds.find((kind) => kind.name === name)!)
      .reduce(toggledKind, [] as { id: string; name: string }[])
      .map(({ name }) => name);
  expect(press('茶', '食品')).toEqual(['茶', '食品', '零食', '饮料']);
  expect(press('食品', '饮料')).toEqual(['食品', '零食']);
  expect(press('食品', '食品')).toEqual([]);
});
