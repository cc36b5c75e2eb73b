/*
 * Drives the update service through a login, a running sale and a postponed installer, with fake
 * timers and a fake host, bridge and shell. Each test sets what is due and whether the server
 * replies, moves the clock, and then looks at the installed kinds, the open message boxes and the
 * calls to the shell. The application state, the panel and the boxes are shared module objects, so
 * the setup resets them before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication, type Operator } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { takeUpdaterMessage, upgradePanel } from '@/core/start/upgrade-panel';
import type { HostApi } from '@/host/host-api';
import { downloadAsyncAsar, offerInstallation, renewAtLogin } from './updates';

const tillShell = vi.fn();
const installUpdate = vi.fn((_kind: string) => 'all');
/**
 * Copied while the module loads, before a test can change the panel, and written back in each
 * setup.
 */
const fresh = { ...upgradePanel };
let due: string[];
let silent: string[];
let answers: boolean;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', { tillShell });
  vi.stubGlobal('location', { hash: '#/collect/index' });
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  // Clearing drops the recorded calls but keeps the implementation, so installUpdate still returns
  // 'all'.
  for (const spy of [tillShell, installUpdate]) spy.mockClear();
  messageBoxes.length = 0;
  // Filled in place, because the modules under test hold a reference to this same object.
  Object.assign(app, newApplication());
  Object.assign(upgradePanel, fresh);
  due = ['upgradeFile', 'downloadFile', 'jarFile', 'asarFile'];
  silent = [];
  answers = true;
  useHost({
    fetchUpdateConfig() {},
    dueUpdate: (kind: string) => (due.includes(kind) ? '7.20.0' : null),
    updateProgress: () => ({ received: 0, total: 0 }),
    async fetchUpdate(kind: string) {
      if (answers) return;
      // The request fails only after 5001 ms and is noted at that moment, so silent lists the
      // requests that ran out, not those just started.
      await new Promise((answered) => setTimeout(answered, 5001));
      silent.push(kind);
      throw new Error('silent');
    },
    installUpdate,
  } as unknown as HostApi);
  useBridge({
    callSync: () => '',
    callAsync: (_class, _method, _args, completion) => completion(null, '{"result":"success"}'),
  });
});
afterEach(() => vi.useRealTimers());

test('a silent update server holds up each login once, and none of what it has is left out for ever', async () => {
  answers = false;
  for (const asked of ['upgradeFile', 'downloadFile', 'upgradeFile', 'downloadFile']) {
    silent = [];
    const opening = renewAtLogin();
    // 6000 ms covers one silent request but not two in a row, which would need 10002 ms.
    await vi.advanceTimersByTimeAsync(6000);
    await opening;
    // One kind is tried per login, and the next login moves on to the other, so after upgradeFile
    // comes downloadFile and then upgradeFile again.
    expect(silent).toEqual([asked]);
    await vi.advanceTimersByTimeAsync(6000);
  }
});

test('a till that sells is left alone by all that is offered; one question brings it when the sale is over', async () => {
  due = ['jarFile', 'asarFile'];
  await renewAtLogin();
  app.currentUser = { id: 'op-1001' } as Operator;
  // One entry in the goods list, with an operator logged in, makes this a sale in progress.
  app.salesGoodsList = [{}] as typeof app.salesGoodsList;
  downloadAsyncAsar();
  for (const code of ['valid', 'install'] as const) takeUpdaterMessage({ text: '', code }, offerInstallation);
  // Ten minutes pass with the sale open: both files are installed once, yet no box appears.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(installUpdate.mock.calls).toEqual([['jarFile'], ['asarFile']]);
  expect(messageBoxes).toEqual([]);

  app.salesGoodsList = [];
  await vi.advanceTimersByTimeAsync(3000);
  // Both updater messages together lead to a single box.
  expect(messageBoxes).toHaveLength(1);
  expect(tillShell.mock.calls).toEqual([['install-pos', false]]);
  answerBox(messageBoxes[0]!.id, 'confirm');
  await vi.advanceTimersByTimeAsync(10_000);
  // The first call, with false, came before the answer; confirming adds exactly one with true.
  expect(tillShell.mock.calls.slice(1)).toEqual([['install-pos', true]]);
});

test('an installer that was put off comes when the login screen opens', async () => {
  app.currentUser = { id: 'op-1001' } as Operator;
  takeUpdaterMessage({ text: '', code: 'install' }, offerInstallation);
  await vi.advanceTimersByTimeAsync(3000);
  answerBox(messageBoxes[0]!.id, 'cancel');
  await vi.advanceTimersByTimeAsync(3000);
  // After the refusal the box is gone and no further shell call has been made.
  expect([messageBoxes.length, tillShell.mock.calls.length]).toEqual([0, 1]);
  // With no operator logged in, the login renewal brings the installer without the test answering
  // another box.
  app.currentUser = null;
  await renewAtLogin();
  await vi.advanceTimersByTimeAsync(3000);
  expect(tillShell.mock.calls.slice(1)).toEqual([['install-pos', true]]);
});
