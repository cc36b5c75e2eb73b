// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { answerBox, type BoxAnswer, messageBoxes } from '@/core/screen/message-boxes';
import { useNavigation } from '@/core/screen/navigation';
import { msMemberCreditRemind } from './credit-reminder';

const opened: string[] = [];

beforeEach(() => {
  Object.assign(app, newApplication());
  opened.length = 0;
  useNavigation(async (address) => opened.push(address));
});
afterEach(() => {
  messageBoxes.splice(0);
  localStorage.clear();
});

/**
 * The amount comes from the default of 1285000 below: the backend counts in ten-thousandths, so
 * that is 128.50.
 */
const owed = '当前会员信用卡有128.50元未还款，是否处理还款？';

test.each<
  [string, { on?: string; money?: number; rights?: string[]; answer?: BoxAnswer }, string[], string[]]
>([
  ['nothing is owed', { money: 0 }, [], []],
  ['the shop reminds nobody', { on: 'false' }, [], []],
  ['the sale goes on', { answer: 'cancel' }, [owed], []],
  ['he repays at once', {}, [owed], ['/creditOrder/repayment']],
  ['the operator may not take it', { rights: [] }, [owed, '无赊账菜单权限，请联系管理员！'], []],
])('a member with credit: %s', async (_, given, boxes, screens) => {
  const { on = 'true', money = 1285000, rights = ['creditOrder'], answer = 'confirm' } = given;
  app.settingGroups = {
    'qom-pos.properties': { posMemberCreditRemind: { itemKey: '', itemName: '', itemValue: on } },
  };
  // The right has to stand in both lists. The first one has it in every case, so `rights` alone
  // decides.
  Object.assign(app, { usableTokenList: ['creditOrder'], userTokenList: rights });
  const data = { remainderMoney: money };
  useBridge({ callSync: () => JSON.stringify({ result: 'success', data }), callAsync: () => {} });

  // Not awaited yet: the promise waits for the cashier's choice, which is given two lines below.
  // The question is already there when the call returns, as nothing before it waits.
  const reminding = msMemberCreditRemind({ id: 'm1' });
  // Read before the answer, since an answered box leaves the list. What stands there afterwards,
  // such as the missing right, is added in the comparison.
  const told = messageBoxes.map(({ text }) => text);
  // Where nothing is owed or the shop reminds nobody, there is no box to answer.
  if (messageBoxes[0]) answerBox(messageBoxes[0].id, answer);
  await reminding;
  expect([...told, ...messageBoxes.map(({ text }) => text)]).toEqual(boxes);
  expect(opened).toEqual(screens);
  expect(localStorage.getItem('creditMemberId')).toBe(screens.length > 0 ? 'm1' : null);
});
