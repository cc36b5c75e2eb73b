/*
 * Runs couponsAreFree and membershipCovers against a bridge that gives every synchronous call the
 * same `answer`, or throws as a dead network would when it is null. The arguments of each call are
 * kept in `calls`. Before each test the application is made anew with a member who has a paid
 * membership, without which membershipCovers would ask nothing.
 */
import { beforeEach, expect, test } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { newSale, type SalesGoodsLine, type ServiceLine } from '../sale-state';
import { couponsAreFree, membershipCovers } from './member-checks';

let answer: object | null;
const calls: unknown[][] = [];

beforeEach(() => {
  calls.length = 0;
  const msMember = { id: 'm', superMemberId: 'year', superInstanceId: 'y1' };
  Object.assign(app, newApplication(), { msMember, superMemberId: 'year', superInstanceId: 'y1' });
  useBridge({
    callSync: (_, _method, args) => {
      calls.push([...args]);
      if (!answer) throw new Error('no network');
      return JSON.stringify(answer);
    },
    callAsync: () => {},
  });
});

test('coupons of an unpaid sale stop this one; each press asks for those now in use, and silence stops nobody', () => {
  const lines = ['1', '2'].map((ticketNo) => ({ ticketId: `id${ticketNo}`, ticketNo }));
  const sale = { ...newSale(), salesGoodsList: lines as SalesGoodsLine[] };
  answer = { result: 'success', data: { salesNoList: [{ id: 'S1' }] } };
  expect(couponsAreFree(sale)?.box?.text).toContain('请先取消订单再用券');
  sale.salesGoodsList.shift();
  answer = null;
  expect(couponsAreFree(sale)).toBeNull();
  const services = {
    ...sale,
    mode: 'service' as const,
    salesServiceList: [{ ticketId: '9' }, {}] as ServiceLine[],
  };
  expect(couponsAreFree(services)).toBeNull();
  // Goods are asked for by ticketNo and services by ticketId, each followed by a comma; the
  // service line without a ticket is left out. The second entry lacks coupon 1 because its line
  // was removed before that press.
  expect(calls).toEqual([
    ['1,2,', 'goods'],
    ['2,', 'goods'],
    ['9,', 'service'],
  ]);
});

// A limit of null means no limit. The text '0' must count like the number 0, and stops the sale
// even at a total of 0.
test.each([
  [{ superPriceTotal: 59.8, outLimit: null }, true, undefined],
  [{ superPriceTotal: 0 }, false, undefined],
  [{ superPriceTotal: 59.8, outLimit: 50 }, true, '剩余额度为：50元，当前消费额度为：59.8元'],
  [{ superPriceTotal: 0, outLimit: '0' }, false, '剩余额度为：0元'],
  [{ superPriceTotal: 0, outLimit: 50 }, false, undefined],
])('a paid membership of which %o is left', async (data, superMemberChecked, title) => {
  answer = { result: 'success', data };
  const sale = newSale();
  const stop = membershipCovers(sale);
  expect(sale.superMemberChecked).toBe(superMemberChecked);
  if (!title) expect(stop).toBeNull();
  else {
    expect(stop).toMatchObject({ box: { title: expect.stringContaining(title) } });
    expect(await stop!.goesOn!()).toBe(true);
    expect([app.superMemberId, app.msMember?.superMemberId, sale.superMemberChecked]).toEqual([
      '',
      undefined,
      false,
    ]);
    // The bridge would still give the same answer; the check passes because the member has no paid
    // membership left to ask about.
    expect(membershipCovers(sale)).toBeNull();
  }
});
