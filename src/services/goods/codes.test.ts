import { expect, test } from 'vitest';
import { readQuantityForm } from './codes';

test.each([
  ['3*1184', { condition: '1184', count: 3 }],
  ['*1184', { condition: '1184', count: undefined }],
  ['3*12*34', { condition: '12', count: 3 }],
  ['1184', { condition: '1184' }],
  ['3x*1184', null],
  ['99999*1184', { condition: '1184', count: 99999 }],
  ['6999010100036*1184', null],
  ['1184*', null],
  ['3**5', null],
])('the quantity form %s', (text, read) => {
  expect(readQuantityForm(text)).toEqual(read);
});
