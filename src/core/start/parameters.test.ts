// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication, type Operator } from '../application';
import { useBridge } from '../calls/bridge';
import { registerDialog } from '../screen/dialogs';
import { messageBoxes } from '../screen/message-boxes';
import { setting } from '../settings';
import { networkCheck, refreshParameters, takeParameters } from './parameters';

/**
 * Both items carry the same number, so one answer shows which setting follows a refresh and which
 * keeps its value from the start.
 */
const group = (interval: string) => ({
  'qom-pos.properties': {
    'network.check.interval': { itemKey: 'network.check.interval', itemName: '', itemValue: interval },
    static_code_pay_diff: { itemKey: 'static_code_pay_diff', itemName: '', itemValue: interval },
  },
});

const asked: string[] = [];
let answer: string | null;
let answerLoginData = () => {};

// The module's own variables, such as the news not yet taken over, aren't reset here and carry
// over from test to test.
beforeEach(() => {
  // Without an operator reloadLoginData returns before it asks for anything.
  Object.assign(app, newApplication(), { currentUser: { id: '1' } as Operator });
  takeParameters(group('5000'));
  asked.length = 0;
  useBridge({
    callSync: () => null,
    callAsync(_, method, _args, completion) {
      asked.push(method);
      // The question for the login data stays open until a test calls answerLoginData; that reply
      // holds no dictionaries, so the changed parameters are put back to be taken over later.
      if (method !== 'flushGlobalCfg') answerLoginData = () => completion(null, '');
      else if (answer === null) completion(new Error('connection lost'));
      else completion(null, answer);
    },
  });
});

const refresh = (data: object) => {
  answer = JSON.stringify({ result: 'success', data });
  refreshParameters();
  return [app.netOnline, setting('netCheckIntervalTime'), asked.includes('initPosConfigure')];
};

test('a refresh tells whether the network is up; settings and pay ways follow when a parameter has changed', () => {
  const down = { netWorkCheck: false, ...group('9000') };
  expect(refresh(down)).toEqual([false, 5000, false]);
  // The change is announced, but without the group qom-pos.properties it isn't kept as news.
  expect(refresh({ netWorkCheck: true, paramsIsChange: true })).toEqual([true, 5000, false]);
  for (const listName of ['submit_results_money', 'refund_results_money']) {
    const closeDialog = registerDialog({ name: 'money', listName });
    // With either list open the network state is taken at once, while the new parameters wait
    // until no money is moving.
    expect(refresh({ ...down, paramsIsChange: true })).toEqual([false, 5000, false]);
    closeDialog();
  }
  // The store has told of it once.
  expect(refresh(down)).toEqual([false, 9000, true]);
  // The helper looks through everything asked so far, so the earlier question for login data has
  // to go first.
  asked.length = 0;
  expect(refresh(down)).toEqual([false, 9000, false]);
  // What couldn't be taken over is asked for once more.
  answerLoginData();
  expect(refresh(down)).toEqual([false, 9000, true]);
});

test('a group that a refresh lacks stays as it was, the pay ways too', () => {
  const payWays = { cash: { itemKey: 'cash', itemName: '现金', itemValue: 'true', ext1: 'offOnline' } };
  takeParameters({ ...group('5000'), 'qom-shop.pay.type': payWays });
  refresh({ paramsIsChange: true, ...group('9000') });
  // The first answer leaves the pay ways out, this one names them as null.
  refresh({ paramsIsChange: true, ...group('8000'), 'qom-shop.pay.type': null });
  expect([app.settingGroups['qom-shop.pay.type'], setting('netCheckIntervalTime')]).toEqual([payWays, 8000]);
});

test('what a sale is checked by stays as it was at the start, whatever the back office changes', () => {
  const changed = { netWorkCheck: true, paramsIsChange: true };
  refresh({ ...changed, ...group('9000') });
  refresh({ ...changed, ...group('0') });
  // The groups of the start are put aside at the first change only, so the second doesn't replace
  // 5000 by 9000. An interval of 0 is read as 20 seconds.
  expect([setting('staticCodePayDiff'), setting('netCheckIntervalTime')]).toEqual([5000, 20_000]);
  takeParameters(group('7000'));
  expect(setting('staticCodePayDiff')).toBe(7000);
});

test('whatever a refresh gets, the sale goes on with the parameters that are there, and the next turn asks again', () => {
  const before = app.posEnv;
  // A null makes the bridge report a lost connection. The second one shows that a failure, too,
  // lets the next question through.
  const answers = ['', '<html>', '{"result":"error"}', null, null];
  for (const text of answers) {
    answer = text;
    refreshParameters();
  }
  expect([app.posEnv, app.netOnline, messageBoxes.length]).toEqual([before, true, 0]);
  expect(asked).toHaveLength(answers.length);
});

test('one refresh runs, at the interval of its start; none for a till that logs in by itself', () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
  answer = '';
  // The automatic login returns before the refresh is marked as running, so the later calls can
  // still start it.
  localStorage.setItem('base_autoLogin', 'true');
  networkCheck();
  vi.advanceTimersByTime(60_000);
  expect(asked).toEqual([]);
  localStorage.clear();
  networkCheck();
  networkCheck();
  takeParameters(group('1000'));
  vi.advanceTimersByTime(10_000);
  // The timer keeps the 5000 it was started with: two questions in 10 seconds. A second timer
  // would make four, the new interval of 1000 ten.
  expect(asked).toHaveLength(2);
  vi.useRealTimers();
});
