/** What a member's account is used for, and how he may have to prove himself before. */
import type { Member } from '@/backend/contract/member';
import { type SettingName, type SettingValue, setting } from '@/core/settings';

/** By his password, by a code sent to a mobile, by the dynamic code of his app. */
const allWays = ['memberPayCheckPwd', 'memberPayCheckSms', 'memberPayCheckDynCode'] as const;
export type ProofWay = (typeof allWays)[number];

export const wayNames: Record<ProofWay, string> = {
  memberPayCheckPwd: '密码',
  memberPayCheckSms: '短信',
  memberPayCheckDynCode: '动态码',
};

type OfferedWays = (member: Member) => ProofWay[];
type NamesOf<T> = { [N in SettingName]: SettingValue<N> extends T ? N : never }[SettingName];

/** One switch for each way; null where the way is never offered. */
const switched =
  (...switches: (NamesOf<boolean> | null)[]): OfferedWays =>
  () =>
    allWays.filter((_, place) => {
      const name = switches[place];
      return name && setting(name);
    });

/** One setting that holds a mark for each way; an empty mark where the way is never offered. */
const marked =
  (name: NamesOf<string | string[]>, marks = ['2', '3', '4']): OfferedWays =>
  () =>
    allWays.filter((_, place) => marks[place] && setting(name).includes(marks[place]));

const ofPaidMember = switched('superMemberQryByPwd', 'superMemberQryBySms', 'superMemberQryByDynCode');
const ofOtherMember = switched('normalMemberQryByPwd', 'normalMemberQryBySms', 'normalMemberQryByDynCode');
const ofChosenCoupon = marked('posUseTicketNeedAuthMode');

interface Use {
  ways: OfferedWays;
  /** A proof that he has given before doesn't count. */
  asksAnew?: () => boolean;
  /** He may go on without, as an ordinary member. */
  goesOnWithout?: OfferedWithout;
  /** Asked in the middle of a payment: with the shop's default way first, and with texts of its own. */
  pays?: true;
  /** The record of the proof doesn't say what it was for. */
  unnamed?: true;
}
type OfferedWithout = (member: Member) => boolean;

const uses = {
  qryMember: {
    ways: (member) => (member.superMemberId ? ofPaidMember : ofOtherMember)(member),
    goesOnWithout: ({ superMemberId }) =>
      Boolean(superMemberId) && setting('checkSuperMemberQry') && !setting('superMemberQryMust'),
  },
  goodsTicket: {
    ways: switched(
      'memberGoodsTicketsCheckPwd',
      'memberGoodsTicketsCheckSms',
      'memberGoodsTicketsCheckDynCode',
    ),
  },
  goodsTicketSelect: { ways: (member) => (setting('posUseTicketNeedAuth') ? ofChosenCoupon(member) : []) },
  msReturnGooods: { ways: marked('posUseGoodsAuthReturnGoods') },
  pointEx: { ways: switched('memberPointExCheckPwd', 'memberPointExCheckSms', 'memberPointExCheckDynCode') },
  deposit: { ways: marked('memberDepositChecks') },
  prePick: { ways: marked('memberPrePickChecks') },
  pick: { ways: switched('memberDepositCheckPwd', 'memberDepositCheckSms', 'memberDepositCheckDynCode') },
  useService: { ways: marked('memberUseServiceCheck', ['POS_PWD', 'POS_SMS', 'POS_DTM']) },
  deductionTicket: {
    ways: switched('memberDeductionCheckPwd', 'memberDeductionCheckSms', 'memberDeductionCheckDynCode'),
  },
  qryMemberUpdateMobile: {
    ways: switched(null, 'memberUpdateMobileBySms', 'memberUpdateMobileByDynCode'),
    asksAnew: () => true,
  },
  pointWithdraw: { ways: marked('posPointWithdrawAuthMode', ['', '3', '4']) },
  acctReturn: { ways: marked('memberAcctReturnChecks') },
  /** The mobile of a member who is about to be registered. */
  regist: { ways: switched(null, 'isAddMemberSMSCheck'), asksAnew: () => true },

  memberPay: {
    ways: switched('memberPayCheckPwd', 'memberPayCheckSms', 'memberPayCheckDynCode'),
    asksAnew: () => !['', '0'].includes(setting('posSalesMemberTime')),
    pays: true,
    unnamed: true,
  },
  pointPay: { ways: switched('pointPayQryByPwd', 'pointPayQryBySms', 'pointPayQryByDynCode'), pays: true },
  staticCodePay: {
    ways: switched('staticCodePayQryByPwd', 'staticCodePayQryBySms', 'staticCodePayQryByDynCode'),
    pays: true,
  },
} satisfies Record<string, Use>;

export type ProofUse = keyof typeof uses;

export const proofUse = (use: ProofUse): Use => uses[use];

/** The ways that the shop offers; none when it asks for no proof. */
export const proofWays = (use: ProofUse, member: Member): ProofWay[] => proofUse(use).ways(member);

/** The way that is chosen when the question appears: none where several are offered, but not the shop's default. */
export function firstWay(use: ProofUse, offered: ProofWay[]): ProofWay | undefined {
  const wanted = proofUse(use).pays ? setting('defaultCheckWay') : 0;
  return wanted === 0 || offered.length === 1
    ? offered[0]
    : offered.find((way) => way === allWays[wanted - 1]);
}

const missing: Record<ProofWay, string> = {
  memberPayCheckPwd: '请输入密码',
  memberPayCheckSms: '请输入验证码',
  memberPayCheckDynCode: '请输入动态码',
};
const missingAtPayment: Record<ProofWay, string> = {
  memberPayCheckPwd: '请输入会员密码',
  memberPayCheckSms: '输入短信验证码!',
  memberPayCheckDynCode: '输入会员动态码!',
};

/** What is told when nothing was typed. */
export const missingText = (use: ProofUse, way: ProofWay): string =>
  (proofUse(use).pays ? missingAtPayment : missing)[way];
