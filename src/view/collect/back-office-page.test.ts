/*
 * Checks the address handed to the shell for a back office page, and that nothing is sent when the
 * login yields no token.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { openIframePage } from './back-office-page';

afterEach(() => vi.unstubAllGlobals());

// The token joins with ? or, where the path already has a query, with &; its plus sign must arrive
// as %2B.
test.each([
  ['/#/goods/list', 'https://office.example/admin/#/goods/list?qom_token=a%2Bb'],
  ['/#/goods/list?id=7', 'https://office.example/admin/#/goods/list?id=7&qom_token=a%2Bb'],
])('%s opens in the system’s browser with the token of the back office', (path, address) => {
  const tillShell = vi.fn();
  vi.stubGlobal('window', { tillShell });
  const item = { itemKey: '', itemName: '', itemValue: 'https://office.example' };
  Object.assign(app, newApplication(), {
    settingGroups: { 'qom-pos.properties': { 'qom.home.page': item } },
  });
  // Each call takes the next answer: the first page gets a token, the second an error, so two
  // openings leave exactly one message to the shell.
  const answers = [
    { result: 'success', data: { access_token: 'a+b' } },
    { result: 'error', info: '离线' },
  ];
  useBridge({ callSync: () => JSON.stringify(answers.shift()), callAsync: () => {} });
  openIframePage(path);
  openIframePage(path);
  expect(tillShell.mock.calls).toEqual([['open-qomwindow', address]]);
});
