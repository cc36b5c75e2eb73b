/*
 * Checks that a piece's code is cut out of a scanned label and then verified, with a bridge in the
 * backend's place that gives a prepared answer. `answerWith` installs that bridge and keeps the
 * arguments of the latest call, so a test can compare what was sent with what came back. The
 * message boxes are a shared list and are emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type BackendArgument, useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import { checkValidSecurityCode, splitSecurityCode } from './security-codes';

let asked: readonly BackendArgument[];
const answerWith = (answer: object) =>
  useBridge({
    callSync: (_class, _method, args) => {
      asked = args;
      return JSON.stringify(answer);
    },
    callAsync: () => {},
  });

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  messageBoxes.length = 0;
});
afterEach(() => vi.useRealTimers());

const row = {
  goodsId: 'g1',
  tenantId: 't1',
  securityCode: 'shown',
  inputCode: 'http://label/42',
  salesId: 's1',
};

test('a label is cut by the backend; linked goods give what was typed', () => {
  answerWith({ result: 'success', data: '42' });
  expect(splitSecurityCode({ ...row, useSrmFlag: '1', businessType: 'REFUND' }).code).toBe('42');
  expect(asked).toEqual(['t1', 'g1', 'http://label/42', '', 's1', 'REFUND']);
  // This row isn't linked and has no code, so '' comes back before any call; the prepared '42'
  // must not show up here.
  expect(splitSecurityCode({ goodsId: 'g1' }).code).toBe('');
});

test('a code that can’t be cut stays as it is, and the cashier is told', () => {
  // The empty object counts as data, which makes the box a warning; with `data: null` it would be
  // an error.
  answerWith({ result: 'error', info: '条码无效', data: {} });
  expect(splitSecurityCode(row)).toMatchObject({
    code: 'shown',
    refusal: { text: '条码无效', kind: 'warning' },
  });
});

const numbers = { newSeriesNumber: 'N1', newSecurityCode: 'C1' };

test.each([
  ['linked goods take the supplier’s numbers', '1', { result: 'success', data: numbers }, ['N1', 'N1', 'C1']],
  ['also from a refusal', '1', { result: 'error', info: '已售', data: numbers }, ['N1', 'N1', 'C1']],
  ['or keep their code', '1', { result: 'success', data: null }, ['shown', 'shown', '']],
  ['other goods take nothing', '', { result: 'success', data: numbers }, ['shown', '', '']],
])('%s', (_, useSrmFlag, answer, expected) => {
  answerWith(answer);
  // The check empties both 'old' numbers before it asks, so goods that aren't linked end with ''
  // and not with numbers from an earlier check.
  const checked = { ...row, useSrmFlag, newSeriesNumber: 'old', newSecurityCode: 'old' };
  checkValidSecurityCode(checked, '1');
  expect([checked.securityCode, checked.newSeriesNumber, checked.newSecurityCode]).toEqual(expected);
});

test('a weak check accepts with a warning', () => {
  answerWith({ result: 'success', info: '防伪码未登记', data: { verifyMode: 'WEAK' } });
  checkValidSecurityCode({ ...row }, '1');
  expect(messageBoxes.map(({ text }) => text)).toEqual(['防伪码未登记']);
});

test('a store that can’t be reached leaves the code as it was scanned', () => {
  useBridge({
    callSync: () => {
      throw new Error('gone');
    },
    callAsync: () => {},
  });
  // The check writes into the row it gets, so the shared `row` is copied first.
  const scanned = { ...row };
  checkValidSecurityCode(scanned, '1');
  expect([splitSecurityCode(scanned).code, scanned.securityCode]).toEqual(['shown', 'shown']);
});
