/*
 * Runs the guide lookups and the password check against a bridge that answers in the test itself
 * and writes each synchronous call down as one line of text. The tests compare those lines, so
 * they fix which backend method is asked and with which arguments. Clock, recorded calls, message
 * boxes, application state and the kept guide list are shared by the tests and therefore reset
 * before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import { invalidatePosRuntimeCache } from '@/core/start/runtime-caches';
import { type GuideQuery, type GuideRecord, getGuide, getStaffList, guidePasswordRefusal } from './guides';
import { encrypt } from './password-encryption';

const calls: string[] = [];
const sunLi: GuideRecord = { id: 'g', no: '2001', name: '孙丽', loginName: '2001', officeId: '1' };

beforeEach(() => {
  // Date is faked too, and getStaffList reads the age of its kept list from it.
  vi.useFakeTimers();
  calls.length = 0;
  messageBoxes.length = 0;
  Object.assign(app, newApplication());
  // Any two texts of 32 hexadecimal characters serve here, because the bridge encrypts its
  // password with the same pair that the check uses.
  setParameters({ 'cryptos.salt': '0'.repeat(32), 'cryptos.iv': '1'.repeat(32) });
  useBridge({
    callSync: (_, method, args) => {
      calls.push([method, ...args].join(' '));
      const data = method === 'authUser' ? { password: encrypt('123456', '2001') } : [sunLi];
      return JSON.stringify({ result: 'success', data });
    },
    callAsync: () => {},
  });
  // The kept list lives in the guides module, not in app; left over from an earlier test, it would
  // answer without a recorded call.
  invalidatePosRuntimeCache();
});
afterEach(() => vi.useRealTimers());

function setParameters(values: Record<string, string>): void {
  const items = Object.entries(values).map(([key, itemValue]) => [
    key,
    { itemKey: key, itemName: '', itemValue },
  ]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
}

const goodsInfoList = [{ goodsId: '7' }];

// The space at the end of "queryGuider " comes from joining an empty guide number. Goods are sent
// only when the type is "container" and the setting says so too; "recommended" needs goods to get
// past the first check, but doesn't pass them on.
test.each<[string, GuideQuery, string]>([
  ['', { type: 'shop', guideNo: '20' }, 'queryGuider 20'],
  ['', { type: 'shop', guiderType: 'all' }, 'queryGuiderExchange all'],
  ['', { type: 'container', goodsInfoList }, 'queryGuider '],
  ['container', { type: 'container', goodsInfoList, guideNo: '20' }, 'queryGoodsGuider [{"goodsId":"7"}] 20'],
  [
    'container',
    { type: 'container', goodsInfoList, guiderType: 'shop' },
    'queryGoodsGuiderExchange [{"goodsId":"7"}] shop',
  ],
  ['container', { type: 'recommended', goodsInfoList }, 'queryGuider '],
])('guides belonging to "%s" are asked for by %o', (goodsGuideSelectLevel, query, call) => {
  setParameters({ goodsGuideSelectLevel });
  expect(getGuide(query)).toEqual([sunLi]);
  expect(calls).toEqual([call]);
});

test('a counter guide without goods is not looked for', () => {
  expect(getGuide({ type: 'container' })).toBeUndefined();
  expect([calls, messageBoxes.map(({ text }) => text)]).toEqual([[], ['请指定商品选择导购员']]);
});

test.each(['', 'null'])('the answer "%s" is silence, and nobody is told that there is no guide', (answer) => {
  useBridge({ callSync: () => answer, callAsync: () => {} });
  const failed = vi.fn();
  expect(getGuide({ type: 'shop', guideNo: '2001', failed })).toBeUndefined();
  // Comparing the whole list of calls also shows that the reason is given once and not twice.
  expect(failed.mock.calls).toEqual([['门店系统没有回应']]);
});

test('the whole list is asked for once a minute, and nobody can spoil the kept one', () => {
  getStaffList()[0]!.name = 'somebody else';
  vi.advanceTimersByTime(59_000);
  expect(getStaffList()).toEqual([sunLi]);
  expect(calls).toHaveLength(1);
  // A question for one number neither reads nor renews the kept list. Had it renewed the list at
  // 59 seconds, the last call would find it 2 seconds old instead of 61 and ask nothing.
  getStaffList('2001');
  vi.advanceTimersByTime(2000);
  getStaffList();
  expect(calls).toEqual(['queryGuider ', 'queryGuider 2001', 'queryGuider ']);
});

test.each([
  ['', '请输入密码!'],
  ['654321', '密码错误!'],
  ['123456', undefined],
])('the password "%s" is refused with: %s', (password, refusal) => {
  expect(guidePasswordRefusal(sunLi, password)).toBe(refusal);
});
