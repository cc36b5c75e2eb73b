/*
 * Tries the rules for proofs without any dialog: which ways a shop's settings offer, which comes
 * first, when a typed proof is refused, and how long and for what a passed one counts.
 * `checkProof` stores a proof, and `needsProof` or `fileProof` then reads it back from a map that
 * outlasts each test. The clock is faked, so minutes pass only when a test moves it, and a fake
 * bridge answers for the store and keeps what is filed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Member } from '@/backend/contract/member';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { encrypt } from '@/services/people/password-encryption';
import { checkProof } from './check-proof';
import { firstWay, type ProofUse, type ProofWay, proofWays } from './proof-uses';
import { fileProof, forgetProof, needsProof } from './proofs';

const shopSets = (values: Record<string, string>) => {
  // Salt and iv stay the same in each set of values, so that the password encrypted before a test
  // can match what `checkProof` encrypts after the settings have changed.
  const all = { 'cryptos.salt': '0'.repeat(32), 'cryptos.iv': '1'.repeat(32), ...values };
  const items = Object.entries(all).map(([key, itemValue]) => [
    key,
    { itemKey: key, itemName: '', itemValue },
  ]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
};

const filed: unknown[] = [];
let wang: Member;

beforeEach(() => {
  // Months count from 0, so this is 5 January, 09:05:07, the time that the filed records show.
  vi.useFakeTimers({ now: new Date(2024, 0, 5, 9, 5, 7) });
  vi.spyOn(console, 'log').mockImplementation(() => {});
  Object.assign(app, newApplication());
  shopSets({});
  wang = { id: 'm1', mobile: '13900000001', password: encrypt('246810', '13900000001') };
  useBridge({
    // In both code checks the second argument is the typed code. Filing a record passes its JSON
    // first and no second argument, so it succeeds.
    callSync: (_, method, [first, code]) => {
      if (method === 'addMsMemberCertificationRecord') filed.push(JSON.parse(String(first)));
      return JSON.stringify(
        code === 'wrong' ? { result: 'error', info: '不正确' } : { result: 'success', data: true },
      );
    },
    callAsync: () => {},
  });
});
// Proofs are kept by mobile, so forgetting `wang` also removes those given under his mobile with
// another id.
afterEach(() => {
  forgetProof(wang);
  filed.splice(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const [pwd, sms, dyn] = ['memberPayCheckPwd', 'memberPayCheckSms', 'memberPayCheckDynCode'] as const;

// The order of the result is fixed by the program, not by the setting: '4,2' still gives password
// before dynamic code. For `pointWithdraw` the mark '2' has no effect, as its place in the marks
// is empty.
test.each<[ProofUse, Record<string, string>, ProofWay[]]>([
  ['pointEx', {}, []],
  ['pointEx', { 'pos.membercard.pointExchange.checkdyncode': 'true' }, [dyn]],
  ['deposit', { 'pos.member.deposit.checks': '4,2' }, [pwd, dyn]],
  ['pick', { 'member.deposit.pick.check': 'POS_PWD,POS_DTM' }, [pwd, dyn]],
  ['useService', { 'member.service.use.check': 'POS_SMS' }, [sms]],
  ['pointWithdraw', { posPointWithdrawAuthMode: '2,3' }, [sms]],
  ['goodsTicketSelect', { 'pos.use.ticket.auth.mode': '2' }, []],
  ['goodsTicketSelect', { 'pos.use.ticket.auth.mode': '2', 'pos.use.ticket.need.auth': 'true' }, [pwd]],
  ['qryMember', { superMemberQryByPwd: 'true', normalMemberQryBySms: 'true' }, [sms]],
])('for %s the shop with %o offers %o', (use, values, offered) => {
  shopSets(values);
  expect(proofWays(use, wang)).toEqual(offered);
});

test('a paid member has ways of his own', () => {
  shopSets({ superMemberQryByPwd: 'true', normalMemberQryBySms: 'true' });
  expect(proofWays('qryMember', { ...wang, superMemberId: 'gold' })).toEqual([pwd]);
});

// The default counts only at payments. Way 3 is the dynamic code, which isn't offered here, so
// nothing is chosen; `deposit` ignores the default 2 and takes the first.
test.each<[ProofUse, string, ProofWay | undefined]>([
  ['memberPay', '0', pwd],
  ['memberPay', '2', sms],
  ['memberPay', '3', undefined],
  ['deposit', '2', pwd],
])('%s with the default way %s begins with %s', (use, defaultCheckWay, first) => {
  shopSets({ defaultCheckWay });
  expect(firstWay(use, [pwd, sms])).toBe(first);
});

/**
 * Gives each use asked about below at least one way. Otherwise `needsProof` would be false for
 * want of a way, and not because of the earlier proof.
 */
const asksForAll = {
  normalMemberQryByPwd: 'true',
  memberUpdateMobileBySms: 'true',
  memberPayCheckPwd: 'true',
  pointPayQryByPwd: 'true',
  staticCodePayQryByPwd: 'true',
  'pos.member.deposit.checks': '2',
};

// Whole minutes are compared: 299 seconds are 4 and still below 5, 300 are 5 and too many. With a
// time of 0 even a fresh proof fails. `memberPay` records no use, so it can't satisfy a `pointPay`
// that insists on its own.
test.each<[string, ProofUse, ProofUse, Record<string, string>, number, boolean]>([
  ['spares him the next question', 'deposit', 'pointPay', {}, 299, false],
  ['counts for five minutes', 'deposit', 'pointPay', {}, 300, true],
  ['counts as long as the shop wants', 'deposit', 'deposit', { 'ms.member.verify.time': '10' }, 599, false],
  ['counts for once', 'deposit', 'deposit', { 'ms.member.verify.time': '0' }, 0, true],
  ['lets nobody change his mobile', 'qryMember', 'qryMemberUpdateMobile', {}, 0, true],
  [
    'for something else is not enough here',
    'memberPay',
    'pointPay',
    { posMemberUseReconfirm: 'pointPay' },
    0,
    true,
  ],
  ['for the same is', 'pointPay', 'pointPay', { posMemberUseReconfirm: 'pointPay' }, 0, false],
  ['is good elsewhere', 'pointPay', 'staticCodePay', { posMemberUseReconfirm: 'pointPay' }, 0, false],
  ['doesn’t spare who pays with his card', 'memberPay', 'memberPay', { posSalesMemberTime: '1' }, 0, true],
  ['spares who pays with points then', 'memberPay', 'pointPay', { posSalesMemberTime: '1' }, 0, false],
])('a proof %s (%s, then %s)', (_, given, wanted, values, seconds, asksAgain) => {
  shopSets({ ...asksForAll, ...values });
  // `checkProof` doesn't ask whether the shop offers the way, so the password serves for every
  // `given`.
  expect(checkProof(given, wang, { way: pwd, text: '246810' })).toBeNull();
  vi.advanceTimersByTime(seconds * 1000);
  expect(needsProof(wanted, wang)).toBe(asksAgain);
});

test('a proof counts for nobody else, and not after the customer has gone', () => {
  shopSets(asksForAll);
  checkProof('deposit', wang, { way: pwd, text: '246810' });
  // The mobile finds the proof, but its record names m1. In the next line the mobile itself finds
  // nothing.
  expect(needsProof('deposit', { ...wang, id: 'm2' })).toBe(true);
  expect(needsProof('deposit', { ...wang, mobile: '13900000002' })).toBe(true);
  forgetProof(wang);
  expect(needsProof('deposit', wang)).toBe(true);
});

test('a mobile that was proved before its owner was registered proves him', () => {
  shopSets(asksForAll);
  // The record keeps an empty `memberId`, which fits whoever later has this mobile.
  checkProof('regist', { id: '', mobile: wang.mobile }, { way: sms, text: '4711' });
  expect(needsProof('deposit', wang)).toBe(false);
});

// An empty text is refused before any check, in words that differ at payments. Without a mobile
// the SMS code is refused without asking the store.
test.each<[ProofUse, Partial<Member>, ProofWay, string, string]>([
  ['deposit', {}, pwd, '', '请输入密码'],
  ['memberPay', {}, pwd, '', '请输入会员密码'],
  ['deposit', {}, pwd, '123456', '会员密码错误!'],
  ['deposit', { password: undefined }, pwd, '246810', '会员密码错误!'],
  ['deposit', { mobile: '' }, sms, '4711', '请输入手机号码'],
  ['deposit', {}, sms, 'wrong', '不正确'],
  ['deposit', {}, dyn, 'wrong', '不正确'],
])('%s of %o by %s "%s" is refused: %s', (use, more, way, text, refusal) => {
  shopSets(asksForAll);
  const member = { ...wang, ...more };
  expect(checkProof(use, member, { way, text })).toBe(refusal);
  // A refusal returns before anything is remembered.
  expect(needsProof(use, member)).toBe(true);
});

test('each business that wanted the proof files it, with the contact who got the code', () => {
  // Nobody has proved himself yet, so nothing is filed and T0 is missing below.
  fileProof(wang, { businessType: 'pick', businessNo: 'T0' });
  checkProof('pick', wang, { way: sms, text: '4711', sentTo: '13700000011' });
  fileProof(wang, { businessType: 'pick', businessNo: 'T1', businessDate: '2024-01-05' });
  // Replaces the proof for the same mobile, so the contact is gone from the second record.
  checkProof('memberPay', wang, { way: dyn, text: '4711' });
  fileProof(wang, { businessType: 'sales', businessNo: 'S1' });
  const certificationDate = '2024-01-05 09:05:07';
  expect(filed).toEqual([
    {
      memberId: 'm1',
      certificationWay: sms,
      certificationDate,
      linkmanMobile: '13700000011',
      reconfirmType: 'pick',
      businessType: 'pick',
      businessNo: 'T1',
      businessDate: '2024-01-05',
    },
    {
      memberId: 'm1',
      certificationWay: dyn,
      certificationDate,
      linkmanMobile: null,
      reconfirmType: null,
      businessType: 'sales',
      businessNo: 'S1',
    },
  ]);
});
