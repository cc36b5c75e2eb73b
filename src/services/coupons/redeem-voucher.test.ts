/*
 * Plays the store's side of redeeming a voucher and checks how each course of events ends. A
 * script gives the replies to sending and retrying, and what the records show at each look. The
 * tests compare the outcome, which methods were called, and whether the voucher stays open. The
 * last one then clears up an open voucher without sending it again.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GroupVerifyRequest } from '@/backend/contract/third-platform-group-utils';
import { useBridge } from '@/core/calls/bridge';
import { useHost } from '@/core/host';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { clearUp, openVouchers, redeemVoucher } from './redeem-voucher';

let folder: string;
// The host gets a new, empty folder for each test, and afterEach deletes it.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'voucher-'));
  useHost(configFolder(folder) as HostApi);
  // Callbacks that wait for a frame run from a timer instead.
  vi.stubGlobal('requestAnimationFrame', setTimeout);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

type Reply = { result: string; data?: unknown; info?: string } | null;
const done = (data: unknown): Reply => ({ result: 'success', data, info: '' });
const refused = (data: unknown = null): Reply => ({ result: 'error', data, info: '平台忙' });
/**
 * The data of a refusal that names a record: in the cases below status '5' is final, while '1' is
 * still open and leads to a retry.
 */
const failure = (status: string) => ({ status, exchangeIdJoin: 'HX1' });
const result = { entityType: 'G', exchangeIdJoin: 'HX1' };
const silent: Reply = null;

/** The store's records of the member, before the press and at each look after it. */
type Looks = (string | null)[];

/**
 * Installs a bridge that follows the script. The array it returns keeps filling as calls come in,
 * so read it after the action.
 */
function answerBy(script: { looks: Looks; douVerify?: Reply; batchRetryVerify?: Reply }): string[] {
  const called: string[] = [];
  // A copy, because the looks are used up one by one and the script belongs to the table.
  const looks = [...script.looks];
  const answer = (method: string): string | null => {
    called.push(method);
    // Other methods answer by their name in the script; one that isn't there gets null, which is
    // silence.
    if (method !== 'queryVerifyByCond') return textOf(script[method as 'douVerify'] ?? null);
    // The last look repeats for as long as it is asked: ['', '2'] gives '' once and '2' from then
    // on.
    const status = looks.length > 1 ? looks.shift()! : looks[0]!;
    // Null means that the records can't be read, while an empty status means that they were read
    // and hold nothing.
    if (status === null) return null;
    const record = { id: 'HX1', status, entityType: 'G' };
    return textOf(done({ grpExtExchangeList: status ? [record] : [] }));
  };
  const textOf = (reply: Reply) => reply && JSON.stringify(reply);
  useBridge({
    callSync: (_, method) => answer(method),
    callAsync: (_, method, __, completion) => completion(null, answer(method)),
  });
  return called;
}

const voucher = {
  ...{ platform: { value: '01', name: '抖音' }, name: '牛奶', verifyCount: 1, entityType: 'G' },
  ...{ goods: [], guideName: '', member: { id: 'm1', no: '8', name: '陈静', mobile: '139' } },
};
/** Each customer has a code of her own. */
const redeem = (code: string) => redeemVoucher({ ...voucher, code }, {} as GroupVerifyRequest);

/** `isOpen`: the code can't be sent again before somebody has cleared it up. */
test.each<[string, Parameters<typeof answerBy>[0], string, { asks?: 'again'; isOpen?: true }]>([
  ['the platform confirms it', { looks: [''], douVerify: done(result) }, 'verified', {}],
  ['a success without data is one', { looks: ['', '2'], douVerify: done(null) }, 'verified', {}],
  ['the store doubts a code', { looks: [''], douVerify: done('WEAK') }, 'weak', {}],
  ['a refusal without a record', { looks: [''], douVerify: refused() }, 'refused', {}],
  ['the platform refuses it', { looks: [''], douVerify: refused(failure('5')) }, 'refused', {}],
  [
    'open, then confirmed',
    { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: done(result) },
    'verified',
    { asks: 'again' },
  ],
  [
    'open, then refused',
    { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: refused(failure('5')) },
    'refused',
    { asks: 'again' },
  ],
  [
    'open, and nobody says more',
    { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: refused() },
    'pending',
    { asks: 'again', isOpen: true },
  ],
  [
    'open, then silence',
    { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: silent },
    'pending',
    { asks: 'again', isOpen: true },
  ],
  ['silence, but the records have it', { looks: ['', '2'], douVerify: silent }, 'verified', {}],
  [
    'silence, and the records have it open',
    { looks: ['', '1'], douVerify: silent, batchRetryVerify: silent },
    'pending',
    { asks: 'again', isOpen: true },
  ],
  ['silence everywhere', { looks: ['', null], douVerify: silent }, 'unknown', { isOpen: true }],
  // The next press looks once more before it sends.
  ['silence, and no record', { looks: ['', ''], douVerify: silent }, 'missing', { isOpen: true }],
  ['nothing is sent while the records can’t be read', { looks: [null] }, 'missing', {}],
])('%s', async (name, script, end, { asks, isOpen = false }) => {
  const called = answerBy(script);
  const outcome = await redeem(name);
  expect(outcome.end).toBe(end);
  // A success without data must get this number from the record that the second look finds.
  if (outcome.end === 'verified') expect(outcome.result.exchangeIdJoin).toBe('HX1');
  expect(called.includes('batchRetryVerify')).toBe(asks === 'again');
  // Asks for the key, not its value: a silent douVerify is null but was sent once. Without the key
  // nothing may be sent.
  expect(called.filter((method) => method === 'douVerify')).toHaveLength('douVerify' in script ? 1 : 0);
  expect(openVouchers()).toHaveLength(Number(isOpen));
});

test('what stayed open is never sent again, only looked up, until the records have its end', async () => {
  answerBy({ looks: ['', null], douVerify: silent });
  await redeem('DY1');
  // The first look stays silent, so the voucher remains open; the second finds status '2' and
  // closes it. A success is ready for douVerify too, so a forbidden second sending would go
  // through and show up in `called`.
  const called = answerBy({ looks: [null, '2'], douVerify: done(result) });
  const [open] = openVouchers();
  expect((await clearUp(open!)).end).toBe('unknown');
  expect(await clearUp(open!)).toMatchObject({ end: 'verified', sent: { code: 'DY1' } });
  expect(called).not.toContain('douVerify');
  expect(openVouchers()).toEqual([]);
});
