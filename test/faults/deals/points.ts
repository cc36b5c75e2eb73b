/*
 * Three deals that move a member's points: buying coupons with them, getting them back for goods,
 * and paying them out as money. In each, open looks up through ask what is to be sent and returns
 * the press that hands it to sendOnce; two of them return null where no record or sale is found.
 * The argument which picks one of two variants, and booked counts the rows of both in the sale
 * table, this first.
 */
import { toJson } from '@/backend/contract';
import { MEMBERS, WITHDRAWALS } from '@/backend/contract/classes';
import type { Db } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { sendOnce } from '@/services/sent-once';
import { exchangeOnce, pointsReturnOnce, withdrawOnce } from '@/view/points/points-posting';
import type { Deal } from './deal';

const memberOf = (id: string) => ask([MEMBERS, 'queryMsMemberByMemberId', id])!;

/** She has 2600 points, and has had goods for some. */
const SU_MIN = 'm80000023';
const CHEN_JING = 'm80000001';
/** A sale whose points are worth money, like those of her other sales. */
const TO_PAY_OUT = 'TH0026';
const days = { beginTime: '2000-01-01 00:00:00', endTime: '2999-01-01 00:00:00' };

/**
 * The condition is pasted into the statement, so it must be fixed text; changing values go in
 * through the question marks.
 */
const count = (db: Db, sql: string, ...values: (string | number)[]) =>
  db
    .prepare(`select count(*) from sale where ${sql}`)
    .pluck()
    .get(...values) as number;

export const deals: Record<string, Deal> = {
  'points for coupons': {
    once: exchangeOnce,
    method: 'pointExchangeEntity',
    open(_, which) {
      const [item] = ask([MEMBERS, 'queryPointExchangeEntity', '', 'T'])!;
      const salesNumber = which === 'this' ? 1 : 2;
      // The price grows with the number: an item of 200 points costs 200 for this and 400 for
      // other, the two amounts that booked tells apart.
      const bought = { ...item!, salesNumber, points: salesNumber * item!.points };
      const sent = { member: memberOf(SU_MIN), item: bought, guide: null };
      return async () => (await sendOnce(exchangeOnce, sent)).end;
    },
    booked: (db) => {
      const made = (points: number) =>
        count(db, `kind = 'pointExchange' and salesNo not like 'DH%' and points = ?`, points);
      return [made(-200), made(-400)];
    },
  },
  'points back for goods': {
    once: pointsReturnOnce,
    method: 'pointExchangeReturnEntity',
    open(_, which) {
      const query = { ...days, msCondition: '', goodsCondition: '', memberId: SU_MIN, billId: null };
      const kind = which === 'this' ? 'G' : 'S';
      const [record] = ask([MEMBERS, 'queryPointExchangeReturnEntity', toJson(query), kind]) ?? [];
      // Without a record, sent is undefined and open returns null.
      const sent = record && { member: memberOf(SU_MIN), record, guide: null };
      return sent ? async () => (await sendOnce(pointsReturnOnce, sent)).end : null;
    },
    booked: (db) => [
      count(db, `kind = 'pointReturn' and points = 200`),
      count(db, `kind = 'pointReturn' and points = 500`),
    ],
  },
  'points for money': {
    once: withdrawOnce,
    method: 'pointWithdrawSubmit',
    open(_, which) {
      const query = {
        ...days,
        mobile: '',
        memberName: '',
        withdrawStatus: '0' as const,
        memberId: CHEN_JING,
      };
      // Comparing two booleans serves both variants: this takes TH0026 itself, other the first
      // listed sale that is not TH0026.
      const sale = ask([WITHDRAWALS, 'pointWithdrawList', toJson(query)])?.find(
        ({ salesId }) => (salesId === TO_PAY_OUT) === (which === 'this'),
      );
      if (!sale) return null;
      // Rounds down to tenths and writes two decimals, so 12.37 becomes 12.30. The unrounded sum
      // goes along as oldExchangeMoney.
      const exchangeMoney = (Math.floor(Number(sale.exchangeMoney) * 10) / 10).toFixed(2);
      const withdrawal = {
        ...sale,
        oldExchangeMoney: sale.exchangeMoney,
        exchangeMoney,
        info: '',
        payWay: 'cash',
        withdrawType: '0' as const,
      };
      const sent = { member: memberOf(CHEN_JING), withdrawal, copies: 1 };
      return async () => (await sendOnce(withdrawOnce, sent)).end;
    },
    booked: (db) => [
      count(db, `requestId = 'pointWithdraw-TH0026'`),
      count(db, `kind = 'pointWithdraw' and requestId not like '%TH0026' and requestId not like '%TH0027'`),
    ],
  },
};
