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
