/** A membership is given back, and its member gets cash out of the drawer. */

import { MEMBERSHIPS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { MemberTicket } from '@/backend/contract/member-ticket';
import type { SuperMemberInstance, SuperMemberRefund } from '@/backend/contract/ms-super-member-util';
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { agreesTo, type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import {
  addSalesGrantPermissionsRecord,
  delSalesGrantPermissionsRecord,
  moveSalesGrantPermissionsRecord,
} from '@/global/grant-records';
import { convertToDBData, type Money, moneyText } from '@/services/money';
import { refreshMsMember, renewMsMember } from '@/services/people/current-member';
import { type SentOnce, unansweredOf } from '@/services/sent-once';
import { tellWithCash } from '@/view/pay/tell-paid';
import { type GiveBack, type GivenBack, noGuide } from '@/view/refund/give-back';
import { printAlike } from '@/view/slips/print-alike';
import { membershipSlip, namedOwner } from './membership-slip';
import { statusNames, termText } from './owned-memberships';

export interface OwnedMembership extends SuperMemberInstance {
  member: Member;
}

/** Made whole when its dialog opens. */
export interface MembershipRefund extends GivenBack {
  membership: OwnedMembership;
  /** What can be refunded now, and what was paid. */
  refundable: Money;
  paid: Money;
  coupon: MemberTicket | null;
}

const tell = (text: string, how: BoxOptions = {}) => showBox({ text, kind: 'warning', ...how });
const units = (yuan: number): Money => Math.round(Number(convertToDBData(yuan)));

/** Null: it isn't given back, and the cashier knows why. */
export async function openRefund(membership: OwnedMembership): Promise<MembershipRefund | null> {
  const { buyId, paySalesNo, member } = membership;
  const used = answerTo([MEMBERSHIPS, 'querySuperMemberReward', member.id, buyId]);
  if (used.end !== 'done' || used.data === null) return told(refusalIn(used));
  const question = '获赠权益已被使用，请确认是否退卡？';
  if (
    used.data > 0 &&
    !(await agreesTo({ text: question, kind: 'warning', cancel: '取消', cancelFirst: true }))
  )
    return null;
  const answer = answerTo([MEMBERSHIPS, 'refundSuperMemberPayMoney', member.id, buyId, paySalesNo]);
  if (answer.end !== 'done' || !answer.data) return told(refusalIn(answer));
  const { refundPayMoney, oriPayMoney, goodsTicket } = answer.data;
  const refundable = units(refundPayMoney);
  return {
    membership,
    refundable,
    paid: units(oriPayMoney),
    coupon: goodsTicket ?? null,
    money: refundable,
    guide: null,
    remarks: '',
    copies: setting('posPrintNum'),
  };
}

function told(reason: string | null): null {
  tell(reason ?? '没有查找到数据', { title: '操作提示', kind: 'error' });
  return null;
}

/** Any amount from 0 to what was paid can be refunded. */
function refundRefusal({ guide, money, paid }: MembershipRefund): string | null {
  if (!guide) return noGuide;
  if (money === '' || money < 0) return '退款金额金额不正确';
  return money > paid ? '退款金额不能大于实际销售金额' : null;
}

export const refundOnce: SentOnce<MembershipRefund, SuperMemberRefund> = {
  kind: 'membershipRefund',
  screen: '/supermember/list',
  keyOf: ({ membership }) => membership.buyId,
  nameOf: ({ membership: { gradeName, member }, money }) =>
    `超级会员退卡 ${gradeName} ${moneyText(money || 0)}元 ${member.name ?? ''}`,
  send: ({ guide, membership: { member, buyId }, money, remarks, coupon }, named) =>
    answerTo(
      [
        MEMBERSHIPS,
        'refundSuperMember',
        guide?.id ?? '',
        member.id,
        buyId,
        String(money),
        'cash',
        remarks,
        asItCame(coupon),
      ],
      named,
    ),
  isWhole: (told) => Boolean(told?.salesNo),
  look({ membership: { member, buyId } }) {
    const answer = answerTo([MEMBERSHIPS, 'querySuperMemberInfo', member.no ?? '', member.id]);
    if (answer.end !== 'done' || !answer.data) return null;
    const known = answer.data.msMemberSuperInfo;
    const status = known.find((each) => each.buyId === buyId)?.instanceStatus;
    return {
      // That it was given back doesn't say where the cash was paid out, and how much.
      has: !status || status === 'refund' ? null : false,
      list: known.map((each) => [each.gradeName, `${statusNames[each.instanceStatus]} ${termText(each)}`]),
    };
  },
  finish: finishRefund,
};

export const membershipGivenBack: GiveBack<MembershipRefund, SuperMemberRefund> = {
  once: refundOnce,
  missing: refundRefusal,
};

/** The membership that counts for the member from now on. What the store leaves empty means none. */
const membershipLeft = ({ superMemberId, superInstanceId, superMemberStatus }: SuperMemberRefund) => ({
  superMemberId,
  superInstanceId,
  superMemberStatus,
});

const RIGHT = 'refundSuperMember';

/** A right that was lent counts for one dialog. After a refund without an answer it is kept until its end is known. */
export function leaveRefund({ buyId }: OwnedMembership): void {
  if (unansweredOf(refundOnce).some(({ sent }) => sent.membership.buyId === buyId))
    moveSalesGrantPermissionsRecord(RIGHT, buyId);
  else delSalesGrantPermissionsRecord(RIGHT);
}

function fileRights({ buyId }: OwnedMembership): void {
  moveSalesGrantPermissionsRecord(buyId, RIGHT);
  addSalesGrantPermissionsRecord(RIGHT, buyId);
}

/** What follows once the store has the refund: its slip, and the cash that is to be counted out. */
export function finishRefund(refund: MembershipRefund, answer: SuperMemberRefund | null): void {
  const { membership, guide, remarks, copies } = refund;
  fileRights(membership);
  const money = Number(refund.money);
  const { data } = membershipSlip(membership, {
    title: '超级会员退卡凭证',
    user: guide?.no,
    userName: guide?.name,
    cashier: app.currentUser?.no,
    ...namedOwner(membership.member, '--'),
    validtime: '--',
    realpay: moneyText(-money),
    disvalue: 0,
    // For a refund that is only found later the store names no number.
    salesNo: answer?.salesNo || '--',
    paytype: 'cash',
    printRemarks: remarks,
  });
  attempt('凭证', () => printAlike({ tplType: 'supermember_cancel', data }, copies));
  // The till may be serving this member, and still show what he has given back.
  if (app.msMember?.id === membership.member.id) {
    if (answer) renewMsMember({ ...app.msMember, ...membershipLeft(answer) });
    refreshMsMember();
  }
  tellWithCash('退卡成功', money);
}
