/*
 * Drives `sendOnce` and `clearUp` against a store, a page host and a cashier that are all played
 * here. `callStore` answers a submission and notes it in `calls`; `traceOf` gives that back as the
 * host's memory, with an age taken from the faked clock. A row of the table is a series of presses
 * on one card, and each must end, send, look and finish as the row says. State carries over from
 * press to press in the module's lists and on the disk, so the order within a row matters. Two
 * single tests cover the full disk, clearing up, and records that are already spoken for.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Answer, Named } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import type { TracedCall } from '@/core/calls/submission-trace';
import { useHost } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { clearUp, readUnanswered, type SentOnce, sendOnce, unanswered, unansweredOf } from './sent-once';

let folder: string;
const notes: string[] = [];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'once-'));
  // The notes are caught here because a decision of the cashier leaves a line with the host.
  useHost({ ...configFolder(folder), note: (line: string) => notes.push(line) } as unknown as HostApi);
  // Needs the host of the line above, as it reads the disk. The module is loaded once for all
  // tests, so this is also what empties its lists of the test before.
  readUnanswered();
  notes.length = messageBoxes.length = 0;
  useBridge({ callSync: () => null, callAsync: () => {}, traceOf });
  calls.clear();
  // Only the date stands still. `setImmediate` has to stay real, or the wait for the message box
  // below would not end.
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

/** The store's answer: `bare` has no data, `cut` is a broken line, `neither` is neither yes nor no. */
type Told = 'done' | 'bare' | 'refused' | 'cut' | 'hangs' | 'neither';

/**
 * `cut` and `hangs` have no text here: for both, the host holds no answer.
 */
const textOf: Partial<Record<Told, string>> = {
  done: '{"result":"success","data":"V1"}',
  bare: '{"result":"success","data":null}',
  refused: '{"result":"error","info":"系统繁忙"}',
  neither: '{"result":"fail","info":"卡号已被占用"}',
};

/**
 * The start is kept instead of the age, so that the age grows when a test moves the clock.
 */
type Call = Omit<TracedCall, 'seconds'> & { begun: number };

/** What the page's host has of each submission, by its name. */
const calls = new Map<string, Call[]>();

function traceOf(submission: string) {
  const own = calls.get(submission);
  const traced = own?.map(({ begun, ...call }) => ({ ...call, seconds: (Date.now() - begun) / 1000 }));
  // Null is what a host says that knows nothing of the submission, as after its restart.
  return traced ? { className: 'any.Class', methodName: 'use', calls: traced } : null;
}

/** The store gets the submission, and answers as `told`. */
function callStore(submission: string, told: Told): Answer<string> {
  const answer = textOf[told] ?? null;
  // The difference decides the next press: a running call may still bring its answer, while a lost
  // one leaves only the store's records or the cashier.
  const end = answer ? 'answered' : told === 'hangs' ? 'running' : 'lost';
  // With a request id the same name goes out again, so a call is added to those before it and
  // doesn't replace them.
  calls.set(submission, [...(calls.get(submission) ?? []), { end, answer, begun: Date.now() }]);
  if (told === 'done' || told === 'bare')
    return { end: 'done', data: told === 'done' ? 'V1' : null, info: '' };
  if (told === 'refused') return { end: 'refused', data: null, info: '系统繁忙' };
  // Neither yes nor no counts as unknown, but brings the store's words along; silence brings none.
  return { end: 'unknown', ...(told === 'neither' && { info: '卡号已被占用' }) };
}

interface Press {
  /**
   * Also makes the name of the submission, so another number is another thing for the same card.
   */
  uses: number;
  /** Seconds since the press before. */
  after?: number;
  told?: Told;
  /** What has come meanwhile of an answer that hung. */
  late?: Told;
  /** What the store's records say, as often as they are read. */
  looks?: (boolean | 'perhaps' | null)[];
  /**
   * The buttons change their meaning with time. While the store may still be at work, `confirm`
   * says that the record is there; afterwards it says that it isn't, and `other` says that it is.
   */
  says?: 'confirm' | 'other' | 'cancel';
  /** How it ends, and the uses that are told as done, by their slips or by this press. */
  ends: 'done' | 'refused' | 'missing' | 'unknown' | 'earlier';
  done?: number[];
  sends?: number;
  /** What the cashier reads. */
  info?: RegExp;
  /** Till and host start anew after this press. */
  restarts?: true;
}

/** The records don't show the submission, but it may still come. */
const cut: Press = { uses: 2, told: 'cut', looks: [false], sends: 1, ends: 'unknown' };
/**
 * Null means that the records can't be read, where false means that they were read and lack it.
 */
const unread: Press = { ...cut, looks: [null] };
/**
 * No look is listed: a call that still runs ends the press before the records are read.
 */
const hangs: Press = { uses: 2, told: 'hangs', sends: 1, ends: 'unknown' };

// The rows reckon with 60 seconds in which a missing record proves nothing, and the text rounds
// what is left up to tens. After 5 seconds 55 are left, told as 约60秒后; after 20 it is 约40秒后. At 60
// nothing is left, and the same look that gave unknown gives missing. Even then the next press
// looks once more before it sends. The third entry of a row changes the submission's own rules,
// such as `hasRequestId`.
test.each<[string, Press[], Partial<SentOnce<{ uses: number }, string>>?]>([
  ['an answer ends it', [{ uses: 1, told: 'done', sends: 1, ends: 'done', done: [1] }]],
  [
    'a refusal lets the next press begin anew',
    [
      { uses: 9, told: 'refused', sends: 1, ends: 'refused' },
      { uses: 1, told: 'done', sends: 1, ends: 'done', done: [1] },
    ],
  ],
  [
    'a late answer is the answer, to the same press',
    [hangs, { uses: 2, late: 'done', ends: 'done', done: [2] }],
  ],
  [
    'a late success is told by its own name, and the present press is asked anew',
    [
      hangs,
      { uses: 3, late: 'done', ends: 'earlier', done: [2] },
      { uses: 3, told: 'done', sends: 1, ends: 'done', done: [3] },
    ],
  ],
  [
    'a late refusal is one, and the present press goes out',
    [hangs, { uses: 3, late: 'refused', told: 'done', sends: 1, ends: 'done', done: [3] }],
  ],
  [
    'while the store works nothing goes out; a call that hangs leaves it to the cashier',
    [
      hangs,
      { uses: 2, after: 40, ends: 'unknown' },
      { uses: 2, after: 21, looks: [false], says: 'cancel', ends: 'unknown' },
      { uses: 2, after: 9, looks: [false], says: 'confirm', ends: 'refused' },
      { uses: 2, told: 'done', sends: 1, ends: 'done', done: [2] },
    ],
  ],
  [
    'the store’s records have it all the same',
    [{ uses: 2, told: 'cut', looks: [true], sends: 1, ends: 'done', done: [2] }],
  ],
  [
    'a broken line is silence: what the records lack may be done yet, and nothing goes out before its time is over',
    [
      { ...cut, info: /没有收到.*约60秒后/ },
      { uses: 2, after: 5, looks: [false], ends: 'unknown', info: /约60秒后/ },
      { uses: 2, after: 5, looks: [true], ends: 'done', done: [2] },
    ],
  ],
  [
    '… also for a till that was started anew',
    [
      { ...cut, restarts: true },
      { uses: 2, after: 20, looks: [false], ends: 'unknown', info: /约40秒后/ },
      { uses: 2, after: 40, looks: [false], ends: 'missing' },
    ],
  ],
  [
    'then the store hasn’t got it: the next press looks once more before it sends',
    [
      cut,
      { uses: 2, after: 60, looks: [false], ends: 'missing' },
      { uses: 3, told: 'done', looks: [false], sends: 1, ends: 'done', done: [3] },
    ],
  ],
  [
    'a record that may be its own is read at once; that there is none can’t be said yet',
    [
      { ...cut, looks: [null] },
      { uses: 2, after: 5, looks: ['perhaps'], says: 'cancel', ends: 'unknown', info: /约60秒后/ },
      { uses: 2, looks: ['perhaps'], says: 'confirm', ends: 'done', done: [2] },
    ],
  ],
  [
    'it has come later than it was looked for',
    [
      cut,
      { uses: 2, after: 60, looks: [false], ends: 'missing' },
      { uses: 3, looks: [true], ends: 'earlier', done: [2] },
    ],
  ],
  [
    '… or after the same has gone out anew: the record of the first proves what the store refuses then',
    [
      cut,
      { uses: 2, after: 60, looks: [false], ends: 'missing' },
      { uses: 2, told: 'refused', looks: [false, true], sends: 1, ends: 'done', done: [2] },
    ],
    { before: () => ['a record that the look passes over'] },
  ],
  [
    'nobody can say: the cashier does, also after a restart',
    [
      { ...unread, restarts: true },
      { uses: 2, after: 60, looks: [null, null], says: 'other', ends: 'done', done: [2] },
    ],
  ],
  [
    'success that brings nothing is looked up',
    [
      { uses: 2, told: 'bare', looks: [false], sends: 1, ends: 'missing' },
      { uses: 2, told: 'bare', looks: [false, true], sends: 1, ends: 'done', done: [2] },
      { uses: 4, told: 'bare', looks: [null], sends: 1, ends: 'done', done: [4] },
    ],
    { isWhole: Boolean },
  ],
  [
    '… and is no answer where nothing goes on without it',
    [
      { uses: 2, told: 'bare', looks: [null], sends: 1, ends: 'unknown' },
      { uses: 2, looks: [null, null, null], says: 'other', ends: 'done', done: [2] },
    ],
    { isWhole: Boolean, lacksData: '没有查找到数据' },
  ],
  [
    '… which is all that is told where its records don’t have it either',
    [{ uses: 2, told: 'bare', looks: [false], sends: 1, ends: 'missing', info: /^没有查找到数据$/ }],
    { isWhole: Boolean, lacksData: '没有查找到数据' },
  ],
  [
    'neither yes nor no is told in the store’s own words',
    [
      { uses: 2, told: 'neither', looks: [false], sends: 1, ends: 'unknown', info: /卡号已被占用.*约60秒后/ },
      { uses: 2, after: 60, looks: [false], ends: 'missing', info: /^卡号已被占用$/ },
      {
        uses: 3,
        told: 'neither',
        looks: [false, null],
        sends: 1,
        ends: 'unknown',
        info: /卡号已被占用.*可能已经登记/,
      },
    ],
  ],
  [
    'with a request id the same goes out again at once; its refusal says nothing of the one before',
    [
      cut,
      {
        uses: 2,
        after: 5,
        told: 'refused',
        looks: [false],
        sends: 1,
        ends: 'unknown',
        info: /系统繁忙.*约60秒后/,
      },
      { uses: 2, after: 5, told: 'done', sends: 1, ends: 'done', done: [2] },
    ],
    { hasRequestId: true },
  ],
  [
    '… also after a restart, until the time of the first is over and the records lack it',
    [
      { ...cut, restarts: true },
      { uses: 2, after: 40, told: 'refused', looks: [false], sends: 1, ends: 'unknown', info: /约20秒后/ },
      { uses: 2, after: 20, told: 'refused', looks: [false], sends: 1, ends: 'refused' },
      { uses: 2, told: 'refused', sends: 1, ends: 'refused' },
    ],
    { hasRequestId: true },
  ],
  [
    '… or the cashier has read them',
    [
      unread,
      {
        uses: 5,
        after: 60,
        told: 'refused',
        looks: [null, null, null],
        says: 'cancel',
        sends: 1,
        ends: 'unknown',
      },
      { uses: 5, told: 'done', looks: [null], sends: 1, ends: 'earlier', done: [2] },
    ],
    { hasRequestId: true },
  ],
  [
    '… also while the first is at work, which may still be done',
    [
      hangs,
      { uses: 2, after: 40, told: 'refused', looks: [false], sends: 1, ends: 'unknown' },
      { uses: 2, late: 'done', ends: 'done', done: [2] },
    ],
    { hasRequestId: true },
  ],
  [
    '… but not for somebody who wants something else, and whose first the store hasn’t got',
    [
      unread,
      { uses: 5, after: 60, looks: [false], ends: 'missing' },
      { uses: 5, looks: [null, null], says: 'cancel', ends: 'unknown' },
      { uses: 5, told: 'done', looks: [false], sends: 1, ends: 'done', done: [5] },
    ],
    { hasRequestId: true },
  ],
  [
    'a refusal that says nothing is none',
    [
      { uses: 2, told: 'refused', looks: [false], sends: 1, ends: 'unknown' },
      { uses: 2, told: 'done', sends: 1, ends: 'done', done: [2] },
    ],
    { hasRequestId: true, saysNothing: () => true },
  ],
])('%s', async (_, presses, more = {}) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  for (const press of presses) {
    const { uses, after = 0, told = 'cut', late, says, ends, done = [], sends = 0, info, restarts } = press;
    // A copy, because `look` shifts from it and rows share `cut` and `unread`: without it the
    // first row would use up the looks of the others.
    const looks = [...(press.looks ?? [])];
    vi.setSystemTime(Date.now() + after * 1000);
    // Done before the press, so that the press finds the late answer with the host.
    for (const call of [...calls.values()].flat())
      if (late && call.end === 'running') Object.assign(call, { end: 'answered', answer: textOf[late] });
    // Collects from two sides: `finish` for a success that belongs to an earlier press, and the
    // end itself for this one. A success told twice would stand here twice.
    const finished: number[] = [];
    const requests: string[] = [];
    const once: SentOnce<{ uses: number }, string> = {
      kind: 'use',
      screen: '/service/index',
      // The same key for each press makes it meet whatever the press before left open.
      keyOf: () => 'card 1',
      // Decides between done and earlier: when 2次 turns out done while 3 are wanted, the names
      // differ, and the 3 are not sent.
      nameOf: (sent) => `${sent.uses}次`,
      send(_, { submission }) {
        requests.push(submission);
        return callStore(submission, told);
      },
      look: (_, { others }) => {
        // No row has `recordIn`, so no record is taken as proven, and just those from `before` may
        // arrive here. They must also reach the look of a repeated try.
        expect(others).toEqual(more.before?.({ uses }) ?? []);
        const has = looks.shift()!;
        // Null as a whole: unreadable. `has: null`: read, but a record may or may not be its own,
        // which brings the cashier in even before the time is over.
        return has === null ? null : { has: has === 'perhaps' ? null : has };
      },
      finish: (sent) => finished.push(sent.uses),
      ...more,
    };
    // Not awaited yet: where the cashier is asked, it settles only after the box is answered. The
    // turn of the event loop lets it get as far as showing that box.
    const ended = sendOnce(once, { uses });
    await new Promise(setImmediate);
    if (says) answerBox(messageBoxes[0]!.id, says);
    const end = await ended;
    if (end.end === 'done') finished.push(end.sent.uses);
    // Looks that are left over fail the press, as does a submission too many.
    expect([end.end, finished, requests.length, looks]).toEqual([ends, done, sends, []]);
    expect(end.info).toMatch(info ?? '');
    // Missing stays listed like unknown, since it may still arrive; done, refused and earlier
    // leave nothing behind.
    expect(unansweredOf(once)).toHaveLength(Number(ends === 'missing' || ends === 'unknown'));
    if (!restarts) continue;
    // The host forgets its calls, and the page reads its list from the disk. What was found
    // missing is forgotten too, but the time of the last silence is kept, so the waiting goes on
    // where it was.
    calls.clear();
    readUnanswered();
  }
  // Holds as well for rows in which the cashier decided nothing, as there are no notes then.
  expect(notes.every((note) => /没有登记|已经登记/.test(note))).toBe(true);
});

test('what can’t be kept isn’t sent; what is cleared up is only finished', async () => {
  const send = vi.fn((_: object, { submission }: Named) => callStore(submission!, 'hangs'));
  const finish = vi.fn();
  const once: SentOnce<object> = {
    kind: 'use',
    screen: '',
    keyOf: () => '',
    nameOf: () => '用卡',
    send,
    finish,
    look: () => ({ has: true }),
  };
  await sendOnce(once, {});
  // Without the host's memory only the records can tell. They have it after 5 seconds, and a
  // record that is there needs no waiting.
  calls.clear();
  vi.setSystemTime(Date.now() + 5000);
  expect(await clearUp(once, unansweredOf(once)[0]!)).toMatchObject({ end: 'done' });
  // Clearing up calls `finish` for the success but doesn't send again.
  expect([send, finish].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  vi.spyOn(console, 'error').mockReturnValue();
  rmSync(folder, { recursive: true });
  expect((await sendOnce(once, {})).end).toBe('refused');
  // The count is still 1 from the first press, and a submission that could not be written isn't
  // listed either.
  expect([send.mock.calls.length, unanswered]).toEqual([1, []]);
});

test('a record proves one submission, and after a restart no second one just like it', async () => {
  // The second press gets silence, so it depends on the records.
  const answers: Told[] = ['done', 'cut'];
  const once: SentOnce<object, string> = {
    kind: 'use',
    screen: '',
    keyOf: () => '',
    nameOf: () => '用卡',
    send: (_, { submission }) => callStore(submission, answers.shift()!),
    // The answer's data serves as the record's number: V1 is proven by the first press.
    recordIn: (record) => record,
    // Says yes to whoever isn't told that V1 is taken.
    look: (_, { others }) => ({ has: !others.includes('V1'), record: 'V1' }),
    finish: () => {},
  };
  expect((await sendOnce(once, {})).end).toBe('done');
  // Brings V1 back from the disk. Without that, the look would find V1 free, and the second press
  // would pass for done although its own fate is unknown.
  readUnanswered();
  expect((await sendOnce(once, {})).end).toBe('unknown');
});
