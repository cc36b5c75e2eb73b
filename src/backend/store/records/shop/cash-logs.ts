/** Cash that the shop took to the bank. */
import type { CashKind, ChangedCashLog, NewCashLog, StoredCashLog } from '@/backend/contract/login-control';
import { Refusal, Reply } from '../../answer';
import { change, type Db, first, insert } from '../../database';

/**
 * Having no record is no error: the answer is then a Reply with null and a message. Of records
 * that end at the same time, the one with the higher id counts as the last.
 */
export const lastCashOf = (db: Db, kind: CashKind) =>
  first<{ totalBalance: number }>(
    db,
    'select totalBalance from cashLog where type = ? order by endTime desc, id desc',
    kind,
  ) ?? new Reply(null, { info: '还没有现金存入记录，上日余额为0' });

export const lastCashLog = (db: Db) =>
  first<StoredCashLog>(
    db,
    `select cast(cashLog.id as text) as id, type, name as cashierName, loginName, cashMoney, amount, totalBalance,
       oldCashMoney, beginTime, endTime
     from cashLog join operator on operator.id = cashierId order by endTime desc, cashLog.id desc`,
  ) ?? new Reply(null, { info: '还没有现金存入记录' });

type Amounts = Pick<NewCashLog, 'cashMoney' | 'amount' | 'totalBalance'>;

/**
 * The two parts must make up the whole exactly: 700 and 300 pass for a cashMoney of 1000, while
 * 700 and 200 are refused, and so is a negative part.
 */
function checkAmounts({ cashMoney, amount, totalBalance }: Amounts): void {
  if (amount < 0 || totalBalance < 0 || amount + totalBalance !== cashMoney)
    throw new Refusal('现金存入的金额不一致');
}

/**
 * The till's spelling oldcashMoney differs from the column's, so it is renamed on the way in.
 */
export function addCashLog(db: Db, { oldcashMoney, ...log }: NewCashLog): void {
  checkAmounts(log);
  insert(db, 'cashLog', { ...log, oldCashMoney: oldcashMoney });
}

export function changeCashLog(db: Db, { id, type, cashMoney, amount, totalBalance }: ChangedCashLog): void {
  checkAmounts({ cashMoney, amount, totalBalance });
  const changed = change(
    db,
    'update cashLog set type = ?, cashMoney = ?, amount = ?, totalBalance = ? where id = ?',
    type,
    cashMoney,
    amount,
    totalBalance,
    id,
  );
  // No row changed means that the id is unknown.
  if (changed === 0) throw new Refusal('现金存入记录不存在');
}
