// @vitest-environment happy-dom

import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type App, createApp, h, nextTick } from 'vue';
import type { Member } from '@/backend/contract/member';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { startKeys } from '@/core/screen/keys';
import { askedProof, initMemberCheckModal } from './ask-proof';
import ProofDialog from './ProofDialog.vue';
import { forgetProof } from './proofs';

/**
 * With a `superMemberId` the lookup takes its ways from the `superMemberQry…` switches, not from
 * the `normalMemberQry…` ones.
 */
const member: Member = { id: 'm1', name: '王芳', mobile: '13900000001', superMemberId: 'gold' };
const calls: unknown[] = [];
let frame: App;

/**
 * Each call replaces the whole group, and every named switch is on.
 */
const shopSets = (names: string[]) => {
  const items = names.map((key) => [key, { itemKey: key, itemName: '', itemValue: 'true' }]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
};

/** The codes that are right end in 1. */
beforeAll(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  useBridge({
    callSync: (_, method, args) => {
      calls.push([method, ...args]);
      if (method === 'getMsMemberLinkman')
        return '{"result":"success","data":[{"id":"13700000011","name":"方俊"}]}';
      // Both checks, `checkMemberDynamicCode` and `PosCheckSmsCode`, carry the typed code as their
      // second argument. Sending a code always succeeds.
      const right = method === 'posSendSmsCode' || String(args[1]).endsWith('1');
      return right ? '{"result":"success","data":true}' : '{"result":"error","info":"动态码不正确"}';
    },
    callAsync: () => {},
  });
  startKeys(document);
  // Stands in for the program's frame: the dialog is there as long as `askedProof` holds a
  // question.
  frame = createApp(() => askedProof.value && h(ProofDialog, { question: askedProof.value }));
  frame.mount(document.body.appendChild(document.createElement('div')));
});
afterAll(() => frame.unmount());

// The remembered proofs live in their module and outlast a new application, so without
// `forgetProof` one test's proof would spare the next its question.
beforeEach(() => {
  Object.assign(app, newApplication());
  forgetProof(member);
  calls.splice(0);
});

/** Far ahead of the clock, as if the cashier looked at the screen before each key. */
let pressedAt = 1e6;
async function press(key: string) {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  pressedAt += 1000;
  // An event's own `timeStamp` can't be assigned, so a property on the object hides it.
  Object.defineProperty(event, 'timeStamp', { value: pressedAt });
  // Starts at the focused element and bubbles up, so the dialog's field and the document's key
  // handling can both see it.
  (document.activeElement ?? document).dispatchEvent(event);
  await nextTick();
}

/**
 * Setting `value` by script fires no event, so the input event is sent by hand before Enter.
 */
async function type(text: string) {
  const field = document.querySelector<HTMLInputElement>('#input_member_auth input')!;
  field.value = text;
  field.dispatchEvent(new Event('input'));
  await press('Enter');
}

const shown = () => document.querySelector('#input_member_auth [role=status]')?.textContent;
/**
 * The first switch, without `superMemberQryMust`, lets him go on as an ordinary member; the second
 * offers the dynamic code as the only way.
 */
const paidByDynamicCode = ['checkSuperMemberQry', 'superMemberQryByDynCode'];

test.each<[string, string[], () => Promise<unknown>, string]>([
  ['without a way he isn’t asked', ['checkSuperMemberQry'], nextTick, 'notAsked'],
  ['the right code proves him', paidByDynamicCode, () => type('471'), 'proved'],
  ['Escape drops him', paidByDynamicCode, () => press('Escape'), 'none'],
  ['he may go on as an ordinary member', paidByDynamicCode, () => press('F2'), 'ordinary'],
])('%s', async (_, settings, act, end) => {
  shopSets(settings);
  // Not awaited yet: where a question is asked, the promise settles only after `act` has answered
  // it. The tick in between lets the dialog appear.
  const proof = initMemberCheckModal('qryMember', member);
  await nextTick();
  await act();
  expect(await proof).toBe(end);
  expect(askedProof.value).toBeNull();
});

test('after a refused code the right one still takes him, and the next question is spared', async () => {
  shopSets(paidByDynamicCode);
  const proof = initMemberCheckModal('qryMember', member);
  await nextTick();
  await type('472');
  // Enter without new typing asks the store nothing: the count stays at 1 and the refusal stays on
  // show.
  await press('Enter');
  expect([shown(), calls.length]).toEqual(['动态码不正确', 1]);
  await type('471');
  // The second call starts only after the first has settled, when the proof is already remembered.
  expect([await proof, await initMemberCheckModal('qryMember', member)]).toEqual(['proved', 'proved']);
});

test('the code goes to a contact by keys alone, once a minute', async () => {
  shopSets(['memberDeductionCheckSms']);
  const proof = initMemberCheckModal('deductionTicket', member);
  await nextTick();
  // Enter is pressed twice, yet the calls below hold a single `posSendSmsCode`.
  for (const key of ['ArrowDown', 'Enter', 'ArrowUp', 'Enter']) await press(key);
  expect(shown()).toBe('请输入验证码');
  await type('471');
  expect(await proof).toBe('proved');
  // The code is checked against the contact's mobile to which it went, not against the member's.
  expect(calls).toEqual([
    ['getMsMemberLinkman', '13900000001'],
    ['posSendSmsCode', '13700000011'],
    ['PosCheckSmsCode', '13700000011', '471'],
  ]);
});
