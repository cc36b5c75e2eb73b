/*
 * Puts the store's possible answers about the shift before initData and checks whether the till
 * may go on, which shift it holds and what the operator is told. The bridge is replaced in each
 * test, and the boxes are answered by hand. What initData leaves in app matters as much as its
 * result, since a later call goes by the shift already known.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '../application';
import { useBridge } from '../calls/bridge';
import { answerBox, messageBoxes } from '../screen/message-boxes';
import { useNavigation } from '../screen/navigation';
import { initData } from './shift-check';

beforeEach(() => {
  for (const log of ['error', 'warn'] as const) vi.spyOn(console, log).mockImplementation(() => {});
  messageBoxes.length = 0;
  // The old entry is there to be removed: the list has to be empty even when the start fails.
  Object.assign(app, newApplication(), { accessList: ['ACCESS_DENIED_OLD'] });
});

test.each([
  ['an open shift', () => '{"result":"success","data":{"id":"C1"}}', true, undefined],
  [
    'takings not handed over',
    () => '{"result":"success","data":{"id":"NoApplyCylce"},"info":"请先交班"}',
    true,
    '待处理的操作请先交班',
  ],
  ['a refusal', () => '{"result":"error"}', false, '程序初始化失败即将关闭应用'],
  [
    'an answer without a shift',
    () => '{"result":"success","data":{}}',
    false,
    '门店系统没有回应没有取到当前班次，暂时不能收银',
  ],
  ['no answer', () => null, false, '门店系统没有回应没有取到当前班次，暂时不能收银'],
  [
    'no backend',
    () => {
      throw new Error('connection lost');
    },
    false,
    '门店系统没有回应没有取到当前班次，暂时不能收银',
  ],
])('%s', (_, callSync, started, text) => {
  useBridge({ callSync, callAsync: () => {} });
  expect([initData(), app.accessList]).toEqual([started, []]);
  const [box] = messageBoxes;
  // Title and text are compared as one string; undefined means that no box was shown.
  expect(box && box.title + box.text).toBe(text);
});

test('while the store is silent nobody sells without a shift, and an open one goes on', async () => {
  let answer: string | null = null;
  useBridge({ callSync: () => answer, callAsync: () => {} });
  initData();
  answer = '{"result":"success","data":{"id":"C1"}}';
  answerBox(messageBoxes[0]!.id, 'confirm');
  // Confirming the box asks the store again, and the shift arrives only after the answer has been
  // worked through.
  await vi.waitFor(() => expect(app.initCycle).toBe('C1'));
  // The loop assigns the variable that the bridge reads, so each round gets another answer. With
  // C1 known, neither silence nor empty data opens a box.
  for (answer of [null, '{"result":"success","data":null}']) {
    expect([initData(), app.initCycle, messageBoxes]).toEqual([true, 'C1', []]);
  }
});

test('the box leads to the hand-over that the deployment has', () => {
  const opened: string[] = [];
  useNavigation(async (address) => opened.push(address));
  useBridge({ callSync: () => '{"result":"success","data":{"id":"NoApplyCylce"}}', callAsync: () => {} });
  for (const isAccountDemand of [false, true]) {
    app.funConfig = { isAccountDemand };
    initData();
    // An answered box leaves the list, so the first one is that of this round.
    answerBox(messageBoxes[0]!.id, 'confirm');
  }
  expect(opened).toEqual(['/demand/list', '/demand/account/list']);

  // Without the network the box tells, and leads nowhere from which the cashier would only come back.
  app.netOnline = false;
  initData();
  answerBox(messageBoxes[0]!.id, 'confirm');
  // The count is still the two addresses opened while the network was up.
  expect([messageBoxes, opened.length]).toEqual([[], 2]);
});
