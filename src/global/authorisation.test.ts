/*
 * Plays a cashier who lacks a right and an authoriser who lends it, by password or by a code, and
 * checks whether the action runs and where the grant is recorded. `runWithRight` leaves the action
 * waiting in the shared `thirdPartyAuthorizationInfo`; the tests fill in the fields beside it and
 * submit. The bridge replies from `answers`, and what is filed lands in `written`. Dialog, grants
 * and boxes outlive a test, so `afterEach` empties them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { app, newApplication } from '@/core/application';
import { type BackendArgument, useBridge } from '@/core/calls/bridge';
import { has } from '@/core/rights';
import { messageBoxes } from '@/core/screen/message-boxes';
import { offerOperations } from '@/core/screen/operations';
import { encrypt } from '@/services/people/password-encryption';
import {
  type Authoriser,
  closeAuthorisation,
  isUnable,
  posSendSmsCaptcha,
  runWithRight,
  thirdPartyAuthorization,
  thirdPartyAuthorizationCaptach,
  thirdPartyAuthorizationInfo,
} from './authorisation';
import { addSalesGrantPermissionsRecord, thirdPartyAuthorizationMap } from './grant-records';

const item = (itemValue: string) => ({ itemKey: '', itemName: '', itemValue });
const written: unknown[] = [];
let manager: Record<string, string>;

/** Two operators, of whom 9001 holds every right. */
const answers: Record<string, (...args: BackendArgument[]) => object> = {
  // An unknown name gives a success without data. 1001 has an id and a password of its own and
  // borrows the rest from `manager`, which is read at each call because it is made anew for each
  // test.
  login: (name) => ({
    result: 'success',
    data: { 1001: { ...manager, id: 'op-1001', password: encrypt('123456', '1001') }, 9001: manager }[
      String(name)
    ],
  }),
  // A correct password isn't enough: 1001 gets through the login and is turned down here.
  authReCheck: (id) => ({ result: 'success', data: id === 'op-9001' }),
  PosCheckSmsCode: (_, code) =>
    code === '4711' ? { result: 'success' } : { result: 'wrong', info: '验证码错误' },
  addSalesGrantPermissionsRecord: (group) => {
    written.push(JSON.parse(String(group)));
    return { result: 'success', data: true };
  },
};

/**
 * Takes the password way. The tick lets promises that are already settled run on before the test
 * looks at the outcome.
 */
const authorise = async (username: string, password: string) => {
  Object.assign(thirdPartyAuthorizationInfo, { username, password });
  thirdPartyAuthorization();
  await nextTick();
};

/**
 * Replaces all setting groups at once, so the cryptos entries have to be given again beside the
 * switch.
 */
const setAuthorization = (value: string) => {
  app.settingGroups = {
    'qom-pos.properties': { 'cryptos.salt': item('0'.repeat(32)), 'cryptos.iv': item('1'.repeat(32)) },
    'qom-pos.thridparty': { authorization: item(value) },
  };
};

beforeEach(() => {
  // Only the clock is faked; promises and `nextTick` run for real. The fixed time reappears in
  // `grantDate`, where month 0 has become 01.
  vi.useFakeTimers({ now: new Date(2024, 0, 5, 9, 5, 7), toFake: ['Date'] });
  vi.spyOn(console, 'log').mockImplementation(() => {});
  Object.assign(app, newApplication());
  setAuthorization('true');
  manager = { id: 'op-9001', loginName: '9001', mobile: '13800009001', password: encrypt('123456', '9001') };
  useBridge({
    callSync: (_, method, args) => JSON.stringify(answers[method]?.(...args)),
    callAsync: () => {},
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  closeAuthorisation();
  thirdPartyAuthorizationMap.clear();
  messageBoxes.splice(0);
  written.splice(0);
});

test('a manager lets one action through, once, and is known to it', async () => {
  const seen: boolean[] = [];
  const discount = vi.fn((line: string, _by: Authoriser | null) => {
    // Read while the action runs, because the right is lent for that one run: the second
    // `runWithRight` below has to ask again.
    seen.push(has('billdiscGoodsType'));
    return line;
  });
  runWithRight('billdiscGoodsType', (by) => discount('可乐', by));
  expect(discount).not.toHaveBeenCalled();

  await authorise('9001', '123456');
  expect(discount.mock.calls).toEqual([['可乐', { id: 'op-9001', sms: null }]]);
  expect(seen).toEqual([true]);
  expect(thirdPartyAuthorizationInfo.action).toBeNull();

  runWithRight('billdiscGoodsType', (by) => discount('雪碧', by));
  expect(discount).toHaveBeenCalledOnce();
  expect(thirdPartyAuthorizationInfo.action).not.toBeNull();
});

// An unknown name and a wrong password get the same text, while 1001 fails at `authReCheck`. After
// each refusal both fields are empty again, and the action hasn't run.
test.each([
  ['', '', '请输入授权信息'],
  ['8888', '123456', '账号或密码不正确！'],
  ['9001', 'wrong', '账号或密码不正确！'],
  ['1001', '123456', '授权失败:请确认是否有权限!'],
])('%s with the password %s is refused: %s', async (username, password, told) => {
  const action = vi.fn();
  runWithRight('memberAdd', action);
  await authorise(username, password);
  expect(messageBoxes.at(-1)?.text).toBe(told);
  expect(thirdPartyAuthorizationInfo).toMatchObject({ username: '', password: '' });
  expect(action).not.toHaveBeenCalled();
});

test('a refusal lends no right, whatever it says beside it', async () => {
  const { authReCheck } = answers;
  answers.authReCheck = () => ({ result: 'error', data: true });
  const action = vi.fn();
  runWithRight('memberAdd', action);
  await authorise('9001', '123456');
  // `answers` is shared by the tests, so the entry is put back before the expectations: one that
  // fails would otherwise leave the refusal to the tests that follow.
  answers.authReCheck = authReCheck!;
  expect(action).not.toHaveBeenCalled();
  expect(messageBoxes.at(-1)?.text).toBe('授权失败:请确认是否有权限!');
});

test('a code sent to the authoriser does the same, and the wrong one keeps the dialog open', async () => {
  const action = vi.fn();
  runWithRight('memberAdd', action);
  Object.assign(thirdPartyAuthorizationInfo, { authActive: 'captcha', user: manager, captach: '0000' });
  thirdPartyAuthorizationCaptach();
  expect(messageBoxes.at(-1)?.text).toBe('验证码错误');

  // There is no second `runWithRight`: the action is still waiting after the wrong code, and the
  // right one sets it off.
  thirdPartyAuthorizationInfo.captach = '4711';
  thirdPartyAuthorizationCaptach();
  await nextTick();
  // After a code `sms` holds the authoriser's record; after a password it is null.
  expect(action.mock.calls).toEqual([[{ id: 'op-9001', sms: manager }]]);
  expect(thirdPartyAuthorizationMap.get('memberAdd')).toEqual([
    {
      grantType: 'memberAdd',
      grantWay: 'captcha',
      grantUserId: 'op-9001',
      grantMobile: '13800009001',
      grantDate: '2024-01-05 09:05:07',
    },
  ]);
});

// One answer can't be parsed, the other has a result that means neither success nor a known
// refusal. Sending and checking add a box each, hence the same text twice.
test.each([
  ['an answer cut off', '{"result":"succ'],
  ['neither yes nor no', '{"result":"fail"}'],
])('%s authorises nobody, and sends no code, and the cashier reads it', (_, answer) => {
  useBridge({ callSync: () => answer, callAsync: () => {} });
  const action = vi.fn();
  runWithRight('memberAdd', action);
  Object.assign(thirdPartyAuthorizationInfo, { authActive: 'captcha', user: manager, captach: '4711' });
  expect(posSendSmsCaptcha()).toBe(false);
  thirdPartyAuthorizationCaptach();
  expect(messageBoxes.map(({ text }) => text)).toEqual(['门店系统没有回应', '门店系统没有回应']);
  expect(action).not.toHaveBeenCalled();
});

// 'true' asks and 'false' greys out; the third value does neither.
test.each([
  ['true', false, true],
  ['false', true, false],
  ['sometimes', false, false],
])('with authorization "%s" a missing right greys out: %s, asks: %s', (value, greyed, asks) => {
  setAuthorization(value);
  runWithRight('memberAdd', vi.fn());
  expect([isUnable('memberAdd'), thirdPartyAuthorizationInfo.action !== null]).toEqual([greyed, asks]);
});

const grant = async (right: string) => {
  runWithRight(right, () => {});
  await authorise('9001', '123456');
};
/**
 * Reduces each written group to its type, its number and its joined grants, in the order of
 * writing.
 */
const grantTypes = () =>
  written.map((group) => {
    const { businessType, businessNo, recordList } = group as {
      businessType: string;
      businessNo?: string;
      recordList: { grantType: string }[];
    };
    return [businessType, businessNo, recordList.map(({ grantType }) => grantType).join()];
  });

test('the grants of a sale are kept with it and written with its number, whatever it is saved as', async () => {
  const ofSale: GrantPermissionRecord[] = [];
  // While this operation is offered, the grants go into `ofSale`. The call for XS001 passes no
  // list and writes nothing; the one for XS002 passes `ofSale`, so a single group with both grants
  // comes out.
  const takeBack = offerOperations({ checkSalesGrantPermissionsRecord: () => ofSale });
  await grant('billdiscGoodsType');
  await grant('delGoodsList');
  takeBack();
  addSalesGrantPermissionsRecord('sales', 'XS001');
  addSalesGrantPermissionsRecord('deposit', 'XS002', ofSale);
  expect(grantTypes()).toEqual([['deposit', 'XS002', 'billdiscGoodsType,delGoodsList']]);
});

test('a grant that begins a new return drops those of the one before', async () => {
  // goodsRefundAll comes last and starts over, so the two grants before it are gone when TH001 is
  // written.
  for (const right of ['goodsRefundPart', 'refundBilldiscBillType', 'goodsRefundAll']) await grant(right);
  addSalesGrantPermissionsRecord('refund', 'TH001');
  expect(grantTypes()).toEqual([['refund', 'TH001', 'goodsRefundAll']]);
});

test('a grant without a document is written at once', async () => {
  // No `addSalesGrantPermissionsRecord` follows: the grant alone causes the writing, and the group
  // has no number.
  await grant('openDrawer');
  expect(grantTypes()).toEqual([['openDrawer', undefined, 'openDrawer']]);
});

test('a grant that cannot be filed is logged, and the action runs all the same', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const action = vi.fn();
  // Unlike in the test of a sale, nobody offers `checkSalesGrantPermissionsRecord` here, and
  // filing the grant ends in an error. The action must still be called exactly once.
  runWithRight('delGoodsList', action);
  await authorise('9001', '123456');
  expect(action).toHaveBeenCalledOnce();
  expect(logged).toHaveBeenCalledWith('业务授权:delGoodsList', expect.any(Error));
});
