/*
 * Seven deals with the service cards of one member: four use a card or take a use back, and three
 * change the card itself, by a new number, a new owner or a refund. The uses share useOf, which
 * does its whole work in the press and looks the cards up afresh each time. The changes look for
 * the card in open already, and return null once it can't be found, unless a refund still waits
 * for its answer. What reached the store is counted in serviceUse for the uses and in serviceCard
 * for the changes.
 */
import { MEMBERS, SERVICES } from '@/backend/contract/classes';
import { SHOP } from '@/backend/store/example-shop/address';
import type { Db } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { clearUp, sendOnce, unansweredOf } from '@/services/sent-once';
import { numberOnce, transferOnce } from '@/view/service-cards/card-changes';
import { cardGivenBack, refundOnce } from '@/view/service-cards/card-refund';
import { findCards, nothingFound } from '@/view/service-cards/found-cards';
import { openCardRefund } from '@/view/service-cards/open-changes';
import { findTechnicians, openWriteOff } from '@/view/service-cards/open-write-off';
import { sendWriteOff, useOnce, useRefusal } from '@/view/service-cards/send-write-off';
import { oneUse } from '@/view/service-cards/write-off-amounts';
import type { Deal } from './deal';

/** A mother's cards: laundry for money, massages, and a year on the playground. */
const [LAUNDRY, MASSAGES, PLAYGROUND] = ['66000001', '66000002', '66000003'] as const;
const MOTHER = 'm80000011';
const FRIEND = 'm80000001';
const RESERVED = 'YY0002';

const memberOf = (id: string) => ask([MEMBERS, 'queryMsMemberByMemberId', id])!;
/**
 * Asks again at each call, so cards that were changed or passed on in the meantime show as they
 * are now.
 */
const found = () => findCards({ by: { member: memberOf(MOTHER) }, expired: false }, nothingFound())!;

/**
 * Here the text begins with the name of the table, followed by the condition.
 */
const count = (db: Db, sql: string, ...values: (string | number)[]) =>
  db
    .prepare(`select count(*) from ${sql}`)
    .pluck()
    .get(...values) as number;
/**
 * The store's id of a card is its number after card-, as in card-66000002. Only uses at till T1
 * count, and the amount must match exactly: one use of 2 is not two uses of 1.
 */
const used = (db: Db, serviceNo: string, amount: number) =>
  count(db, `serviceUse where tillCode = 'T1' and cardId = ? and amount = ?`, `card-${serviceNo}`, amount);

/**
 * Without uses, the quantity stays as the write-off opened with it.
 */
interface Use {
  no: string;
  uses?: number;
  revokes?: boolean;
  reserved?: string;
}

/** Opens the write-off, and presses Enter. Where it doesn't open any more, he presses "核对" beside the use that waits. */
const useOf =
  ({ no, uses, revokes = false, reserved }: Use) =>
  async () => {
    // What is left over in rules goes into the use that is sent, and onlyOfToday from it also into
    // the check before that.
    const { member, cards, reservations, ...rules } = found();
    const card = cards.find(({ serviceNo }) => serviceNo === no)!;
    const reservation = reservations.find(({ authCode }) => authCode === reserved) ?? null;
    const who = { card, member: member!, reservation };
    const known = findTechnicians(true);
    const opened = await openWriteOff({ ...who, revokes, thisShop: true, known });
    // Counts on at least one use without an answer; the first of them is sent to its end.
    if (!opened) return (await clearUp(useOnce, unansweredOf(useOnce)[0]!)).end;
    const { box } = opened.writeOff;
    // From a group of goods she gets one.
    if (box?.multipleList[0]) box.multipleList[0].checked = true;
    // With uses of 2 the quantity is twice oneUse, which booked looks for as amount 2. If uses is
    // undefined, the spread adds nothing.
    const writeOff = { ...opened.writeOff, ...(uses && { quantity: uses * oneUse }) };
    const use = { writeOff, ...rules };
    // A refusal is the result of the press, and then nothing is sent.
    return useRefusal(use, rules.onlyOfToday) ?? (await sendWriteOff(use)).end;
  };

export const deals: Record<string, Deal> = {
  'a use of a card': {
    once: useOnce,
    method: 'useServiceByNo',
    records: 'queryServiceCardLogByNo',
    open: (_, which) => useOf({ no: MASSAGES, uses: which === 'this' ? 1 : 2 }),
    booked: (db) => [used(db, MASSAGES, 1), used(db, MASSAGES, 2)],
  },
  'a use taken back': {
    once: useOnce,
    method: 'useServiceByNo',
    records: 'queryServiceCardLogByNo',
    open({ read }, which) {
      // What was used in another shop doesn't come back here.
      Object.assign(app.currentUser!, { officeId: SHOP.officeId });
      const use = ['10000', 'op-2001', '', 'touch', '', ''] as const;
      found();
      // She has had three today.
      if (read((db) => used(db, MASSAGES, 1)) < 3)
        for (let uses = 0; uses < 3; uses++) ask([SERVICES, 'useServiceByNo', MASSAGES, ...use]);
      return useOf({ no: MASSAGES, uses: which === 'this' ? 1 : 2, revokes: true });
    },
    // A use taken back is a row of its own with a negative amount, so taking back two is one row
    // of -2.
    booked: (db) => [used(db, MASSAGES, -1), used(db, MASSAGES, -2)],
  },
  'a use of a card that is good for some time': {
    once: useOnce,
    method: 'useServiceByNo',
    records: 'queryServiceCardLogByNo',
    open: (_, which) => useOf({ no: which === 'this' ? PLAYGROUND : MASSAGES }),
    // A use of the playground card is booked with amount 0, since that card is good for a time and
    // not for a number of uses.
    booked: (db) => [used(db, PLAYGROUND, 0), used(db, MASSAGES, 1)],
  },
  'a use that was reserved': {
    once: useOnce,
    method: 'useServiceAndPreserveByNo',
    records: 'queryServiceCardLogByNo',
    open(_, which) {
      if (which === 'other') return useOf({ no: MASSAGES });
      // Once the reservation is no longer listed there is nothing to press. The other variant uses
      // a card without any reservation.
      const isOpen = found().reservations.some(({ authCode }) => authCode === RESERVED);
      return isOpen ? useOf({ no: '66000004', reserved: RESERVED }) : null;
    },
    booked: (db) => [used(db, '66000004', 1), used(db, MASSAGES, 1)],
  },
  'a new number of a card': {
    once: numberOnce,
    method: 'updateServiceNo',
    records: 'queryUseServiceAndPreserve',
    open(_, which) {
      const { member, cards } = found();
      const [no, newNo] = which === 'this' ? [MASSAGES, 'NEW1'] : [LAUNDRY, 'NEW2'];
      // The card is sought by its old number, so after the change it isn't found and open returns
      // null.
      const card = cards.find(({ serviceNo }) => serviceNo === no);
      return card ? async () => (await sendOnce(numberOnce, { card, owner: member!, newNo })).end : null;
    },
    booked: (db) => [
      count(db, `serviceCard where serviceNo = 'NEW1'`),
      count(db, `serviceCard where serviceNo = 'NEW2'`),
    ],
  },
  'a card for somebody else': {
    once: transferOnce,
    method: 'transferServiceCard',
    records: 'queryUseServiceAndPreserve',
    open(_, which) {
      const { member, cards } = found();
      // Only the mother's cards are searched, so one that now belongs to the friend gives null.
      const card = cards.find(({ serviceNo }) => serviceNo === (which === 'this' ? MASSAGES : LAUNDRY));
      const to = memberOf(FRIEND);
      return card ? async () => (await sendOnce(transferOnce, { card, owner: member!, to })).end : null;
    },
    booked(db) {
      const passedOn = (no: string) =>
        count(db, 'serviceCard where memberId = ? and serviceNo = ?', FRIEND, no);
      return [passedOn(MASSAGES), passedOn(LAUNDRY)];
    },
  },
  'a card given back': {
    once: refundOnce,
    method: 'refundServiceCard',
    records: 'queryUseServiceAndPreserve',
    open(_, which) {
      const { member, cards } = found();
      const card = cards.find(({ serviceNo }) => serviceNo === (which === 'this' ? MASSAGES : LAUNDRY));
      // If the card is gone but a refund was left unanswered, the press finishes that refund. Null
      // means that neither is there.
      const [left] = unansweredOf(refundOnce);
      if (!card) return left ? async () => (await clearUp(refundOnce, left)).end : null;
      return async () => {
        // The refund is worked out at the press and not in open, so it starts from the card's
        // state at that moment. If something is missing, that is the result and nothing is sent.
        const refund = (await openCardRefund(card, member!, false))!;
        return cardGivenBack.missing(refund) ?? (await sendOnce(refundOnce, refund)).end;
      };
    },
    booked(db) {
      const refunds = (no: string) => count(db, `serviceCard where refundedBy <> '' and serviceNo = ?`, no);
      return [refunds(MASSAGES), refunds(LAUNDRY)];
    },
  },
};
