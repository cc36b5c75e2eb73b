/*
 * Damages the configuration files of a served till and checks what the page says. Harm that only
 * concerns the page is seen after a reload; harm to backend.json in the last tests is followed by
 * a new start on the same folder. The shipped files serve as the list of cases and as the source
 * from which the folder is restored after each test.
 */
import { cpSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type ServedTill, serveTill } from './served-till';

const shipped = join(import.meta.dirname, '../config');
const shippedFiles = readdirSync(shipped, { withFileTypes: true })
  .filter((entry) => entry.isFile())
  .map(({ name }) => name);
let till: ServedTill;

beforeAll(async () => {
  till = await serveTill();
});
afterAll(() => till.close());

const place = (name: string) => join(till.folder, 'config', name);
const box = (title: string, text: string) =>
  till.page.getByRole('alertdialog').filter({ hasText: title }).getByText(text);
const damageTold = (files: string) =>
  box('配置文件缺失或损坏', `${files}\n部分功能可能无法使用，请联系管理员`).waitFor();
/**
 * Without its last four characters the file no longer ends as it should, so it can't be read as
 * whole.
 */
const half = (name: string) => readFileSync(join(shipped, name), 'utf8').slice(0, -4);
/**
 * Copies over what is there: missing files come back and damaged ones are overwritten.
 */
const restore = () => cpSync(shipped, join(till.folder, 'config'), { recursive: true });
afterEach(restore);

/** Closes the box and finds the login form behind it. */
async function expectLogin() {
  await till.page.keyboard.press('Enter');
  await till.page.getByRole('alertdialog').waitFor({ state: 'detached' });
  expect(await till.page.locator('input[type=password]').isEditable()).toBe(true);
}

test.each(
  shippedFiles.flatMap((name) => [
    [name, 'missing', () => rmSync(place(name))] as const,
    [name, 'empty', () => writeFileSync(place(name), '')] as const,
    [name, 'cut short', () => writeFileSync(place(name), half(name))] as const,
  ]),
)('%s %s: the till names it and opens', async (name, _, harm) => {
  harm();
  await till.page.reload();
  await damageTold(name);
  await expectLogin();
});

test('no file at all is one box, and whole files are none', async () => {
  for (const name of shippedFiles) rmSync(place(name));
  await till.page.reload();
  // All names stand in one box, in the order in which the folder was listed.
  await damageTold(shippedFiles.join('、'));
  await expectLogin();
  // Restored within the test too, since its second half needs whole files to show that no box
  // appears.
  restore();
  await till.page.reload();
  await till.page.locator('input[type=password]').waitFor();
  expect(await till.page.getByRole('alertdialog').count()).toBe(0);
});

test.each([
  ['a damaged backend.json', 'backend.json', '{"javaLibrary":"lib'],
  ['a mistyped key in it', 'backend.json', '{"javaLibary":"lib/*.jar"}'],
  ['none at a real shop’s till', 'posRegister.json', '{"pos.code":"8807","pos.shopId":"88"}'],
])('with %s no shop opens, least of all the example', async (_, name, text) => {
  // Removed for every row: the first two write a bad one in its place, while the third leaves it
  // missing beside a register file that names a shop.
  rmSync(place('backend.json'), { force: true });
  writeFileSync(place(name), text);
  await till.kill();
  // The new till takes over the old folder with its harm, and is the one that `afterAll` closes.
  till = await serveTill(till.folder);
  await damageTold('backend.json');
  // The box about the file comes first; only when it is closed does the failed start show.
  await till.page.keyboard.press('Enter');
  await box('系统初始化出错', '请联系管理员').waitFor();
});
