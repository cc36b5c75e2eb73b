/*
 * Sends coupon notices over a bridge that records the asynchronous calls instead of making them,
 * first without the shop's setting and then with it switched on, and compares what went out.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { dealMemberTicketSms } from './coupon-notices';

const sent: unknown[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  sent.length = 0;
  Object.assign(app, newApplication());
  useBridge({ callSync: () => null, callAsync: (_, method, args) => sent.push([method, ...args]) });
});

const sell = (memberId = 'm1', kind = 'sales') => {
  // The coupon without a ticketId is skipped and leaves no gap, so the used ones are joined to
  // ",q1,q2".
  dealMemberTicketSms(memberId, kind, 'Y', 'S1', [{ ticketId: 'q1' }, {}, { ticketId: 'q2' }]);
  vi.advanceTimersByTime(2000);
};

test('a member hears which coupons he used and that he got new ones, where the shop wants it', () => {
  sell();
  expect(sent).toEqual([]);
  const itemValue = 'true';
  const on = { enableNotificationTicket: { itemKey: '', itemName: '', itemValue } };
  app.settingGroups = { 'qom-pos.properties': on };
  sell();
  const given = (kind: string) => ['memberTicket', 'm1', kind, 'send', 'S1'];
  expect(sent).toEqual([['memberTicket', 'm1', 'sales', 'use', ',q1,q2'], given('sales')]);
  sent.length = 0;
  // "regist" is neither sales nor service, so its used coupons go unmentioned; without a member
  // nothing goes out at all.
  sell('m1', 'regist');
  sell('');
  expect(sent).toEqual([given('regist')]);
});
