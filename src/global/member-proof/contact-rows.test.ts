/*
 * Runs `contactMistake` over lists of rows for one member's mobile, and expects the text of the
 * last mistake, or undefined when the rows that stay are right.
 */
import { expect, test } from 'vitest';
import { contactMistake, newContact } from './contact-rows';

/**
 * `newContact` ticks the row; unticked, it would be skipped by the check.
 */
const spouse = { ...newContact(), relation: '1', name: '方俊', mobile: '13700000011' };

test.each([
  [[spouse], undefined],
  [[spouse, { ...spouse, checked: false }], undefined],
  [[{ ...spouse, mobile: '' }], '联系人手机号码不能为空'],
  [[{ ...spouse, mobile: '13900000001' }], '会员手机号码不能作为联系人手机号码'],
  [[{ ...spouse, mobile: '1370' }], '联系人手机号码格式错误'],
  [[spouse, spouse], '联系人手机号重复：13700000011'],
  // The last of several mistakes is told.
  [[{ ...spouse, mobile: '1370', relation: '' }], '联系人关系不能为空'],
  [
    [
      { ...spouse, relation: '' },
      { ...spouse, mobile: '' },
    ],
    '联系人手机号码不能为空',
  ],
])('%o: %s', (rows, mistake) => {
  expect(contactMistake(rows, '13900000001')).toBe(mistake);
});
