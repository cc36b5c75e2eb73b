/*
 * Follows one till through its logins in a real page: registration, restart, change of operator,
 * and several kinds of broken configuration or backend. The tests share the page and the till's
 * folder, so each starts from the state the one before left, and the order matters. Configuration
 * is changed by writing files into that folder and reloading the page.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { scanPause } from '@/core/screen/scans';
import { listen } from '@/host/listen';
import { type ServedTill, serveTill } from './served-till';

let till: ServedTill;

beforeAll(async () => {
  till = await serveTill();
});
afterAll(() => till.close());

const operator = () => till.page.getByText('工号:[1001]');
/**
 * Gives the name of the field that has the focus. Tests poll it before typing, because keys go
 * wherever the focus is at that moment.
 */
const focused = () => till.page.evaluate(() => (document.activeElement as HTMLInputElement | null)?.name);
const configFile = (name: string, text: string) => writeFileSync(join(till.folder, 'config', name), text);

async function typeLine(text: string) {
  await till.page.keyboard.type(text);
  await till.page.keyboard.press('Enter');
}

describe('an operator at the login, with the keyboard alone', () => {
  test('a new till registers itself at the first login', async () => {
    const { page } = till;
    await expect.poll(focused).toBe('username');
    // Enter after the number moves on to the password, so the second line is typed there without a
    // click.
    await typeLine('1001');
    await typeLine('123456');
    await page.getByText('该POS机未注册！').waitFor();
    await page.keyboard.press('Enter');
    await operator().waitFor();
    await expect.poll(() => page.url()).toContain('/collect/index');
  });

  test('after a restart his name is there, a wrong password is told, and the next attempt works', async () => {
    const { page } = till;
    await page.reload();
    // The reload stands for the restart. As the name is already filled in, the focus starts on the
    // password.
    await expect.poll(focused).toBe('password');
    await typeLine('654321');
    await page.getByText('账号或密码不正确！').waitFor();
    await expect.poll(focused).toBe('password');
    await typeLine('123456');
    await operator().waitFor();
  });

  test('after a logout the next operator types her number over his; a badge is a password there too', async () => {
    const { page, press, scan } = till;
    const field = page.getByPlaceholder('扫描或输入商品条码');
    const manager = page.getByText('工号:[9001]');
    const logOut = async () => {
      await field.waitFor();
      await press('F1');
      await page.getByText('退出登录').click();
      await page.getByText('确认退出登录吗？').waitFor();
      await press('Enter');
      await expect.poll(focused).toBe('username');
    };
    await logOut();
    // Nothing is cleared first: what is typed must replace the name of the operator before.
    await page.keyboard.type('9001', { delay: 80 });
    await press('Enter');
    expect(await focused()).toBe('password');
    await page.keyboard.type('123456', { delay: 80 });
    await press('Enter');
    await manager.waitFor();
    await logOut();
    await page.keyboard.type('1001', { delay: 80 });
    // The pause sets the typed number apart from the scan. Enter wasn't pressed, so the focus is
    // still on the name when the badge is scanned, and its digits must nevertheless be taken as
    // the password.
    await page.waitForTimeout(2 * scanPause);
    await scan('123456');
    await operator().waitFor();
  });

  test('a larger window shows the same, but larger', async () => {
    const { page } = till;
    await page.getByPlaceholder('扫描或输入商品条码').waitFor();
    await page.keyboard.press('F1');
    const menuIn = async (width: number, height: number) => {
      await page.setViewportSize({ width, height });
      const box = await page.locator('#functionMenuList').boundingBox();
      // Compares the menu's share of the window, not its pixels. Both sizes are close to 16:9, so
      // the shares agree to two decimals if everything grows alike.
      return box && [box.width / width, box.height / height].map((share) => share.toFixed(2));
    };
    expect(await menuIn(1920, 1080)).toEqual(await menuIn(1366, 768));
  });

  test('no other address opens without a login', async () => {
    const { page } = till;
    await page.goto(new URL('#/collect/index', page.url()).href);
    // Going to an address that differs only after the # doesn't load the page again. The reload
    // makes the till start at that address, without a login.
    await page.reload();
    await expect.poll(() => page.url()).toContain('/login');
  });

  test('a till of another node says so once, and its button restarts it', async () => {
    const { page } = till;
    // Kept as it was, to be put back at the end, because the next tests use the same folder. Only
    // the node is changed in between.
    const registration = readFileSync(join(till.folder, 'config', 'posRegister.json'), 'utf8');
    configFile('posRegister.json', JSON.stringify({ ...JSON.parse(registration), 'pos.node': 'south' }));
    await page.reload();
    await page.evaluate(() => {
      // Stands in for the shell and notes the requested channel on the body, where the test can
      // wait for it. It has to come after the reload, which would wipe it out.
      window.tillShell = (channel) => document.body.setAttribute('data-asked', channel);
    });
    await expect.poll(focused).toBe('password');
    await typeLine('123456');
    const reason = page.getByText('注册局点和后端连接不匹配或已调整');
    await reason.waitFor();
    await page.keyboard.press('Enter');
    await reason.waitFor({ state: 'detached' });
    await page.getByRole('button', { name: '请重新启动' }).click();
    await page.locator('[data-asked=relaunch-main-window]').waitFor();
    configFile('posRegister.json', registration);
  });

  test('a damaged registration file is set aside, and the till registers anew', async () => {
    const { page } = till;
    // JSON that breaks off in the middle, as after an interrupted write.
    configFile('posRegister.json', '{"pos.code": "10');
    await page.reload();
    await page.getByText('配置文件缺失或损坏').waitFor();
    await page.keyboard.press('Enter');
    await expect.poll(focused).toBe('password');
    await typeLine('123456');
    await page.getByText('该POS机未注册！').waitFor();
    await page.keyboard.press('Enter');
    await operator().waitFor();
  });

  test('a backend that answers nothing leaves a form that still works', async () => {
    const { page } = till;
    // Answers every request with valid JSON that holds nothing, so the page gets null where it
    // looks for fields.
    const silent = createServer((_, answer) =>
      answer.setHeader('content-type', 'application/json').end('null'),
    );
    const port = await listen(silent);
    try {
      configFile('update.json', JSON.stringify({ javaDebug: true, javaDebugPort: port }));
      await page.reload();
      const anyBox = page.getByRole('alertdialog');
      await anyBox.first().waitFor();
      // How many messages come isn't fixed, so each is confirmed until none is left. The wait
      // gives the next one time to appear.
      while (await anyBox.isVisible()) {
        await page.keyboard.press('Enter');
        await page.waitForTimeout(700);
      }
      await typeLine('123456');
      // The button must be enabled again after the failed attempt, or nobody could try once more.
      await page.getByRole('button', { name: '登录' }).and(page.locator(':enabled')).waitFor();
    } finally {
      configFile('update.json', '{}');
      silent.close();
    }
  });
});
