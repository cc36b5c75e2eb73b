/*
 * Drives the last step of a login through a fake bridge and fake timers, up to the cashier screen
 * or a message box. Each test sets `due`, `check` or `flush`, runs `autoSyncQomData`, then moves
 * the clock and answers boxes as a cashier would. What happened is read from `asked`, `opened`,
 * the boxes and the busy overlay, so `beforeEach` must reset these first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '../application';
import { useBridge } from '../calls/bridge';
import { busyOverlay } from '../screen/busy-overlay';
import { answerBox, messageBoxes } from '../screen/message-boxes';
import { useNavigation } from '../screen/navigation';
import { autoSyncQomData } from './first-synchronisation';

/**
 * Sent as the data of `checkSyncDate`. The boolean `true` alone starts a synchronisation; the text
 * 'true' counts as up to date.
 */
let due: unknown;
let asked: string[];
let opened: string[];
let check: () => string | null;
let flush: () => string;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  messageBoxes.length = 0;
  // Overwrites the shared object in place, because the code under test holds the same `app`. This
  // also clears `synComandReady`, which would keep the loop from starting in a later test.
  Object.assign(app, newApplication());
  due = false;
  asked = [];
  opened = [];
  check = () => '{"result":"success","data":true}';
  flush = () => '{"result":"success","data":true,"info":"同步完成"}';
  useBridge({
    callSync: (_class, method) => {
      asked.push(method);
      if (method === 'checkSyncDate') return JSON.stringify({ result: 'success', data: due });
      return method === 'synPosAndTableData' ? check() : flush();
    },
    // Notes the method and never calls the completion, so the loop starts but reports nothing.
    callAsync: (_class, method) => asked.push(method),
  });
  useNavigation(async (address) => opened.push(address));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const box = () => messageBoxes.at(-1);

test('an up-to-date till opens the cashier screen; the backend’s loop starts once in a run', () => {
  due = 'true';
  autoSyncQomData(false);
  vi.runAllTimers();
  autoSyncQomData(false);
  vi.runAllTimers();
  expect(opened).toEqual(['/collect/index', '/collect/index']);
  // The second run finds `synComandReady` set, so it asks for the date and starts no second loop.
  expect(asked).toEqual(['checkSyncDate', 'synCommandProcess', 'checkSyncDate']);
});

test('a till registered just now synchronises without a question, then asks for a relaunch by hand', () => {
  due = true;
  autoSyncQomData(true);
  vi.advanceTimersByTime(20);
  expect(busyOverlay.text).toContain('5-10分钟');
  vi.advanceTimersByTime(1000);
  expect([box()?.title, busyOverlay.shown, opened]).toEqual(['同步完成', false, []]);
  answerBox(box()!.id, 'confirm');
  // The confirmed relaunch leaves this page running, so within seven seconds a new box asks for a
  // restart by hand.
  vi.advanceTimersByTime(7000);
  expect(box()?.text).toBe('自动重启POS失败，请手动重启');
});

test('a synchronisation that loses its backend says so', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  due = true;
  flush = () => {
    throw new Error('connection lost');
  };
  autoSyncQomData(true);
  vi.advanceTimersByTime(1100);
  expect([box()?.text, busyOverlay.shown]).toEqual(['门店系统没有回应', false]);
});

test.each([
  ['succeeds', () => '{"result":"success","data":true}'],
  ['fails', () => '{"result":"error","info":"表结构错误"}'],
  ['gets no answer', () => null],
  [
    'finds no backend',
    () => {
      throw new Error('connection lost');
    },
  ],
])('the till sells also when the structure check %s', async (_, answer) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  check = answer;
  const showDataOperationFlag = { itemKey: '', itemName: '', itemValue: 'true' };
  app.settingGroups = { 'qom-pos.properties': { showDataOperationFlag } };
  autoSyncQomData(false);
  expect(opened).toEqual([]);
  answerBox(box()!.id, 'confirm');
  // The answer to the box resumes an `await`, so promises must get their turn between the timers.
  await vi.runAllTimersAsync();
  expect([opened.at(-1), busyOverlay.shown]).toEqual(['/collect/index', false]);
});
