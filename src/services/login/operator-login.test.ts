// @vitest-environment happy-dom

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GLOBAL } from '@/backend/contract/classes';
import type { PosEnv } from '@/backend/contract/global';
import { openStore, type Store } from '@/backend/store';
import { app, newApplication } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { busyOverlay } from '@/core/screen/busy-overlay';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { useNavigation } from '@/core/screen/navigation';
import { passingNotice } from '@/core/screen/passing-notice';
import { isAuthorized } from '@/core/start/operator-session';
import { upgradePanel } from '@/core/start/upgrade-panel';
import type { HostApi } from '@/host/host-api';
import { forgetLogin, loginHistory } from './login-history';
import { type LoginOutcome, logIn } from './operator-login';

/**
 * A string goes out as it is, so that a test can also answer with JSON that is cut off; everything
 * else is serialised.
 */
const answerText = (answer: unknown) => (typeof answer === 'string' ? answer : JSON.stringify(answer));

/**
 * The host's configuration files by name. A till counts as registered when 'posRegister.json' is
 * in here and can be read.
 */
const files = new Map<string, string>();
let folder: string;
let store: Store;
let opened: string[];

/** Answers that take the place of the store's own. */
let instead: Record<string, unknown>;

beforeEach(() => {
  // Registration pauses twice for a second; with fake timers the tests move that time on
  // themselves.
  vi.useFakeTimers();
  localStorage.clear();
  files.clear();
  opened = [];
  instead = {};
  Object.assign(app, newApplication());
  folder = mkdtempSync(join(tmpdir(), 'login-'));
  store = openStore({ dataFolder: folder, programVersion: '1.0.0' });

  // `instead` is looked up at each call, so a test can change an answer between two logins without
  // a new bridge. Methods that aren't named there reach a real store in a temporary folder.
  const call = (className: string, method: string, args: readonly unknown[]) =>
    method in instead ? answerText(instead[method]) : store.call(className, method, [...args]);
  useBridge({
    callSync: call,
    // The completion runs before `callAsync` returns, so no test has to wait for the backend
    // itself.
    callAsync: (className, method, args, completion) => completion(null, call(className, method, args)),
  });
  useHost({
    program: () => ({ folder, version: '1.0.0' }),
    readConfigFile: (name: string) => files.get(name) ?? null,
    writeConfigFile: (name: string, text: string) => files.set(name, text),
    setAsideConfigFile: (name: string) => (files.delete(name) ? `${name}.old` : null),
  } as unknown as HostApi);
  useNavigation(async (address) => opened.push(address));
  // This needs the bridge from above. Both fields get the same parameters; without their
  // 'qom-pos.properties' a failed login would report missing configuration instead of a silent
  // store.
  app.posEnv = app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null]) as PosEnv;
});

// Timers that a login has left are dropped while the fake clock is still in place, and the store
// is closed before its folder is deleted.
afterEach(() => {
  vi.clearAllTimers();
  vi.useRealTimers();
  messageBoxes.length = 0;
  store.close();
  rmSync(folder, { recursive: true });
});

const cashier = { username: '1001', password: '123456' };

/** The box shown, as the operator reads it; answers it when told how. */
function box(answer?: 'confirm' | 'cancel'): string | undefined {
  const shown = messageBoxes.at(-1);
  if (shown && answer) answerBox(shown.id, answer);
  return shown && shown.title + shown.text;
}

/**
 * Registers the till and logs in. The attempt can't be awaited at once, because it stands still
 * until the question is answered; the 2000 ms then cover the two pauses of 1000 ms, before the
 * registration and after it.
 */
async function register(credentials = cashier): Promise<LoginOutcome> {
  const attempt = logIn(credentials);
  expect(box('confirm')).toBe('该POS机未注册！是否注册POS机？');
  await vi.advanceTimersByTimeAsync(2000);
  return attempt;
}

test('a new till registers itself; from then on the operator logs in at once', async () => {
  expect(await register()).toEqual({ error: '' });
  expect(JSON.parse(files.get('posRegister.json') ?? '')['pos.code']).toBeTruthy();
  expect([app.currentUser?.loginName, busyOverlay.shown, opened]).toEqual([
    '1001',
    false,
    ['/collect/index'],
  ]);
  expect(app.shopPayWays[0]?.shortcut).toBe('F1');
  expect(loginHistory()).toEqual(['1001']);

  // Only the operator is taken away. The registration stays on file, so the next login asks no
  // question and needs no time to pass.
  Object.assign(app, { currentUser: null });
  expect(await logIn({ username: '9001', password: '123456' })).toEqual({ error: '' });
  expect([opened.length, loginHistory()]).toEqual([2, ['9001', '1001']]);
  expect(forgetLogin('9001')).toEqual(['1001']);
  const stored = JSON.parse(sessionStorage.getItem('base_user_info') ?? '');
  // The password is set to undefined before the record is saved, and JSON drops such a key
  // altogether.
  expect([stored.loginName, 'password' in stored]).toEqual(['9001', false]);
});

// The single opened screen is the one from `register`. The empty password is refused before the
// till or the store is looked at.
test.each([
  [{ username: '1001', password: 'wrong' }, '账号或密码不正确！'],
  [{ username: '7777', password: '123456' }, '不存在该用户或该用户禁止登录！'],
  [{ username: '1001', password: '' }, '账号或密码为空！'],
])('at a registered till %o is refused', async (credentials, error) => {
  await register();
  app.currentUser = null;
  expect(await logIn(credentials)).toEqual({ error });
  expect([app.currentUser, opened.length]).toEqual([null, 1]);
});

test('a refused registration leaves no registration, but the earlier file under another name', async () => {
  // The closing brace is missing, so the file can't be parsed and the till is treated as
  // unregistered. The refusal itself appears in the passing notice, which is why the form's error
  // stays empty.
  files.set('posRegister.json', '{"pos.code": "0013');
  expect(await register({ username: '1001', password: 'wrong' })).toEqual({ error: '' });
  expect(passingNotice.value).toBe('注册失败！账号或密码不正确！');
  expect([files.size, app.currentUser]).toEqual([0, null]);
});

test('only a refusal casts doubt on a registration: the operator reads it, and the till stays what it is', async () => {
  await register();
  const code = () => JSON.parse(files.get('posRegister.json') ?? '')['pos.code'];
  const before = code();
  // Half an answer is no refusal: the attempt ends with an error on the form, and no box offers to
  // register again.
  instead.putContextMap = '{"result":"succ';
  expect([await logIn(cashier), box()]).toEqual([{ error: '门店系统没有回应' }, undefined]);
  // A real refusal does lead to the registration question, with the store's reason in it.
  // Cancelling must leave the file alone, so the code is still `before` at the end.
  instead.putContextMap = { result: 'error', info: '服务繁忙，请稍后再试' };
  const attempt = logIn(cashier);
  expect(box('cancel')).toContain('服务繁忙，请稍后再试');
  await attempt;
  instead = {};
  expect([await logIn(cashier), code()]).toEqual([{ error: '' }, before]);
});

test('a registration without a code is none', async () => {
  // The store reports success but sends no `pos.code`. Nothing may be written then, or the next
  // login would take the till for registered.
  instead.posRegister = { result: 'success', data: {} };
  await register();
  expect([files.size, box('confirm')]).toEqual([0, expect.stringContaining('POS机可能已经注册')]);
  instead = {};
  await register();
  expect(opened).toEqual(['/collect/index']);
});

test('an attempt lasts until the first screen is open: a second Enter must not log in again', async () => {
  await register();
  // A placeholder until the navigation starts and puts its own `resolve` here. Called too early it
  // would do nothing, and the attempt would never end.
  let screenIsOpen = () => {};
  useNavigation(() => new Promise<void>((resolve) => (screenIsOpen = resolve)));
  const over = vi.fn();
  const attempt = logIn(cashier).then(over);
  await vi.advanceTimersByTimeAsync(100);
  expect(over).not.toHaveBeenCalled();
  screenIsOpen();
  await attempt;
});

test('“暂不注册” gives the form back', async () => {
  const attempt = logIn(cashier);
  box('cancel');
  expect(await attempt).toEqual({ error: '' });
});

/**
 * A copy of the current parameters with the home page item added. `ext1` is the home node and
 * `ext2` the old node that it replaces; the other settings must stay, as the login reads them too.
 */
const homePage = (ext1?: string, ext2?: string) => {
  const item = { itemKey: 'qom.home.page', itemName: '', itemValue: '', ext1, ext2 };
  return {
    ...app.posEnv,
    'qom-pos.properties': { ...(app.posEnv['qom-pos.properties'] as object), [item.itemKey]: item },
  };
};
const mismatch = '注册局点和后端连接不匹配或已调整,请检查配置或尝试重新启动!';

// Each case gives the node on file, the two nodes of the home page, the text of the box, and the
// node on file afterwards. With 'old' on file and the page ['north', 'old'], the login is refused
// once, but 'north' is written, so the next attempt passes.
test.each([
  ['a till without a node takes the home node', undefined, ['north'], '', 'north'],
  ['the home node passes', 'north', ['north'], '', 'north'],
  ['another node is refused', 'south', ['north'], mismatch, 'south'],
  ['the old node is corrected on file, and passes the next time', 'old', ['north', 'old'], mismatch, 'north'],
  ['no home page means the node "corvns"', 'corvns', [], '', 'corvns'],
])('%s', async (_, node, page, refusal, onFile) => {
  app.settingGroups = app.posEnv = homePage(...page) as PosEnv;
  files.set('posRegister.json', JSON.stringify({ 'pos.code': '001', 'pos.node': node }));
  // The code '001' is made up and unknown to the real store, so its acceptance is prepared here.
  instead.putContextMap = { result: 'success', data: true };
  const { needsRestart } = await logIn(cashier);
  expect([box() ?? '', Boolean(needsRestart)]).toEqual([refusal, refusal !== '']);
  expect(JSON.parse(files.get('posRegister.json') ?? '')['pos.node']).toBe(onFile);
});

test('at a program too old for its store each login offers the upgrade', async () => {
  // The mismatch lies outside `app`, so `beforeEach` doesn't clear it; the test sets it back to
  // null itself, or the later logins would end at the upgrade box.
  upgradePanel.mismatch = { outdated: 'program', running: '5.9.2', latest: '5.10.0' };
  for (const _ of [1, 2]) {
    expect(await logIn(cashier)).toEqual({ error: '' });
    expect(box('cancel')).toContain('需要重新升级版本才能正常运行');
  }
  upgradePanel.mismatch = null;
});

test('without the parameters the file keeps its node, and the form says what is wrong', async () => {
  app.settingGroups = app.posEnv = {};
  files.set('posRegister.json', '{"pos.code":"001"}');
  instead.putContextMap = { result: 'success', data: true };
  // With 'qom-pos.properties' missing, `logIn` turns the failure into this text rather than the
  // one about a silent store.
  expect((await logIn(cashier)).error).toBe('无法获取本地配置信息,请检查配置或尝试重新启动!');
  expect(files.get('posRegister.json')).toBe('{"pos.code":"001"}');
});

test('a backend that answers nothing, or is gone, gives the form back', async () => {
  await register();
  // The registration is read from the host, not over the bridge, so the till still counts as
  // registered and the login gets as far as its first backend call. An empty answer and a thrown
  // error must end alike.
  useBridge({ callSync: () => null, callAsync: () => {} });
  expect(await logIn(cashier)).toEqual({ error: '门店系统没有回应' });

  useBridge({
    callSync: () => {
      throw new Error('connection refused');
    },
    callAsync: () => {},
  });
  expect(await logIn(cashier)).toEqual({ error: '门店系统没有回应' });
});

// `due` tells whether a synchronisation is offered. The step 'FlushData' is reached only after
// that offer is confirmed.
test.each([
  ['initPosConfigure', false],
  ['checkSyncDate', false],
  ['FlushData', true],
])('a login that ends at %s opens no screen; the next one does', async (method, due) => {
  await register();
  instead.checkSyncDate = { result: 'success', data: due };
  // This must follow the line above: where `method` is 'checkSyncDate' itself, the error replaces
  // the prepared answer.
  instead[method] = { result: 'error', info: '系统繁忙' };
  const attempt = logIn({ username: '9001', password: '123456' });
  if (due) box('confirm');
  await attempt;
  await vi.advanceTimersByTimeAsync(3000);
  // The operator is set before the shop's data is loaded, so 9001 is already the current user
  // although the login got no further. Being authorised is a separate state, and the count of 1 is
  // the screen from `register`.
  expect([app.currentUser?.loginName, isAuthorized(), opened.length]).toEqual(['9001', false, 1]);
  // A wrong password must not complete the login that was left halfway.
  expect(await logIn({ username: '1001', password: 'wrong' })).toEqual({ error: '账号或密码不正确！' });
  expect(isAuthorized()).toBe(false);

  instead = {};
  await logIn(cashier);
  expect([app.currentUser?.loginName, isAuthorized(), opened.length]).toEqual(['1001', true, 2]);
});

test('a due synchronisation is offered; without the network the cashier screen opens uncovered', async () => {
  await register();
  instead.checkSyncDate = { result: 'success', data: true };
  const attempt = logIn(cashier);
  // The box is answered before the screens are counted, and the count is still 1: the login goes
  // on only when the test awaits it.
  expect([box('cancel'), opened.length]).toEqual(['初次使用或超过指定时间未登录POS是否现在同步本地数据?', 1]);
  await attempt;
  expect([opened.length, messageBoxes.length]).toEqual([2, 0]);
});
