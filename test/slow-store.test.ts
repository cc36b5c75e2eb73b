/*
 * Checks what happens to keys and scans that come while the store hasn't answered yet. Each test
 * puts a route before the backend calls, and strikes keys or looks at the screen while a call is
 * held there. The routes stay on the shared page, so each later test first removes the one before
 * it. Keys go through a DevTools session of their own, which also delivers pictures of the page.
 */
import type { CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;
let keys: CDPSession;
beforeAll(async () => {
  till = await serveTill();
  const { page } = till;
  // Screens are fetched before anybody opens them: this one is here by then.
  await Promise.all([page.waitForResponse(/PointsExchangeScreen.*\.js$/), page.reload()]);
  await logIn(page, '9001');
  keys = await page.context().newCDPSession(page);
});
afterAll(() => till?.close());

/** Pressed by hand, whatever the page does meanwhile. */
const strike = (key: string, text = key.length === 1 ? key : undefined) =>
  keys.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, timestamp: Date.now() / 1000 });

/** The colour of a point in the newest picture of a page that stands still, and can't be asked itself. */
async function watchPoint(x: number, y: number): Promise<() => Promise<string>> {
  // A second page does the decoding, because the till's page may be unable to run a script just
  // then. Opening it takes the foreground, so the till is brought back to the front before the
  // pictures start.
  const eye: Page = await till.page.context().newPage();
  await till.page.bringToFront();
  let picture = '';
  keys.on('Page.screencastFrame', ({ data, sessionId }) => {
    picture = data;
    // The last picture may come as the till closes.
    keys.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
  });
  await keys.send('Page.startScreencast', { format: 'png' });
  return () =>
    eye.evaluate(
      async ([data, left, top]) => {
        const picture = new Image();
        picture.src = `data:image/png;base64,${data}`;
        await picture.decode();
        const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
        // The canvas is one pixel wide and high. Shifting the picture by the point's distance from
        // the corner lays that very pixel on it.
        pen.drawImage(picture, -left, -top);
        return [...pen.getImageData(0, 0, 1, 1).data.slice(0, 3)].join();
      },
      [picture, x, y] as const,
    );
}

test('a screen that waits for the store as it opens has taken the place of the one before, and gets what is scanned', async () => {
  const { page, scan } = till;
  const pay = (await page.getByRole('button', { name: '收款' }).boundingBox())!;
  // The cover over the login is gone by then.
  await page.waitForTimeout(1000);
  const colour = await watchPoint(pay.x + 20, pay.y + 10);
  const asked: string[] = [];
  let answer = () => {};
  const mayAnswer = new Promise<void>((done) => {
    answer = done;
  });
  await page.route(/\/backend$/, async (route) => {
    asked.push(route.request().postDataJSON().methodName);
    // Every call to the backend stops here until answer() is called, so the new screen has to show
    // itself without any data.
    await mayAnswer;
    await route.continue();
  });
  // Modifier 1 is Alt, so this is Alt+d. It isn't awaited, since nothing may be finished before
  // the store answers.
  const opened = keys.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'd', modifiers: 1 });
  const scanned = scan('13900000001');
  await expect.poll(colour).toBe('238,242,245');
  answer();
  await Promise.all([opened, scanned]);
  await page.getByText('陈静').first().waitFor();
  expect(page.url()).toContain('/point/exchange');
  // The scanned mobile number was looked up as a member on the new screen; the screen before would
  // have searched for goods with it.
  expect(asked).not.toContain('queryGoodsByCondition');
  await expect.poll(colour).not.toBe('238,242,245');
});

test('an amount that is typed ahead stands in the payment, but nobody pays before he has seen it', async () => {
  const { page, scan, press } = till;
  await page.unroute(/\/backend$/);
  await press('Escape');
  await page.getByPlaceholder('扫描或输入商品条码').waitFor();
  const struck: Promise<unknown>[] = [];
  await page.route(/\/backend$/, async (route) => {
    const { methodName } = route.request().postDataJSON();
    // The keys are struck during the first search for goods alone. Once struck has entries, later
    // searches pass straight through.
    if (methodName === 'queryGoodsByCondition' && struck.length === 0)
      for (const key of ['F8', '5', '0', 'Enter']) {
        // An undefined text falls back to the default of strike: '5' and '0' write themselves, F8
        // writes nothing.
        struck.push(strike(key, key === 'Enter' ? '\r' : undefined));
        await page.waitForTimeout(100);
      }
    await route.continue();
  });
  await scan('6999010100012');
  await Promise.all(struck);
  const received = page.locator('#payReceivedMoney');
  await expect.poll(() => received.inputValue()).toBe('50');
  await page.waitForTimeout(500);
  // The payment is still open after half a second, so the Enter typed ahead has paid nothing. The
  // next one, pressed with the amount on the screen, does.
  expect(await received.isVisible()).toBe(true);
  await press('Enter');
  await page.getByText('上一单').waitFor();
});

test('keys struck while a member is looked for are ways to pay, and he stays', async () => {
  const { page, scan, press } = till;
  await page.unroute(/\/backend$/);
  await scan('6999010100012');
  await press('F4');
  await page.keyboard.type('13900000001', { delay: 80 });
  let struck: Promise<unknown> | undefined;
  await page.route(/\/backend$/, async (route) => {
    // F4 has two meanings: in the cart it opens the field for members, in the payment it chooses a
    // way to pay. It is struck while the member is still being looked up, and must count as the
    // second.
    if (route.request().postDataJSON().methodName === 'queryMsMemberByConditionSync') struck = strike('F4');
    await route.continue();
  });
  await press('F8');
  await page.locator('#submit_results_money').waitFor();
  await struck;
  await expect.poll(() => page.locator('[name=unionpay]').getAttribute('aria-pressed')).toBe('true');
  expect(await page.locator('aside').getByText('陈静').count()).toBe(1);
});
