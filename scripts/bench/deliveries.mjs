/** How long a cashier waits for a freight, and for each step while several senders share a full cart. */
import { join } from 'node:path';
import { openSqlite } from '../../src/backend/store/sqlite.mjs';
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { medianRow, press, rounds, scan, timeTo } from './timing.mjs';

const lines = rounds(100, 10);
const runs = rounds(20);

/** Several senders may share one delivery, or not. */
function setCoordination(dataFolder, isOn) {
  const db = openSqlite(join(dataFolder, 'store.db'));
  db.prepare(
    `insert or replace into parameter (groupName, itemKey, itemName, itemValue, moreJson)
     values ('qom-pos.properties', 'coordinationSalesSendFlag', '', ?, '{}')`,
  ).run(String(isOn));
  db.close();
}

/** Rows for the table. The page shows the cashier screen of a shop with many goods. */
export async function deliveryRows(page, dataFolder) {
  const { manyGoodsBarCode } = await load('src/backend/store/testing/many-goods.ts');
  const sendHome = (wanted) => timeTo(page, ['Control', '9'], wanted);
  async function openPayment(isShared) {
    setCoordination(dataFolder, isShared);
    await page.reload();
    await logIn(page);
    for (let place = 0; place < lines; place++) await scan(page, manyGoodsBarCode(place * 241));
    await page.keyboard.press('F4');
    await scan(page, '13900000011');
    await page.waitForSelector('.about');
    await page.keyboard.press('F8');
    await page.waitForSelector('#payReceivedMoney');
  }

  await openPayment(false);
  const quoted = [];
  for (let run = 0; run < runs; run++) {
    quoted.push(await sendHome('.lead .freight'));
    // A cashier takes the freight back only after he can have read it.
    await page.waitForSelector('#submit_results_money .button.main:enabled');
    await press(page, 'Control', '9');
    await page.waitForSelector('.lead .freight', { hidden: true });
  }
  await openPayment(true);
  await sendHome('#change_delivery_money tbody tr');
  const steps = [];
  for (let run = 0; run < runs; run++) {
    steps.push(await timeTo(page, 'ArrowRight', '#change_delivery_money .cell'));
    await page.keyboard.press('ArrowDown');
  }
  // The goods are taken along after all.
  await page.keyboard.press('Escape');
  await page.waitForSelector('#change_delivery_money', { hidden: true });
  setCoordination(dataFolder, false);
  return [
    medianRow(`Send-home key to its freight, ${lines} lines`, quoted),
    medianRow(`Step in the shared goods, ${lines} lines`, steps),
  ];
}
