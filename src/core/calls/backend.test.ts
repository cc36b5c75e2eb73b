/*
 * Checks how the store's answers turn into handler runs, message boxes, ended answers, restarts
 * and log lines. A fake bridge stands in for the store: a test sets `answer`, makes a call, then
 * moves the fake clock to see what appears and when. The names of the calls that reached the
 * bridge gather in `calls`, and boxes are read from the shared `messageBoxes` list. Both are
 * emptied between tests, but `answer` is not, so a test that reaches this bridge must set it
 * first.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { toJson } from '@/backend/contract';
import { GOODS, LOGIN, MEMBERS, PAYMENT } from '@/backend/contract/classes';
import type { PayQuery } from '@/backend/contract/pay-ment';
import { busyOverlay } from '../screen/busy-overlay';
import { answerBox, messageBoxes, showBox } from '../screen/message-boxes';
import {
  answersTo,
  answerTo,
  type LoadingOption,
  type NodeAjaxOptions,
  nodeAjax,
  refusalIn,
  textAnswerTo,
} from './backend';
import { useBridge } from './bridge';

type AnyCall = (
  call: unknown[] | undefined,
  options?: NodeAjaxOptions<unknown>,
  loading?: LoadingOption,
) => void;
/**
 * The cast lets the tests use made-up classes and methods, or no call at all, which the typed
 * signature would reject.
 */
const callBackend = nodeAjax as unknown as AnyCall;

const calls: string[] = [];
let answer: () => string | null;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  // Emptied in place, because the bridge and the expectations share this one array.
  calls.length = 0;
  useBridge({
    callSync: (_, methodName) => {
      calls.push(methodName);
      return answer();
    },
    callAsync: () => {},
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  // The list belongs to the module and outlives a test; a box left here would turn up in the next
  // test's expectation.
  messageBoxes.length = 0;
});

/**
 * `JSON.stringify` leaves out an undefined field, so `reply('success')` has no `data` at all,
 * while `reply('success', null)` carries an explicit null.
 */
const reply = (result: string, data?: unknown, info = '') => JSON.stringify({ result, data, info });

/** Answers every call so, and tells which handlers ran with what data before the call returned. */
function handled(text: string | null, flags: NodeAjaxOptions<unknown> = {}, method = 'anyMethod'): string[] {
  const ran: string[] = [];
  // A handler that got a bare text instead of a decoded reply is noted with that text, as in
  // `error "<html>"`; otherwise the name alone is noted.
  const note = (name: string) => (given: unknown) =>
    ran.push(typeof given === 'string' ? `${name} "${given}"` : name);
  answer = () => text;
  callBackend(['any.Class', method], {
    success: note('success'),
    error: note('error'),
    callback: note('callback'),
    ...flags,
  });
  return ran;
}

const shownBoxes = () => messageBoxes.map(({ title, text, kind }) => [title, text, kind]);

describe('which handlers run, and which box shows how much later', () => {
  const alert = { alert: true };
  const needsData = { alert: true, needData: true };
  const nothingFound = [500, '操作提示', '没有查找到数据', 'warning'];

  // The columns are the answer, the flags, the handlers in the order they ran, and the box as
  // delay, title, text and kind. An empty list still runs `callback` beside its box, but a null
  // where data is needed runs no handler. In the row with raw line feeds the first parse fails;
  // the second, without the control characters, reads "一二" and succeeds.
  test.each<[string, string | null, NodeAjaxOptions<unknown>, string[], unknown[]?]>([
    ['data', reply('success', { id: 1 }), needsData, ['success']],
    ['the number 0 is data', reply('success', 0), needsData, ['success']],
    ['false is data', reply('success', false), needsData, ['success']],
    ['an empty list', reply('success', []), {}, ['callback']],
    ['an empty text, alerts on', reply('success', ''), alert, ['callback']],
    ['an empty list where data is needed', reply('success', []), needsData, ['callback'], nothingFound],
    ['no data', reply('success', null), {}, ['success']],
    ['no data, alerts on', reply('success'), alert, ['success']],
    ['no data where data is needed', reply('success', null), needsData, [], nothingFound],
    ['data needed without alerts', reply('success', null), { needData: true }, ['success']],
    ['another result', reply('fail', null), needsData, ['success']],
    ['no result at all', '{"data":[]}', needsData, ['success']],
    ['an error', reply('error', null, '库存不足'), {}, ['error']],
    [
      'an error, alerts on',
      reply('error', null, '库存不足'),
      alert,
      ['error'],
      [1000, '操作提示', '库存不足', 'error'],
    ],
    [
      'an error without a reason, alerts on',
      reply('error'),
      alert,
      ['error'],
      [1000, '操作提示', '请求失败', 'error'],
    ],
    ['nothing', null, {}, ['callback ""', 'success ""']],
    ['an empty text for an answer', '', alert, [], [500, '', '请求失败', 'warning']],
    ['the JSON text null', 'null', alert, [], [500, '', '请求失败', 'warning']],
    ['raw line feeds and tabs inside a text', '{"result":"success","data":"一\n\t二"}', {}, ['success']],
    ['an answer that is no JSON', '<html>', {}, ['error "<html>"']],
    [
      'an answer that is no JSON, alerts on',
      '<html>',
      alert,
      ['error "<html>"'],
      [500, '', '门店系统没有回应', 'warning'],
    ],
  ])('%s', (_, text, flags, ran, box) => {
    expect(handled(text, flags)).toEqual(ran);
    const [later = 3000, ...shown] = box ?? [];
    // Stopping one millisecond short proves the delay exactly: a box due at 500 must be absent at
    // 499. Rows without a box wait 3000 ms, longer than the longest delay of 1000.
    vi.advanceTimersByTime(Number(later) - 1);
    expect(shownBoxes()).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(shownBoxes()).toEqual(box ? [shown] : []);
  });
});

test('an error of the goods query is only a warning', () => {
  handled(reply('error', null, '没有商品'), { alert: true }, 'queryGoodsByCondition');
  vi.advanceTimersByTime(1000);
  expect(shownBoxes()).toEqual([['操作提示', '没有商品', 'warning']]);
});

test('an error that asks for a new start relaunches the till a second after its box closes', async () => {
  const tillShell = vi.fn();
  vi.stubGlobal('window', { tillShell });
  handled(reply('error', null, '数据已更新，请重新启动登录'), { alert: true });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(tillShell).not.toHaveBeenCalled();
  answerBox(messageBoxes[0]!.id, 'confirm');
  // The async form lets the promise of the closed box settle first; only then is the one-second
  // timer set, so it is still pending at 999 ms.
  await vi.advanceTimersByTimeAsync(999);
  expect(tillShell).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(tillShell).toHaveBeenCalledWith('relaunch-main-window', undefined);
});

// The last column holds the titles of the boxes that end up on screen. A box of the screen's own
// that contains the refusal counts as telling it, so no second one follows, not even when the same
// refusal arrives twice. Quiet calls, such as a settlement, get no box from here.
test.each([
  [
    'its screen tells it',
    'queryMsMemberById',
    (text: string) => showBox({ title: '查询失败', text: `${text}：139` }),
    ['查询失败'],
  ],
  [
    'it was asked twice',
    'queryMsMemberById',
    (text: string) => {
      showBox({ title: text });
      answerTo([MEMBERS, 'queryMsMemberById', '']);
    },
    ['请重新启动登录'],
  ],
  ['nobody tells it', 'queryMsMemberById', () => {}, ['操作提示']],
  ['it is a settlement', 'settlementSales', () => {}, []],
  ['it was asked beside the work at hand', 'addMsMemberCertificationRecord', () => {}, []],
  ['another operator lends his right', 'thirdPartyAuthorization', () => {}, []],
  ['the operator logs in', 'login', () => {}, ['操作提示']],
])('a refusal that asks for a new start is told in one box: %s', async (_, method, tell, told) => {
  const tillShell = vi.fn();
  vi.stubGlobal('window', { tillShell });
  answer = () => reply('error', null, '请重新启动登录');
  const className = method === 'settlementSales' ? GOODS : MEMBERS;
  const isLogin = ['login', 'thirdPartyAuthorization'].includes(method);
  // Both kinds of login call the same backend method; only the last argument tells an ordinary
  // login from another operator's authorization.
  const call = isLogin ? [LOGIN, 'login', '1001', '1', 'x', method] : [className, method];
  // The screen reacts at once, before the clock moves, so its box is there by the time the common
  // one would be due.
  tell(refusalIn(answerTo(call as never))!);
  await vi.advanceTimersByTimeAsync(3000);
  expect(messageBoxes.map(({ title }) => title)).toEqual(told);
  // Walks a copy, so the loop stays sound even if answering a box changes the list.
  for (const { id } of [...messageBoxes]) answerBox(id, 'confirm');
  await vi.advanceTimersByTimeAsync(1000);
  // The restart follows a closed box, so a refusal told in no box must not restart the till
  // either.
  expect(tillShell.mock.calls.length > 0).toBe(told.length > 0);
});

test('a failure of the connection, or in a handler, reaches the caller and shows no box', () => {
  answer = () => {
    throw new Error('the store is gone');
  };
  const never = vi.fn();
  const handlers = { success: never, error: never, callback: never, alert: true };
  expect(() => callBackend(['any.Class', 'anyMethod'], handlers)).toThrow('the store is gone');
  expect(never).not.toHaveBeenCalled();

  // `settleError` runs the handler before it schedules the box, so a throw here leaves no box
  // behind. The handler must also run just once: its fault must not be taken for an unreadable
  // answer, which would call it again with the raw text.
  const error = vi.fn(() => {
    throw new Error('fault in a screen');
  });
  answer = () => reply('error', null, '库存不足');
  expect(() => callBackend(['any.Class', 'anyMethod'], { error, alert: true })).toThrow('fault in a screen');
  expect(error).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(3000);
  expect(shownBoxes()).toEqual([]);
});

describe('how a call ended', () => {
  const ask = (method: string, question: unknown = answerTo) =>
    (question as (call: string[]) => unknown)(['any.Class', method]);

  test('what the store leaves empty is missing, however deep it lies', () => {
    const line = { name: '苹果', gifts: null, price: { member: null, shelf: 0 } };
    answer = () => reply('success', { lines: [line, null], coupons: null });
    // The round trip through JSON drops undefined fields, so a field counts as missing whether it
    // was removed or set to undefined. The 0 must survive, and so must the null inside the list,
    // since dropping it would shift the positions.
    expect(JSON.parse(JSON.stringify(ask('any')))).toEqual({
      end: 'done',
      data: { lines: [{ name: '苹果', price: { shelf: 0 } }, null] },
      info: '',
    });
  });

  // A text that doesn't start with a brace is wrapped as the data of a good answer, so "12.50"
  // stays a text and keeps its last zero. A refusal is a JSON object and passes through as it is.
  test.each([
    ['a bare text', '12.50', { end: 'done', data: '12.50', info: '' }],
    ['a refusal', reply('error', null, '库存不足'), { end: 'refused', data: null, info: '库存不足' }],
    ['nothing', null, { end: 'unknown' }],
  ])('where a bare text is expected: %s', (_, text, end) => {
    answer = () => text;
    expect(ask('any', textAnswerTo)).toEqual(end);
  });

  // For the payment class a false `success` beside the result is ignored, and the verdict is left
  // to whoever reads the data.
  test('an answer refuses by its own `success` too, but for the payment provider’s', () => {
    answer = () => JSON.stringify({ result: 'success', success: false, data: {}, info: '会员已冻结' });
    expect(ask('any')).toEqual({ end: 'refused', data: {}, info: '会员已冻结' });
    expect(answerTo([PAYMENT, 'query', toJson({} as PayQuery)]).end).toBe('done');
  });

  test.each([
    ['卡号已被占用', { info: '卡号已被占用' }],
    // So the store calls it where money is held.
    ['服务已售罄', { errmsg: '服务已售罄' }],
  ])('neither yes nor no is unknown, in the store’s own words: %s', (info, said) => {
    answer = () => JSON.stringify({ result: 'fail', data: null, ...said });
    expect(ask('any')).toEqual({ end: 'unknown', info });
    expect(refusalIn(answerTo(['any.Class', 'any'] as never))).toBe(info);
  });

  // A refusal doesn't stop the row, but an unknown end does, so the fourth question gets no entry.
  // One by one, the third answer is null. In one request only two answers come back for four
  // questions, and the third finds the list used up, which throws and is logged as unreachable.
  // Both ways end alike.
  test.each([
    ['one after the other', undefined],
    [
      'in one request',
      (asked: readonly unknown[]) => [reply('error'), reply('success', 2)].slice(0, asked.length),
    ],
  ])('several questions, %s, end with the first that nobody answers', (_, callInTurn) => {
    vi.spyOn(console, 'error').mockReturnValue();
    const answers = [reply('error'), reply('success', 2), null, reply('success', 4)];
    useBridge({ callSync: () => answers.shift()!, callAsync: () => {}, callInTurn });
    const ends = (ask('any', (call: never) => answersTo([call, call, call, call])) as { end: string }[]).map(
      ({ end }) => end,
    );
    expect(ends).toEqual(['refused', 'done', 'unknown']);
  });
});

test('a call without its list of class and method says so', () => {
  callBackend(undefined);
  expect(shownBoxes()).toEqual([['程序错误', '未传入参数', 'error']]);
});

describe('behind the busy overlay', () => {
  test('the overlay shows after 10 ms, the call runs after 1000 ms and hides it', () => {
    answer = () => reply('success', 1);
    const success = vi.fn();
    callBackend(['any.Class', 'slow'], { success }, { openloading: true, text: '3秒' });
    vi.advanceTimersByTime(10);
    expect(busyOverlay).toEqual({ shown: true, text: '请稍候，预计需等待3秒' });
    vi.advanceTimersByTime(989);
    expect(calls).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(success).toHaveBeenCalledOnce();
    // The overlay is closed by a timer of its own, set once the call is over, so it goes one tick
    // later.
    vi.advanceTimersByTime(1);
    expect(busyOverlay.shown).toBe(false);
  });

  // The first call starts at 0, opens the overlay at 10 and runs at 1000; the second does the same
  // 100 ms later. At 1001 the first has let go, yet the overlay stays for the second, and it hides
  // at 1101.
  test('two calls share it: the last text is read, and each ends only its own', () => {
    answer = () => reply('success', 1);
    callBackend(['any.Class', 'first'], {}, { openloading: true, text: '正在保存', cover: true });
    vi.advanceTimersByTime(100);
    callBackend(['any.Class', 'second'], {}, { openloading: true, text: '1分钟' });
    vi.advanceTimersByTime(10);
    expect(busyOverlay.text).toBe('请稍候，预计需等待1分钟');
    vi.advanceTimersByTime(891);
    expect([calls, busyOverlay.shown]).toEqual([['first'], true]);
    vi.advanceTimersByTime(100);
    expect([calls, busyOverlay.shown]).toEqual([['first', 'second'], false]);
  });

  test('a failed call hides it too', () => {
    answer = () => {
      throw new Error('the store is gone');
    };
    callBackend(['any.Class', 'slow'], {}, { openloading: true, text: '' });
    // Without an `unreachable` handler the failure is raised out of the timer, but the overlay's
    // end has been scheduled before that.
    expect(() => vi.advanceTimersByTime(1000)).toThrow('the store is gone');
    vi.advanceTimersByTime(1);
    expect(busyOverlay.shown).toBe(false);
  });

  test('a request that does not open it cancels the call', () => {
    // `nodeAjax` returns before it sets either timer, so neither the overlay nor the call ever
    // comes.
    callBackend(['any.Class', 'slow'], {}, { openloading: false, text: '' });
    vi.advanceTimersByTime(5000);
    expect([calls, busyOverlay.shown]).toEqual([[], false]);
  });
});

test('a faulty answer is logged with its call, but without passwords', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The `$ref` is what makes the answer count as faulty. The quote inside the password is escaped
  // in the JSON, so a mask that stopped at the first quote would leave the second half readable.
  // The token lies in JSON within a text, where its own quotes are escaped too.
  answer = () =>
    reply('success', {
      password: '9f"8e',
      nested: JSON.stringify({ access_token: 'a1b2', name: '王芳' }),
      again: { $ref: '$.data' },
    });
  callBackend([LOGIN, 'login', '1001', '123456', 'c0ffee', 'login', true]);
  const lines = log.mock.calls.map((parts) => parts.join(''));
  // A headline, the call with its arguments, and the answer.
  expect(lines).toHaveLength(3);
  expect(lines[1]).toContain('"login","1001","***","***","login",true]');
  // Masking must spare ordinary fields, or the log would be of no use for finding the fault.
  expect(lines[2]).toContain('王芳');
  for (const secret of ['123456', 'c0ffee', '9f', '8e', 'a1b2']) expect(lines.join()).not.toContain(secret);
});
