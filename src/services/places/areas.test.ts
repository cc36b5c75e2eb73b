/*
 * Builds the area tree from flat lists with short and long codes, then reads a district's whole
 * address back from it.
 */
import { expect, test } from 'vitest';
import { areaOf, treeOf } from './areas';

const area = (id: string, parentId: string, type: string) => ({ id, parentId, type, name: id });

test.each([
  [
    'six digits',
    [area('330000', '', '2'), area('330100', '330000', '3'), area('330102', '330100', '4')],
    { provinceNo: '330000', cityNo: '330100', district: '330102' },
  ],
  [
    'two and four digits',
    [area('33', '', '2'), area('3301', '33', '3'), area('330102', '3301', '4')],
    { provinceNo: '33', cityNo: '3301', district: '330102' },
  ],
])('a district lies in its city, whose code has %s', (_, areas, chosen) => {
  // Two areas must drop out: 999999 leads to the province key 990000, which isn't in the tree, and
  // type "1" has no level there.
  const tree = treeOf([area('999999', '330100', '4'), ...areas, area('86', '', '1')]);
  const { provinceNo, cityNo, district } = chosen;
  expect(Object.keys(tree)).toEqual([provinceNo]);
  expect(Object.keys(tree[provinceNo]!.citylist[cityNo]!.arealist)).toEqual([district]);
  expect(areaOf(tree, district)).toEqual(chosen);
});
