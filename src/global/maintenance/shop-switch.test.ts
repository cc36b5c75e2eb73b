// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { passwordSettings } from '@/backend/store/records/shop/parameters';
import { app } from '@/core/application';
import { readConfigRecord } from '@/core/config-files';
import { answering } from '@/core/screen/message-boxes-fixture';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { changePos, changePosShop, getNewShopByLoginName } from './shop-switch';

vi.mock('@/core/start/program-end', () => ({ relaunchProgram() {} }));

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
});
afterEach(() => till.close());

async function confirm(): Promise<string | undefined> {
  const { salt, iv } = till.read(passwordSettings);
  setParameters({ 'cryptos.salt': salt, 'cryptos.iv': iv });
  Object.assign(changePos, { newloginName: '1101', newLoginPassword: '123456' });
  getNewShopByLoginName();
  const [, texts] = await answering(changePosShop());
  return texts.at(-1);
}

test('a switch that is answered late is finished by the next press, though the store has moved the till already', async () => {
  till.faults.changePos = 'late';
  expect(await confirm()).toContain('门店可能已经切换');
  // The store is still at it.
  expect(await confirm()).toContain('门店可能已经切换');
  expect(readConfigRecord('posRegister.json')).toBeNull();
  expect(await confirm()).toContain('切换到=>【1002】');
  expect(readConfigRecord('posRegister.json')).toMatchObject({ 'pos.shopId': 'shop-1002' });
  expect(till.calls.filter((call) => call === 'changePos')).toHaveLength(1);
});

test('a till that the store has moved, and that never heard of it, is moved again', async () => {
  till.close();
  const shop = { code: '1002', name: '春风生活馆西湖店', remarks: '【1002】', oldShopCode: '1002' };
  till = openCheckout({ getShopByUserInfo: () => shop });
  const { currentUser } = app;
  app.currentUser = { ...currentUser!, shopCode: '1002' };
  expect(await confirm()).toContain('不需要切换');
  app.currentUser = { ...currentUser!, shopCode: '1001' };
  expect(await confirm()).toContain('切换到=>【1002】');
  expect(readConfigRecord('posRegister.json')).toMatchObject({ 'pos.shopId': 'shop-1002' });
});
