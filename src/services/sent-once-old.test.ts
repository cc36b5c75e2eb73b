/*
 * Plays presses at a till whose store may stay silent, and checks what is sent, looked up and left
 * open. Each row of the table is a story of successive presses on one card, run by one loop
 * against a real temporary folder. `startTill` loads the module anew over that folder, so the disk
 * is the one thing that carries over. The last test takes the folder away.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Answer } from '@/core/calls/backend';
import { useHost } from '@/core/host';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';

let folder: string;
/** The till starts anew: only what lies on the disk is left. */
async function startTill() {
  // The reset drops the map of unanswered submissions. It also leads to a new instance of the host
  // module, which needs its own host: the one set in `beforeEach` belongs to the instance imported
  // above.
  vi.resetModules();
  const { useHost: useAnew } = await import('@/core/host');
  useAnew(configFolder(folder) as HostApi);
  return import('./sent-once-old');
}
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'once-'));
  useHost(configFolder(folder) as HostApi);
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

const done: Answer<string> = { end: 'done', data: 'V1', info: '' };
const refused: Answer<string> = { end: 'refused', data: null, info: '余额不足' };
const silent: Answer<string> = { end: 'unknown' };

interface Press {
  uses: number;
  answer?: Answer<string>;
  /** What the looks of this press find. */
  looks?: (boolean | null)[];
  ends: object;
  sends?: true;
  /** The till dies after it. */
  dies?: true;
}

test.each<[string, Press[]]>([
  ['an answer ends it', [{ uses: 1, answer: done, sends: true, ends: { end: 'done', data: 'V1' } }]],
  [
    'a refusal lets the next press begin anew',
    [
      { uses: 9, answer: refused, sends: true, ends: refused },
      { uses: 1, answer: done, sends: true, ends: { end: 'done', sent: { uses: 1 } } },
    ],
  ],
  [
    'the store has it all the same: it ends as what was sent',
    [
      {
        uses: 2,
        answer: silent,
        looks: [true],
        sends: true,
        ends: { end: 'done', sent: { uses: 2 }, data: null },
      },
    ],
  ],
  [
    'the store hasn’t got it: the next press looks once more before it sends',
    [
      { uses: 2, answer: silent, looks: [false], sends: true, ends: { end: 'missing' } },
      { uses: 3, answer: done, looks: [false], sends: true, ends: { end: 'done', sent: { uses: 3 } } },
    ],
  ],
  [
    'it has come late: the next press sends nothing more',
    [
      { uses: 2, answer: silent, looks: [false], sends: true, ends: { end: 'missing' } },
      { uses: 3, looks: [true], ends: { end: 'done', sent: { uses: 2 } } },
    ],
  ],
  [
    'nobody can say: presses only look, also after a restart',
    [
      { uses: 2, answer: silent, looks: [null], sends: true, ends: { end: 'unknown' } },
      { uses: 2, looks: [null], ends: { end: 'unknown' }, dies: true },
      { uses: 5, looks: [false], ends: { end: 'missing' } },
      { uses: 5, answer: done, looks: [false], sends: true, ends: { end: 'done', sent: { uses: 5 } } },
    ],
  ],
])('%s', async (_, presses) => {
  let { sendOnce, leftUnanswered } = await startTill();
  for (const { uses, answer, looks = [], ends, sends = false, dies } of presses) {
    const send = vi.fn(() => answer ?? silent);
    const look = () => looks.shift() as boolean | null;
    const end = sendOnce({ key: 'card 1', keepsFor: 'cards', send, look }, { uses });
    expect(end).toMatchObject(ends);
    // `look` takes its results out of `looks`, so a leftover means that the press read the records
    // less often than the row says.
    expect([send.mock.calls.length, looks]).toEqual([Number(sends), []]);
    const isOpen = end.end === 'missing' || end.end === 'unknown';
    // This reads the disk, where `keepsFor` puts each press: one entry while the end is open, none
    // after done or refused.
    expect(leftUnanswered('cards')).toHaveLength(Number(isOpen));
    // The functions must come from the new instance, or the old map would answer. In the last row
    // the press with 5 uses then finds the 2 uses on the disk, learns they are missing and sends
    // nothing; the next sends 5.
    if (dies) ({ sendOnce, leftUnanswered } = await startTill());
  }
});

test('what has to be kept and can’t be written isn’t sent', async () => {
  const { sendOnce } = await startTill();
  vi.spyOn(console, 'error').mockReturnValue();
  rmSync(folder, { recursive: true });
  // Were this called, the end would be done, not refused.
  const send = vi.fn(() => done);
  expect(sendOnce({ key: 'card 1', keepsFor: 'cards', send, look: () => null }, {}).end).toBe('refused');
  expect(send).not.toHaveBeenCalled();
});
