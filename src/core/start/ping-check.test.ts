/*
 * Runs the ping check with a host that answers only to chosen names, and compares the names tried
 * and the two flags it leaves in app.
 */
import { expect, test, vi } from 'vitest';
import type { HostApi } from '@/host/host-api';
import { app, newApplication } from '../application';
import { useHost } from '../host';
import { PingCheck } from './ping-check';

test.each([
  ['the second host answers', '["a","b","c","d"]', ['b'], ['a', 'b'], true],
  ['only a fourth would answer', '["a","b","c","d"]', ['d'], ['a', 'b', 'c'], false],
  ['no list', '[]', [], [], true],
  ['an unreadable list', 'a,b', ['127.0.0.1'], ['127.0.0.1'], true],
])('%s', async (_, itemValue, answering, tried, online) => {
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
  await PingCheck();
  // hideWifi starts as true and is cleared only by a host that answers. An empty list tries
  // nobody, so it stays true although the till counts as online.
  expect([asked, app.netOnline, app.hideWifi]).toEqual([tried, online, tried.length === 0 || !online]);
});
