// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication, type Operator } from '../application';
import { useBridge } from '../calls/bridge';
import { registerDialog } from '../screen/dialogs';
import { messageBoxes } from '../screen/message-boxes';
import { initPosConfData, reloadLoginData } from './login-data';
import { onPosRuntimeCacheInvalidated } from './runtime-caches';

const loginData = {
  mapDict: { pay_type: { cash: '现金' }, sex: { m: '男' } },
  sortedMapDict: { sex: [{ value: 'm', label: '男' }] },
  mapMsLevl: { v1: { id: 'v1', name: '银卡' } },
  desShopTypeDictList: [{ key: '1', value: '门店' }],
  mapUsableDict: {},
  mapUserToken: { goodsDiscount: '0.8' },
  usableTokenList: ['goodsDiscount'],
  userTokenList: ['goodsDiscount'],
};

/** A backend that gives one answer to every question. */
function answerWith(answer: unknown) {
  // A string goes out as it stands, so the empty and the broken answers reach the code unrepaired;
  // anything else becomes JSON.
  const text = typeof answer === 'string' ? answer : JSON.stringify(answer);
  useBridge({
    callSync: () => text,
    // Completes before `callAsync` returns, so a refresh has its answer without waiting and the
    // tests can look at `app` straight after it.
    callAsync: (_class, _method, _args, completion) => completion(null, text),
  });
}

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  // `currentUser` is what makes a refresh count as coming after a login; `newApplication()` alone
  // has none, as the last test relies on.
  Object.assign(app, newApplication(), { currentUser: { id: '1' } as Operator });
  const cash = { itemKey: 'cash', itemName: '现金', itemValue: 'true', ext1: 'offOnline' };
  // The pay way has its settings here and its name under `pay_type` in `loginData`; the login test
  // expects one entry from them, `cash` with the shortcut F1.
  app.settingGroups = { 'qom-shop.pay.type': { cash } };
});
afterEach(() => vi.useRealTimers());

test('a login takes everything in and drops what screens had kept', () => {
  const dropped = vi.fn();
  const forget = onPosRuntimeCacheInvalidated(dropped);
  answerWith({ result: 'success', data: loginData });

  expect(initPosConfData()).toBe(true);
  expect(app.userToken).toEqual(loginData.mapUserToken);
  expect(app.shopPayWays.map(({ type, shortcut }) => [type, shortcut])).toEqual([['cash', 'F1']]);
  // Sorted, so the order of storing does not matter. The full list also shows that the rights stay
  // out of the browser's storage.
  expect(Object.keys(localStorage).sort()).toEqual([
    'base_desShopTypeDictList',
    'base_dict',
    'base_msLevl',
    'sorted_base_dict',
  ]);
  expect(JSON.parse(localStorage.getItem('base_dict') ?? '')).toEqual(loginData.mapDict);
  expect(dropped).toHaveBeenCalledOnce();
  forget();
});

// The last column is the text the cashier sees: the backend's own `info` where it sent one,
// otherwise the notice that the store gave no answer. A success without data counts as no answer.
test.each([
  ['an error', { result: 'error', info: '数据库繁忙' }, '数据库繁忙'],
  ['nothing', '', '门店系统没有回应'],
  ['an unreadable text', '{"res', '门店系统没有回应'],
  ['neither yes nor no', { result: 'fail', info: '正在升级' }, '正在升级'],
  ['no data', { result: 'success', data: null }, '门店系统没有回应'],
])('a login that gets %s says so and stops', (_, answer, text) => {
  answerWith(answer);
  expect(initPosConfData()).toBe(false);
  vi.runAllTimers();
  // `pop` also takes the box out of the shared list, which `beforeEach` does not empty here.
  expect(messageBoxes.pop()?.text).toBe(text);
});

// The two rows with incomplete data report success, yet must be refused whole: taking in the good
// half would leave the till without pay ways or rights.
test.each([
  ['an error', { result: 'error', data: null, info: '数据库繁忙' }],
  ['an error with a reason as data', { result: 'error', data: { reason: 'busy' } }],
  ['data without pay ways', { result: 'success', data: { ...loginData, mapDict: { sex: { m: '男' } } } }],
  ['data without the rights', { result: 'success', data: { ...loginData, mapUserToken: null } }],
  ['nothing', ''],
  ['an unreadable text', '<html>'],
])('a refresh that gets %s changes nothing', (_, answer) => {
  answerWith({ result: 'success', data: loginData });
  initPosConfData();
  // A text copy, because `app` is changed in place and a kept reference would equal itself
  // whatever the refresh did. The login before it gives the refresh something to lose.
  const before = JSON.stringify(app);
  answerWith(answer);
  reloadLoginData();
  expect(JSON.stringify(app)).toBe(before);
});

test('a refresh takes new rights in, but not before a login and not under a payment', () => {
  answerWith({ result: 'success', data: { ...loginData, userTokenList: ['refund'] } });
  // Opened before the first refresh, so a good answer meets a running payment and `userTokenList`
  // stays empty. Once the dialog is closed, the same answer is taken in.
  const closePayDialog = registerDialog({ name: 'pay', listName: 'submit_results_money' });
  reloadLoginData();
  expect(app.userTokenList).toEqual([]);

  closePayDialog();
  reloadLoginData();
  expect(app.userTokenList).toEqual(['refund']);

  // Removes the user and empties the rights again, so the `refund` taken in above cannot hide a
  // refresh that wrongly goes through.
  Object.assign(app, newApplication());
  reloadLoginData();
  expect(app.userTokenList).toEqual([]);
});
