/*
 * Checks entered codes against the sold and the taken-back ones, and the count of special codes
 * against the number sold. A bridge set up in the test answers the splitting of labels, so whole
 * labels and bare codes can be compared.
 */
import { expect, test } from 'vitest';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { useBridge } from '@/core/calls/bridge';
import { specialCodesFault, strangeCode } from './sold-codes';

const row = (securityCode: string): SecurityCodeRow => ({
  goodsId: 'g',
  goodsName: '奶粉',
  securityCode,
  specialBottomCode: 'any',
});
const rows = (...codes: string[]) => codes.map(row);

/** The customer has bought A1, B2 and C3; B2 came back, and C3 was left in the shop again. */
test.each<[string, string[], [string, string] | null]>([
  ['his own, and a row that is still empty', ['a1', ''], null],
  ['one that came back', ['A1', 'b2'], ['b2', 'returned']],
  ['one that stays in the shop', ['c3'], ['c3', 'deposited']],
  ['one that nobody has sold him', ['a1', 'x9', 'b2'], ['x9', 'unknown']],
])('codes are compared with those that were sold: %s', (_, codes, expected) => {
  // Answers with what follows the last slash, so the label ending in /A1 yields A1, which matches
  // a1 once both are in lower case.
  useBridge({
    callSync: (_, __, args) => JSON.stringify({ result: 'success', data: String(args[2]).split('/').pop() }),
    callAsync: () => {},
  });
  // B2 and C3 are missing from the sold list below, because takenBack is searched only for a code
  // that isn't found there.
  const takenBack = [
    { ...row('https://maker.example/B2'), orderType: 'refund' },
    { ...row('C3'), orderType: 'deposit' },
  ];
  const strange = strangeCode(rows(...codes), { sold: rows('https://maker.example/A1'), takenBack });
  // A null result passes through as null, which is what the first case expects.
  expect(strange && [strange.row.securityCode, strange.why]).toEqual(expected);
});

test('no more special codes come back than were sold', () => {
  // One special code was sold and two are entered, so 1 is less than 2 and the text names both
  // numbers; one against one passes.
  expect(specialCodesFault(rows('any', 'any'), rows('any', 'a'))).toBe(
    '商品[奶粉]特殊物流码剩余数量为1，小于本次退回数量2，请重新填写',
  );
  expect(specialCodesFault(rows('any', 'a'), rows('any', 'a'))).toBeNull();
});
