/*
 * Presses entries and compares what reaches one mock, which stands for both finding goods and
 * opening a page. The application, the offered operations and the pending authorisation are shared
 * module state, so they are set up before each test and cleared after it. The later tests look at
 * what menus grey out and which functions a key set offers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication, type Operator } from '@/core/application';
import { useNavigation } from '@/core/screen/navigation';
import { offerOperations } from '@/core/screen/operations';
import { type KeySet, type ShortcutEntry, shownKeySet } from '@/core/screen/shortcuts';
import { closeAuthorisation, thirdPartyAuthorizationInfo } from './authorisation';
import { isBarred, offeredFunctions, shortFun } from './quick-keys';

const target = vi.fn();
let takeBack = () => {};

beforeEach(() => {
  Object.assign(app, newApplication());
  takeBack = offerOperations({ findGoods: target, redirectPath: target });
});
// Calls left in the mock would show up in the next row, which compares the whole list of calls.
afterEach(() => {
  takeBack();
  target.mockClear();
  closeAuthorisation();
});

/**
 * The name picks the condition and the right, the id picks the operation. With one id for all
 * names, even an invented name reaches the mock unless a rule stops it.
 */
const entry = (name: string, more: Partial<ShortcutEntry> = {}): ShortcutEntry => ({
  id: 'findGoods',
  name,
  type: 'fun',
  ...more,
});

/**
 * Replaces the whole group, so a row that needs one more setting must spread the old group into
 * the new one.
 */
const switches = (...names: string[]) => {
  const on = { itemKey: '', itemName: '', itemValue: 'true' };
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(names.map((name) => [name, on])) };
};

// The last column lists the calls with their arguments: `[[]]` is one call without arguments, `[]`
// is no call. The arguments 'a', 'b,c' and 'd' are joined to 'a,b,c,d' and split into four, one
// more than may be passed, so nothing runs.
test.each<[string, () => void, ShortcutEntry, unknown[][]]>([
  ['a function without a condition', () => {}, entry('anything'), [[]]],
  ['two arguments', () => {}, entry('anything', { param: ['a', 'b'] }), [['a', 'b']]],
  ['more than three arguments', () => {}, entry('anything', { param: ['a', 'b,c', 'd'] }), []],
  ['what the deployment lacks', () => {}, entry('popPrint'), []],
  [
    'sales records hidden, but home delivery in use',
    () => {
      switches('isOpenSendHome');
      app.settingGroups['qom-pos.properties'] = {
        ...(app.settingGroups['qom-pos.properties'] as object),
        'pos.sales.isSalesMenu': { itemKey: '', itemName: '', itemValue: 'false' },
      };
      app.userToken = { salesQuery: true };
    },
    entry('salesQuery'),
    [[]],
  ],
  [
    'a telesales shop pays out no points',
    () => {
      Object.assign(app, { usableTokenList: ['pointWithdraw'], userToken: { pointWithdraw: true } });
      app.currentUser = { shopType: '7' } as Operator;
    },
    entry('pointWithdraw'),
    [],
  ],
  [
    'the deposit list takes no arguments',
    () => {
      app.funConfig = { isDepositFunc: true };
    },
    entry('depositList', { param: ['a'] }),
    [[]],
  ],
  ['a page whose right is missing', () => {}, entry('salesQuery', { type: 'href' }), []],
  ['a page of discounts', () => {}, entry('billdiscBillType', { type: 'href' }), []],
  ['a discount, which asks for its right itself', () => {}, entry('billdiscBillType'), [[]]],
  ['an unknown type', () => {}, entry('anything', { type: 'link' as 'href' }), []],
  ['a page', () => {}, entry('help', { type: 'href', id: '/help' }), [['/help', true]]],
])('%s', (_, prepare, pressed, calls) => {
  prepare();
  // No `findTyped` is offered here, so the entry runs at once and the calls can be read without
  // waiting.
  shortFun(pressed);
  expect(target.mock.calls).toEqual(calls);
});

test('a missing right leads to the authorisation with the arguments of the key; to a page only from the menu', () => {
  const authorization = { itemKey: '', itemName: '', itemValue: 'true' };
  app.settingGroups = { 'qom-pos.thridparty': { authorization } };
  shortFun(entry('memberAdd', { param: ['13800001001'] }));
  expect(target).not.toHaveBeenCalled();
  const by = { id: 'op-9001', sms: null };
  // Lending the right runs the waiting function: the authoriser follows the entry's own argument.
  // A page, further down, gets only its address and `true`.
  thirdPartyAuthorizationInfo.action?.run(by);
  expect(target).toHaveBeenCalledWith('13800001001', by);

  // The first request must be gone, or the `null` expected after the plain key press would prove
  // nothing.
  closeAuthorisation();
  const page = entry('salesQuery', { type: 'href', id: '/pay/sale-data' });
  shortFun(page);
  expect(thirdPartyAuthorizationInfo.action).toBeNull();
  shortFun(page, true);
  thirdPartyAuthorizationInfo.action?.run(by);
  expect(target).toHaveBeenLastCalledWith('/pay/sale-data', true);
});

test('the menu greys out what the shop lacks, and rights that nobody here can lend', () => {
  // `clearGoodsList` and `msgOrder` need a right that the operator lacks, `memberAdd` has its
  // right, and `findGoods` needs none. `popPrint` is barred earlier, by its missing deployment
  // switch.
  const usableTokenList = ['clearGoodsList', 'msgOrder', 'memberAdd'];
  Object.assign(app, { usableTokenList, userToken: { memberAdd: true } });
  const names = ['popPrint', ...usableTokenList, 'findGoods'];
  expect(names.filter((name) => isBarred(entry(name)))).toEqual(['popPrint', 'clearGoodsList', 'msgOrder']);
});

test('a function is offered once its screen or operation is there; of two on one key the later has it', () => {
  app.funConfig = { isDepositFunc: true };
  app.memuDeposit = 'true';
  const names = (keySet: KeySet = 'collect') => {
    shownKeySet.value = keySet;
    return offeredFunctions().map(({ keyCap, entry }) => `${entry.name} ${keyCap}`.trim());
  };
  expect(names()).toEqual(['findGoods F7']);
  // `salesQuery` is a page: it joins the list only once the navigation knows its address.
  useNavigation(
    async () => {},
    (address) => address === '/pay/sale-data',
  );
  // Hides the outer `takeBack`, which still withdraws the operations of the setup; these two
  // offers must be withdrawn by the test itself.
  const takeBack = offerOperations({ depositList() {}, inSearchCode() {} });
  expect(names()).toEqual(['findGoods F7', 'salesQuery CTRL+D', 'depositList ALT+Q']);
  const takeListBack = offerOperations({ switchSalesMachine() {} });
  // `switchSalesMachine` stays in the list without a key cap, since a later function holds its
  // key.
  expect(names('paySaleData')).toEqual(['switchSalesMachine', 'inSearchCode F5', 'depositList ALT+Q']);
  takeBack();
  takeListBack();
});
