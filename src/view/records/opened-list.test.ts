// @vitest-environment happy-dom

import { expect, test, vi } from 'vitest';
import { createApp } from 'vue';
import { newRecordList, type RecordFilter } from './record-list';

test('a screen stands before its list is asked for, and asks nothing once it has been left', async () => {
  const asked: string[] = [];
  const open = (name: string) => {
    const screen = createApp({
      setup() {
        newRecordList<{ id: string }, object, RecordFilter>(
          {
            query() {
              // The page's text is noted with each question, which tells whether the screen was
              // already drawn when its store was asked.
              asked.push(`${name} ${document.body.textContent}`);
              return [];
            },
            idOf: ({ id }) => id,
            detail: (row) => row,
          },
          { text: '' },
        ).load();
        return () => '正在查询…';
      },
    });
    screen.mount(document.body);
    return screen;
  };
  // Mounted and unmounted without a pause between. The whole array is compared below, so a
  // question from this screen would fail the test as well.
  open('left').unmount();
  const screen = open('shown');
  await vi.waitFor(() => expect(asked).toEqual(['shown 正在查询…']));
  screen.unmount();
});
