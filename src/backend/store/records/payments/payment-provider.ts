/**
 * The payment provider behind the example shop. It keeps its own book, and one document's pay line is charged at
 * most once, however often it is asked.
 */
import { randomInt } from 'node:crypto';
import type { PayQuery, PayRefund, ProviderAnswer, ScanPayRequest } from '@/backend/contract/pay-ment';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first, insert } from '../../database';

/** What becomes of a payment when it is asked for, and what of one still open when it is asked about again. */
interface Course {
  atOnce: 'paid' | 'open' | 'refused';
  later?: 'paid' | 'refused';
  /** It is still open when the till asks at once, and ends when somebody looks for it later. */
  hangs?: true;
  /** How the money can be given back later. */
  refund?: RefundCourse;
}

/** A refund that hangs is still open when the till asks at once. */
type RefundCourse = 'done' | 'refused' | 'open' | 'hangsThenDone' | 'hangsThenFailed' | 'lost';

/** The last two digits of the customer's code decide. Every other code of 16 to 24 digits pays at once. */
const COURSES: Record<string, Course> = {
  /** The customer has no money. */
  '91': { atOnce: 'refused' },
  /** The customer types his password while the till waits: unknown first, then paid. */
  '92': { atOnce: 'open', later: 'paid' },
  /** He never types it: unknown first, then closed unpaid. */
  '93': { atOnce: 'open', later: 'refused' },
  /** The bank takes its time over the refund. */
  '94': { atOnce: 'paid', refund: 'open' },
  /** The customer has closed his account. */
  '95': { atOnce: 'paid', refund: 'refused' },
  /** The customer goes on typing after the till has given up, and pays. */
  '96': { atOnce: 'open', later: 'paid', hangs: true },
  /** He goes away instead. */
  '97': { atOnce: 'open', later: 'refused', hangs: true },
  /** The bank takes until tomorrow over the refund, or sends it back. */
  '98': { atOnce: 'paid', refund: 'hangsThenDone' },
  '99': { atOnce: 'paid', refund: 'hangsThenFailed' },
  /** The refund is lost on its way: nobody has ever heard of it. */
  '90': { atOnce: 'paid', refund: 'lost' },
};

const courseOf = (code: string): Course => {
  if (!/^\d{16,24}$/.test(code)) return { atOnce: 'refused' };
  return COURSES[code.slice(-2)] ?? { atOnce: 'paid' };
};

interface Trade {
  tradeId: string;
  documentNo: string;
  payId: string;
  payWay: string;
  amount: number;
  /** "paid", "refused", or while it is open what it will be. */
  state: 'paid' | 'refused' | `${'open' | 'hangs'}Then${'Paid' | 'Refused'}`;
  refundCourse: RefundCourse;
  createdAt: string;
}

const lastTrade = (db: Db, documentNo: string, payId: string) =>
  first<Trade>(
    db,
    'select * from trade where documentNo = ? and payId = ? order by rowid desc limit 1',
    documentNo,
    payId,
  );

export const paidTrade = (db: Db, documentNo: string, tradeId: string): Trade | undefined =>
  first<Trade>(
    db,
    `select * from trade where documentNo = ? and tradeId = ? and state = 'paid'`,
    documentNo,
    tradeId,
  );

const channelNo = (tradeId: string) => `42${tradeId}`;

function answerOf(trade: Trade): ProviderAnswer {
  const numbers = {
    reqsn: trade.documentNo,
    trxid: trade.tradeId,
    chnltrxid: channelNo(trade.tradeId),
    ordertrxid: trade.tradeId,
  };
  if (trade.state === 'paid') return { trxstatus: '0000', ...numbers, settlementAmount: trade.amount };
  if (trade.state === 'refused')
    return { trxstatus: '3008', errmsg: '支付失败，请顾客更换付款方式', payStatus: '1' };
  return { trxstatus: '2008', errmsg: '等待顾客输入支付密码', payStatus: '2' };
}

/** An open payment comes to its end when it is asked about; one that hangs only later. */
function settled(db: Db, trade: Trade, later = true): Trade {
  if (!trade.state.includes('Then') || (!later && trade.state.startsWith('hangs'))) return trade;
  const state = trade.state.endsWith('ThenPaid') ? 'paid' : 'refused';
  change(db, 'update trade set state = ? where tradeId = ?', state, trade.tradeId);
  return { ...trade, state };
}

/** Whether money was taken for a document, once its open payments have come to their end. */
export function hasPaidOnline(db: Db, documentNo: string): boolean {
  const trades = all<Trade>(db, 'select * from trade where documentNo = ?', documentNo);
  return trades.map((trade) => settled(db, trade)).some(({ state }) => state === 'paid');
}

export function charge(db: Db, request: ScanPayRequest): ProviderAnswer {
  const { reqsn: documentNo, payId, payWay, trxamt: amount, authcode } = request;
  const earlier = lastTrade(db, documentNo, payId);
  const known = earlier && settled(db, earlier);
  if (known?.state === 'paid') return answerOf(known);

  const { atOnce, later, hangs, refund: refundCourse = 'done' } = courseOf(authcode);
  const until = hangs ? 'hangs' : 'open';
  const trade: Trade = {
    tradeId: `${Date.now()}${randomInt(100000, 1000000)}`,
    documentNo,
    payId,
    payWay,
    amount,
    state: atOnce !== 'open' ? atOnce : `${until}Then${later === 'paid' ? 'Paid' : 'Refused'}`,
    refundCourse,
    createdAt: dateTimeText(),
  };
  insert(db, 'trade', { ...trade });
  return answerOf(trade);
}

const unknownTrade: ProviderAnswer = { trxstatus: '1001', errmsg: '交易不存在', payStatus: '1' };

export function askAbout(db: Db, { reqsn, payId }: PayQuery, later: boolean): ProviderAnswer {
  const trade = lastTrade(db, reqsn, payId);
  return trade ? answerOf(settled(db, trade, later)) : unknownTrade;
}

interface Refund {
  refundNo: string;
  tradeId: string;
  amount: number;
  state: 'failed' | Exclude<RefundCourse, 'refused' | 'lost'>;
}

const refundOf = (db: Db, refundNo: string) =>
  first<Refund>(db, 'select * from tradeRefund where refundNo = ?', refundNo);

function refundAnswer({ refundNo, tradeId, amount, state }: Refund): ProviderAnswer {
  if (state === 'failed') return { trxstatus: '3050', errmsg: '银行退回，退款失败', payStatus: '4' };
  if (state !== 'done') return { trxstatus: '2008', errmsg: '调用成功', payStatus: '2' };
  return {
    trxstatus: '0000',
    reqsn: refundNo,
    trxid: `${tradeId}R`,
    payOrderCode: `${tradeId}R`,
    chnltrxid: channelNo(tradeId),
    ordertrxid: tradeId,
    settlementAmount: amount,
    actualAmount: amount,
  };
}

const refused = (errmsg: string): ProviderAnswer => ({ trxstatus: '3050', errmsg, payStatus: '1' });

/** Gives money back, once for each refund document and never more than was paid. */
export function refund(db: Db, request: PayRefund): ProviderAnswer {
  const { salesRefundOrderNo: refundNo, oldtrxid: tradeId, trxamt: amount } = request;
  if (refundOf(db, refundNo)) return askAboutRefund(db, { reqsn: refundNo });
  const trade = first<Trade>(db, `select * from trade where tradeId = ? and state = 'paid'`, tradeId);
  if (!trade) return unknownTrade;
  if (trade.refundCourse === 'refused') return refused('顾客账户已注销，无法退款');
  if (trade.refundCourse === 'lost') return { trxstatus: '2008', errmsg: '支付平台没有回应', payStatus: '0' };
  const { given } = first<{ given: number }>(
    db,
    `select coalesce(sum(amount), 0) as given from tradeRefund where tradeId = ? and state <> 'failed'`,
    tradeId,
  )!;
  if (amount > trade.amount - given) return refused('退款金额超过可退金额');
  const made: Refund = { refundNo, tradeId, amount, state: trade.refundCourse };
  insert(db, 'tradeRefund', { ...made, createdAt: dateTimeText() });
  return refundAnswer(made);
}

/** An open refund comes to its end when it is asked about; one that hangs only later. */
export function askAboutRefund(db: Db, { reqsn }: Pick<PayQuery, 'reqsn'>, later = true): ProviderAnswer {
  const known = refundOf(db, reqsn);
  if (!known) return unknownTrade;
  if (known.state.startsWith('hangs') && !later) return refundAnswer(known);
  const state = ['failed', 'hangsThenFailed'].includes(known.state) ? 'failed' : 'done';
  change(db, 'update tradeRefund set state = ? where refundNo = ?', state, reqsn);
  return refundAnswer({ ...known, state });
}

/** The provider has given the money back. */
export const isRefunded = (db: Db, refundNo: string): boolean => refundOf(db, refundNo)?.state === 'done';
