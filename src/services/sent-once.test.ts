import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useBridge } from '@/core/calls/bridge';
import type { SubmissionTrace } from '@/core/calls/submission-trace';
import { useHost } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { clearUp, readUnanswered, type SentOnce, sendOnce, unanswered, unansweredOf } from './sent-once';

let folder: string;
const notes: string[] = [];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'once-'));
  useHost({ ...configFolder(folder), note: (line: string) => notes.push(line) } as unknown as HostApi);
  readUnanswered();
  notes.length = messageBoxes.length = 0;
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

type Told = 'done' | 'bare' | 'refused' | 'silent';

const textOf = {
  done: '{"result":"success","data":"V1"}',
  bare: '{"result":"success","data":null}',
  refused: '{"result":"error","info":"系统繁忙"}',
};

/** What the page's host has of the submission; its seconds count while it runs. */
type Late = Exclude<Told, 'silent'> | 'gone' | { running: number };

function hostKnows(late: Late | undefined): void {
  const trace: SubmissionTrace = {
    className: 'any.Class',
    methodName: 'use',
    answers: [],
    running: 0,
    lost: 0,
    seconds: 0,
  };
  if (typeof late === 'object') Object.assign(trace, { running: 1, seconds: late.running });
  else if (late === 'gone') trace.lost = 1;
  else if (late) trace.answers.push(textOf[late]);
  useBridge({ callSync: () => null, callAsync: () => {}, traceOf: () => (late ? trace : null) });
}

interface Press {
  uses: number;
  told?: Told;
  late?: Late;
  /** What the store's records say, as often as they are read. */
  looks?: (boolean | null)[];
  says?: 'confirm' | 'other' | 'cancel';
  /** How it ends, and the uses that are told as done, by their slips or by this press. */
  ends: 'done' | 'refused' | 'missing' | 'unknown' | 'earlier';
  done?: number[];
  sends?: number;
  /** The till starts anew after it. */
  restarts?: true;
}

const twice = [{ uses: 2, told: 'silent', looks: [null], ends: 'unknown', sends: 1 }] satisfies Press[];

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
    [
      { uses: 2, told: 'silent', late: { running: 30 }, sends: 1, ends: 'unknown' },
      { uses: 2, late: 'done', ends: 'done', done: [2] },
    ],
  ],
  [
    'a late success is told by its own name, and the present press is asked anew',
    [
      { uses: 2, told: 'silent', late: { running: 30 }, sends: 1, ends: 'unknown' },
      { uses: 3, late: 'done', ends: 'earlier', done: [2] },
      { uses: 3, told: 'done', sends: 1, ends: 'done', done: [3] },
    ],
  ],
  [
    'a late refusal is one, and the present press goes out',
    [
      { uses: 2, told: 'silent', late: { running: 30 }, sends: 1, ends: 'unknown' },
      { uses: 3, late: 'refused', told: 'done', sends: 1, ends: 'done', done: [3] },
    ],
  ],
  [
    'while the store works nothing goes out; a call that hangs leaves it to the cashier',
    [
      { uses: 2, told: 'silent', late: { running: 30 }, sends: 1, ends: 'unknown' },
      { uses: 2, late: { running: 40 }, ends: 'unknown' },
      { uses: 2, late: { running: 61 }, looks: [false], says: 'cancel', ends: 'unknown' },
      { uses: 2, late: { running: 70 }, looks: [false], says: 'confirm', ends: 'refused' },
      { uses: 2, told: 'done', sends: 1, ends: 'done', done: [2] },
    ],
  ],
  [
    'the store’s records have it all the same',
    [{ uses: 2, told: 'silent', late: 'gone', looks: [true], sends: 1, ends: 'done', done: [2] }],
  ],
  [
    'the store hasn’t got it: the next press looks once more before it sends',
    [
      { uses: 2, told: 'silent', late: 'gone', looks: [false], sends: 1, ends: 'missing' },
      { uses: 3, late: 'gone', told: 'done', looks: [false], sends: 1, ends: 'done', done: [3] },
    ],
  ],
  [
    'it has come later than it was looked for',
    [
      { uses: 2, told: 'silent', looks: [false], sends: 1, ends: 'missing' },
      { uses: 3, looks: [true], ends: 'earlier', done: [2] },
    ],
  ],
  [
    'nobody can say: the cashier does, also after a restart',
    [
      { ...twice[0]!, restarts: true },
      { uses: 2, looks: [null, null], says: 'other', ends: 'done', done: [2] },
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
      { uses: 2, late: 'bare', looks: [null, null, null], says: 'other', ends: 'done', done: [2] },
    ],
    { isWhole: Boolean, lacksData: '没有查找到数据' },
  ],
  [
    'with a request id the same goes out again; its refusal says nothing of the one before',
    [
      ...twice,
      {
        uses: 5,
        told: 'refused',
        late: 'gone',
        looks: [null, null, null],
        says: 'cancel',
        sends: 1,
        ends: 'unknown',
      },
      { uses: 5, told: 'done', late: 'gone', looks: [null], sends: 1, ends: 'earlier', done: [2] },
    ],
    { hasRequestId: true },
  ],
  [
    '… also while the first is at work, which may still be done',
    [
      { uses: 2, told: 'silent', late: { running: 30 }, sends: 1, ends: 'unknown' },
      { uses: 2, told: 'refused', late: { running: 40 }, looks: [false], sends: 1, ends: 'unknown' },
      { uses: 2, late: 'done', ends: 'done', done: [2] },
    ],
    { hasRequestId: true },
  ],
  [
    '… but not for somebody who wants something else, and whose first the store hasn’t got',
    [
      ...twice,
      { uses: 5, late: 'gone', looks: [false], ends: 'missing' },
      { uses: 5, told: 'done', late: 'gone', looks: [false], sends: 1, ends: 'done', done: [5] },
    ],
    { hasRequestId: true },
  ],
  [
    'a refusal that says nothing is none',
    [
      { uses: 2, told: 'refused', late: 'refused', looks: [null], sends: 1, ends: 'unknown' },
      { uses: 2, told: 'done', late: 'refused', sends: 1, ends: 'done', done: [2] },
    ],
    { hasRequestId: true, saysNothing: () => true },
  ],
])('%s', async (_, presses, more = {}) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  for (const {
    uses,
    told = 'silent',
    late,
    looks = [],
    says,
    ends,
    done = [],
    sends = 0,
    restarts,
  } of presses) {
    const finished: number[] = [];
    const requests: string[] = [];
    const once: SentOnce<{ uses: number }, string> = {
      kind: 'use',
      screen: '/service/index',
      keyOf: () => 'card 1',
      nameOf: (sent) => `${sent.uses}次`,
      send(_, { submission }) {
        requests.push(submission);
        if (told === 'silent') return { end: 'unknown' };
        const data = told === 'done' ? 'V1' : null;
        return told === 'refused'
          ? { end: 'refused', data, info: '系统繁忙' }
          : { end: 'done', data, info: '' };
      },
      look: () => {
        const has = looks.shift()!;
        return has === null ? null : { has };
      },
      finish: (sent) => finished.push(sent.uses),
      ...more,
    };
    hostKnows(late);
    const ended = sendOnce(once, { uses });
    await Promise.resolve();
    if (says) answerBox(messageBoxes[0]!.id, says);
    const end = await ended;
    if (end.end === 'done') finished.push(end.sent.uses);
    expect([end.end, finished, requests.length, looks]).toEqual([ends, done, sends, []]);
    expect(unansweredOf(once)).toHaveLength(Number(ends === 'missing' || ends === 'unknown'));
    if (restarts) readUnanswered();
  }
  expect(notes.every((note) => /没有登记|已经登记/.test(note))).toBe(true);
});

test('what can’t be kept isn’t sent; what is cleared up is only finished', async () => {
  const send = vi.fn(() => ({ end: 'unknown' }) as const);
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
  hostKnows({ running: 30 });
  await sendOnce(once, {});
  hostKnows(undefined);
  expect(await clearUp(once, unansweredOf(once)[0]!)).toMatchObject({ end: 'done' });
  expect([send, finish].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  vi.spyOn(console, 'error').mockReturnValue();
  rmSync(folder, { recursive: true });
  expect((await sendOnce(once, {})).end).toBe('refused');
  expect([send.mock.calls.length, unanswered]).toEqual([1, []]);
});
