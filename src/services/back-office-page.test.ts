/*
 * Checks the addresses that reach the shell, using a stubbed window and a bridge with prepared
 * login answers. The cases cover a path without a query, one that already has a query, and a
 * notice split into its parts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { openIframePage, openIframePageChgPriceNotice } from './back-office-page';

afterEach(() => vi.unstubAllGlobals());

test.each([
  [() => openIframePage('/#/goods/list'), '/#/goods/list?qom_token=a%2Bb'],
  [() => openIframePage('/#/goods/list?id=7'), '/#/goods/list?id=7&qom_token=a%2Bb'],
  [
    () => openIframePageChgPriceNotice('#/change/list', 'ChgPriceNotice|7|A&1|2'),
    '#/change/list?oprType=detail&chgId=7&chgType=2&chgNo=A%261&qom_token=a%2Bb',
  ],
])('a page opens in the system’s browser with the token of the back office: %#', (open, address) => {
  const tillShell = vi.fn();
  vi.stubGlobal('window', { tillShell });
  const item = { itemKey: '', itemName: '', itemValue: 'https://office.example' };
  Object.assign(app, newApplication(), {
    settingGroups: { 'qom-pos.properties': { 'qom.home.page': item } },
  });
  // One answer for each of the two presses: the second login fails, so exactly one call may reach
  // the shell. The plus in the token must arrive as %2B.
  const answers = [
    { result: 'success', data: { access_token: 'a+b' } },
    { result: 'error', info: '离线' },
  ];
  useBridge({ callSync: () => JSON.stringify(answers.shift()), callAsync: () => {} });
  open();
  open();
  expect(tillShell.mock.calls).toEqual([['open-qomwindow', `https://office.example/admin${address}`]]);
});
