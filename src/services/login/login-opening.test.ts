// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { messageBoxes } from '@/core/screen/message-boxes';
import type { HostApi } from '@/host/host-api';
import { autoLoginCredentials, checkCurMachineDate, openLogin } from './login-opening';

const answerWith = (callSync: () => string | null) => useBridge({ callSync, callAsync: () => {} });
const unreachable = () => {
  throw new Error('connection lost');
};

/**
 * The file has no `pos.shopId`, so opening the login asks for no shop names unless a test brings
 * its own host.
 */
const hostWith = (readCredential: () => string | null) =>
  useHost({ readCredential, readConfigFile: () => '{"pos.code":"0013"}' } as unknown as HostApi);

beforeEach(() => {
  for (const log of ['error', 'warn'] as const) vi.spyOn(console, log).mockImplementation(() => {});
  localStorage.clear();
  messageBoxes.length = 0;
  // `app` is one object that all modules import; it is refilled in place, since a new object would
  // not reach them.
  Object.assign(app, newApplication());
  hostWith(() => 'secret');
});

// The last three cases give no report, so the clock dialog stays closed: only 'success' and
// 'error' lead to one.
test.each([
  [
    'a right clock may still be commented on',
    () => '{"result":"success","info":"时间已校准"}',
    { text: '时间已校准', wrong: false },
  ],
  ['a wrong clock', () => '{"result":"error","info":"时间错误"}', { text: '时间错误', wrong: true }],
  ['any other answer', () => '{"result":"ok","info":"x"}', null],
  ['no answer', () => null, null],
  ['no backend', unreachable, null],
])('the clock check: %s', (_, answer, report) => {
  answerWith(answer);
  expect(checkCurMachineDate()).toEqual(report);
});

test('the screen opens with the till’s registration and the shop’s logo, without what earlier sales left', () => {
  answerWith(() => '{"result":"success","data":{"companyLogoUrl":"logo.png","netChecked":false}}');
  // 'salesT20211' goes because it contains T2021, and 'pickShopGroupArr' because it is on the list
  // of pick-up keys. 'salesT2023' stays: the pattern ends with T2022.
  for (const key of ['salesT20211', 'salesT2023', 'pickShopGroupArr']) localStorage.setItem(key, '1');
  openLogin();
  expect(Object.keys(localStorage)).toEqual(['salesT2023']);
  expect([app.registration?.['pos.code'], app.companyLogoUrl, app.netChecked]).toEqual([
    '0013',
    'logo.png',
    false,
  ]);

  // The logo and `netChecked` are reset before the backend is asked, so a failed second opening
  // shows the defaults and not 'logo.png' and false from the first.
  answerWith(unreachable);
  openLogin();
  expect([app.companyLogoUrl, app.netChecked]).toEqual(['', true]);
});

test('the login without hands is off unless the shop wants it and the machine keeps the password', () => {
  // The name alone isn't enough: the setting is looked at first, and the credential store isn't
  // read while it is off.
  localStorage.setItem('base_autoLogin_name', '1001');
  expect(autoLoginCredentials()).toBeNull();

  const autoLogin = { itemKey: 'autoLogin', itemName: '', itemValue: 'true' };
  app.settingGroups = { 'qom-pos.properties': { autoLogin } };
  expect(autoLoginCredentials()).toEqual({ username: '1001', password: 'secret' });

  // Reading the password now throws; that is caught, told in a box, and ends like a login that was
  // not switched on.
  hostWith(unreachable);
  expect([autoLoginCredentials(), messageBoxes[0]?.text]).toEqual([null, '本机没有可用的系统凭据库']);
});

test('the header names the shop of the till before anybody has logged in', async () => {
  useHost({ readConfigFile: () => '{"pos.code":"0013","pos.shopId":"s2"}' } as unknown as HostApi);
  const shops = '{"result":"success","data":[{"id":"s1","name":"人民路店"},{"id":"s2","name":"江南店"}]}';
  // The logo request fails here, while the shops are answered. `openLogin` doesn't wait for the
  // name, hence the waiting below; 's2' is found by its id, not by its place in the list.
  useBridge({ callSync: unreachable, callAsync: (_, _method, _args, answered) => answered(null, shops) });
  openLogin();
  await vi.waitFor(() => expect(app.ownShopName).toBe('江南店'));
});
