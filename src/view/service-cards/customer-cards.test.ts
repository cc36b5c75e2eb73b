// @vitest-environment happy-dom

import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { SERVICES } from '@/backend/contract/classes';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { passingNotice, tellInPassing } from '@/core/screen/passing-notice';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { newCustomerCards, noOwner } from './customer-cards';
import { heldFor } from './fitting-cards';

/**
 * Opened anew for each test. A test that needs other answers closes it and puts its own here,
 * which afterEach then closes.
 */
let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
});
afterEach(() => till.close());

const MOTHER = '13900000011';
const FRIEND = '13900000001';

/**
 * Cuts the numbers short: 66000003 is shown as 3.
 */
const shown = ({ cards }: ReturnType<typeof newCustomerCards>) =>
  cards.value.map(({ serviceNo }) => Number(serviceNo) - 66000000);

test('what is scanned or typed says which of her cards are shown, and which one is used', () => {
  const customer = newCustomerCards(null);
  // Gives the cards shown and the chosen one. With none chosen the second would be NaN.
  const found = (text: string) => {
    customer.find({ text });
    return [shown(customer), Number(customer.chosen()?.card.serviceNo) - 66000000];
  };
  const usable = [1, 2, 3, 4, 6, 7];
  // A mobile number names no card, so the first in the list is the chosen one.
  expect(found(MOTHER)).toEqual([usable, 1]);
  expect(found('66000003')).toEqual([usable, 3]);
  // A card that is over, and then one that isn't.
  expect(found('66000005')).toEqual([[5], 5]);
  // Card 5 had led to the list of cards that are over; this search goes back to the usable ones by
  // itself.
  expect(found('66000002')).toEqual([usable, 2]);
  // The code of a reservation leaves only the cards that fit it. Choosing that reservation again
  // below lets it go, and all of them return.
  expect(found('YY0002')).toEqual([[4], 4]);
  customer.chooseReservation(customer.reservation.value!);
  expect(shown(customer)).toEqual(usable);
});

test('a card of the other list can be chosen, as long as nobody else is typed or was looked for in vain', () => {
  const customer = newCustomerCards(null);
  customer.find({ text: MOTHER });
  customer.turnList();
  expect(customer.chosen()).toMatchObject({ card: { serviceNo: '66000005' }, member: { mobile: MOTHER } });
  // Typed but not searched: the text differs from what was sought, so no card may be used.
  customer.state.text = FRIEND;
  expect(customer.chosen()).toBeNull();
  // The fault strikes one search only; the same search further down is answered.
  till.faults.queryUseServiceAndPreserve = 'unreachable';
  expect(customer.find({ text: FRIEND })).toBe(false);
  // The friend's search failed, so the mother's card still stands there, but it can't be chosen
  // under the friend's number.
  expect([shown(customer), customer.chosen()]).toEqual([[5], null]);
  customer.find({ text: FRIEND });
  expect(customer.found.value.member?.mobile).toBe(FRIEND);
});

test('the cards of a sale stand alone, also when the store answers late, until her cards are read anew', () => {
  const customer = newCustomerCards({ mobile: MOTHER, salesNo: 'FWD0002' });
  // A search without an answer must not use up the sale: the next one still filters by it and
  // shows card 2 alone.
  till.faults.queryUseServiceAndPreserve = 'unreachable';
  customer.find({ text: MOTHER });
  expect(shown(customer)).toEqual([]);
  customer.find({ text: MOTHER });
  expect(shown(customer)).toEqual([2]);
  // The sale was used up by the search that succeeded, so this load filters nothing.
  customer.reload();
  expect(shown(customer)).toHaveLength(6);
});

test('a scanned card that got another number leads to all her cards, as no one finds it by the old one', () => {
  const customer = newCustomerCards(null);
  customer.find({ text: '66000003' });
  // Changes the number behind the screen's back, so the screen still holds the old one when
  // reloadAll compares it with the text.
  ask([SERVICES, 'updateServiceNo', '66000033', '66000003']);
  customer.reloadAll();
  expect([shown(customer), customer.state.text]).toEqual([[1, 2, 4, 6, 7, 33], '']);
  // The card is remembered by its id, so it stays chosen under its new number.
  expect(customer.chosen()?.card.serviceNo).toBe('66000033');
});

test('a card that its last use has ended stays on the screen, and the success of that use is what is told', () => {
  const customer = newCustomerCards(null);
  customer.find({ text: '66000002' });
  // Stands for the message of the use that ended the card. Only find warns of an expired card, so
  // reload must leave this text alone.
  tellInPassing('核销成功');
  const shop = openSqlite(join(till.folder, 'store.db'));
  shop.exec(`update serviceCard set expireTime = '2020-01-01 00:00:00' where serviceNo = '66000002'`);
  shop.close();
  customer.reload();
  expect([shown(customer), passingNotice.value]).toEqual([[2, 5], '核销成功']);
});

test('a chosen reservation says nothing about cards of the other list', () => {
  const customer = newCustomerCards(null);
  customer.find({ text: 'YY0002' });
  expect(customer.reservation.value).not.toBeNull();
  // Turning the list clears the reservation before the cards are loaded by member.
  customer.turnList();
  expect(customer.reservation.value).toBeNull();
});

test('a reservation that is over is chosen by hand alone, and nothing is held for it', () => {
  // The amount held is not 0, so the 0 expected below can only come from the reservation being
  // over.
  const served = {
    id: 'p1',
    authCode: 'YY0009',
    status: '40',
    serviceCardDefId: 'c1',
    holdingAmount: 450_000,
  };
  till.close();
  till = openCheckout({ queryUseServiceAndPreserve: () => ({ preserves: [served] }) });
  const customer = newCustomerCards(null);
  customer.find({ text: 'YY0009' });
  expect(customer.reservation.value).toBeNull();
  customer.chooseReservation(customer.found.value.reservations[0]!);
  expect(heldFor(customer.reservation.value)).toBe(0);
  // Loading again picks only reservations that aren't over, so the choice made by hand is lost.
  customer.reload();
  expect(customer.reservation.value).toBeNull();
});

test('a card whose owner nobody names is shown, and the cashier learns what is missing', () => {
  // Without a member in the answer the card is listed, but chosen() gives null and the warning is
  // told.
  const card = { id: 'c1', serviceNo: '66000001', memberId: '' };
  till.close();
  till = openCheckout({ queryUseServiceAndPreserve: () => ({ serviceCards: [card] }) });
  const customer = newCustomerCards(null);
  customer.find({ text: '66000001' });
  expect([shown(customer), customer.chosen(), passingNotice.value]).toEqual([[1], null, noOwner]);
});
