/*
 * Checks the dates of the example documents at the worst moment, shortly after midnight, when a
 * fixed time of day would still lie ahead. It sets the clock, fills a new shop, calls the
 * functions that write past documents and then searches sales and outside orders for dates that
 * don't fit.
 */
import { rmSync } from 'node:fs';
import dayjs from 'dayjs';
import { afterEach, expect, test, vi } from 'vitest';
import { all, openDatabase } from '../database';
import { newShopFolder } from '../testing/new-shop';
import { fetchCardOrders } from './card-orders';
import { fillExampleShop } from './fill';
import { fetchMembershipSales } from './memberships';
import { addLeftRepayments, fetchCreditSales } from './past-credit';
import { fetchPastDeliveries } from './past-deliveries';
import { fetchPastSales } from './past-sales';
import { addPastShifts } from './past-shifts';
import { addLeftPayments, addPastTopUps } from './past-top-ups';
import { fetchOrders } from './pre-sales';
import { addDoorOrders, addSelfPaidSales } from './self-paid-sales';
import { fetchServiceSales } from './service-sales';

// Runs after a failed test too, so the fixed clock doesn't reach later ones.
afterEach(() => {
  vi.useRealTimers();
});

test('seconds after midnight no document lies ahead, and what was ordered today is of today', () => {
  const now = dayjs().startOf('day').add(40, 'second');
  // Only `Date` is replaced; timers go on running as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: now.toDate() });
  const folder = newShopFolder();
  const db = openDatabase(folder, fillExampleShop);
  const shop = { db, tillCode: 'T1', operatorId: 'op-1001' } as Parameters<typeof fetchOrders>[0];
  for (const fetch of [
    fetchCreditSales,
    fetchMembershipSales,
    fetchPastDeliveries,
    fetchPastSales,
    fetchServiceSales,
    addPastTopUps,
    addDoorOrders,
    addSelfPaidSales,
  ])
    fetch(db);
  for (const fetch of [addLeftRepayments, addLeftPayments, fetchCardOrders, fetchOrders]) fetch(shop);
  addPastShifts(db, 'T1');

  const [time, day] = [now.format('YYYY-MM-DD HH:mm:ss'), now.format('YYYY-MM-DD')];
  const dated = 'select salesNo, salesDate from sale union select salesNo, salesDate from outsideOrder';
  // The dates compare correctly as text, since the format goes from year to second with leading
  // zeros.
  expect(all(db, `select * from (${dated}) where salesDate > ?`, time)).toEqual([]);
  expect(all(db, `select salesNo from sale where kind = 'preSales' and salesDate < ?`, day)).toEqual([]);
  db.close();
  rmSync(folder, { recursive: true });
});
