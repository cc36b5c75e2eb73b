import { expect, test } from 'vitest';
import { passingNotice, tellInPassing } from '@/core/screen/passing-notice';
import { newRunState, settleRun } from './settle-run';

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
