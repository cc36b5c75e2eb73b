/** Points that go out, come back and become money, without their screens: for tests of what becomes of them. */

import { toJson } from '@/backend/contract';
import { MEMBERS, WITHDRAWALS } from '@/backend/contract/classes';
import type { PointExchangeRecord } from '@/backend/contract/member-points';
import type { Db } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { sendOnce } from '@/services/sent-once';
import { exchangeOnce, pointsReturnOnce, withdrawOnce } from './points-posting';

/** A member who has 2600 points, and has had toothbrushes for 200 of them. */
export const OWNER = 'm80000023';
/** Points of this sale are worth money. */
const BUYER = 'm80000001';
const SALE = 'TH0026';

const memberOf = (id: string) => ask([MEMBERS, 'queryMsMemberByMemberId', id])!;

const query = {
  msCondition: '',
  goodsCondition: '',
  beginTime: '2000',
  endTime: '2999',
  memberId: OWNER,
  billId: 'DH0001',
};

/** Each is opened as on its screen, and returns a press that says whether it is done. Null: it was done before. */
export const postings = {
  pointExchangeEntity() {
    const items = ask([MEMBERS, 'queryPointExchangeEntity', '', 'T']);
    const member = memberOf(OWNER);
    if (member.remainPointAmount !== 2600) return null;
    const [item] = items!;
    const sent = { member, item: { ...item!, salesNumber: 2, points: 2 * item!.points }, guide: null };
    return async () => (await sendOnce(exchangeOnce, sent)).end === 'done';
  },
  pointExchangeReturnEntity() {
    const member = memberOf(OWNER);
    const records = ask([MEMBERS, 'queryPointExchangeReturnEntity', toJson(query), 'G']) ?? [];
    const [record] = records as PointExchangeRecord[];
    const sent = record && { member, record, guide: null };
    return sent ? async () => (await sendOnce(pointsReturnOnce, sent)).end === 'done' : null;
  },
  pointWithdrawSubmit(withdrawType: '0' | '1' = '0') {
    const days = { beginTime: '2000', endTime: '2999', mobile: '', memberName: '' };
    const asked = toJson({ ...days, withdrawStatus: '0' as const, memberId: BUYER });
    const sale = ask([WITHDRAWALS, 'pointWithdrawList', asked])?.find(({ salesId }) => salesId === SALE);
    if (!sale) return null;
    const withdrawal = {
      ...sale,
      oldExchangeMoney: sale.exchangeMoney,
      exchangeMoney: '2.60',
      info: '',
      payWay: 'cash',
      withdrawType,
    };
    const sent = { member: memberOf(BUYER), withdrawal, copies: 1 };
    return async () => (await sendOnce(withdrawOnce, sent)).end === 'done';
  },
};

export type Posting = keyof typeof postings;

/** The kind of document that each posting leaves in the shop, and the points that it brings the member. */
const POSTED: Record<Posting, [kind: string, points: number]> = {
  pointExchangeEntity: ['pointExchange', -400],
  pointExchangeReturnEntity: ['pointReturn', 200],
  pointWithdrawSubmit: ['pointWithdraw', -267],
};

/** The points of each such document: there is one once the posting is done. Older ones of the shop don't count. */
export const pointsMoved = (posting: Posting) => (db: Db) =>
  db
    .prepare(
      `select points from sale where kind = ? and salesNo not like 'DH%' and requestId not like '%TH0027'`,
    )
    .pluck()
    .all(POSTED[posting][0]);

export const movedOnce = (posting: Posting): number[] => [POSTED[posting][1]];
