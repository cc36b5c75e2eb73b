import { expect, test } from 'vitest';
import { app } from '@/core/application';
import * as filters from './display-filters';

test.each([
  [filters.taxName(''), '通用收银机'],
  [filters.taxName('notax'), '非开票收银机'],
  [filters.changeStatus('2', 'demand'), '通过　(系统审核)'],
  [filters.changeStatus('5', 'demand'), '未通过　(人工审核)'],
  [filters.changeStatus('1', 'demand'), '待审核'],
  [filters.changeStatus('2', 'shortDemand'), '通过'],
  [filters.changeStatus(0, 'demand'), '未交接'],
  [filters.changeStatus('2'), ''],
  [filters.changeStatus('', 'demand'), ''],
  [filters.translatePrint(), '头部设置'],
  [filters.translatePrint('content'), ''],
  [filters.translateNum(3), '三'],
  [[11, 0, 1.5, '3', undefined].map(filters.translateNum).join(), Array(5).fill('暂不支持').join()],
  [filters.MathFloor(123499), 123400],
  [filters.MathFloor(-1), -100],
  [filters.totallength('奶粉123'), 7],
  [filters.totallength(undefined), 0],
  [filters.hiddenMemberNumber('middleHide', '13812345678'), '1381***5678'],
  [filters.hiddenMemberNumber('tailHide', '13812345678'), '1381234****'],
  [filters.hiddenMemberNumber('', '13812345678'), '13812345678'],
])('%s', (shown, expected) => {
  expect(shown).toBe(expected);
});

test('dictionary labels', () => {
  app.mapDict = { CARDSTYPE: { a: '礼品卡' } };
  expect(filters.transSysDict('a', 'CARDSTYPE')).toBe('礼品卡');
  expect([filters.transSysDict('b', 'CARDSTYPE'), filters.transSysDict('a', 'sex')]).toEqual([
    '字典数据未同步',
    '字典数据未同步',
  ]);
  expect([filters.transSysDict('', 'sex'), filters.dict('b', 'CARDSTYPE')]).toEqual(['', undefined]);
});
