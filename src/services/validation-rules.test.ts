/*
 * Checks single rules by their key against texts that must pass or fail, then what testInput makes
 * of a list of keys.
 */
import { expect, test } from 'vitest';
import { rule, testInput } from './validation-rules';

test.each([
  ['mobile', ['13800000000'], ['1380000000', '138 0000000', '138000000000']],
  ['money', ['0', '0.5', '12', '12.3', '12.'], ['012', '1.234', '-1', '', '.5']],
  ['number_int_half', ['3.5', '3', '', '.5'], ['3.25', '3.']],
  ['number', ['12.125', '.5', ''], ['12.', '-1']],
  [
    'date',
    ['20240228', '20240229', '20000229', '20241231', 'No 20240430'],
    ['20240230', '20230229', '21000229', '20240431', '00000101', '20241301'],
  ],
  ['date', ['2024-02-29', '2000-02-29'], ['2024-02-28', '2023-02-29', '1900-02-29']],
  ['email', ['li.mei-1@shop.example.com', 'a@qq.com'], ['Li@shop.com', 'li@shop', 'li@.com', '.li@shop.com']],
])('the rule "%s"', (key, passing, failing) => {
  // An unknown key gives undefined here, so a misspelt one would make the first list below name
  // each text that should pass.
  const passes = (text: string) => rule(key)?.r.test(text);
  expect(passing.filter((text) => !passes(text))).toEqual([]);
  expect(failing.filter(passes)).toEqual([]);
});

test('the first rule that fails is told', () => {
  // Ten digits fail as a mobile number but pass as money. The info is that of the rule that
  // failed, while ruleName is the last key given, whichever failed.
  expect(testInput('1380000000', ['mobile', 'money'])).toEqual({
    $error: true,
    $touch: false,
    $list: { ruleName: 'money', no: true, info: '请输入有效的手机号码' },
  });
  expect(testInput('', ['mobile'], 'noCheckEmpty').$error).toBe(false);
  expect(testInput('', ['mobile']).$error).toBe(true);
});
