/*
 * Plays a till that redeems vouchers against a scripted store, and checks which end is reported,
 * what is handed out and which codes stay in `unanswered`. `answerBy` puts the script behind
 * `useBridge`, and the functions of redeem-voucher run on top of it; calling it again within a
 * test changes the store's answers while what was sent before is kept. Order matters: the entries
 * of `looks` are used up as the records are queried, so one query more or less shifts the rest.
 * Questions to the cashier are answered while the outcome is still awaited, and a restart is
 * played by reading `unanswered` again.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PLATFORM_VOUCHERS } from '@/backend/contract/classes';
import type { GroupVerifyRequest, SentVoucherItem } from '@/backend/contract/third-platform-group-utils';
import { useBridge } from '@/core/calls/bridge';
import { dateTimeNow } from '@/core/dates';
import { useHost } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { configFolder } from '@/host/config-folder';
import type { HostApi } from '@/host/host-api';
import { readUnanswered, unanswered } from '@/services/sent-once';
import {
  afterGivingUp,
  closeByRecord,
  earlierOutcome,
  isFree,
  openIdsOf,
  redeemVoucher,
  retryVoucher,
} from './redeem-voucher';

// Vitest hoists this above the imports, so whatever module imports print-entry gets the empty
// `printerPos` from the start.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

let folder: string;
// `unanswered` is shared by the tests and outlives each of them. A new folder that is read at once
// keeps a voucher left open by one test from being counted in the next.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'voucher-'));
  useHost({ ...configFolder(folder), note: () => {} } as unknown as HostApi);
  readUnanswered();
  // Nothing is painted here, so code that waits for a frame goes on with a timer instead.
  vi.stubGlobal('requestAnimationFrame', setTimeout);
});
afterEach(() => {
  // `vi.setSystemTime` replaces the clock even without fake timers; this brings the real one back
  // for the next test.
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

type Reply = { result: string; data?: unknown; info?: string } | null;
const done = (data: unknown): Reply => ({ result: 'success', data, info: '' });
/**
 * Without data only the store has spoken: `failureIn` finds nothing, and the refusal leaves the
 * code free. With a status or an `errorMsg` in the data it counts as the platform's word.
 */
const refused = (data: unknown = null): Reply => ({ result: 'error', data, info: '平台忙' });
/**
 * The code under test reads '1' as not yet confirmed, '2' as redeemed and '3' as refused but open
 * to another try. The others used here, '4' and '5', fall through these checks and count as
 * settled without redemption.
 */
const failure = (status: string) => ({ status, exchangeIdJoin: 'HX1' });
/**
 * The record id makes this a proof for `isRedemption`; a success without it sends the till to the
 * records. Kind 'G' keeps `withHandedOut` from asking for coupons and cards.
 */
const result = { entityType: 'G', exchangeIdJoin: 'HX1' };
const silent: Reply = null;

/** The status in the store's records of the member, before the press and at each look after it; or the records' fields. */
type Looks = (string | object | null)[];

interface Script {
  /**
   * The last entry is never used up, so it answers all further looks too.
   */
  looks: Looks;
  douVerify?: Reply;
  batchRetryVerify?: Reply;
  /** The store finds no member by his mobile. */
  findsNobody?: true;
  /** What came when the till had given up. */
  late?: Reply;
}

/**
 * Replaces the bridge with one that follows the script. The returned list goes on growing with the
 * calls made later, so it can be checked after the outcome is known.
 */
function answerBy(script: Script): string[] {
  const called: string[] = [];
  const looks = [...script.looks];
  let isNobody = false;
  const answer = (method: string, [asked]: readonly unknown[]): string | null => {
    called.push(method);
    // A method that the script doesn't mention gets null, as if the store kept silent.
    if (method !== 'queryVerifyByCond') return textOf(script[method as 'douVerify'] ?? null);
    const { memberCond } = JSON.parse(String(asked));
    // A member without records is looked for among all: that is one look.
    const isSameLook = isNobody && !memberCond;
    // With `findsNobody` the query by member comes back empty without using up a look; the query
    // among all that follows it takes the entry.
    const isEmpty = isSameLook || (script.findsNobody && memberCond);
    // For looks of '' and '2', the first query takes '', and from then on '2' stays in place and
    // is given each time.
    const status = isEmpty ? '' : looks.length > 1 ? looks.shift()! : looks[0]!;
    // Remembers that the member's query was empty, since `recordsOf` then asks once more without a
    // member. That second query must not take the next entry, or the script would run one look
    // ahead.
    isNobody = status === '' && memberCond && !script.findsNobody;
    // Null means that the records can't be read, which is something else than an empty list: the
    // till may not conclude from it that the voucher is missing.
    if (status === null) return null;
    // By default a record belongs to the voucher below: certificate C1 is in its request, the kind
    // is the same, and the date is the time of the query, so it counts as new.
    const own = { id: 'HX1', entityType: 'G', certificateId: 'C1', verifyDate: dateTimeNow() };
    // A plain status becomes one record, and an object or an array of objects one record each.
    const records = typeof status === 'string' ? [{ status }] : [status].flat();
    // The fields of the script come last and win. An entry such as `{ certificateId: 'C2' }` is
    // therefore a redeemed record, only of another code.
    const list = records.map((record) => ({ ...own, status: '2', ...record }));
    return textOf(done({ grpExtExchangeList: status ? list : [] }));
  };
  const textOf = (reply: Reply) => reply && JSON.stringify(reply);
  const { late } = script;
  useBridge({
    callSync: (_, method, args) => answer(method, args),
    // Completes before the call returns, so a lost answer shows up at once as null and no test
    // waits for a time limit.
    callAsync: (_, method, args, completion) => completion(null, answer(method, args)),
    // Lets an answer turn up for a submission that the till had already given up. `namedFor` can
    // then take the record ids from it.
    traceOf: () =>
      late
        ? {
            className: PLATFORM_VOUCHERS,
            methodName: 'douVerify',
            calls: [{ end: 'answered', answer: textOf(late), seconds: 40 }],
          }
        : null,
  });
  return called;
}

/**
 * The mobile makes `recordsOf` ask for the member first, and `prints` keeps `finish` from making a
 * slip.
 */
const voucher = {
  platform: { value: '01', name: '抖音' },
  name: '牛奶',
  verifyCount: 1,
  entityType: 'G',
  goods: [],
  guideName: '',
  member: { id: 'm1', no: '8', name: '陈静', mobile: '139' },
  prints: false,
  request: { verifyItems: [{ certificates: ['C1'] } as SentVoucherItem] } as GroupVerifyRequest,
};
type Pending = Parameters<typeof retryVoucher>[0];

/** Each customer has a code of her own. */
const redeem = (code: string) => redeemVoucher({ ...voucher, code });

/** `isOpen`: the code can't be sent again before somebody has cleared it up. */
test.each<[string, Parameters<typeof answerBy>[0], string, { asks?: 'again'; isOpen?: true }]>([
  ['the platform confirms it', { looks: [''], douVerify: done(result) }, 'verified', {}],
  ['a success without data is one', { looks: ['', '2'], douVerify: done(null) }, 'verified', {}],
  ['… unless the records lack it', { looks: [''], douVerify: done({}) }, 'missing', { isOpen: true }],
  ['… or nobody can read them', { looks: ['', null], douVerify: done([]) }, 'unknown', { isOpen: true }],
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
    'open, then a success without data, and the records have it confirmed',
    { looks: ['', '1', '2'], douVerify: refused(failure('1')), batchRetryVerify: done({}) },
    'verified',
    { asks: 'again' },
  ],
  [
    '… or still open',
    { looks: ['', '1'], douVerify: refused(failure('1')), batchRetryVerify: done({}) },
    'pending',
    { asks: 'again', isOpen: true },
  ],
  [
    'open, then refused',
    { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: refused(failure('5')) },
    'refused',
    { asks: 'again' },
  ],
  [
    'refused, and it may be tried again',
    { looks: [''], douVerify: refused(failure('3')), batchRetryVerify: done(result) },
    'pending',
    { isOpen: true },
  ],
  [
    'open, and nobody says more',
    { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: refused() },
    'pending',
    { asks: 'again', isOpen: true },
  ],
  [
    'open, then said to be redeemed already',
    { looks: ['', '1', '2'], douVerify: refused(failure('1')), batchRetryVerify: refused(failure('2')) },
    'verified',
    { asks: 'again' },
  ],
  [
    'redeemed already, by this very press',
    { looks: ['', '2'], douVerify: refused(failure('2')) },
    'verified',
    {},
  ],
  ['… by an earlier one', { looks: ['2'], douVerify: refused(failure('2')) }, 'refused', {}],
  [
    'open, then given up from another till',
    { looks: ['', '1', '4'], douVerify: refused(failure('1')), batchRetryVerify: refused() },
    'refused',
    { asks: 'again' },
  ],
  [
    'open, then silence',
    { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: silent },
    'pending',
    { asks: 'again', isOpen: true },
  ],
  ['silence, but the records have it', { looks: ['', '2'], douVerify: silent }, 'verified', {}],
  [
    '… also where its member can’t be found',
    { looks: ['', '2'], douVerify: silent, findsNobody: true },
    'verified',
    {},
  ],
  [
    'silence, and a record of another code',
    { looks: ['', { certificateId: 'C2' }], douVerify: silent },
    'unknown',
    { isOpen: true },
  ],
  [
    'silence, and a record that names nothing',
    { looks: ['', { certificateId: null }], douVerify: silent },
    'unknown',
    { isOpen: true },
  ],
  [
    'silence, and a record of more vouchers than were sent',
    { looks: ['', { verifyCount: 2 }], douVerify: silent },
    'unknown',
    { isOpen: true },
  ],
  [
    'silence, and the records have it open',
    { looks: ['', '1'], douVerify: silent, batchRetryVerify: silent },
    'pending',
    { asks: 'again', isOpen: true },
  ],
  ['silence everywhere', { looks: ['', null], douVerify: silent }, 'unknown', { isOpen: true }],
  ['silence, and no record yet', { looks: ['', ''], douVerify: silent }, 'unknown', { isOpen: true }],
  ['the records can’t be read', { looks: [null], douVerify: done(result) }, 'verified', {}],
  [
    'silence, and nobody knows which records are new',
    { looks: [null, '2'], douVerify: silent },
    'unknown',
    { isOpen: true },
  ],
])('%s', async (name, script, end, { asks, isOpen = false }) => {
  // The first look is mostly `recordsBefore`, taken before anything is sent; the later ones show
  // what has become of it. With looks '' and '2', a refusal '2' finds HX1 to be new, so this press
  // has redeemed it. With '2' alone HX1 is among the old records already, and the same refusal
  // stays a refusal.
  const called = answerBy(script);
  const outcome = await redeem(name);
  expect(outcome.end).toBe(end);
  if (outcome.end === 'verified') expect(outcome.result.exchangeIdJoin).toBe('HX1');
  // Only a voucher in status '1' is asked about again by itself. Status '3' stays pending and
  // waits for the cashier, although the script would have a success ready.
  expect(called.includes('batchRetryVerify')).toBe(asks === 'again');
  // However often the records are read or the platform is asked again, the voucher itself goes out
  // once.
  expect(called.filter((method) => method === 'douVerify')).toHaveLength('douVerify' in script ? 1 : 0);
  // An entry left here is what stops the code from being sent again, so it must stay for an open
  // end and be gone for a settled one.
  expect(unanswered).toHaveLength(Number(isOpen));
});

// `failureIn` accepts an `errorMsg` without a status and sets the status to ''. That isn't an open
// one, so the voucher is refused, and because there is a failure the code doesn't count as free.
test('a platform that says no more than why has refused it all the same', async () => {
  const errorMsg = { code: '17', unifiedMessage: '券已过期' };
  answerBy({ looks: [''], douVerify: refused({ errorMsg, status: null }) });
  const outcome = await redeem('DY1');
  expect(outcome).toMatchObject({ end: 'refused', failure: { errorMsg } });
  expect(isFree(outcome)).toBe(false);
  // What waits for its platform goes on waiting.
  answerBy({ looks: [''], douVerify: refused(failure('1')), batchRetryVerify: refused({ errorMsg }) });
  // The second answer brings a reason but no status, so `retryVoucher` keeps the '1' from before
  // and adds the reason to it.
  expect(await redeem('DY2')).toMatchObject({ end: 'pending', failure: { status: '1', errorMsg } });
});

test('what nobody has answered is never sent again, only looked up, until the records have its end', async () => {
  answerBy({ looks: ['', null], douVerify: silent });
  await redeem('DY1');
  vi.setSystemTime(Date.now() + 60_000);
  // `douVerify` has a success ready on purpose: if the second press sent the code again, it would
  // end as verified and the call would be in `called`.
  const called = answerBy({ looks: [null, null, '2'], douVerify: done(result) });
  const asked = redeem('DY1');
  // As long as no box is open, `at(-1)!.id` throws and `waitFor` tries again. The outcome can't be
  // awaited before this, as it depends on the answer.
  await vi.waitFor(() => answerBox(messageBoxes.at(-1)!.id, 'cancel'));
  expect((await asked).end).toBe('unknown');
  expect(await earlierOutcome(voucher.platform, 'DY1')).toMatchObject({
    end: 'verified',
    sent: { code: 'DY1' },
    result: { exchangeIdJoin: 'HX1' },
  });
  expect(called).not.toContain('douVerify');
  expect(unanswered).toEqual([]);
});

/**
 * Moves on from the time that is set already, so repeated calls add up.
 */
const minuteLater = () => vi.setSystemTime(Date.now() + 60_000);

test.each<[string, object, string | null]>([
  ['her own under a code that nobody knows', { certificateId: 'P7', memberName: '陈静' }, 'P7 陈静 已核销'],
  ['another member’s', { certificateId: '', memberName: '刘洋', memberMobile: '138' }, null],
])('after a lost answer there is a new record, %s', async (_, record, listed) => {
  // Neither record names the code, so `ownAmong` goes by the member. One of the same name may be
  // hers, and the cashier is asked. Where name and mobile both differ, none is left: the voucher
  // is missing, its code is free and no question comes up.
  answerBy({ looks: ['', ''], douVerify: silent });
  const certificates = [''];
  const request = { verifyItems: [{ certificates } as SentVoucherItem] } as GroupVerifyRequest;
  await redeemVoucher({ ...voucher, code: 'DY1', request });
  minuteLater();
  answerBy({ looks: [record] });
  const asked = earlierOutcome(voucher.platform, 'DY1');
  if (listed) {
    await vi.waitFor(() => expect(messageBoxes.at(-1)?.options.facts?.[0]?.[1]).toBe(listed));
    answerBox(messageBoxes.at(-1)!.id, 'other');
  }
  // A free code gives null, which the optional chaining turns into undefined.
  expect((await asked)?.end).toBe(listed ? 'verified' : undefined);
  expect(unanswered).toEqual([]);
});

test('not there, entered anew, and only now the store is through with the first try: its goods are handed out', async () => {
  answerBy({ looks: ['', ''], douVerify: silent });
  await redeem('DY1');
  minuteLater();
  // The second try keeps the `before` list of the first, so a record that the first try has made
  // in the meantime still counts as new. If the list were read anew at this point, it would
  // contain HX1, and “redeemed already” would end as a refusal without goods.
  answerBy({ looks: ['', '2'], douVerify: refused(failure('2')) });
  expect(await redeem('DY1')).toMatchObject({ end: 'verified', result: { exchangeIdJoin: 'HX1' } });
  expect(unanswered).toEqual([]);
});

test('what its platform hasn’t confirmed is named so and waits on, also after a restart', async () => {
  answerBy({ looks: [''], douVerify: refused(failure('1')), batchRetryVerify: silent });
  await redeem('DY1');
  // Stands for the restart: what follows works only with what was written to the folder.
  readUnanswered();
  expect(unanswered).toMatchObject([{ told: '平台忙' }]);
  // One look for each of the two questions below. The first finds the record still open and leaves
  // the voucher waiting; the second ends it.
  answerBy({ looks: ['1', '2'] });
  expect((await earlierOutcome(voucher.platform, 'DY1'))?.end).toBe('pending');
  expect((await earlierOutcome(voucher.platform, 'DY1'))?.end).toBe('verified');
});

test('what the customer got for it stands with its record, when the answer was lost', async () => {
  const detail = { sendTicketList: [{ no: 'T1', name: '满减券', classifyMode: 'service' }] };
  // The record needs kind 'T' like the voucher, as `newSince` drops those of another kind. The
  // lost answer named no coupons, so `withHandedOut` reads them with `douVerifyDetail`, which
  // `answerBy` serves like any method in the script.
  const script = { looks: ['', { entityType: 'T' }], douVerify: silent, douVerifyDetail: done(detail) };
  answerBy(script);
  const outcome = await redeemVoucher({ ...voucher, entityType: 'T', code: 'DY1' });
  expect(outcome).toMatchObject({ end: 'verified', result: detail });
});

test('a late success counts for nothing once its record was cancelled: the code is free', async () => {
  // The same late success is used twice, and only the state of the record it names decides: '4'
  // frees the code, '2' makes it verified.
  const late = done(result);
  answerBy({ looks: ['', null], douVerify: silent });
  await redeem('DY1');
  answerBy({ looks: ['4'], late });
  expect(await earlierOutcome(voucher.platform, 'DY1')).toBeNull();
  answerBy({ looks: ['', null], douVerify: silent });
  await redeem('DY1');
  answerBy({ looks: ['2'], late });
  expect((await earlierOutcome(voucher.platform, 'DY1'))?.end).toBe('verified');
});

test('a cashier who finds it registered gets what its record says, not more', async () => {
  // The records can't be read before the press either, so `before` is null and later only the date
  // tells which are new.
  answerBy({ looks: [null], douVerify: silent });
  await redeem('DY1');
  answerBy({ looks: [{ status: '1', certificateId: null }] });
  const asked = earlierOutcome(voucher.platform, 'DY1');
  await vi.waitFor(() => answerBox(messageBoxes.at(-1)!.id, 'confirm'));
  // The cashier only confirms that the record is the voucher's. Its status '1' still makes it
  // pending, so no goods are due and it stays in the list.
  expect(await asked).toMatchObject({ end: 'pending', failure: { exchangeIdJoin: 'HX1', status: '1' } });
  expect(unanswered).toHaveLength(1);
});

test('what was settled among the records is over here too, also where they name no code', async () => {
  const open = { looks: [''], douVerify: refused(failure('1')), batchRetryVerify: refused() };
  answerBy(open);
  await redeem('DY1');
  readUnanswered();
  // HX2 isn't among the ids that the answer named, so nothing is closed. HX1 is the only one of
  // this voucher, and closing it ends the whole.
  closeByRecord('HX2');
  expect(unanswered).toHaveLength(1);
  closeByRecord('HX1');
  expect(unanswered).toEqual([]);
  // A cashier who gives a voucher up knows that it wasn't redeemed: once its record is gone, it is over.
  const pending = (await redeem('DY1')) as Pending;
  expect((await retryVoucher(pending, 1)).end).toBe('pending');
  // The answer itself is a refusal, but the records no longer have HX1. Only because the cashier
  // gave it up does that count as an end; in `retryVoucher` just before, the same empty look left
  // it pending.
  expect(afterGivingUp(pending, ['HX1'], { end: 'refused', info: '', data: null })?.end).toBe('refused');
  expect(unanswered).toEqual([]);
});

/** Two vouchers of one code, each with a record. */
const goods = [{ name: '牛奶', barCode: '1', taken: 4, left: 0 }];
/**
 * Four units for two vouchers, so each stands for two.
 */
const redeemTwo = () => redeemVoucher({ ...voucher, code: 'DY1', verifyCount: 2, goods });
/**
 * Both records carry certificate C1 from `answerBy` and so name the same voucher; `fields` go into
 * both.
 */
const two = (first: string, second: string, fields = {}) => [
  { id: 'HX1', status: first, ...fields },
  { id: 'HX2', status: second, ...fields },
];
/**
 * `partOf` scales by the share that was redeemed: 4 × 1 / 2 = 2 units and 2 × 1 / 2 = 1 voucher,
 * with the 2 that were sent kept in `outOf`.
 */
const onlyFirst = {
  end: 'verified',
  sent: { verifyCount: 1, outOf: 2, goods: [{ taken: 2 }] },
  result: { exchangeIdJoin: 'HX1' },
};

test.each<[string, Script]>([
  ['a lost answer', { looks: ['', two('2', '5')], douVerify: silent }],
  ['… whose records count them', { looks: ['', two('2', '5', { verifyCount: 1 })], douVerify: silent }],
  [
    'a no to one that may be asked again',
    { looks: ['', two('2', '3')], douVerify: refused({ status: '3', exchangeIdJoin: 'HX1,HX2' }) },
  ],
  [
    '… which comes at the second try',
    {
      looks: ['', two('2', '1'), two('2', '3')],
      douVerify: refused({ status: '1', exchangeIdJoin: 'HX1,HX2' }),
      batchRetryVerify: refused(failure('3')),
    },
  ],
  [
    'one word for all',
    { looks: ['', two('2', '5')], douVerify: refused({ status: '5', exchangeIdJoin: 'HX1,HX2' }) },
  ],
])('of several vouchers only what is redeemed is handed out after %s', async (_, script) => {
  // All of these end in `endOf` with one record redeemed and none in status '1'. A '3' beside a
  // redeemed one doesn't hold back its goods. Where the records carry `verifyCount` these are
  // added up, otherwise the records themselves are counted: both give 1 of 2.
  answerBy(script);
  expect(await redeemTwo()).toMatchObject(onlyFirst);
  expect(unanswered).toEqual([]);
});

test('several vouchers that the platform refuses at the second try say why', async () => {
  const several = { status: '1', exchangeIdJoin: 'HX1,HX2' };
  answerBy({
    looks: ['', two('1', '1'), two('5', '5')],
    douVerify: refused(several),
    batchRetryVerify: refused({ status: '5', errorMsg: { unifiedMessage: '订单已关闭' } }),
  });
  // A no to several may not mean all, so the records are read once more. They show both as
  // refused, but know no reason; `retryVoucher` therefore puts the platform's failure and text in
  // place of the store's.
  expect(await redeemTwo()).toMatchObject({
    end: 'refused',
    failure: { status: '5', errorMsg: { unifiedMessage: '订单已关闭' } },
    info: '平台忙',
  });
  expect(unanswered).toEqual([]);
});

test('of several vouchers only those that are open are asked about again', async () => {
  answerBy({ looks: ['', two('2', '1')], douVerify: silent, batchRetryVerify: refused() });
  const pending = (await redeemTwo()) as Pending;
  // The failure goes on naming both records although only HX2 is open. `endOf` needs the full list
  // to see that one of two was redeemed.
  expect(pending).toMatchObject({ end: 'pending', failure: { exchangeIdJoin: 'HX1,HX2' } });
  expect(openIdsOf(pending)).toEqual(['HX2']);
  // The first look chooses what to ask about, the second is read after the refusal. That answer
  // names HX1, but the ids of the pending failure are kept, so the result is still measured
  // against both.
  answerBy({ looks: [two('2', '1'), two('2', '5')], batchRetryVerify: refused(failure('5')) });
  expect(await retryVoucher(pending, 1)).toMatchObject(onlyFirst);
  expect(unanswered).toEqual([]);
});

test('what was given up hands out only what was redeemed all the same', async () => {
  const several = { status: '1', exchangeIdJoin: 'HX1,HX2' };
  // Leaves both vouchers pending first and changes the records only afterwards, as if they had
  // been settled elsewhere in between.
  const leaveOpen = async (looks: Looks) => {
    answerBy({ looks: [''], douVerify: refused(several), batchRetryVerify: refused() });
    const pending = (await redeemTwo()) as Pending;
    answerBy({ looks });
    return pending;
  };
  const said = (data: typeof result | null) => ({ end: 'done' as const, info: '', data });
  const both = ['HX1', 'HX2'];
  // Two records were asked about and the answer names one, which is too few for `redeemedBy` to
  // take it for all. The records then show that HX1 is the one.
  expect(afterGivingUp(await leaveOpen([two('2', '4')]), both, said(result))).toMatchObject(onlyFirst);
  expect(afterGivingUp(await leaveOpen([two('2', '4')]), ['HX2'], said(null))).toMatchObject(onlyFirst);
  // With both cancelled nothing is left to hand out or to wait for, so the entry is closed and
  // null comes back.
  expect(afterGivingUp(await leaveOpen([two('4', '4')]), both, said(null))).toBeNull();
  expect(unanswered).toEqual([]);
  // Nobody can read which one it was.
  expect(afterGivingUp(await leaveOpen([null]), both, said(result))?.end).toBe('pending');
  // The answer proves that something was redeemed, so giving up can't close it as long as the
  // records are unreadable.
  expect(unanswered).toHaveLength(1);
});

test('of 22 vouchers 15 are 15', async () => {
  const records = Array.from({ length: 22 }, (_, at) => ({ id: `HX${at}`, status: at < 15 ? '2' : '5' }));
  answerBy({ looks: ['', records], douVerify: silent });
  const packs = [{ name: '牛奶', barCode: '1', taken: 110, left: 0 }];
  const outcome = await redeemVoucher({ ...voucher, code: 'DY1', verifyCount: 22, goods: packs });
  // `share` multiplies before it divides: 110 × 15 / 22 = 75 exactly. Taking 15 / 22 first would
  // work with a rounded number, and a result just beside 75 would be no integer, for which
  // `partOf` drops the goods.
  expect(outcome).toMatchObject({ sent: { verifyCount: 15, goods: [{ taken: 75 }] } });
});

test('of several vouchers of one code each has its own end', async () => {
  const several = { status: '1', exchangeIdJoin: 'HX1,HX2' };
  const leaveOpen = async () => {
    answerBy({ looks: [''], douVerify: refused(several), batchRetryVerify: refused() });
    await redeemTwo();
  };
  await leaveOpen();
  // The platform has just confirmed HX1 while HX2 is still open. It isn't marked as over, so that
  // its goods are told together with the end of the other.
  closeByRecord('HX1', true);
  expect(unanswered).toHaveLength(1);
  answerBy({ looks: [two('2', '5')] });
  expect(await earlierOutcome(voucher.platform, 'DY1')).toMatchObject(onlyFirst);
  expect(unanswered).toEqual([]);

  // The platform refuses both in one answer.
  answerBy({
    looks: ['', two('1', '1'), two('2', '5')],
    douVerify: refused(several),
    batchRetryVerify: refused(failure('5')),
  });
  expect(await redeemTwo()).toMatchObject(onlyFirst);

  // What the customer has given back isn't handed out with the other one, also after a restart.
  await leaveOpen();
  answerBy({ looks: [two('2', '2')] });
  // Both are redeemed, but HX2 has been settled by hand. It goes into `over` and is written down,
  // so after the restart only the goods of HX1 are due: 1 of 2.
  closeByRecord('HX2');
  readUnanswered();
  expect(await earlierOutcome(voucher.platform, 'DY1')).toMatchObject(onlyFirst);
  await leaveOpen();
  answerBy({ looks: [two('2', '4')] });
  // With HX1 over, only the cancelled HX2 is left. `standOf` reports it as undone, and the entry
  // goes although not all of its records were closed one by one.
  closeByRecord('HX1');
  expect(unanswered).toEqual([]);
});

test('of records that name no code the cashier says which is the voucher’s; it is no other’s then', async () => {
  const nameless = (id: string, status: string) => ({ id, status, certificateId: null });
  const records = [nameless('HX1', '1'), nameless('HX2', '2')];
  answerBy({ looks: ['', null], douVerify: silent });
  await redeem('DY1');
  await redeem('DY2');
  answerBy({ looks: [records] });
  const asked = earlierOutcome(voucher.platform, 'DY1');
  // The first answer says that the voucher is among the records. Then each is shown by itself:
  // 'confirm' passes over HX1, 'other' takes HX2.
  for (const answer of ['confirm', 'confirm', 'other'] as const)
    await vi.waitFor(() => answerBox(messageBoxes.at(-1)!.id, answer));
  expect(await asked).toMatchObject({ end: 'verified', result: { exchangeIdJoin: 'HX2' } });
  closeByRecord('HX2');
  // HX2 belongs to DY1 now and isn't counted for DY2. That leaves HX1 as the only nameless record
  // DY2 can have, which is why closing HX1 ends it below.
  expect(unanswered).toMatchObject([{ sent: { code: 'DY2' } }]);
  closeByRecord('HX1');
  expect(unanswered).toEqual([]);
});

test.each<[string, object[], ('confirm' | 'other')[], object | null]>([
  ['refused, beside another customer’s', two('5', '2'), ['other', 'confirm'], null],
  ['both open', two('1', '1'), ['other', 'other'], { failure: { exchangeIdJoin: 'HX1,HX2' } }],
  ['one of them redeemed', two('2', '5'), ['other', 'other'], onlyFirst],
])('where records name no code the cashier marks each that is his: %s', async (_, records, marks, end) => {
  answerBy({ looks: ['', null], douVerify: silent });
  await redeemTwo();
  // Without a certificate no record names the code, so two of them leave it to the cashier to
  // choose.
  answerBy({ looks: [records.map((record) => ({ ...record, certificateId: null }))] });
  const asked = earlierOutcome(voucher.platform, 'DY1');
  // Marks follow the order of the records, with 'other' for his own. In the first case he takes
  // only the refused HX1, so the code is free, and the redeemed HX2 of somebody else brings him no
  // goods.
  for (const answer of ['confirm', ...marks] as const)
    await vi.waitFor(() => answerBox(messageBoxes.at(-1)!.id, answer));
  const outcome = await asked;
  if (end) expect(outcome).toMatchObject(end);
  else expect(outcome).toBeNull();
});
