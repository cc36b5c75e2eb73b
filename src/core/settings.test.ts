/*
 * Checks how `setting` turns the back office's parameter groups into values. Each test replaces
 * `app.settingGroups` as a whole and then reads by name, so nothing is left over from the test
 * before. Settings marked `untilRestart` see these groups only while `app.groupsAtStart` is unset.
 */
import { expect, test } from 'vitest';
import { app } from './application';
import { setting } from './settings';

test('a parameter may lie in another column, and counts from its own group alone', () => {
  const key = 'pos.member.time.not.verify';
  const group = { [key]: { itemKey: key, itemName: '', itemValue: '30', ext1: 'memberPay' } };
  app.settingGroups = { 'qom-pos.properties': group };
  expect(setting('msMemberNotVerifyOpr')).toBe('');
  app.settingGroups = { 'qom-pos.print': group };
  expect(setting('msMemberNotVerifyOpr')).toBe('memberPay');
});

test('slips name guides by either of two parameters', () => {
  const item = (itemValue: string) => ({ itemKey: '', itemName: '', itemValue });
  // An empty `own` leaves the parameter out altogether. In the third pair the slips' "true" wins
  // over an own "false", since `onWith` is asked whenever the own value is false.
  const on = (own?: string, ofSlips?: string) => {
    app.settingGroups = {
      'qom-pos.properties': own ? { isPrinterGuideName: item(own) } : {},
      'qom-pos.print': ofSlips ? { 'pos.print.guidename': item(ofSlips) } : {},
    };
    return setting('isPrinterGuideName');
  };
  expect([on(), on('true'), on('false', 'true'), on('', 'false')]).toEqual([false, true, true, false]);
});

test('what is on without a word can be switched off', () => {
  app.settingGroups = {
    'qom-pos.properties': { 'pos.sales.isSalesMenu': { itemKey: '', itemName: '', itemValue: 'false' } },
  };
  expect(setting('posSalesIsSalesMenu')).toBe(false);
});

// "0" isn't above 0, so the defaults hold; "" splits into one empty entry, which gives the default
// list.
test('nothing works with an interval of none, and an empty list is as good as a missing one', () => {
  const none = { itemKey: '', itemName: '', itemValue: '0' };
  const empty = { itemKey: '', itemName: '', itemValue: '' };
  app.settingGroups = {
    'qom-pos.properties': { getMessageTime: none, getAdvertTime: none, 'pos.o2o.notpickup.source': empty },
  };
  expect([setting('getMessageTime'), setting('getAdvertTime'), setting('posO2oNotPickUpSource')]).toEqual([
    60_000,
    600_000,
    ['mobileO2O'],
  ]);
});
