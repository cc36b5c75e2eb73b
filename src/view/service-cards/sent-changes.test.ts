// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { MEMBERS, SERVICES } from '@/backend/contract/classes';
import { Reply } from '@/backend/store/answer';
import { app } from '@/core/application';
import { ask, silentStore } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { sendOnce, unanswered } from '@/services/sent-once';
import {
  type Fault,
  openCheckout,
  setParameters,
  waitForStore,
} from '@/view/collect/checkout/checkout-fixture';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import { numberOnce, transferOnce } from './card-changes';
import { refundOnce, refundPayList } from './card-refund';
import { finishWriteOff, resultOf, type SentUse } from './finish';
import { findCards, nothingFound } from './found-cards';
import { openCardRefund } from './open-changes';
import { findTechnicians, openWriteOff } from './open-write-off';
import { cancelPreserve, saveChange } from './reservations';
import { sendWriteOff } from './send-write-off';
import WriteOffDialog from './WriteOffDialog.vue';
import { oneUse } from './write-off-amounts';
import { useNotice } from './write-off-slip';

/**
 * Stands in for paper: the mocked `printerPos` pushes what would be printed onto this array.
 * vitest lifts `vi.mock` above the imports, which works here because the factory touches `slips`
 * only when something is printed, long after this line has run.
 */
const slips: Record<string, unknown>[] = [];
vi.mock('@/printing/print-entry', () => ({
  printerPos: (slip: Record<string, unknown>) => slips.push(slip),
}));

/**
 * Tests that need other answers from the store close this till and put a new one in its place, so
 * helpers read the variable at the time of the call.
 */
let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  // Emptied in place, because the mocked printer goes on pushing onto this same array.
  slips.length = 0;
  till = openCheckout();
});
// Closes whichever till the variable holds by then; a test that replaces the till has to close the
// first one itself.
afterEach(() => till.close());

/** A mother's card with seven baby massages left. */
const CARD = '66000002';
const MOTHER = 'm80000011';
const MOTHER_MOBILE = '13900000011';
const FRIEND = 'm80000001';

/** The store doesn't tell her cards at the first look, nor the uses of one. */
const noLook = { queryUseServiceAndPreserve: 'unreachable', queryServiceCardLogByNo: 'refused' };

/**
 * Searches anew at each call, so it has to run while the store still answers. The assertions let a
 * test fail at once when the card isn't among those found.
 */
const found = () => {
  const { member, cards } = findCards({ by: { text: CARD }, expired: false }, nothingFound())!;
  return { member: member!, card: cards.find(({ serviceNo }) => serviceNo === CARD)! };
};

/**
 * `known` asks the store for technicians as soon as this is called. Tests that count calls, or
 * that need the answer of the first till, therefore call for it before they change anything.
 */
const wanted = () => ({
  ...found(),
  reservation: null,
  revokes: false,
  thisShop: true,
  known: findTechnicians(false),
});

/**
 * Goes through `openWriteOff` and then replaces the proposed quantity: `useOf(2)` gives 2 × 10000
 * = 20000, which is two uses.
 */
async function useOf(uses = 1): Promise<SentUse> {
  const opened = await openWriteOff(wanted());
  return {
    writeOff: { ...opened!.writeOff, quantity: uses * oneUse, copies: 1 },
    halves: false,
    notifies: false,
  };
}

/** Each change is opened as on the screen, and returns a press that says how it ends. */
const changes = {
  // The use is opened once, and the returned press sends that same object again, just as a cashier
  // who presses the button a second time in an open dialog.
  async useServiceByNo() {
    const use = await useOf();
    return async () => (await sendWriteOff(use)).end;
  },
  async transferServiceCard() {
    const to = ask([MEMBERS, 'queryMsMemberByMemberId', FRIEND])!;
    const { card, member: owner } = found();
    return async () => (await sendOnce(transferOnce, { card, owner, to })).end;
  },
  async refundServiceCard() {
    const { card, member } = found();
    const refund = (await openCardRefund(card, member, false))!;
    return async () => (await sendOnce(refundOnce, refund)).end;
  },
};

/** The uses left on the card, its owner, and the refunds of the shift. */
const books = () =>
  till.read((db) => [
    db.prepare('select balance from serviceCard where serviceNo = ?').pluck().get(CARD),
    db.prepare('select memberId from serviceCard where serviceNo = ?').pluck().get(CARD),
    db.prepare(`select count(*) from sale where kind = 'serviceRefund'`).pluck().get(),
  ]);

/**
 * The card starts with 7 uses and belongs to MOTHER. A use leaves 6, a transfer changes the owner
 * and keeps the 7, and a refund adds one sale while balance and owner stay as they were. A change
 * done twice would show here as 5 uses or 2 refunds.
 */
const after = {
  useServiceByNo: [6, MOTHER, 0],
  transferServiceCard: [7, FRIEND, 0],
  refundServiceCard: [7, MOTHER, 1],
};

/** Where the till can't tell what became of a change, the cashier says so after reading the store's list. */
async function saying<End>(says: 'confirm' | 'other', press: Promise<End>): Promise<End> {
  // The press is already running when it is handed in. Waiting for a timer lets it get as far as
  // its question; looked for any earlier, the box might not be there yet, and a press whose
  // question stays unanswered wouldn't end. Where no box has opened, the press simply ends by
  // itself.
  await new Promise((resolve) => setTimeout(resolve));
  const box = messageBoxes.at(-1);
  if (box) answerBox(box.id, says);
  return press;
}

// Three changes with five faults make fifteen cases. The last list holds the end of each press in
// turn and so also says how often to press: `unreachable` takes three, which end as unknown,
// missing and done.
test.each(
  (['useServiceByNo', 'transferServiceCard', 'refundServiceCard'] as const).flatMap((change) =>
    (
      [
        ['is answered', {}, ['done']],
        ['is refused', { [change]: 'refused' }, ['refused', 'done']],
        ['never arrives', { [change]: 'unreachable' }, ['unknown', 'missing', 'done']],
        [
          'isn’t answered',
          { [change]: 'answerLost' },
          // A card that is gone may have been paid out elsewhere.
          change === 'refundServiceCard' ? ['unknown', 'done'] : ['done'],
        ],
        ['isn’t answered, nor what became of it', { [change]: 'answerLost', ...noLook }, ['unknown', 'done']],
      ] as [string, Record<string, Fault>, string[]][]
    ).map(([what, faults, ends]) => [change, what, faults, ends] as const),
  ),
)('%s that %s is done once', async (change, _, faults, ends) => {
  // Opened before the faults are set, so that they hit the sending and what follows it. `noLook`
  // would otherwise already spoil the search for the card in `found()`.
  const press = await changes[change]();
  Object.assign(till.faults, faults);
  const told: string[] = [];
  while (told.length < ends.length) {
    told.push(await saying('other', press()));
    waitForStore();
  }
  // The books prove that the change took place once, however many presses it took, and the empty
  // `unanswered` that no change is still waiting to be settled.
  expect([told, books(), unanswered]).toEqual([ends, after[change], []]);
});

test.each([
  ['says no more than that it is done', 'bare', ['done']],
  ['isn’t heard', 'answerLost', ['unknown', 'done']],
] as const)(
  'a store that keeps refunded cards among the expired ones and %s pays out once',
  async (_, fault, ends) => {
    const press = await changes.refundServiceCard();
    // Kept from before the refund, while the search still finds it, to be handed out below as an
    // expired card.
    const { card } = found();
    const connection = bridge();
    useBridge({
      ...connection,
      // Passes each call on and alters one answer: the query for cards whose third argument is
      // `expire` gets the card added to its list. If that query has no answer, parsing the empty
      // text throws instead of making one up.
      callSync(className, method, args, submission) {
        const answer = connection.callSync(className, method, args, submission);
        if (method !== 'queryUseServiceAndPreserve' || args[2] !== 'expire') return answer;
        const reply = JSON.parse(answer ?? '');
        return JSON.stringify({ ...reply, data: { ...reply.data, serviceExpCards: [card] } });
      },
    });
    till.faults.refundServiceCard = fault;
    const told: string[] = [];
    while (told.length < ends.length) {
      told.push(await saying('other', press()));
      waitForStore();
    }
    expect([told, books()]).toEqual([ends, after.refundServiceCard]);
    // With `answerLost` the second press ends as done although the store has had a single
    // `refundServiceCard`: the first one is recognised, not sent again.
    expect(till.calls.filter((call) => call === 'refundServiceCard')).toHaveLength(1);
  },
);

test('what the store says to a new number reaches the cashier, without a further question', async () => {
  till.close();
  till = openCheckout({ updateServiceNo: () => new Reply(null, { info: '请在卡面贴上新卡号' }) });
  const { card, member: owner } = found();
  // Forgets the search made by `found()`, so that the list below shows what `sendOnce` itself
  // asks: the change, and no look at the card afterwards.
  till.calls.length = 0;
  const end = await sendOnce(numberOnce, { card, owner, newNo: '66000022' });
  expect(end).toMatchObject({ end: 'done', info: '请在卡面贴上新卡号' });
  expect(till.calls).toEqual(['updateServiceNo']);
});

test('a use of another till isn’t taken for that which never arrived', async () => {
  const use = await useOf();
  till.faults.useServiceByNo = 'unreachable';
  expect((await sendWriteOff(use)).end).toBe('unknown');
  waitForStore();
  // Goes straight to the store, past `sendWriteOff`, as the use of another till would: one use,
  // written as 10000, under an operation number of its own. It takes the card from 7 to 6.
  ask([SERVICES, 'useServiceByNo', CARD, '10000', 'op-2003', '', 'touch', '', '']);
  expect((await saying('confirm', sendWriteOff(use))).end).toBe('refused');
  expect((await sendWriteOff(use)).end).toBe('done');
  // 7 less the other till's use and less the one that was done at the last press. The press that
  // ended as refused took nothing.
  expect(books()[0]).toBe(5);
});

test('a late use is told by its own slip, whatever is pressed then', async () => {
  // The store carries this use out, but too late for the press that sent it.
  till.faults.useServiceByNo = 'late';
  expect((await sendWriteOff(await useOf(2))).end).toBe('unknown');
  const end = await sendWriteOff(await useOf(1));
  // The second press asks for one use, yet what it reports and prints is the earlier one of two
  // uses. It takes nothing itself: 7 − 2 leaves 5, where a further use would leave 4.
  expect(end).toMatchObject({ end: 'earlier', info: expect.stringContaining('2次') });
  expect(slips).toMatchObject([{ serviceAmount: '2次', serviceAmountBalance: '5次' }]);
  expect(books()[0]).toBe(5);
});

test('what the store leaves out of its answer stands on the slip all the same', async () => {
  till.close();
  // The answer has no balance and no name for the card, so the 6 on the slip has to come from the
  // till's own figures: 7 less the one use.
  till = openCheckout({ useServiceByNo: () => ({ serviceNo: CARD, cardName: null, msName: '林芳' }) });
  const end = await sendWriteOff(await useOf());
  if (end.end === 'done') finishWriteOff(end.sent, end.data);
  const told = { serviceName: '婴儿抚触十次卡', serviceAmountBalance: '6次', memberName: '--' };
  expect(slips).toMatchObject([told]);
});

test.each([
  ['has no technicians of its own', () => []],
  [
    'isn’t told its technicians',
    () => {
      throw new Error('库存服务忙');
    },
  ],
])('a shop that %s is served by those who are known', async (_, ofThisShop) => {
  // Asked of the first till, since the next one answers `queryServiceUser` with an empty list or
  // an error.
  const known = findTechnicians(false);
  till.close();
  till = openCheckout({ queryServiceUser: ofThisShop });
  const opened = await openWriteOff({ ...wanted(), known });
  // Even the failed question opens no message box. `thisShop` comes back false although `wanted()`
  // asks for true, which tells the dialog whose list it shows.
  expect(messageBoxes).toEqual([]);
  expect(opened?.technicians).toMatchObject({ thisShop: false, list: { length: 4 } });
  expect(opened?.writeOff.technician?.no).toBe('2001');
});

test('cash pays a card back, though the shop doesn’t mark it as it marks its other ways', () => {
  setParameters({ serviceCardRefundType: 'cash,wxpay,unionpay' });
  app.shopPayWays = [
    payWay('cash'),
    payWay('wxpay', { onlineType: 'online' }),
    payWay('unionpay', { onlineType: 'offOnline' }),
  ];
  // `wxpay` drops out although the parameter allows it, because it is marked `online`. Cash stays
  // without any mark being set for it here.
  expect(refundPayList().map(({ key }) => key)).toEqual(['cash', 'unionpay']);
});

test('a reservation that is over isn’t cancelled, in whatever form its day has come', async () => {
  till.close();
  // Slashes and a time of day, where the till expects `2027-01-05`; `findCards` has to bring the
  // day into that form before it is compared.
  const served = { id: 'p1', status: '40', preserveDate: '2027/01/05 00:00:00' };
  till = openCheckout({ queryUseServiceAndPreserve: () => ({ preserves: [served] }) });
  const { reservations } = findCards({ by: { text: 'YY0009' }, expired: false }, nothingFound())!;
  expect(reservations[0]?.preserveDate).toBe('2027-01-05');
  expect(await cancelPreserve(reservations[0]!)).toBe(false);
  expect(till.calls).not.toContain('canclePreserve');
});

test('a silent store is asked once before a card is used, and says so', async () => {
  // Made before the fault is set and the calls are cleared, because `wanted()` asks the store
  // questions of its own.
  const use = wanted();
  till.faults.checkCardTypeUseTimeFlag = 'answerLost';
  till.calls.length = 0;
  await expect(openWriteOff(use)).rejects.toMatchObject({ message: silentStore, type: 'warning' });
  expect(till.calls).toEqual(['checkCardTypeUseTimeFlag']);
});

test('her time is changed once the store agrees, and not by an answer that only comes', () => {
  const { reservations } = findCards({ by: { text: MOTHER_MOBILE }, expired: false }, nothingFound())!;
  expect(saveChange(reservations[0]!).end).toBe('done');
  till.close();
  // This store answers with a bare `true`, which doesn't say that it agreed, so the same change
  // now ends as unknown.
  till = openCheckout({ saveChange: () => true });
  expect(saveChange(reservations[0]!).end).toBe('unknown');
});

test('more than there is on a card of money stays as it was typed', async () => {
  const { member, cards } = findCards({ by: { text: '66000001' }, expired: false }, nothingFound())!;
  const [card] = cards;
  const opened = await openWriteOff({ ...wanted(), card: card!, member: member! });
  const rules = { halves: false, onlyOfToday: false, notifies: false };
  const dialog = createApp(WriteOffDialog, { opened, rules, followsSale: false });
  dialog.mount(document.body.appendChild(document.createElement('div')));
  const amount = document.querySelector<HTMLInputElement>('.money')!;
  amount.value = '500';
  // Setting `value` from code fires no event, so Vue hears of the amount through this one. The
  // page is redrawn a tick later.
  amount.dispatchEvent(new Event('input'));
  await nextTick();
  // The card holds 480.00. The 500 isn't cut down to that, and the balance shown goes below zero
  // to −20.00, so the cashier sees the mistake.
  expect([...document.querySelectorAll('dd')].map(({ textContent }) => textContent)).toEqual([
    '500.00',
    '-20.00',
  ]);
  dialog.unmount();
});

test('a member reads the whole amount on her phone', async () => {
  const { writeOff } = await useOf();
  // Turns the card of uses into one of money. Since `oneUse` equals `yuan`, 25 × `oneUse` reads as
  // 25.00 yuan.
  const ofMoney = { ...writeOff, card: { ...writeOff.card, cardPayType: 'M' }, quantity: 25 * oneUse };
  expect(useNotice(ofMoney, resultOf(ofMoney), false).rechargeInfo).toBe('25.00元（核销）');
});
