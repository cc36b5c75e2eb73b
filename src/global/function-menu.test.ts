import { afterEach, expect, test, vi } from 'vitest';
import { offerOperations } from '@/core/screen/operations';
import { readShortcuts } from '@/core/screen/shortcuts';
import { MENU_COLUMNS, menuFunctions, movedInMenu } from './function-menu';

const takeBack = offerOperations({ findGoods: vi.fn(), redirectPath: vi.fn() });
afterEach(takeBack);

const page = (name: string, as = name) => ({ [name]: { id: '/pay/list', name, type: 'href', as } });

test('the menu holds what the screen offers, and tells functions that open one screen apart', () => {
  const keys = readShortcuts({
    f1: { menu: { id: 'loadFunctionMenu', name: 'loadFunctionMenu', type: 'fun', as: '功能菜单' } },
    f7: { find: { id: 'findGoods', name: 'findGoods', type: 'fun', as: '商品查询' } },
    f9: { other: { id: 'queryPromotion', name: 'queryPromotion', type: 'fun', as: '查询促销' } },
    'alt+a': page('depositList'),
    'alt+b': page('serviceList'),
    'alt+c': page('depositList'),
    'alt+d': page('keyOnly', ''),
  });
  expect(menuFunctions(keys).map(({ keyCap, entry }) => `${entry.name} ${keyCap}`)).toEqual([
    'findGoods F7',
    'depositList ALT+C',
    'serviceList ALT+B',
  ]);
});

test.each([
  ['down a row', 0, MENU_COLUMNS, MENU_COLUMNS],
  ['not below the last row', 3, MENU_COLUMNS, 3],
  ['not above the first row', 2, -MENU_COLUMNS, 2],
  ['on into the next row', MENU_COLUMNS - 1, 1, MENU_COLUMNS],
  ['not beyond the last', MENU_COLUMNS + 1, 1, MENU_COLUMNS + 1],
])('an arrow leads %s', (_, place, by, there) => {
  expect(movedInMenu(place, by, MENU_COLUMNS + 2)).toBe(there);
});
