/*
 * Follows codes that are scanned while something lies over the list, first the busy overlay and
 * then a question. Under the overlay a code waits as the next slip and blocks the operations;
 * under a question it is dropped with a notice.
 */
import { expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { showBusy } from '@/core/screen/busy-overlay';
import { showBox } from '@/core/screen/message-boxes';
import { offerOperations, refusalOf } from '@/core/screen/operations';
import { passingNotice } from '@/core/screen/passing-notice';
import { keepForCart, lateCodes } from '@/core/screen/scans';
import { isMisled } from '@/core/screen/untaken';
import { findLateSlips } from './late-slips';

test('the next slip, scanned while the store is at work, is named, then found; meanwhile nobody acts on the record before; goods under a question are named', async () => {
  const found: string[] = [];
  const screen = effectScope();
  screen.run(() => {
    const operations = { rePrintSales() {} };
    offerOperations(
      operations,
      findLateSlips((slip) => found.push(slip), Object.keys(operations)),
    );
  });
  const end = showBusy('');
  keepForCart('S2');
  // The watcher runs with `flush: 'post'`, so the notice is there only after a tick.
  await nextTick();
  expect(passingNotice.value).toContain('S2');
  // The refusal isn't null while a code waits in `lateCodes`, which keeps the operations off the
  // record before.
  expect([found, refusalOf('rePrintSales'), isMisled()]).toEqual([[], '', true]);
  end();
  await vi.waitUntil(() => found.length > 0);
  expect([found, refusalOf('rePrintSales'), isMisled()]).toEqual([['S2'], null, false]);

  const question = showBox({ text: '' });
  keepForCart('6999010300016');
  await nextTick();
  expect(passingNotice.value).toContain('没有录入 6999010300016');
  question.close();
  await nextTick();
  // The dropped code must not be looked for after the question closes, so `found` still holds S2
  // alone.
  expect([lateCodes, found]).toEqual([[], ['S2']]);
  screen.stop();
});
