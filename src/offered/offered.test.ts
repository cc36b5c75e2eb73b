/*
 * Checks the functions kept for outside callers: the network check with a host whose `ping` is
 * faked, and the formatting and filtering helpers by their plain results.
 */
import { expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useHost } from '@/core/host';
import type { HostApi } from '@/host/host-api';
import * as offered from './offered';

// Hosts are asked in order until one answers, and no more than three, so `d` is never reached. A
// setting that can't be read falls back to 127.0.0.1.
test.each([
  ['the second host answers', '["a","b","c","d"]', ['b'], ['a', 'b'], true],
  ['only a fourth would answer', '["a","b","c","d"]', ['d'], ['a', 'b', 'c'], false],
  ['no list', '[]', [], [], true],
  ['an unreadable list', 'a,b', ['127.0.0.1'], ['127.0.0.1'], true],
])('who is asked for the network: %s', async (_, itemValue, answering, tried, online) => {
  vi.spyOn(console, 'log').mockReturnValue();
  const asked: string[] = [];
  useHost({
    ping(name) {
      asked.push(name);
      if (!answering.includes(name)) throw new Error('no answer');
    },
  } as HostApi);
  const iplist = { itemKey: 'network.check.iplist', itemName: '', itemValue };
  const settingGroups = { 'qom-pos.properties': { 'network.check.iplist': iplist } };
  Object.assign(app, newApplication(), { settingGroups, hideWifi: true });
  await offered.PingCheck();
  // `hideWifi` starts as true and only an answer clears it. With an empty list nobody is asked:
  // the till counts as online, yet the flag stays.
  expect([asked, app.netOnline, app.hideWifi]).toEqual([tried, online, tried.length === 0 || !online]);
});

test.each([
  [offered.transEffMode('0'), '购买生效'],
  [offered.transEffMode(undefined), '指定时间生效'],
  [offered.substrFloat(0.125), '12.5%'],
  [offered.substrFloat(0.5), '50%'],
  [offered.hiddenData('13812345678'), '1381234****'],
  [offered.hiddenData(''), ''],
  [offered.datafomatHis(new Date(2024, 0, 5, 15, 4, 5)), '2024-01-05 03:04:05'],
])('%s', (shown, expected) => {
  expect(shown).toBe(expected);
});

test('choices are found by any of the given properties', () => {
  const shops = [
    { no: 'A1', name: '人民路店' },
    { no: 'b2', name: 'East' },
  ];
  // One matching property is enough and case doesn't count: "人民" finds the first shop by name, "B"
  // the second by its number "b2".
  expect(offered.propsFilter(shops, { no: 'B', name: '人民' })).toEqual(shops);
  expect(offered.propsFilter(shops, { no: 'x', name: 'eAst' })).toEqual([shops[1]]);
});
