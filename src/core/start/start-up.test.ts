// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HostApi } from '@/host/host-api';
import { app, newApplication } from '../application';
import { useBridge } from '../calls/bridge';
import { useHost } from '../host';
import { answerBox, messageBoxes } from '../screen/message-boxes';
import { cleanCache, init } from './start-up';
import { upgradePanel } from './upgrade-panel';

/**
 * What the host and the bridge were asked, in order; the class name of a backend call is left out.
 */
const calls: unknown[][] = [];
const sent = vi.fn();
/**
 * The backend's answers by method. They travel as JSON, so an undefined `data` disappears from the
 * text.
 */
let answers: Record<string, unknown>;
let registration: string | null;

beforeEach(async () => {
  vi.useFakeTimers();
  for (const log of ['error', 'warn'] as const) vi.spyOn(console, log).mockReturnValue();
  vi.stubGlobal('tillShell', sent);
  sent.mockClear();
  calls.length = 0;
  messageBoxes.length = 0;
  registration = null;
  Object.assign(app, newApplication());
  // The stubbed download reports neither file nor failure, so a test that starts it leaves this
  // true. In the next test `offerUpgrade` would then show the panel and fetch no installer.
  upgradePanel.manualBusy = false;
  answers = { initGlobalCfg: { result: 'success', data: { 'qom-pos.properties': {} } } };
  useHost({
    program: () => ({ folder: '/till', version: '5.9.2' }),
    readConfigFile: () => registration,
    startInstallerDownload: () => calls.push(['installer']),
    installerDownload: () => ({ received: 0, total: 0, file: null, failure: null }),
  } as unknown as HostApi);
  useBridge({
    callSync(_, method, args) {
      calls.push([method, ...args]);
      return JSON.stringify(answers[method]);
    },
    callAsync: () => {},
  });
});
afterEach(() => vi.useRealTimers());

const backend = (posLibVersion: string, posLibIsModified = 'false') => {
  answers.init = { result: 'success', data: { posLibVersion, posLibIsModified } };
};
/**
 * 5.9.0 fits the program's 5.9.2, so the start gets past the version check and reaches the refused
 * parameters.
 */
const refused = (data: string, info: string) => {
  backend('5.9.0');
  answers.initGlobalCfg = { result: 'error', data, info };
};
const called = () => calls.map(([method]) => method);
const boxes = () => messageBoxes.map(({ title, text }) => title + text);
/**
 * Answers the newest box. The 500 ms cover the pause that `offerUpgrade` makes before the
 * download, and the async variant lets the awaited answer through first.
 */
const press = async (button: 'confirm' | 'cancel') => {
  answerBox(messageBoxes.at(-1)!.id, button);
  await vi.advanceTimersByTimeAsync(500);
};

test('of what an earlier run left only the keys stay that outlive a start', () => {
  for (const key of ['base_autoLogin', 'base_dict', 'muted', 'pos', 'base_login_userlist'])
    localStorage.setItem(key, 'x');
  cleanCache();
  expect(Object.keys(localStorage).sort()).toEqual(['base_login_userlist', 'muted']);
});

// 5.9.7 differs from 5.9.2 in the third part, which isn't compared. 4.0.0 would be a mismatch, but
// a modified backend skips the comparison.
test.each([
  ['5.9.7', 'false'],
  ['4.0.0', 'true'],
])('a backend of version %s, modified: %s, gives its parameters', (version, modified) => {
  backend(version, modified);
  init();
  expect(calls).toEqual([
    ['init', '/till'],
    ['initGlobalCfg', null],
  ]);
  expect([app.posEnv, boxes()]).toEqual([{ 'qom-pos.properties': {} }, []]);
});

const upgrade = (running: string, latest: string) =>
  `需要重新升级版本才能正常运行,目前运行版本是：${running} 最新版本是：${latest}`;

// 5.10.0 is newer than 5.9.2 because 10 and 9 are compared as numbers. With an outdated program
// both buttons lead to the download; with an outdated backend, cancel closes the window.
// `initGlobalCfg` is in none of the lists, since a mismatch ends the start before the parameters
// are loaded.
test.each([
  ['5.10.0', 'cancel', `POS不是最新版本${upgrade('5.9.2', '5.10.0')}`, ['init', 'installer'], []],
  ['5.2.0', 'confirm', `POS不是最新版本！${upgrade('5.2.0', '5.9.2')}`, ['init', 'installer'], []],
  ['5.2.0', 'cancel', `POS不是最新版本！${upgrade('5.2.0', '5.9.2')}`, ['init'], ['close-main-window']],
] as const)('a backend of version %s, answered by %s', async (version, button, text, done, asked) => {
  backend(version);
  init();
  expect(boxes()).toEqual([text]);
  await press(button);
  expect([called(), sent.mock.calls.map(([channel]) => channel)]).toEqual([done, asked]);
});

test.each([
  ['checkDB', '进程关闭异常请尝试重启电脑解决'],
  ['TenantError', '进程关闭异常租户已停用'],
])('parameters refused by %s: the box ends the program', async (data, text) => {
  refused(data, '租户已停用');
  init();
  expect(boxes()).toEqual([text]);
  await press('confirm');
  expect(sent).toHaveBeenCalledWith('close-main-window', undefined);
});

test('a damaged database is repaired for the registered till, which then starts anew', async () => {
  refused('autoRepaireDB', '');
  init();
  expect(boxes()).toEqual(['注册文件无权限或丢失,请联系管理员']);
  // Emptied so that the list below holds just the box of the repair.
  messageBoxes.length = 0;

  registration = '{"pos.shopId":"S1","pos.code":"07"}';
  answers.autoPrepaidH2DB = { result: 'success', data: '', info: '修复完成' };
  init();
  await vi.advanceTimersByTimeAsync(3000);
  expect([calls.at(-1), boxes()]).toEqual([['autoPrepaidH2DB', 'S1', '07'], ['修复完成']]);
  await press('confirm');
  // `press` has let 500 ms pass; these 1500 complete the 2000 that `relaunchProgram` was given.
  await vi.advanceTimersByTimeAsync(1500);
  expect(sent).toHaveBeenCalledWith('relaunch-main-window', undefined);
  // The stubbed shell restarts nothing, so the page is still there to say so.
  await vi.advanceTimersByTimeAsync(5000);
  expect(boxes().at(-1)).toBe('操作提示自动重启POS失败，请手动重启');
});

// The first three give no `posLibVersion`, so the comparison throws or isn't reached. The last
// passes it and throws because its parameters are no record. The errors arise in the success
// handlers and end in the `catch` of `init`, which therefore returns normally.
test.each([
  ['no versions', undefined, {}],
  ['an empty record', {}, {}],
  ['a text', 'text', {}],
  ['no parameters', { posLibVersion: '5.9.0' }, undefined],
])('a backend that answers %s at start is told, and stops nothing else', (_, data, parameters) => {
  answers.init = { result: 'success', data };
  answers.initGlobalCfg = { result: 'success', data: parameters };
  init();
  expect(boxes()).toEqual([expect.stringContaining('系统初始化出错，请联系管理员')]);
});
