// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import { askedText, endTextQuestion } from '@/global/ask-text';
import { readMemberRfCard } from './rf-card';

const calls: string[] = [];
/**
 * What the store says, by method, set by each test. A method without an entry makes the bridge
 * throw, which reaches the code as an unknown end.
 */
let answers: Record<string, object | null>;

const card = (needBindCard: string, msAcctBookDefId = '') => ({
  result: 'success',
  data: { needBindCard, cardNo: '0012', cardSeq: 'rf-1', msAcctBookDefId },
});

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  useBridge({
    callSync: (_, method, args) => {
      // Noted before the throw, so that calls without an answer are counted too.
      calls.push([method, ...args].join());
      const answer = answers[method];
      if (!answer) throw new Error('no road to the store');
      return JSON.stringify(answer);
    },
    callAsync: () => {},
  });
});
afterEach(() => {
  calls.splice(0);
  messageBoxes.splice(0);
  vi.restoreAllMocks();
});

test('a bound card names its book; one that the store refuses names none', async () => {
  answers = { readMemberRfCard: card('0', 'book-2') };
  expect(await readMemberRfCard({ id: 'm1' }, '0012')).toMatchObject({ msAcctBookDefId: 'book-2' });
  answers = { readMemberRfCard: { result: 'error', info: '卡已挂失' } };
  expect(await readMemberRfCard({ id: 'm1' }, '0012')).toBeNull();
  expect(messageBoxes.map(({ text }) => text)).toEqual(['卡已挂失']);
});

test('a new card is bound by its printed number, and after no answer not bound again', async () => {
  answers = { readMemberRfCard: card('1') };
  const book = readMemberRfCard({ id: 'm1' }, '0012');
  const bind = (typed: string) => askedText.value?.check(typed);
  // The empty number is turned away without a call. For 6001 no answer to the binding is set, so
  // the question stays open and the binding counts as unanswered.
  expect([bind(''), bind('6001')]).toEqual(['请输入会员实体卡号!', '门店系统没有回应']);

  // Now the card itself says that it is bound. The second try reads it and takes its book, so the
  // calls below hold one binding, not two.
  answers = { readMemberRfCard: card('0', 'book-2') };
  expect(bind('6001')).toBeUndefined();
  // Calling the check by hand doesn't end the question, and the reading waits for that end.
  endTextQuestion('6001');
  expect(await book).toMatchObject({ msAcctBookDefId: 'book-2' });
  expect(calls).toEqual([
    'readMemberRfCard,m1,0012',
    'bindMemberRfCard,m1,6001,rf-1',
    'readMemberRfCard,m1,0012',
  ]);
});

test('a new card for a book that is still to be opened is left to its top-up', async () => {
  answers = { readMemberRfCard: card('1') };
  const read = readMemberRfCard({ id: 'm1' }, '0012', true);
  expect(askedText.value?.check('6001')).toBeUndefined();
  endTextQuestion('6001');
  // The typed 6001 replaces 0012, the number that was read, and no binding is sent: that is left
  // to the caller.
  expect(await read).toEqual({ cardNo: '6001', cardSeq: 'rf-1', msAcctBookDefId: '', isNew: true });
  expect(calls).toEqual(['readMemberRfCard,m1,0012']);
});
