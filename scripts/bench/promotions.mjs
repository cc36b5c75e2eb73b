/** How long the cashier waits for the promotions of a full cart, and for the total after each tick. */
import { logIn } from './cashier-screen.mjs';
import { load } from './load.mjs';
import { medianRow, rounds, scan, timeTo } from './timing.mjs';

const lines = rounds(100, 10);
const choices = rounds(20);

/** Rows for the table. The page shows the cashier screen of a shop with many goods. */
export async function promotionRows(page) {
  const { manyGoodsBarCode } = await load('src/backend/store/testing/many-goods.ts');
  await page.reload();
  await logIn(page);
  for (let place = 0; place < lines; place++) await scan(page, manyGoodsBarCode(place * 241));
  const listed = [];
  const ticked = [];
  for (let count = 0; count < choices; count++) {
    listed.push(await timeTo(page, 'F9', '#sales_promotion_box li'));
    ticked.push(await timeTo(page, ' ', '#sales_promotion_box .off'));
    await page.keyboard.press('Escape');
    await page.waitForSelector('#sales_promotion_box', { hidden: true });
  }
  return [
    medianRow(`F9 to the list of promotions, ${lines} lines`, listed),
    medianRow(`Promotion to the new total, ${lines} lines`, ticked),
  ];
}
