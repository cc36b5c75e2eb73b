/*
 * Checks how `verdictOf` reads the provider's status fields, for payments and for refunds.
 */
import { expect, test } from 'vitest';
import { verdictOf } from './provider-verdict';

// The order of the checks matters: "0000" wins over `payStatus` "2", but that same "2" keeps
// "2008" open, although a `trxstatus` other than "0000" otherwise means no.
test.each([
  ['money that has moved', { trxstatus: '0000', payStatus: '2' }, 'taken'],
  ['a clear no', { trxstatus: '3008', payStatus: '1' }, 'notTaken'],
  ['a no without a state', { trxstatus: '3008' }, 'notTaken'],
  ['a customer who still types his password', { trxstatus: '2008', payStatus: '2' }, 'open'],
  ['a bank that can’t be reached', { payStatus: '0' }, 'open'],
  ['an answer without a word of the money', { errmsg: '系统繁忙' }, 'untold'],
  ['no data at all', null, 'untold'],
] as const)('%s is read alike for payments and refunds', (_, answer, verdict) => {
  expect([verdictOf(answer), verdictOf(answer, 'refund')]).toEqual([verdict, verdict]);
});

test('a failed state alone ends a refund, and leaves a payment open', () => {
  const failed = { payStatus: '1' };
  expect([verdictOf(failed), verdictOf(failed, 'refund')]).toEqual(['untold', 'notTaken']);
});
