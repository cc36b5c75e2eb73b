// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { initFirstDesShop } from '@/services/places/pick-up-shops';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { countVouchers, leaveGoods, voucherOf } from './found-voucher';
import { barCodeOf, choose } from './redeemed-goods';
import { type Entry, firstStop } from './verify-checks';
import { newVoucherCode } from './voucher-code';

let till: ReturnType<typeof openCheckout>;
const begin = vi.fn();
let code: ReturnType<typeof newVoucherCode>;
beforeEach(() => {
  till = openCheckout();
  app.mapDict.group_third_platform = { '01': '抖音团购', '02': '美团团购' };
  // `begin` is shared by the tests, so its calls are wiped here, or the count of 1 below could
  // include earlier ones.
  begin.mockClear();
  code = newVoucherCode({ rules: { coupons: null, presets: 'one' }, begin });
});
afterEach(() => till.close());

async function find(typed: string): Promise<Entry> {
  code.code.typed = typed;
  const found = await code.lookUp(typed);
  // An answer without `items` leaves the voucher null, the same as an empty list would.
  return {
    platform: code.platform.value,
    voucher: 'items' in found ? voucherOf(typed, found.items) : null,
    member: null,
    pickUp: initFirstDesShop(),
  };
}

test('a code that one platform doesn’t know is another’s: the screen says so until it is looked for there', async () => {
  expect((await find('MT20002')).voucher).toBeNull();
  expect(code.elsewhere.value).toBe('抖音没有可核销的券码 MT20002，请确认平台');
  code.turnPlatform(1);
  // Turning to the second platform clears the message and calls `begin`; the failed search before
  // it made no such call.
  expect([code.elsewhere.value, begin.mock.calls.length]).toEqual(['', 1]);
  expect((await find('MT20002')).voucher?.code).toBe('MT20002');
});

test('the cashier is led from what is missing to what is missing next', async () => {
  const entry = await find('DY10006');
  const voucher = entry.voucher!;
  const next = () => firstStop(entry)?.at;
  expect(next()).toBe('member');
  // A member that isn't null is enough to pass this stop, so an empty object will do.
  entry.member = {} as Member;
  // 99 is more than can be redeemed: the count falls to 0 rather than to the most there is, so the
  // next stop is the count.
  expect(countVouchers(voucher, 99)).toBe(false);
  expect(next()).toBe('count');
  expect(countVouchers(voucher, 1)).toBe(true);
  expect(next()).toBe('choice');
  // Each tin of it has a code.
  const formula = voucher.goods.find((goods) => barCodeOf(goods) === '6999030100047')!;
  choose(voucher.goods, formula, 2);
  expect(next()).toBe('codes');
  leaveGoods(voucher, '1');
  // What stays is chosen anew, and needs no codes yet.
  expect(next()).toBe('choice');
  choose(voucher.goods, formula, 2);
  // The same choice of 2 that asked for codes above now leaves no stop, because `leaveGoods` has
  // set the deposit type.
  expect(next()).toBeUndefined();
});
