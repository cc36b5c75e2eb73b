// @vitest-environment happy-dom

import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { passingNotice } from '@/core/screen/passing-notice';
import { lateCodes } from '@/core/screen/scans';
import { askedText, endTextQuestion } from '@/global/ask-text';
import { askedProof, endProofQuestion } from '@/global/member-proof/ask-proof';
import { forgetProof } from '@/global/member-proof/proofs';
import { newMemberships, queryMsMemberById, setMsMember } from '@/services/people/current-member';
import { endMemberChoice, offeredMembers } from '@/view/members/member-choice';
import { endMemberForm } from '@/view/members/member-form';
import { setParameters } from '../checkout/checkout-fixture';
import { releaseOrder } from '../modes/released-order';
import { followAwaitedMember, waitsForMember } from '../refused-entry';
import { newMsMemberAdd } from './member-account';
import { openMemberService } from './member-fixture';
import { queryMsMember, takeNewMembership } from './member-lookup';

let shop: ReturnType<typeof openMemberService>;
beforeEach(() => {
  shop = openMemberService();
});
afterEach(() => {
  shop.close();
  // Member 80000006 proves himself in several cases. A proof still remembered would spare the next
  // case the question it waits for.
  forgetProof({ id: '', mobile: '13900000006' });
});

const served = () => [app.msMember?.no, app.msMember?.levelId, app.superMemberId];
const nobody = [undefined, undefined, ''];

// The first two codes are no member's card: the mobile is searched, and the code is put into
// lateCodes afterwards. In the third row isMembersCard holds, so find gets the card instead of the
// mobile and nothing is left for the cart.
test.each([
  ['goods wait for the cart', '6999010100012', '80000002', ['6999010100012']],
  ['what nobody knows goes there too', '6999999999999', '80000002', ['6999999999999']],
  ['another member’s card takes its place', '80000001', '80000001', []],
])('behind a mobile without its Enter %s', async (_, behind, found, waiting) => {
  await queryMsMember(shop.cashier, '13900000002', { behind });
  // splice(0) reads the waiting codes and empties the shared list at once, so none reaches the
  // next case.
  expect([app.msMember?.no, lateCodes.splice(0), shop.told()]).toEqual([found, waiting, []]);
});

test.each<[string, (shop: ReturnType<typeof openMemberService>) => unknown, string[], string]>([
  ['joins once he is there', ({ serve }) => serve('80000001'), ['6999010100012', '6999010100036'], ''],
  [
    'goes with the first of it',
    ({ cashier }) => Object.assign(cashier.screen, { barCode: '' }),
    [],
    '没有录入 6999010100036',
  ],
])(
  'where only members buy, what was scanned before him stays in its order, and %s',
  async (_, act, waiting, told) => {
    setParameters({ isMustMemberSales: 'true' });
    passingNotice.value = '';
    const scope = effectScope();
    scope.run(() => followAwaitedMember(shop.cashier));
    await shop.scan('6999010100012');
    // The first code stays in the field while the second is held behind it. Serving a member
    // releases both in that order; emptying the field drops the first, and the second is then
    // reported as not entered.
    expect(waitsForMember(shop.cashier, '6999010100036')).toBe(true);
    expect(shop.cashier.screen.barCode).toBe('6999010100012');
    act(shop);
    // The watchers that followAwaitedMember sets up run only after the current step, so their
    // result can't be read before this.
    await nextTick();
    expect([lateCodes.splice(0), shop.cashier.screen.barCode, passingNotice.value]).toEqual([
      waiting,
      '',
      told,
    ]);
    scope.stop();
  },
);

/**
 * Two members are offered, so place 2 reads past the end and closes the choice with undefined,
 * which counts as none of them.
 */
const choose = (place: number) => async () => {
  await vi.waitFor(() => expect(offeredMembers.value).toMatchObject({ members: { length: 2 } }));
  endMemberChoice(offeredMembers.value!.members[place]);
};
/**
 * Without an argument the question ends with no proof at all, and the search finds nobody.
 * 'ordinary' still serves him, but without his paid grade.
 */
const prove = (how?: 'proved' | 'ordinary') => async () => {
  await vi.waitFor(() => expect(askedProof.value?.use).toBe('qryMember'));
  // The customer before him is served until he is known.
  expect(app.msMember?.no).toBe('80000001');
  endProofQuestion(how);
};

test.each<[string, string, (() => Promise<void>) | null, unknown[], string[]]>([
  ['by his mobile', '13900000002', null, ['80000002', '2', ''], []],
  ['by his card, in full-width figures', '８０００0002', null, ['80000002', '2', ''], []],
  ['as one of several', '张伟', choose(1), ['80000004', '2', ''], []],
  ['as none of them', '张伟', choose(2), nobody, []],
  ['with the proof of his paid membership', '13900000006', prove('proved'), ['80000006', '1', 'grade-1'], []],
  ['by the code on his phone, which is a proof', '000006', null, ['80000006', '1', 'grade-1'], []],
  ['as an ordinary member without a proof', '13900000006', prove('ordinary'), ['80000006', '1', ''], []],
  ['and can’t prove himself', '13900000006', prove(), nobody, []],
  ['with the proof of his level', '13900000007', prove('proved'), ['80000007', '3', ''], []],
  ['but may buy no goods', '13900000008', null, nobody, ['提示当前会员禁止商品销售，请联系管理员处理。']],
  ['by nobody', '13900000099', null, nobody, ['操作提示未找到会员信息！\n13900000099']],
])('a member is found %s', async (_, typed, act, found, told) => {
  await shop.scan('6999010100012');
  shop.serve('80000001');
  // Not awaited yet: the search may stand still on a question that only `act` answers. Awaiting it
  // here would hang those cases.
  const search = queryMsMember(shop.cashier, typed);
  await act?.();
  await search;
  expect([served(), shop.told()]).toEqual([found, told]);
  // The item costs 2 without a member, 1.9 at level 1, 1.8 at level 2 and 1.71 at level 3; an
  // undefined level has no entry and falls back to 2. No wait for followed() is needed, because
  // memberChanged reprices the cart before its first await.
  expect(shop.prices()).toEqual([{ 1: 1.9, 2: 1.8, 3: 1.71 }[String(found[1])] ?? 2]);
});

test('who may buy no goods hears it before he has to prove himself', async () => {
  const parameters = app.settingGroups['qom-pos.properties'] as Record<string, object>;
  parameters['pos.memberlevelyh.code.qry'] = { itemValue: '1,3' };
  // Nobody answers a proof question here, so the search can end only if the refusal comes before
  // it.
  await queryMsMember(shop.cashier, '13900000008');
  expect([askedProof.value, served(), shop.told().length]).toEqual([null, nobody, 1]);
});

test('while the store doesn’t answer, one box says so, and the sale goes on without a member', async () => {
  await shop.scan('6999010100012', '6999010100036');
  shop.serve('80000001');
  shop.faults.queryMsMemberByConditionSync = 'unreachable';
  // The cart is repriced when the member goes, and that asks for automatic prices. Their failure
  // must add no second box to the one about the lookup.
  shop.faults.autoGetPromotionPrice = 'unreachable';
  await queryMsMember(shop.cashier, '13900000002');
  expect([served(), shop.told()]).toEqual([nobody, ['操作提示未能查询会员：门店系统没有回应']]);
  expect(shop.prices()).toEqual([2, 3]);
});

test('what was chosen for a member is asked about first; refused, all stays as it was', async () => {
  await shop.scan('6999010100043', '6999010100012');
  shop.serve('80000006');
  const [milk, water] = shop.sale.salesGoodsList;
  // Both lines get prices that no level gives, 1 and 0.5, so it shows at once whether they were
  // let go.
  Object.assign(milk!, { inPromotion: true, dealPrice: 10000, oriDealPrice: 33000 });
  Object.assign(water!, { inTicketFlag: true, dealPrice: 5000 });
  shop.sale.handOver.isDeposit = true;

  const answer = async (how: 'confirm' | 'cancel') => {
    // The search waits inside mayChangeMember until the box is answered, so it is awaited only
    // after answerBox.
    const search = queryMsMember(shop.cashier, '13900000002');
    await vi.waitFor(() =>
      expect(shop.told()).toEqual(['操作提示修改会员信息，将导致所有已选促销和优惠券取消']),
    );
    answerBox(messageBoxes[0]!.id, how);
    await search;
  };
  // Cancelling ends find before it asks the store: member, prices and deposit are untouched.
  await answer('cancel');
  expect([served(), shop.prices()]).toEqual([
    ['80000006', '1', 'grade-1'],
    [1, 0.5],
  ]);
  expect(shop.sale.handOver.isDeposit).toBe(true);

  await answer('confirm');
  // Promotions and coupons could also be released after the repricing. Waiting for that shows that
  // no second question follows the one already answered.
  await shop.followed();
  expect([served(), shop.prices()]).toEqual([
    ['80000002', '2', ''],
    [3.1, 1.8],
  ]);
  expect(messageBoxes).toEqual([]);
});

// An empty list is an answer, that nobody is listed, and leads to the offer of registration. Only
// null leaves isNoneListed false, and then eleven digits typed in service mode open the question
// for a potential member.
test.each([
  ['an empty list', [], '未找到会员信息！\n13900000099'],
  ['nothing', null, undefined],
])(
  'who isn’t known by %s can buy services as a potential member only after nothing',
  async (_, data, offer) => {
    setParameters({ 'pos.service.potentialMember': 'true' });
    shop.sale.mode = 'service';
    const connection = bridge();
    useBridge({
      ...connection,
      // Just this one method is answered by hand; the other calls still reach the connection that
      // was there before.
      callSync: (className, method, args) =>
        method === 'queryMsMemberByConditionSync'
          ? JSON.stringify({ result: 'success', data })
          : connection.callSync(className, method, args),
    });
    await queryMsMember(shop.cashier, '13900000099');
    expect([messageBoxes[0]?.text, askedText.value?.title]).toEqual([
      offer,
      offer ? undefined : '输入潜在会员手机号码',
    ]);
    // The question for the mobile would otherwise stay open beyond this case.
    endTextQuestion(null);
  },
);

const ofOther = '预售单YSD0002属于其他会员，请先取消出单。';
const ownCard = () => queryMsMember(shop.cashier, '13900000001');
test.each<[string, () => Promise<unknown>, string[]]>([
  ['shows his card', ownCard, []],
  [
    'shows it where the shop wants a proof',
    () => {
      setParameters({ 'pos.memberlevelyh.code.qry': '1,3' });
      return ownCard();
    },
    [],
  ],
  ['stands beside another member', () => queryMsMember(shop.cashier, '13900000002'), [ofOther]],
  [
    'is deleted from the field',
    () => queryMsMember(shop.cashier, ''),
    ['预售单YSD0002的会员不能修改。其他会员购买，请先取消出单。'],
  ],
  [
    'stands beside a new member',
    async () => {
      // The registration stays pending until the form ends, so it is awaited after endMemberForm.
      // The form hands back member 80000002, to whom the order doesn't belong.
      const registering = newMsMemberAdd(shop.sale);
      endMemberForm(queryMsMemberById('m80000002')!);
      await registering;
    },
    [ofOther],
  ],
  [
    'has bought a better standing',
    async () => {
      // The level changes in the store's own data while the till still serves him as before. Only
      // the entry in newMemberships makes takeNewMembership look him up again.
      const db = openSqlite(join(shop.folder, 'store.db'));
      db.exec("update member set levelId = '2' where id = 'm80000001'");
      db.close();
      newMemberships.add('m80000001');
      await takeNewMembership(shop.sale);
    },
    [],
  ],
])('the member of a fetched order stays, and pays what was agreed on, when he %s', async (_, act, told) => {
  await releaseOrder(shop.cashier, 'YSD0002');
  // 400000 is 40, a price agreed on for the order. Had the cart been repriced, it would be gone,
  // and renewing the context without keepsPrices would set the 100 points to 0.
  Object.assign(shop.sale.salesGoodsList[0]!, { dealPrice: 400000 });
  shop.sale.promotions.usedPointAmount = 100;
  await act();
  expect([served()[0], shop.prices(), shop.told()]).toEqual(['80000001', [40], told]);
  expect(shop.sale.promotions.usedPointAmount).toBe(100);
});

test('a new membership is asked for at each return until its buyer has proved himself', async () => {
  await shop.scan('6999010300023');
  const member = queryMsMemberById('m80000006')!;
  // He is served as he was before his purchase, without the paid membership the store already has
  // for him.
  setMsMember({ ...member, superMemberId: undefined, superInstanceId: undefined });
  newMemberships.add('m80000006');
  const before = shop.prices();

  // A refused lookup leaves the entry in newMemberships, so the next return asks again.
  shop.faults.queryMsMemberByConditionSync = 'refused';
  await takeNewMembership(shop.sale);
  expect(shop.told()).toEqual([expect.stringContaining('新购的付费会员还未生效')]);
  messageBoxes.length = 0;

  // The first round ends without a proof: the old prices still stand when the second begins, and
  // the membership is still waiting. The second proves him, which clears the entry and reprices
  // the cart.
  for (const how of [undefined, 'proved'] as const) {
    expect(shop.prices()).toEqual(before);
    const returned = takeNewMembership(shop.sale);
    await vi.waitFor(() => expect(askedProof.value?.member.id).toBe('m80000006'));
    endProofQuestion(how);
    await returned;
  }
  expect([app.superMemberId, shop.prices()[0]! < before[0]!]).toEqual(['grade-1', true]);

  // With the entry cleared, a further return must not call the store at all.
  shop.calls.length = 0;
  await takeNewMembership(shop.sale);
  expect(shop.calls).toEqual([]);
});

test('a cart that the store may have saved keeps its member', async () => {
  await shop.scan('6999010100012');
  shop.serve('80000001');
  // A stage marks a sale that may have been sent already. Both ways to lose the member, another
  // mobile and an emptied field, pass through mayChangeMember, and each is refused with a box of
  // its own.
  shop.sale.stage = { sale: { ...shop.sale } } as unknown as typeof shop.sale.stage;
  for (const typed of ['13900000002', '']) await queryMsMember(shop.cashier, typed);
  expect([served()[0], shop.told().length]).toEqual(['80000001', 2]);
});
