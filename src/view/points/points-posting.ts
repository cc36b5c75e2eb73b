/**
 * Points are exchanged, returned and paid out without a request id by which the store would know a second press. After
 * silence its own records say whether it was done.
 */

import { toJson } from '@/backend/contract';
import { MEMBERS, WITHDRAWALS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type {
  PointExchangeItem,
  PointExchangeRecord,
  PointExchangeResult,
  PointsKind,
  PointWithdrawal,
  WithdrawRecord,
} from '@/backend/contract/member-points';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { dayOf, shortMomentOf, today } from '@/core/dates';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { proofWays } from '@/global/member-proof/proof-uses';
import { fileProof } from '@/global/member-proof/proofs';
import { convertToDBData } from '@/services/money';
import { renewMsMember } from '@/services/people/current-member';
import type { Seen, SentOnce } from '@/services/sent-once';
import { showCash } from '@/view/pay/tell-paid';
import { kindNames } from './exchange-items';
import { printExchange, printReturn, printWithdrawal, tellExchange, wayOfRecord } from './points-slips';

/** Gives the till's member his new points. The cashier's screen reads the rest when it opens. */
export function takePoints({ id, remainPointAmount }: Member): void {
  if (app.msMember?.id === id) renewMsMember({ ...app.msMember, remainPointAmount });
}

export interface SentExchange {
  member: Member;
  item: PointExchangeItem;
  guide: GuideRecord | null;
}

/** The exchanges since then, or of one sale, that the member can still return. Null: the store doesn't say. */
function exchangesOf(memberId: string, since: string, kind: PointsKind | '', billId: string | null = null) {
  const query = {
    msCondition: '',
    goodsCondition: '',
    memberId,
    billId,
    beginTime: `${dayOf(since)} 00:00:00`,
    endTime: `${today()} 23:59:59`,
  };
  const answer = answerTo([MEMBERS, 'queryPointExchangeReturnEntity', toJson(query), kind]);
  return answer.end === 'done' ? (answer.data ?? []) : null;
}

/** Where no record tells the end, the member's points may. `has` judges by the points that have moved since then. */
function byPointsMoved(
  memberId: string,
  since: string,
  has: (moved: number[]) => boolean | null,
): Seen<never> | null {
  const answer = answerTo([MEMBERS, 'queryMsLoyaltyPointRecord', memberId]);
  if (answer.end !== 'done') return null;
  const log = (answer.data ?? []).filter(({ createDate }) => createDate >= since);
  return {
    has: has(log.map(({ points }) => points)),
    list: log.map((each) => [`${shortMomentOf(each.createDate)} ${each.remarks ?? ''}`, `${each.points} 分`]),
  };
}

export const exchangeOnce: SentOnce<SentExchange, PointExchangeResult> = {
  kind: 'pointExchange',
  screen: '/point/exchange',
  keyOf: ({ member }) => member.id,
  nameOf: ({ member, item }) => `积分兑换 ${item.ext2} ×${item.salesNumber} ${member.name}`,
  send: ({ member, item }, named) =>
    answerTo([MEMBERS, 'pointExchangeEntity', toJson(member), asItCame(item)], named),
  isWhole: (made) => made?.msMember !== undefined,
  lacksData: '没有查找到数据',
  recordIn: ({ salesNo }) => salesNo,
  look({ member, item }, { since, others }) {
    const made = exchangesOf(member.id, since, item.entityType);
    const record = made?.find(
      ({ entityName, points, exField3, createDate = '', billId }) =>
        entityName === item.ext2 &&
        points === item.points &&
        Number(exField3) === item.salesNumber &&
        createDate >= since &&
        !others.includes(billId ?? ''),
    );
    if (record) return { has: true, record: record.billId ?? undefined };
    // A record with other figures proves nothing: stores write in their own ways what went.
    return made && byPointsMoved(member.id, since, (moved) => (moved.length > 0 ? null : false));
  },
  finish(sent, made) {
    printExchange(sent, made);
    const member = made?.msMember;
    if (!member) return;
    tellExchange(member, sent.item.points);
    if (proofWays('pointEx', member).length > 0 && made.salesNo)
      fileProof(member, {
        businessType: made.type ?? '',
        businessNo: made.salesNo,
        businessDate: made.salesDate,
      });
    const given = made.goodsTicket?.sendSalesId;
    if (given) dealMemberTicketSms(member.id, 'pointExchange', 'Y', given);
  },
};

export interface SentReturn {
  member: Member;
  /** The exchange as the store has listed it. */
  record: PointExchangeRecord;
  guide: GuideRecord | null;
}

export const pointsReturnOnce: SentOnce<SentReturn, PointExchangeResult> = {
  kind: 'pointReturn',
  screen: '/point/exchange',
  keyOf: ({ member, record }) => `${member.id} ${record.billId ?? record.createDate}`,
  nameOf: ({ member, record }) =>
    `退还积分 ${kindNames[record.entityType]} ${record.entityName} ${member.name}`,
  send: ({ record, guide }, named) =>
    answerTo(
      [MEMBERS, 'pointExchangeReturnEntity', asItCame({ ...record, guideNo: guide?.id ?? '' })],
      named,
    ),
  isWhole: (made) => made?.msMember !== undefined,
  lacksData: '没有查找到数据',
  look({ member, record }, { since }) {
    const { entityType, createDate = '2000-01-01', billId, entityName } = record;
    const left = exchangesOf(member.id, createDate, entityType, billId ?? null);
    const isLeft = left?.some(
      (each) =>
        each.billId === billId && each.createDate === record.createDate && each.entityName === entityName,
    );
    if (isLeft) return { has: false };
    // The return is done when the exchange is gone from the list and its points are back.
    return left && byPointsMoved(member.id, since, (moved) => moved.includes(record.points) || null);
  },
  finish: printReturn,
};

export interface SentWithdrawal {
  member: Member;
  withdrawal: PointWithdrawal;
  copies: number;
}

/** Not every store names the sale: then its points are known by their number and the way in which they are paid out. */
const isRecordOf =
  ({ salesId, number, payWay, withdrawType }: PointWithdrawal) =>
  (record: WithdrawRecord): boolean =>
    salesId
      ? record.salesId === salesId
      : record.number === number && record.payWay === payWay && record.withdrawType === withdrawType;

export const withdrawOnce: SentOnce<SentWithdrawal, WithdrawRecord> = {
  kind: 'pointWithdraw',
  screen: '/point/withdraw',
  keyOf: ({ member, withdrawal }) => withdrawal.salesId || `${member.id} ${withdrawal.number}`,
  nameOf: ({ member, withdrawal }) =>
    `积分提现 ${withdrawal.exchangeMoney} 元 ${wayOfRecord(withdrawal)} ${member.name} ${withdrawal.salesId}`,
  send: ({ withdrawal }, named) =>
    answerTo([WITHDRAWALS, 'pointWithdrawSubmit', asItCame(withdrawal)], named),
  isWhole: (made) => Boolean(made?.createDate),
  lacksData: '没有查找到数据',
  recordIn: ({ id }) => id,
  look({ member, withdrawal }, { since, others }) {
    const answer = answerTo([WITHDRAWALS, 'queryWithdrawRecord', member.id]);
    if (answer.end !== 'done') return null;
    const isIt = isRecordOf(withdrawal);
    // Somebody may have paid it out long before.
    const made = answer.data?.find(
      (record) => isIt(record) && record.createDate >= since && !others.includes(record.id ?? ''),
    );
    return { has: made !== undefined, record: made?.id, told: made };
  },
  finish({ withdrawal, copies }, made) {
    const { withdrawGuideNo: guideNo, withdrawGuidename: guideName } = withdrawal;
    const { payWay, withdrawType, exchangeMoney } = withdrawal;
    if (payWay === 'cash' && withdrawType === '0') showCash(Number(convertToDBData(exchangeMoney)));
    if (made) printWithdrawal({ ...made, guideNo, guideName }, copies, false);
  },
};
