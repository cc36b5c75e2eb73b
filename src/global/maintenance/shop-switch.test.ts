// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { passwordSettings } from '@/backend/store/records/shop/parameters';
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

test('a switch that is answered late is finished by the next press, though the store has moved the till already', async () => {
  const { salt, iv } = till.read(passwordSettings);
  setParameters({ 'cryptos.salt': salt, 'cryptos.iv': iv });
  const confirm = async () => {
    Object.assign(changePos, { newloginName: '1101', newLoginPassword: '123456' });
    getNewShopByLoginName();
    const [, texts] = await answering(changePosShop());
    return texts.at(-1);
  };
  till.faults.changePos = 'late';
  expect(await confirm()).toContain('门店可能已经切换');
  // The store is still at it.
  expect(await confirm()).toContain('门店可能已经切换');
  expect(readConfigRecord('posRegister.json')).toBeNull();
  expect(await confirm()).toContain('切换到=>【1002】');
  expect(readConfigRecord('posRegister.json')).toMatchObject({ 'pos.shopId': 'shop-1002' });
  expect(till.calls.filter((call) => call === 'changePos')).toHaveLength(1);
});
