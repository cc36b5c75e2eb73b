/** How long a member and the cashier wait for the payment: a full cart, and more books than anybody has. */
import { join } from 'node:path';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { medianRow, rounds, scan, timeTo } from './timing.mjs';

const lines = rounds(100, 10);
const books = 30;
const payments = rounds(20);

function addManyBooks(dataFolder) {
  const db = openSqlite(join(dataFolder, 'store.db'));
  const add = db.prepare(
    `insert into memberBook (id, memberId, name, acctType, entityType, balance, createDate, openCardOfficeName)
     values (?, 'm80000013', ?, 'recharge', 'GDL', 100000, '2024-03-08 10:00:00', '春风生活馆')`,
  );
  const { held } = db.prepare(`select count(*) as held from memberBook where memberId = 'm80000013'`).get();
  for (let count = held; count < books; count++) add.run(`many-${count}`, `储值卡${count}`);
  db.close();
}

/** Rows for the table. The page shows the cashier screen of a shop with many goods. */
export async function paymentRows(page, dataFolder) {
  const { manyGoodsBarCode } = await load('src/backend/store/testing/many-goods.ts');
  addManyBooks(dataFolder);
  await page.reload();
  await logIn(page);
  for (let place = 0; place < lines; place++) await scan(page, manyGoodsBarCode(place * 241));
  await page.keyboard.press('F4');
  await scan(page, '13900000013');
  await page.waitForSelector('.about');

  const opened = [];
  const proposed = [];
  for (let count = 0; count < payments; count++) {
    opened.push(await timeTo(page, 'F8', '#payReceivedMoney'));
    proposed.push(await timeTo(page, 'F5', '[aria-label="会员卡支付金额"]'));
    await page.keyboard.press('Escape');
    await page.waitForSelector('#submit_results_money', { hidden: true });
  }
  return [
    medianRow(`Settle key to pay dialog, ${lines} lines`, opened),
    medianRow(`Stored value to its amount, ${books} books`, proposed),
  ];
}
