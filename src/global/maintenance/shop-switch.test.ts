// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { passwordSettings } from '@/backend/store/records/shop/parameters';
import { app } from '@/core/application';
import { readConfigRecord, writeConfigRecord } from '@/core/config-files';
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
  // The till gets the salt and iv of this store, because moveTill sends the password encrypted.
  setParameters({ 'cryptos.salt': salt, 'cryptos.iv': iv });
  // Typed anew for each press: moveTill empties the password after every attempt, and
  // changePosShop refuses an empty one.
  Object.assign(changePos, { newloginName: '1101', newLoginPassword: '123456' });
  // The shop has to be looked up first, since changePosShop refuses while none has been found.
  getNewShopByLoginName();
  const [, texts] = await answering(changePosShop());
  return texts.at(-1);
}

test('a switch that is answered late is finished by the next press, though the store has moved the till already', async () => {
  till.faults.changePos = 'late';
  expect(await confirm()).toContain('门店可能已经切换');
  // The store is still at it.
  expect(await confirm()).toContain('门店可能已经切换');
  // The file is written only once the new registration has arrived, so two presses without an
  // answer leave none.
  expect(readConfigRecord('posRegister.json')).toBeNull();
  expect(await confirm()).toContain('切换到=>【1002】');
  expect(readConfigRecord('posRegister.json')).toMatchObject({ 'pos.shopId': 'shop-1002' });
  // Three presses make one move: the later ones get the outcome of the first.
  expect(till.calls.filter((call) => call === 'changePos')).toHaveLength(1);
});

const shops = { '1001': '春风生活馆人民路店', '1002': '春风生活馆西湖店' };
type Code = keyof typeof shops;

// The columns are the shop on file, in the store, of the cashier, and asked for. The last always
// equals the store's, so isMoveLost decides. With 1001 on file, 1002 in the store and a cashier of
// 1001, only the file matches him: the move was lost and is made again. In the second row neither
// matches him, so the switch is refused.
test.each<[string, Code, Code, Code, Code, string]>([
  ['its own shop is refused', '1001', '1001', '1001', '1001', '不需要切换'],
  ['… also to a cashier of another one', '1001', '1001', '1002', '1001', '不需要切换'],
  ['a move that it never heard of is made again', '1001', '1002', '1001', '1002', '切换到=>【1002】'],
  ['… also for a cashier of the new shop', '1001', '1002', '1002', '1002', '切换到=>【1002】'],
])('a till and its shop: %s', async (_, onFile, inStore, ofCashier, asked, text) => {
  // The till from beforeEach makes room for one with its own answer about the shop; afterEach
  // closes that one.
  till.close();
  const shop = { code: asked, name: shops[asked], remarks: `【${inStore}】`, oldShopCode: inStore };
  till = openCheckout({ getShopByUserInfo: () => shop });
  writeConfigRecord('posRegister.json', { 'pos.shopId': `shop-${onFile}` });
  app.currentUser = { ...app.currentUser!, officeId: `shop-${ofCashier}`, shopCode: ofCashier };
  expect(await confirm()).toContain(text);
  const isMoved = text.startsWith('切换');
  expect(till.calls.includes('changePos')).toBe(isMoved);
  expect(readConfigRecord('posRegister.json')).toMatchObject({
    'pos.shopId': `shop-${isMoved ? asked : onFile}`,
  });
});
