// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GLOBAL, MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { passingNotice } from '@/core/screen/passing-notice';
import { askedProof, endProofQuestion } from '@/global/member-proof/ask-proof';
import { checkProof } from '@/global/member-proof/check-proof';
import { queryMsMemberById } from '@/services/people/current-member';
import { openCheckout, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { addBaby } from './form/babies';
import { registration } from './form/member-record';
import { newSavingState, saveMember } from './form/save-member';
import { askedMemberForm, endMemberForm, openMemberForm } from './member-form';

const mobile = '13700000001';

let shop: ReturnType<typeof openCheckout>;
/**
 * Overwrites one setting in the groups that beforeEach loads, so it can only be called after that.
 */
const set = (name: string, itemValue: string) => {
  (app.settingGroups['qom-pos.properties'] as Record<string, object>)[name] = { itemValue };
};

beforeEach(() => {
  sessionStorage.clear();
  shop = openCheckout();
  app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
  // The new member's address is derived from this area: 330102 gives province 330000 and city
  // 330100.
  app.currentUser!.areaId = '330102';
});
afterEach(() => {
  // openMemberForm waits until its dialog ends. A test that leaves the form open is finished here,
  // so that the next one starts without it.
  endMemberForm();
  shop.close();
});

const draft = () => askedMemberForm.value!.draft;
/**
 * Takes the boxes away as it reads them, so a second call tells only of newer ones.
 */
const told = () => messageBoxes.splice(0).map(({ title, text }) => title + text);

/** One press of the main button, with the answer to its question. */
async function save(state = newSavingState(), answer: 'confirm' | 'cancel' = 'confirm') {
  // Not awaited yet: saveMember runs up to its question at once, so the box can be looked up on
  // the next line. A refused draft, or a sending that is merely repeated, asks nothing, and then
  // there is nothing to answer.
  const saving = saveMember(draft(), state);
  const question = messageBoxes.at(-1);
  if (question) answerBox(question.id, answer);
  return saving;
}

const stored = () =>
  shop.read((db) => db.prepare('select id, name, mobile from member where mobile = ?').all(mobile));

test('a customer is registered as the form has him: with his child, his gifts, the shop’s area and his password', async () => {
  // Not awaited, since the promise ends only with the dialog. A registration gets that far without
  // a pause, so the draft is there on the next line.
  openMemberForm({ mobile });
  Object.assign(draft().record, {
    name: ' 王芳 ',
    birthday: '1990-10-05',
    exField15: 'lunar',
    password: '2468',
  });
  draft().password2 = '2468';
  draft().introducer.mobile = '13900000001';
  Object.assign(draft().babies.born[0]!, { checked: true, babyName: '小禾', babyBirth: '2024-05-20' });
  for (const gift of draft().gifts) gift.checked = gift.type !== 'G';

  const [, , sent] = registration(draft());
  expect(JSON.parse(sent).salesmanInfo).toMatchObject({ id: 'op-2001', no: '2001' });
  const { saved } = await save();
  // The name has lost its blanks, 1990-10-05 has become the 17th day of the eighth lunar month,
  // and the introducer's mobile has been replaced by a member's id.
  expect(saved).toMatchObject({
    name: '王芳',
    mobile,
    provinceNo: '330000',
    cityNo: '330100',
    district: '330102',
    birthdayCalendar: '8月17',
    introducer: 'm80000001',
    salesmanId: 'op-2001',
    remainPointAmount: 100,
    ticketCount: 1,
  });
  const details = ask([MEMBERS, 'showMsMember', '', saved!.id, saved!.no!]);
  expect(details?.msMbmberBaby).toMatchObject([{ seq: '1', babyName: '小禾' }]);
  const typed = { way: 'memberPayCheckPwd', text: '2468' } as const;
  expect(checkProof('pointEx', saved!, typed)).toBeNull();
  // settle empties both password fields once the sending has ended, whether he was saved or
  // refused.
  expect(draft().record.password + draft().password2).toBe('');
});

test.each([
  ['is lost on its way back', 'answerLost', 2],
  ['never comes, since the store was never reached', 'unreachable', 3],
  ['is empty', 'nothing', 3],
] as const)('when the answer to a registration %s, he is registered once', async (_, fault, presses) => {
  openMemberForm({ mobile });
  draft().record.name = '王芳';
  // One state for all presses: it keeps the unanswered sending, which the next press repeats
  // without checks or question.
  const state = newSavingState();
  // At first the store can't be asked whether he is there, either.
  Object.assign(shop.faults, { addNewMsMember: fault, queryMsMemberByConditionSync: 'unreachable' });
  // With 2 presses the first is refused and the second succeeds; with 3 the first two are refused.
  for (let press = 1; press < presses; press++) {
    expect((await save(state)).refusal?.text).toContain('没有收到门店系统的答复');
    waitForStore();
  }
  expect((await save(state)).saved).toMatchObject({ name: '王芳', mobile });
  expect(shop.calls.filter((name) => name === 'addNewMsMember')).toHaveLength(1);
  expect(stored()).toHaveLength(1);
  expect(messageBoxes).toEqual([]);
});

test('what is wrong is told with its field, and nothing is sent without a yes and the wanted proof', async () => {
  // Ten digits are no whole mobile, so the form opens with that field empty. The refusals below
  // follow the order of the checks: the draft's own fields come before the question whether the
  // mobile is already a member's.
  openMemberForm({ mobile: '1370000000' });
  const refused = async () => (await save()).refusal;
  expect(await refused()).toMatchObject({ field: 'name' });
  draft().record.name = '王芳';
  expect(await refused()).toMatchObject({ field: 'mobile', text: '请输入有效的手机号码' });
  draft().record.mobile = '13900000001';
  expect(await refused()).toMatchObject({ field: 'mobile', text: '该手机号码已是会员，请勿重复注册' });
  draft().record.mobile = mobile;
  draft().record.password = '2468';
  expect(await refused()).toMatchObject({ part: 'personal', field: 'password2' });
  draft().password2 = '2468';

  expect(await save(newSavingState(), 'cancel')).toEqual({});
  set('isAddMemberSMSCheck', 'true');
  // Left pending: after the yes it waits for the proof, whose dialog comes up in a later step,
  // hence the waitFor.
  const saving = save();
  await vi.waitFor(() => expect(askedProof.value).toMatchObject({ use: 'regist', member: { mobile } }));
  endProofQuestion();
  expect(await saving).toEqual({});
  expect(stored()).toEqual([]);

  // After a refusal by the store the password has to be typed again, and the cashier reads so.
  set('isAddMemberSMSCheck', 'false');
  // A refusal is a clear answer, so no sending is kept for repeating. Since settle has emptied the
  // password, it points to that field and not to the mobile.
  shop.faults.addNewMsMember = 'refused';
  expect(await refused()).toMatchObject({ field: 'password', text: '库存服务忙\n请重新输入会员密码' });
});

test('a member moves to another mobile with his guide, his family and his password', async () => {
  const before = queryMsMemberById('m80000011')!;
  openMemberForm({ edit: before });
  expect(draft().record.moreRelation).toHaveLength(2);
  Object.assign(draft().record, { mobile, salesmanId: 'op-2002' });
  addBaby(draft().babies, '林芳');
  Object.assign(draft().babies.born[3]!, { babyBirth: '2022-02-02' });

  const { saved } = await save();
  expect(saved).toMatchObject({ id: before.id, name: '林芳', mobile, salesmanId: 'op-2002' });
  expect(passingNotice.value).toBe('修改会员信息成功');
  // No password was typed in this form, so the one he had must survive the move to another mobile.
  expect(checkProof('pointEx', saved!, { way: 'memberPayCheckPwd', text: '123456' })).toBeNull();
  const details = ask([MEMBERS, 'showMsMember', '', before.id, before.no!])!;
  expect(details.msMbmberBaby.map(({ seq }) => seq)).toEqual(['3', '4', '5']);
  expect(details.msMember.moreRelation).toHaveLength(2);

  // The next change leaves him to the guide who won him, though another stands first in the list.
  await endMemberForm();
  openMemberForm({ edit: saved! });
  expect(draft().record.salesmanId).toBe('op-2002');
});

// The two calls end the opening by different rules: the lists only when their answer is unknown,
// the details whenever they are missing. Both happen before the dialog is asked, so openMemberForm
// can be awaited here. The expected text begins with the box's title, because told joins the two.
test.each([
  ['initAddMemberInfo', 'unreachable', '操作提示门店系统没有回应'],
  ['showMsMember', 'refused', '操作提示库存服务忙'],
] as const)(
  'without an answer to %s the form stays closed, and one box says why',
  async (method, fault, text) => {
    const edit = queryMsMemberById('m80000011')!;
    shop.faults[method] = fault;
    expect(await openMemberForm({ edit })).toBeNull();
    expect([askedMemberForm.value, told()]).toEqual([null, [text]]);
  },
);
