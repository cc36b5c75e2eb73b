/*
 * Checks how the function menu groups, narrows and orders the shortcuts of a screen, and where the
 * arrow keys lead among its entries. The shortcuts pass through readShortcuts first, and the
 * places are plain coordinates, so no page is needed.
 */
import { expect, test } from 'vitest';
import { readShortcuts } from '@/core/screen/shortcuts';
import { menuGroups, movedInMenu } from './function-menu';

const fun = (id: string, as: string, more = {}) => ({
  [id + as]: { id, name: id, type: 'fun', as, ...more },
});
/**
 * Two entries never show: the menu itself, and the one without a name. The goods search stands
 * under two keys but is listed once, with F7, the first.
 */
const functions = readShortcuts({
  f1: fun('loadFunctionMenu', '功能菜单'),
  f2: fun('own', '本店自用'),
  f7: fun('findGoods', '商品查询', { group: '收银' }),
  'shift+f9': fun('onlineOrder', '线上订单取货', { group: '单据' }),
  'alt+o': fun('onlineOrder', '线上订单', { group: '单据', param: ['/pay/websale-data'] }),
  'alt+c': fun('redirectPath', '会员充值', { group: '会员' }),
  'alt+d': fun('findGoods', '商品查询', { group: '收银' }),
  'alt+e': fun('keyOnly', ''),
});

// Headings keep the menu's own order, so members come before documents although they are declared
// later; a function without a group goes last. "HYCZ " is trimmed and lowered before it is
// compared with the first sounds.
test.each([
  [
    '',
    '收银: 商品查询 F7; 会员: 会员充值 ALT+C; 单据: 线上订单取货 SHIFT+F9, 线上订单 ALT+O; 其他: 本店自用 F2',
  ],
  ['订单', '单据: 线上订单取货 SHIFT+F9, 线上订单 ALT+O'],
  ['HYCZ ', '会员: 会员充值 ALT+C'],
  ['hyczz', ''],
])('the menu narrowed by "%s"', (typed, expected) => {
  const groups = menuGroups(functions, typed).map(
    (group) =>
      `${group.name}: ${group.functions.map(({ entry, keyCap }) => `${entry.as} ${keyCap}`).join(', ')}`,
  );
  expect(groups.join('; ')).toBe(expected);
});

test.each([
  ['down into the next column', 2, 'down', 3],
  ['not below the last', 4, 'down', 4],
  ['not above the first', 0, 'up', 0],
  ['aside to the same height', 1, 'right', 4],
  ['aside to the lowest of a shorter column', 2, 'right', 4],
  ['back to the closest column', 4, 'left', 1],
  ['not beyond the last column', 3, 'right', 3],
  ['from nowhere to the first', -1, 'down', 0],
  ['from nowhere to the first, aside too', -1, 'right', 0],
] as const)('an arrow leads %s', (_, from, key, there) => {
  // Places 0 to 2 form the left column, 3 and 4 the right one. From 2, at height 120, the right
  // column offers 40 and 80; 80 is closer, so the arrow leads to 4.
  const places = [40, 80, 120]
    .map((top) => ({ left: 0, top }))
    .concat([40, 80].map((top) => ({ left: 200, top })));
  expect(movedInMenu(places, from, key)).toBe(there);
});
