/*
 * Plays the hand-over of takings from the cashier's side against a till whose store calls can be
 * made to fail. A case begins a shift, opens a takings screen, types amounts into the draft and
 * presses the key, while helpers answer the boxes that come up. The outcome is then read from
 * outside the screen: the addresses opened, the calls the till recorded, the row in the store's
 * database and the arguments of the mocked printer. The variables till and opened are set anew
 * before each case, and a shift has to begin before a screen is opened.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { SHIFTS } from '@/backend/contract/classes';
import type { TakingsDetail } from '@/backend/contract/goods-shift-cycle-utils';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { useNavigation } from '@/core/screen/navigation';
import { printerPos } from '@/printing/print-entry';
import { yuan } from '@/services/money';
import { readUnanswered } from '@/services/sent-once';
import {
  type Fault,
  openCheckout,
  setParameters,
  waitForStore,
} from '@/view/collect/checkout/checkout-fixture';
import { newTakings, type Takings } from './takings';
import { takingsScreens } from './takings-screens';

// Vitest lifts this call above the imports, so modules that load the printing entry get the mock
// too.
vi.mock('@/printing/print-entry', () => ({ printerPos: vi.fn() }));

let till: ReturnType<typeof openCheckout>;
let opened: string[];

beforeEach(() => {
  till = openCheckout({}, true);
  opened = [];
  useNavigation(async (address) => opened.push(address));
  // The mock lives as long as the module; without clearing, vouchers of earlier cases would count
  // in toHaveBeenCalledTimes.
  vi.mocked(printerPos).mockClear();
});
afterEach(() => till.close());

const beginShift = () => ask([SHIFTS, 'initCurrentGoodsShiftCycle'])!;

function open(): Takings {
  beginShift();
  const takings = newTakings(takingsScreens.list);
  takings.open();
  return takings;
}

/** Presses the key and agrees to whatever is asked or told. Gives the texts. */
async function send(takings: Takings): Promise<string[]> {
  const told: string[] = [];
  // Not awaited yet: the sending stops at its boxes until they are answered, so waiting here would
  // hang.
  const sending = takings.submitDemand();
  for (let step = 0; step < 10; step++) {
    await nextTick();
    const box = messageBoxes.at(-1);
    if (!box) continue;
    // Title and text are joined because a successful hand-over from the list is told in the title
    // alone, a refusal in the text.
    told.push(box.title + box.text);
    answerBox(box.id, 'confirm');
  }
  await sending;
  return told;
}

/**
 * Looks the row up in the present draft each time, since choosing or reloading a slip can put
 * another draft in its place.
 */
const cashOf = ({ state }: Takings) => state.draft!.rows.find(({ payType }) => payType === 'cash')!;
const handOvers = (method = 'submitShiftCycleSettle') => till.calls.filter((call) => call === method).length;
const stored = (id: string) =>
  till.read((db) => {
    const { status, rowsJson } = db.prepare('select * from shiftCycle where id = ?').get(id) as Record<
      string,
      string
    >;
    const rows: TakingsDetail[] = JSON.parse(rowsJson ?? '[]');
    return { status, cash: rows.find(({ payType }) => payType === 'cash')?.payMoney };
  });

const silent = { queryOfficeGoodsShiftCycle: 'nothing' } as const;

// The number of presses is exact: before each press no screen may have been opened yet, and after
// the last one the checkout must be.
test.each<[string, Record<string, Fault>, presses: number]>([
  ['all is well', {}, 1],
  ['the store is out of reach', { submitShiftCycleSettle: 'unreachable' }, 3],
  ['it says nothing', { submitShiftCycleSettle: 'nothing' }, 3],
  ['its answer is lost, but its list tells', { submitShiftCycleSettle: 'answerLost' }, 1],
  ['its answer is lost, and its list is silent', { submitShiftCycleSettle: 'answerLost', ...silent }, 2],
  ['it is out of reach, and its list is silent', { submitShiftCycleSettle: 'unreachable', ...silent }, 3],
  ['it refuses once', { submitShiftCycleSettle: 'refused' }, 2],
])('one hand-over with one voucher when %s', async (_, faults, presses) => {
  const takings = open();
  const { id } = takings.state.slip!;
  cashOf(takings).payMoney = 123400;
  // Set after opening, so that the slips are there to work on even where the list is to be silent.
  Object.assign(till.faults, faults);
  for (let press = 1; press <= presses; press++) {
    expect(opened).toEqual([]);
    await send(takings);
    waitForStore();
  }
  expect(opened).toEqual(['/collect/index']);
  expect(handOvers()).toBe(1);
  expect(stored(id)).toMatchObject({ cash: 123400 });
  expect(printerPos).toHaveBeenCalledTimes(1);
  // Amounts are whole units of 1/10000 yuan: 123400 is printed as 12.34.
  expect(vi.mocked(printerPos).mock.calls[0]![0]).toMatchObject({ demandId: id, demandTotal: '12.34' });
});

test('a till that is killed at any moment: the slip is handed over once, and its voucher can be had', async () => {
  for (let steps = 0; steps < 8; steps++) {
    const before = open();
    const { id } = before.state.slip!;
    cashOf(before).payMoney = 5000;
    till.life.steps = steps;
    await send(before);

    till.life.steps = Number.POSITIVE_INFINITY;
    readUnanswered();
    waitForStore();
    // This new screen has no drafts in memory, as after a restart; what it knows comes from the
    // store and from what the till kept.
    const after = open();
    // Opening may choose another slip, so the one from before is looked up by its id.
    const place = after.state.slips!.findIndex((slip) => slip.id === id);
    after.showDemandDetail(place);
    // A press first looks for what was begun before.
    for (let press = 0; press < 3 && stored(id).status === '0'; press++) {
      // Typed again because the draft is loaded afresh; if an attempt is still waiting, send takes
      // the amounts frozen with it instead.
      cashOf(after).payMoney = 5000;
      await send(after);
    }
    expect(stored(id)).toMatchObject({ cash: 5000 });
    // A voucher may have been printed while sending; clearing makes the first call the reprint.
    vi.mocked(printerPos).mockClear();
    after.rePrintDemand();
    expect(vi.mocked(printerPos).mock.calls[0]![0]).toMatchObject({ demandId: id, demandTotal: '0.50' });
  }
});

test('a correction that failed its check again has arrived all the same; other slips keep what was typed', async () => {
  const takings = open();
  const running = takings.state.slip!.id;
  cashOf(takings).payMoney = 70000;
  const place = takings.state.slips!.findIndex(({ status }) => status === '3');
  takings.showDemandDetail(place);
  const { id } = takings.state.slip!;
  cashOf(takings).payMoney = 10000;
  till.faults.updateGoodsShiftCycle = 'answerLost';
  // One text only, because a correction goes out without the question that precedes a hand-over.
  expect(await send(takings)).toEqual(['缴款单已更新']);
  expect(handOvers('updateGoodsShiftCycle')).toBe(1);
  expect([takings.state.slip!.id, stored(id)]).toEqual([id, { status: '3', cash: 10000 }]);

  takings.search_demand_list();
  // A search chooses the first slip of the new list, whichever was shown before.
  expect(takings.state.slip!.id).toBe(takings.state.slips![0]!.id);
  takings.showDemandDetail(takings.state.slips!.findIndex((slip) => slip.id === running));
  // The draft was changed and its slip's status is the same, so draftOf keeps it through both
  // loads.
  expect(cashOf(takings).payMoney).toBe(70000);
});

test('after a long holiday the slip that is due stands open, though the list begins ten days back', () => {
  // The shift begins 20 days ago: outside the ten days of the list, but within the 365 that
  // slipsWithDue falls back to.
  vi.setSystemTime(Date.now() - 20 * 24 * 60 * 60 * 1000);
  const { id } = beginShift();
  vi.useRealTimers();
  app.initCycle = beginShift().id;
  expect(app.initCycle).toBe('NoApplyCylce');
  expect(open().state.slip!.id).toBe(id);
});

test('rows without a type are not sent; those without an amount are gone at the next attempt', async () => {
  const takings = open();
  takings.addDemandDetail();
  takings.addDemandDetail();
  // The first press added a row without a type; the second is refused while that row is there.
  expect(messageBoxes.at(-1)!.text).toBe('请先选择缴款类型！');
  answerBox(messageBoxes.at(-1)!.id, 'confirm');
  expect(await send(takings)).toEqual(['请选择缴款类型，缴款类型不能为空！']);
  expect((await send(takings)).at(-1)).toBe('提交缴款单成功');
});

test.each(['list', 'accountList', 'runningShift'] as const)(
  'a store that tells neither banks nor card terminals still gives the slips: %s',
  (kind) => {
    beginShift();
    Object.assign(till.faults, { queryBankInfo: 'unreachable', getPosMachine: 'unreachable' });
    const takings = newTakings(takingsScreens[kind]);
    takings.open();
    expect(takings.state.draft!.rows.length).toBeGreaterThan(1);
    // The set folds equal messages into one. It also shows that the missing bank isn't reported:
    // that text is for a store that answers with an empty list.
    expect(new Set(messageBoxes.map(({ text }) => text))).toEqual(new Set(['门店系统没有回应']));
  },
);

/** What is asked before a slip goes out; nothing is sent. */
async function questionFor(takings: Takings) {
  const sending = takings.submitDemand();
  await nextTick();
  const { id, options } = messageBoxes.at(-1)!;
  // Cancelling makes newAttempt give null, so nothing is sent and the same draft can be asked
  // about again.
  answerBox(id, 'cancel');
  await sending;
  return { facts: Object.fromEntries(options.facts!), cancelFirst: options.cancelFirst };
}

test('Enter hands over no shift that nobody has counted', async () => {
  setParameters({ 'pos.demand.autocount': 'true' });
  const takings = open();
  const { facts, cancelFirst } = await questionFor(takings);
  // Nothing is counted, but the total of 0 equals the known sales of 0, so confirming stays first.
  expect([facts, cancelFirst]).toEqual([expect.objectContaining({ cash: '0.00', 缴款合计: '0.00' }), false]);
  takings.state.draft!.salesTotal = 299.5 * yuan;
  expect((await questionFor(takings)).cancelFirst).toBe(true);
  // 299 of 299.5 yuan is still short, but a counted amount is enough to put confirming first
  // again.
  cashOf(takings).payMoney = 299 * yuan;
  expect((await questionFor(takings)).cancelFirst).toBe(false);

  // What makes up the total is read without scrolling.
  const last = takings.state.draft!.rows.at(-1)!;
  last.payMoney = yuan;
  // The first two facts are the totals; then rows with an amount come before empty ones, so the
  // last row moves up next to cash.
  expect(Object.keys((await questionFor(takings)).facts).slice(2, 4)).toEqual(['cash', last.payName]);

  setParameters({ 'demand.money.show': 'false' });
  const hidden = open();
  expect(Object.keys((await questionFor(hidden)).facts)).not.toContain('销售合计');
});

test('amounts that the store couldn’t tell are asked for once more with the hand-over; what was typed stays', async () => {
  // Cash stays the one way counted by hand; the others now depend on the amounts the store gives.
  for (const way of app.shopPayWays) if (way.type !== 'cash') way.ext5 = 'auto';
  setParameters({ 'demand.money.show': 'false', 'pos.demand.autocount': 'true' });
  till.faults.queryGoodsShiftCyclePayAmount = 'unreachable';
  const takings = open();
  const { draft } = takings.state;
  expect(draft!.untold).toContain('wxpay');
  cashOf(takings).payMoney = 5000;
  // The missing amounts are fetched before the question is put, so cancelling it is enough to see
  // them filled in.
  await questionFor(takings);
  expect([draft!.untold, cashOf(takings).payMoney]).toEqual([[], 5000]);
});

test('a slip waits for the pictures that are being added to it', async () => {
  const takings = open();
  // An empty path marks a picture that isn't ready, and refusal stops the slip for it.
  takings.state.draft!.added.push({ name: 'front.png', path: '', address: 'blob:front' });
  expect(await send(takings)).toEqual(['照片还在添加，请稍后再提交']);
  expect(handOvers()).toBe(0);
});

test('a shop with a single way of paying hands over its running shift', async () => {
  beginShift();
  // Leaves one row, which a screen with a list would refuse as too few; the running shift is
  // exempt from that check.
  app.shopPayWays = app.shopPayWays.filter(({ type }) => type === 'cash');
  const takings = newTakings(takingsScreens.runningShift);
  takings.open();
  cashOf(takings).payMoney = 5000;
  const { id } = takings.state.slip!;
  // Contained, not equal: without a list, the start of the next shift follows the title.
  expect((await send(takings)).at(-1)).toContain('提交缴款单成功');
  expect(stored(id)).toMatchObject({ cash: 5000 });
});
