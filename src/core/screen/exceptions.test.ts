// @vitest-environment happy-dom
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createApp, h, nextTick, ref, watch } from 'vue';
import { busyOverlay, endLeftBusy, showBusy } from './busy-overlay';
import { broken, catchEscapedExceptions, catchScreenExceptions } from './exceptions';
import { type KeyHandler, listenToKeys, startKeys } from './keys';
import { answerBox, messageBoxes } from './message-boxes';

const fail = () => {
  throw new Error('goods is undefined');
};
/**
 * Fails only after a tick, so the caller gets a promise that rejects instead of an exception that
 * it could catch at once.
 */
const failLater = async () => {
  await nextTick();
  fail();
};

const typed = ref(0);
const isOpen = ref(false);
const Dialog = { setup: fail };
const screen = createApp({
  setup() {
    watch(typed, fail);
    return () => [h('button', { onClick: failLater }), isOpen.value && h(Dialog)];
  },
});

let handler: KeyHandler;
beforeAll(() => {
  startKeys(document);
  catchEscapedExceptions(window);
  catchScreenExceptions(screen);
  screen.mount(document.body.appendChild(document.createElement('main')));
  listenToKeys({ place: 'screen', keys: {}, otherKeys: (event) => handler(event) });
});
afterAll(() => screen.unmount());

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  endLeftBusy();
  isOpen.value = false;
  for (const { id } of [...messageBoxes]) answerBox(id, 'confirm');
});

/**
 * Longer than the 300 ms for which `isAwaited` still counts an earlier press, so that one test
 * can't lend its press to the next.
 */
const quietTime = () => new Promise((over) => setTimeout(over, 350));

function press(does: KeyHandler = () => {}): KeyboardEvent {
  handler = does;
  // Without `cancelable`, `preventDefault` would do nothing and `defaultPrevented` would stay
  // false.
  const event = new KeyboardEvent('keydown', { key: 'x', cancelable: true, bubbles: true });
  document.body.dispatchEvent(event);
  return event;
}

/** As a browser tells of a rejected promise that nobody handles. */
const escaped = (reason: unknown) =>
  window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason }));

test.each<[string, () => unknown]>([
  ['a key', () => press(fail)],
  ['a key whose work fails later', () => press(failLater)],
  ['a click', () => document.querySelector('button')!.click()],
  ['work that a key has left to itself', () => press() && escaped(new Error('no price'))],
  ['work behind the busy overlay', () => showBusy('正在保存') && escaped(new Error('no price'))],
  [
    'a dialog that a key opens',
    () =>
      press(() => {
        // Vue draws the dialog after the key's handler has returned, so its setup fails outside of
        // that call.
        isOpen.value = true;
      }),
  ],
])('%s that breaks tells the cashier so once, and he can go on', async (_, breaks) => {
  await quietTime();
  breaks();
  // Some rows fail a tick or more later, hence the waiting; the array matches only if there is
  // exactly one box.
  await vi.waitFor(() => expect(messageBoxes).toMatchObject([{ title: broken.title }]));
});

test('a key that breaks is used up, leaves no busy overlay, and a whole scan one box', () => {
  const pressed = [1, 2, 3].map(() =>
    press(() => {
      // The handler never ends this overlay: it must go by way of the failure, or it would still
      // be shown below.
      showBusy('正在保存');
      fail();
    }),
  );
  expect(pressed.every(({ defaultPrevented }) => defaultPrevented)).toBe(true);
  expect(busyOverlay.shown).toBe(false);
  expect(messageBoxes).toHaveLength(1);
});

test('what was thrown for the cashier to read stands in place of that', () => {
  press(() => {
    // A plain object, no `Error`: its `message` is expected as the box's title and its `type` as
    // the kind.
    throw { message: '请先选择商品', type: 'warning' };
  });
  expect(messageBoxes).toMatchObject([{ title: '请先选择商品', kind: 'warning' }]);
});

test('what nobody has pressed is only logged', async () => {
  await quietTime();
  escaped(new Error('no notices'));
  // This key breaks nothing, but puts the error event and the watcher right after a press: even so
  // they must bring no box.
  press();
  window.dispatchEvent(new ErrorEvent('error', { error: new Error('a clock stands still') }));
  typed.value++;
  // Vue runs the watcher in its next flush, so the counting waits for it.
  await nextTick();
  expect(console.error).toHaveBeenCalledTimes(6);
  expect(messageBoxes).toEqual([]);
});
