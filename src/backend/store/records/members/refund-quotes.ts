/** What of a book can go back to its member, and how he had paid it in. */
import type {
  BookRefundQuote,
  OriginalRechargePay,
  RechargeCouponUse,
} from '@/backend/contract/account-changes';
import { all, type Db, first } from '../../database';
import { TICKET_TERMS } from '../../example-shop/tickets';
import { sum, YUAN } from '../../money';
import { type PayLineRow, payLinesOf } from '../sales/stored-documents';
import type { LogRow } from './account-log';
import { memberBooks } from './member-books';
import { memberById } from './members';

/** All that the book holds, in place of its last top-up. */
const ALL = '2';

/**
 * Kind '2' quotes what the book holds now, other kinds the money and gift of the last top-up. The
 * ways of paying, the coupons and the trade describe that last top-up in both cases.
 */
export function refundQuote(db: Db, memberId: string, bookId: string, kind: string): BookRefundQuote {
  // Type '7' is what postTopUp logs for an ordinary top-up. postRefund sets undone, so after a
  // refund the top-up before it is quoted. The rowid decides between entries of the same time.
  const last = first<LogRow>(
    db,
    `select * from accountLog where memberId = ? and bookId = ? and operType = '7' and undone = 0
     order by createDate desc, rowid desc limit 1`,
    memberId,
    bookId,
  );
  const lines = last ? payLinesOf(db, last.salesNo) : [];
  // A pay line gets its tradeId when bookMoney books it, which tells money that came over the
  // provider from cash.
  const online = lines.find(({ tradeId }) => tradeId);
  const { balance = 0, exchangeBalance = 0 } = memberById(db, memberId);
  const book = memberBooks(db, memberId).find(({ id }) => id === bookId);
  // Without a book of this id the member's own card is meant, whose gift money is called
  // exchangeBalance.
  const held = book ?? { balance, giftBalance: exchangeBalance };
  return {
    createDate: last?.createDate,
    rechargeMoney: kind === ALL ? held.balance : (last?.own ?? 0),
    giftMoney: kind === ALL ? held.giftBalance : (last?.gift ?? 0),
    giftTicket: last ? couponsOf(db, last.id, 0).map(({ no }) => ({ id: no })) : [],
    refundMoneyType: [...new Set(lines.map(({ payWay }) => payWay))].join() || null,
    rechargeRefundList: lines.map(paidBy),
    payseq: last?.salesNo ?? null,
    refundLogId: last?.id ?? null,
    oldtrxid: online?.tradeId ?? null,
    oldPayid: online?.payId ?? null,
    oldchnltrxid: online ? `42${online.tradeId}` : null,
  };
}

const paidBy = ({ payWay, payMoney, info4 }: PayLineRow): OriginalRechargePay => ({
  payWay,
  useMoney: payMoney,
  ...(info4 && { key: info4 }),
});

/**
 * The salesNo of such a coupon holds the id of the log entry of its top-up, not the number of a
 * document; giveCoupons writes it so.
 */
const couponsOf = (db: Db, topUpId: string, used: 0 | 1) =>
  all<{ no: string; name: string; money: number }>(
    db,
    'select no, name, money from memberTicket where salesNo = ? and used = ?',
    topUpId,
    used,
  );

/** Coupons that came with a top-up and were used since. */
export function usedCoupons(db: Db, topUpId: string): RechargeCouponUse {
  const used = couponsOf(db, topUpId, 1);
  // The kind is looked up by the coupon's name. A name without terms is neither a gift nor a
  // discount and is counted as a deduction.
  const kindOf = ({ name }: { name: string }) => TICKET_TERMS[name];
  const gifts = used.filter((coupon) => kindOf(coupon)?.classifyMode === 'giftCoupons');
  const discounts = used.filter((coupon) => kindOf(coupon)?.percent);
  // Deductions are what remains: of 5 used coupons with 1 gift and 2 discounts, 2 are deductions.
  return {
    ticketCount: used.length,
    ticketMoney: sum(used.map(({ money }) => money)) / YUAN,
    deductionCount: used.length - gifts.length - discounts.length,
    discountCount: discounts.length,
    giftCount: gifts.length,
    giftCouponsAmount: sum(gifts.map(({ money }) => money)) / YUAN,
  };
}
