/*
 * Plays a cashier who takes money by phone, once from a phone that pays and once from one that
 * doesn't. Both tests work on one till and one page, so they depend on their order: the first
 * leaves a single article in the cart, and the second starts by taking payment for it. Slips are
 * caught on their way from the page to the host and kept as text, while other calls to the host go
 * through.
 */
import iconv from 'iconv-lite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { logIn, type ServedTill, serveTill } from './served-till';

let till: ServedTill;

/** What reaches the receipt printer, as text. */
const paper: string[] = [];

beforeAll(async () => {
  till = await serveTill();
  await logIn(till.page);
  await till.page.route('**/host', (route) => {
    const { operation, args } = route.request().postDataJSON();
    if (operation === 'printRaw') paper.push(iconv.decode(Buffer.from(args[0], 'base64'), 'gb18030'));
    // Looking up any operation but printRaw gives undefined, and the call goes on to the real
    // host. A print call is answered here, so nothing reaches a device.
    const value = { printRaw: { success: true } }[operation as string];
    return value === undefined ? route.continue() : route.fulfill({ json: value });
  });
});
afterAll(() => till?.close());

const scan = (code: string) => till.scan(code);

test('a customer pays with his phone: scan, code, the wait, the receipt, the next customer', async () => {
  const { page } = till;
  const dialog = page.locator('#submit_results_money');
  await scan('1184');
  await scan('6999010100012');
  await page.getByText('共 2 件').waitFor();
  await page.keyboard.press('F8');
  await dialog.waitFor();
  await page.keyboard.press('F2');
  // A scanner types blindly into whatever has the focus, so the field must have it before the code
  // comes.
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('authcode');
  await scan('134567890123456789');
  await page.getByText('等待支付(请确认是否需要输入密码)...请稍等').waitFor();
  // A cashier who doesn't trust the wait changes nothing. Goods that he scans meanwhile are the next customer's.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  await scan('134567890123456789');
  await scan('6999010100036');
  await page.getByText('收款成功').waitFor();
  await dialog.waitFor({ state: 'detached' });

  await expect.poll(() => paper.join('')).toMatch(/红富士苹果[\s\S]*微信支付[\s\S]*5\.98/);
  // One article, not two or none: the payment code scanned a second time hasn't become goods, and
  // the tea scanned during the wait isn't lost.
  await page.getByText('共 1 件').waitFor();
  await page.locator('.row').getByText('晨溪茉莉花茶500ml').waitFor();
});

test('a phone that doesn’t pay: the same sale is paid in cash, by keys alone, or left to the records', async () => {
  const { page } = till;
  const dialog = page.locator('#submit_results_money');
  const tryPhone = async () => {
    await page.keyboard.press('F8');
    await dialog.waitFor();
    await page.keyboard.press('F2');
    await scan('130000000000000091');
    await dialog.getByText('重新支付').waitFor();
  };
  await tryPhone();
  await page.keyboard.press('Escape');
  await page.keyboard.press('F8');
  await dialog.waitFor();
  await page.keyboard.press('F1');
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });

  // A new sale of this one article, so the 3.98 looked for at the end is its sum.
  await scan('1184');
  await page.getByText('共 1 件').waitFor();
  await tryPhone();
  await dialog.getByText('转销售记录处理').click();
  await page.getByRole('button', { name: '继续收款' }).waitFor();
  // The first Escape empties the search.
  await till.press('Escape', 'Escape');
  // The sale stays named until somebody has seen to it.
  await page.getByLabel('尚未付款的单据').getByText('3.98').waitFor();
  await page.getByText('共 0 件').waitFor();
});
