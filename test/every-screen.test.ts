import { expect, test } from 'vitest';
import { keySets, readShortcuts } from '@/core/screen/shortcuts';
import { routes } from '@/view/routes';
import { isNeeded } from '@/view/shortcuts/shortcut-table';
import shipped from '../config/shortcut.json';
import { logIn, serveTill } from './served-till';

const addresses = routes.flatMap(({ path, meta }) => ('access' in meta ? [] : path));

test('the table of keys names screens and key sets that are there, and no key that is needed for typing', () => {
  const table = readShortcuts(shipped);
  const opened = table.flatMap(({ entry: { id, param } }) => (id === 'redirectPath' ? param![0]! : []));
  expect(addresses).toEqual(expect.arrayContaining(opened.map((address) => address.replace(/\?.*/, ''))));
  expect(['all', ...Object.keys(keySets)]).toEqual(
    expect.arrayContaining(table.flatMap(({ entry }) => entry.ctrl ?? [])),
  );
  expect(table.filter(({ keyCap }) => isNeeded(keyCap))).toEqual([]);
});

test('every screen opens by its address, and its key set has all that its buttons name', async () => {
  const till = await serveTill();
  const { page } = till;
  await logIn(page);
  const said: string[] = [];
  page.on('pageerror', ({ message }) => said.push(message));
  page.on('console', (line) => line.type() === 'error' && said.push(line.text()));
  for (const address of addresses) {
    said.push(address);
    await page.evaluate((path) => {
      location.hash = path;
    }, address);
    await page.waitForTimeout(300);
    await page.locator('button', { hasText: '功能' }).waitFor();
    for (let open = await page.getByRole('dialog').count(); open > 0; open--) await till.press('Escape');
  }
  expect(said).toEqual(addresses);
  await till.close();
});
