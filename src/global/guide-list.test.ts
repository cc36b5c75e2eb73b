// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest';
import { type App, createApp, h, nextTick } from 'vue';
import type { GuideRecord } from '@/services/people/guides';
import GuidePicker from './GuidePicker.vue';

let page: App | undefined;
afterEach(() => {
  page?.unmount();
  document.body.replaceChildren();
});

/**
 * The number 20011 stands first and begins with 2001, so an exact number has to win over the order
 * of the list. The id 200 belongs to 2001, yet typing it marks nobody.
 */
const guides = [
  { id: '9', no: '20011', name: '周丽' },
  { id: '200', no: '2001', name: '孙丽' },
  { id: '7', no: '2002', name: '孙强' },
] as GuideRecord[];

/** Whom Enter would credit. */
async function marked(typed: string, isMissing: boolean, chosen: GuideRecord | null = null) {
  const question = { wanted: { type: 'shop', isMissing }, chosen, guides, range: 'shop' } as const;
  page = createApp(() => h(GuidePicker, { question }));
  page.mount(document.body.appendChild(document.createElement('div')));
  const field = document.querySelector('input')!;
  field.value = typed;
  // Setting the value from code fires no event, so the picker hears of the text only through this
  // one.
  field.dispatchEvent(new Event('input'));
  // Vue renders the change in a later microtask; until then the table would still show the old
  // mark.
  await nextTick();
  return document.querySelector('tr.marked td')?.textContent;
}

test.each([
  ['nobody has been read', '', undefined],
  ['several are called so', '孙', undefined],
  ['it isn’t a number yet', '200', undefined],
  ['it is his number, though another begins with it', '2001', '2001'],
  ['he alone is called so', '孙强', '2002'],
  ['nobody is called so', '100', undefined],
])('a list that a check has opened: %s', async (_, typed, no) => {
  expect(await marked(typed, true)).toBe(no);
});

test('a list that the cashier has opened begins with the first, or with who is credited so far', async () => {
  expect(await marked('', false)).toBe('20011');
  // The first picker has to go: marked() takes the first input in the document, which would
  // otherwise still be the old one.
  page?.unmount();
  expect(await marked('', false, guides[2])).toBe('2002');
});
