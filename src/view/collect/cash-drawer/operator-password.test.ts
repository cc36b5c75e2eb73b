/*
 * Puts `passwordRefusal` to a fixture store that is opened for each case and closed after it. A
 * row gives the password typed, how the `login` call fails if it does, and the refusal expected,
 * where undefined means that the password is accepted.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { GLOBAL } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { type Fault, openCheckout } from '../checkout/checkout-fixture';
import { passwordRefusal } from './operator-password';

let till: ReturnType<typeof openCheckout>;

beforeEach(() => {
  till = openCheckout();
  app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
});
afterEach(() => till.close());

test.each<[string, string, Fault | undefined, string | undefined]>([
  ['the operator’s own', '123456', undefined, undefined],
  ['another', '654321', undefined, '密码错误!'],
  ['none', '', undefined, '请输入密码!'],
  ['his own, refused by the store', '123456', 'refused', '库存服务忙'],
  ['his own, with no answer', '123456', 'nothing', '门店系统没有回应'],
  ['his own, with the store gone', '123456', 'unreachable', '门店系统没有回应'],
])('the drawer is opened by the right password alone: %s', (_, password, fault, refusal) => {
  // Set before the check, whose `login` call meets it; an empty password is refused before that
  // call.
  if (fault) till.faults.login = fault;
  expect(passwordRefusal({ ...app.currentUser!, loginName: '1001' }, password)).toBe(refusal);
});
