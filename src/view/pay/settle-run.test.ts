/*
 * Looks from within the checks at what the cashier reads during a run, because `settleRun` has
 * cleared it by the time it resolves.
 */
import { expect, test } from 'vitest';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { passingNotice, tellInPassing } from '@/core/screen/passing-notice';
import { ask, newRunState, settleRun } from './settle-run';

test('while one payment is under way nothing says that the one before is done', async () => {
  tellInPassing('收款成功');
  let shown = '';
  const read = () => {
    shown = passingNotice.value;
    return null;
  };
  await settleRun(newRunState(), { confirm: () => true, checks: [read], send: async () => null });
  expect(shown).toBe('');
});

test('it only says that it is at work while it is, and not while a question waits', async () => {
  const state = newRunState();
  const shown: string[] = [];
  const read = () => {
    shown.push(state.paymentMessage);
    return null;
  };
  const question = () => {
    // Not awaited yet: the box has to be open while `read` looks, and answered before the promise
    // can resolve.
    const answer = ask({ text: '是否继续？' });
    read();
    answerBox(messageBoxes[0]!.id, 'confirm');
    return answer;
  };
  await settleRun(state, {
    waits: '正在提交',
    confirm: () => true,
    checks: [read, question, read],
    send: async () => null,
  });
  // Before, during and after the question; then the empty line that a finished run leaves.
  expect([shown, state.paymentMessage]).toEqual([['正在提交', '', '正在提交'], '']);
});
