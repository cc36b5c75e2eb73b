// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { app, newApplication, type Operator } from '@/core/application';
import { silentStore } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import { busyOverlay } from '@/core/screen/busy-overlay';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { useNavigation } from '@/core/screen/navigation';
import { TemporaryData } from '@/core/temporary-data';
import { encrypt } from '@/services/people/password-encryption';
import { newCodeSending } from './code-sending';
import { logout, redirectPath } from './global-controller';
import { headerClock } from './header-clock';
import { clearLockScreen, localScreen, lockScreen } from './lock-screen';
import { notices, takeNotices } from './notices';
import { closePos } from './window-buttons';

const item = (itemValue: string) => ({ itemKey: '', itemName: '', itemValue });
const toShell = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(app, newApplication());
  app.settingGroups = {
    'qom-pos.properties': {
      'cryptos.salt': item('0'.repeat(32)),
      'cryptos.iv': item('1'.repeat(32)),
      closePos: item('true'),
    },
  };
  window.tillShell = toShell;
});
afterEach(() => {
  vi.useRealTimers();
  toShell.mockClear();
  messageBoxes.splice(0);
  localStorage.clear();
});

/**
 * Gives the same answer to every synchronous call, whatever is asked; asynchronous calls go
 * nowhere.
 */
const answerWith = (answer: () => string) => useBridge({ callSync: answer, callAsync: () => {} });

// Each row: the case, the backend's answer, the channels the shell then hears, and the boxes left
// at the end. A success closes the program whether its data is true or empty, a refusal shows its
// info, and silence or a thrown error leads to a second question.
test.each<[string, () => string, string[], string[]]>([
  ['has nothing left to do', () => '{"result":"success","data":true}', ['close-main-window'], []],
  ['has nothing to say', () => '{"result":"success","data":""}', ['close-main-window'], []],
  ['still sends sales', () => '{"result":"error","info":"数据同步中"}', [], ['数据同步中']],
  ['answers nothing', () => '', [], ['数据可能没有检查完，仍要关闭吗？']],
  [
    'is gone',
    () => {
      throw new Error('gone');
    },
    [],
    ['数据可能没有检查完，仍要关闭吗？'],
  ],
])('closing while the backend %s', async (_, answer, sent, told) => {
  answerWith(answer);
  closePos();
  const [question] = messageBoxes;
  expect(question?.title).toBe('确认关闭POS系统吗？');
  answerBox(question?.id ?? 0, 'confirm');
  // The Async form lets promises settle between the timers too. Half a second after the answer the
  // overlay still covers the screen; after one and a half seconds in all it is gone.
  await vi.advanceTimersByTimeAsync(500);
  expect(busyOverlay.shown).toBe(true);
  await vi.advanceTimersByTimeAsync(1000);
  expect(busyOverlay.shown).toBe(false);
  expect(toShell.mock.calls.map(([channel]) => channel)).toEqual(sent);
  // The confirmed question has left the list by now, so only what was said after it is compared.
  expect(messageBoxes.map(({ text }) => text)).toEqual(told);
});

test('goods in the cart keep the program open where the shop wants it so', () => {
  // One line is enough, even an empty one. The refusal then takes the place of the question
  // whether to close.
  app.salesGoodsList = [{} as SalesGoodsLine];
  closePos();
  expect(messageBoxes.map(({ text }) => text)).toEqual(['购物车有商品，删除所有商品后 才能正常退出']);
});

test('only its operator, whose account stands there, opens a locked till, and before a login nobody locks it', () => {
  expect([lockScreen(), localScreen.isclearLockScreen]).toEqual([false, true]);
  // An operator alone is not enough: as long as isLoginComplete is not set, lockScreen still
  // returns false and the till stays open.
  app.currentUser = { loginName: '1001' } as Operator;
  expect([lockScreen(), localScreen.isclearLockScreen]).toEqual([false, true]);

  // The password is encrypted together with its account, so the answer fits "1001" only. It stays
  // the same for all attempts below: the backend never refuses here, and the wrong password has to
  // be found out by comparing.
  const answer = JSON.stringify({ result: 'success', data: { password: encrypt('123456', '1001') } });
  useBridge({ callSync: () => answer, callAsync: () => {} });
  app.isLoginComplete = true;
  lockScreen();
  expect(localScreen.username).toBe('1001');
  // The second row has the right password under another account, and is turned away with a message
  // of its own.
  const attempts = [
    ['', '', '请输入解锁用户信息'],
    ['9001', '123456', '请使用锁定用户解锁！'],
    ['1001', '654321', '解锁失败！'],
  ];
  for (const [username, password, message] of attempts) {
    Object.assign(localScreen, { username, password });
    clearLockScreen();
    expect(localScreen).toMatchObject({ isclearLockScreen: false, message });
  }
  const right = { username: '1001', password: '123456' };
  // From here the backend is silent. Even the right password must not open the till then, and the
  // message says why.
  useBridge({ callSync: () => null, callAsync: () => {} });
  Object.assign(localScreen, right);
  clearLockScreen();
  expect(localScreen).toMatchObject({ isclearLockScreen: false, message: silentStore });
  // Account and password are not typed again: a silent backend leaves them standing, so a second
  // attempt succeeds as soon as it answers.
  useBridge({ callSync: () => answer, callAsync: () => {} });
  clearLockScreen();
  expect(localScreen).toEqual({ isclearLockScreen: true, username: '', password: '', message: '' });
});

test('a notice is news once', () => {
  const notice = (id: string) => ({ id, message: `消息${id}`, createTime: '2024-01-05 08:30:00' });
  const isNews = (list: ReturnType<typeof notice>[]) => {
    // Reset before each list, so that the result tells whether this very list raised the flag.
    notices.hasNewMessage = false;
    takeNotices(list);
    return notices.hasNewMessage;
  };
  // The order matters, as each list is judged by what came before it. The first notice is news,
  // its repetition is not, and an empty list never is.
  expect([[notice('1')], [notice('1')], [notice('2')], [notice('2'), notice('1')], []].map(isNews)).toEqual([
    true,
    false,
    true,
    true,
    false,
  ]);
  // The empty list that came last has not cleared the two notices shown.
  expect(notices.notice_list).toHaveLength(2);
  // After an empty list the same two notices count as news again.
  expect(isNews([notice('2'), notice('1')])).toBe(true);
});

test('the sale and the member go with the operator', async () => {
  const opened: string[] = [];
  useNavigation(async (address) => opened.push(address));
  TemporaryData.unfinishedSale = {};
  Object.assign(app, { msMember: { id: '1' }, currentUser: { id: '1' } });
  // Without `whole` both the leading # and the query are dropped, which gives "/pay/sale-data";
  // the next call keeps its query. Neither address equals "/pay/sale-data" as passed in, so the
  // check of the sales menu setting does not stop them.
  redirectPath('#/pay/sale-data?no=1');
  redirectPath('/pay/sale-data?no=1', true);
  logout();
  await nextTick();
  expect(TemporaryData.unfinishedSale).toBeNull();
  expect([app.msMember, app.currentUser]).toEqual([null, null]);
  expect(opened).toEqual(['/pay/sale-data', '/pay/sale-data?no=1', '/login']);
});

test('a code can be sent again after a minute', () => {
  const sending = newCodeSending();
  sending.start();
  // The count starts at 60 and falls by one each second, so two seconds leave 58. The other 58
  // bring it to 0, which unlocks the button.
  vi.advanceTimersByTime(2000);
  expect(sending).toMatchObject({ hasSendVerCode: true, sendVerCodeText: '58秒后重新发送' });
  vi.advanceTimersByTime(58_000);
  expect(sending).toMatchObject({ hasSendVerCode: false, sendVerCodeText: '重新发送短信验证码' });
});

test('the clock in the header', () => {
  // Months count from 0 in a Date, so 0 is January. Month and day are not padded, the time is, and
  // a space ends the text.
  expect(headerClock(new Date(2024, 0, 5, 9, 5, 7))).toBe('2024-1-5 09:05:07 ');
});
