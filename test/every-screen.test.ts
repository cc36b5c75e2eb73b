import { expect, test } from 'vitest';
import { routes } from '@/view/routes';
import { logIn, serveTill } from './served-till';

test('every screen opens by its address, and its key set has all that its buttons name', async () => {
  const till = await serveTill();
  const { page } = till;
  await logIn(page);
  const faults: string[] = [];
  page.on('pageerror', ({ message }) => faults.push(message));
  page.on('console', (said) => said.type() === 'error' && faults.push(said.text()));
  for (const { path, meta } of routes) {
    if ('access' in meta) continue;
    faults.push(path);
    await page.evaluate((address) => {
      location.hash = address;
    }, path);
    await page.waitForTimeout(300);
    await page.locator('button', { hasText: '功能' }).waitFor();
    for (let open = await page.getByRole('dialog').count(); open > 0; open--) await till.press('Escape');
  }
  expect(faults).toEqual(routes.filter(({ meta }) => !('access' in meta)).map(({ path }) => path));
  await till.close();
});
