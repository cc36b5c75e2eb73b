/*
 * Two deals with the cash of the till: handing over the takings of a shift, and paying cash in at
 * the bank. The first writes its own shifts into the store, fills in the cash in open and submits
 * it in the press. The second does everything in the press and asks for an earlier deposit before
 * it makes a new one. Both are counted by what the store holds afterwards.
 */
import { join } from 'node:path';
import { GLOBAL } from '@/backend/contract/classes';
import { type Db, openSqlite } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { useNavigation } from '@/core/screen/navigation';
import { yuan } from '@/services/money';
import { cashOnce, countCash, earlierDeposit, newDeposit, saveDeposit } from '@/view/takings/cash-deposit';
import { slipOnce } from '@/view/takings/send-slip';
import { newTakings } from '@/view/takings/takings';
import { takingsScreens } from '@/view/takings/takings-screens';
import type { Deal, Shop } from './deal';

const slips = { this: 'S1', other: 'S2' };
/** Whole hundreds go to the bank. */
const amount = { this: '1200.00', other: '800.00' };
/**
 * Of 1234.56 counted, 1200.00 goes to the bank and 34.56 stays; 800 is whole hundreds already and
 * goes in full.
 */
const cash = { this: 1234.56 * yuan, other: 800 * yuan };

/** Two shifts whose takings are still to be handed over. */
function addShifts({ folder }: Shop): void {
  // A connection of its own to the shop's store, closed again below. A shift that exists is
  // ignored by the insert, so opening the deal again doesn't wipe what was handed over.
  const db = openSqlite(join(folder, 'store.db'));
  const begin = new Date().toISOString().slice(0, 10);
  for (const id of Object.values(slips))
    db.prepare(
      `insert or ignore into shiftCycle (id, machineId, cashierId, beginTime) values (?, ?, ?, ?)`,
    ).run(id, 'T1', 'op-1001', `${begin} 00:00:00`);
  db.close();
}

const count = (db: Db, sql: string, value: string | number) => db.prepare(sql).pluck().get(value) as number;

export const deals: Record<string, Deal> = {
  'takings handed over': {
    once: slipOnce,
    method: 'submitShiftCycleSettle',
    records: 'queryGoodsShiftCycleDetail',
    isDoneByWord: true,
    open(shop, which) {
      addShifts(shop);
      const takings = newTakings(takingsScreens.list);
      takings.open();
      takings.showDemandDetail(takings.state.slips!.findIndex(({ id }) => id === slips[which]));
      // Only a slip with status 0 can still be submitted here.
      if (takings.state.slip!.status !== '0') return null;
      const row = takings.state.draft!.rows.find(({ payType }) => payType === 'cash')!;
      row.payMoney = cash[which];
      return async () => {
        let opened = '';
        // Stands in for the real navigation and notes the address. Submitting counts as done only
        // if it led to another screen; otherwise the result is empty.
        useNavigation(async (address) => {
          opened = address;
        });
        await takings.submitDemand();
        return opened && 'done';
      };
    },
    booked: (db) => {
      // The shifts are there from addShifts on, so their mere presence proves nothing; rowsJson is
      // filled only for those handed over.
      const isThere = 'select count(*) from shiftCycle where id = ? and rowsJson is not null';
      return [count(db, isThere, slips.this), count(db, isThere, slips.other)];
    },
  },
  'cash for the bank': {
    once: cashOnce,
    method: 'submitShopCashLog',
    records: 'getLastShopCashLog',
    isDoneByWord: true,
    open: (_, which) => async () => {
      // The carrier's password is checked with the shop's own keys.
      app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
      const earlier = await earlierDeposit();
      // An earlier deposit ends the press without a new one. It is done if its text names this
      // variant's amount and reports success, and told in the other cases.
      if (earlier)
        return earlier.text.includes(`${amount[which]}`) && /办理成功/.test(earlier.text) ? 'done' : 'told';
      const deposit = newDeposit([{ id: 'bank-2' }]);
      countCash(deposit, cash[which]);
      const depositor = { id: 'op-2001', name: '孙丽', loginName: '2001' };
      const { end } = await saveDeposit(Object.assign(deposit, { depositor, password: '123456' }));
      return end === 'saved' ? 'done' : end;
    },
    booked: (db) => {
      const isThere = 'select count(*) from cashLog where cashMoney = ?';
      // The store is searched for the cash that was counted, 1234.56 and not the 1200.00 for the
      // bank.
      return [count(db, isThere, cash.this), count(db, isThere, cash.other)];
    },
  },
};
