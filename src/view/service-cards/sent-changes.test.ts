// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { MEMBERS } from '@/backend/store/testing/own-store';
import { ask } from '@/core/calls/backend';
import { sendOnce } from '@/services/sent-once-old';
import { type Fault, openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { transferServiceCard } from './card-changes';
import { cardGivenBack, openRefunds } from './card-refund';
import { findCards, nothingFound } from './found-cards';
import { openCardRefund } from './open-changes';
import { openWriteOff } from './open-write-off';
import { giveUpWriteOff, sendWriteOff } from './send-write-off';

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
});
afterEach(() => till.close());

/** A mother's card with seven baby massages left. */
const CARD = '66000002';
const MOTHER = 'm80000011';
const FRIEND = 'm80000001';

/** The first look at her cards comes to nothing, or at the uses of one. */
const noLook = { queryUseServiceAndPreserve: 'unreachable', queryServiceCardLogByNo: 'unreachable' };

const found = () => {
  const { member, cards } = findCards({ by: { text: CARD }, expired: false }, nothingFound())!;
  return { member: member!, card: cards.find(({ serviceNo }) => serviceNo === CARD)! };
};

const writeOff = async () => {
  const opened = await openWriteOff({ ...found(), reservation: null, revokes: false, thisShop: true });
  return opened!.writeOff;
};

/** Each opens as the screen does; a press says whether it is done. */
const changes = {
  async useServiceByNo() {
    const use = await writeOff();
    return () => sendWriteOff(use).end === 'done';
  },
  async transferServiceCard() {
    const to = ask([MEMBERS, 'queryMsMemberByMemberId', FRIEND])!;
    const { card } = found();
    return () => transferServiceCard({ card, to }).end === 'done';
  },
  async refundServiceCard() {
    const { card, member } = found();
    const refund = (await openCardRefund(card, member, false))!;
    return () => sendOnce(cardGivenBack.once(refund), refund).end === 'done';
  },
};

/** Uses that are left, her owner, and the refunds of the shift. */
const books = () =>
  till.read((db) => [
    db.prepare('select balance from serviceCard where serviceNo = ?').pluck().get(CARD),
    db.prepare('select memberId from serviceCard where serviceNo = ?').pluck().get(CARD),
    db.prepare(`select count(*) from sale where kind = 'serviceRefund'`).pluck().get(),
  ]);

const after = {
  useServiceByNo: [6, MOTHER, 0],
  transferServiceCard: [7, FRIEND, 0],
  refundServiceCard: [7, MOTHER, 1],
};

test.each(
  (['useServiceByNo', 'transferServiceCard', 'refundServiceCard'] as const).flatMap((change) =>
    (
      [
        ['is answered', {}, 1],
        ['is refused', { [change]: 'refused' }, 2],
        ['never arrives', { [change]: 'unreachable' }, 2],
        ['isn’t answered', { [change]: 'answerLost' }, 1],
        ['isn’t answered, nor what became of it', { [change]: 'answerLost', ...noLook }, 2],
      ] as [string, Record<string, Fault>, number][]
    ).map(([what, faults, presses]) => [change, what, faults, presses] as const),
  ),
)('%s that %s is done once', async (change, _, faults, presses) => {
  const press = await changes[change]();
  Object.assign(till.faults, faults);
  for (let before = 1; before < presses; before++) expect(press()).toBe(false);
  expect(press()).toBe(true);
  expect([books(), openRefunds()]).toEqual([after[change], []]);
});

test('what was given up isn’t taken for the use of another till', async () => {
  const use = await writeOff();
  till.faults.useServiceByNo = 'unreachable';
  expect(sendWriteOff(use)).toMatchObject({ end: 'undone', isMissing: true });
  expect(giveUpWriteOff(use)).toBeNull();
  ask(['com.qom.pos.service.ServiceUtils', 'useServiceByNo', CARD, '10000', 'op-2001', '', 'touch', '', '']);
  expect(sendWriteOff(use).end).toBe('done');
  expect(books()[0]).toBe(5);
});
