/** Money that a till puts onto an account, or takes off it: one change for each request, and for each payment by phone. */
import { randomUUID } from 'node:crypto';
import type {
  MemberOnlinePayEntry,
  MsCardRecharge,
  MsMemberOnlineRecharge,
  MsMemberOnlineRefund,
  MsMemberRecharge,
  OpenedAccountChange,
  PostedRecharge,
  SalesPay,
} from '@/backend/contract/account-changes';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { TICKET_TERMS } from '../../example-shop/tickets';
import { sum, YUAN } from '../../money';
import { holds } from '../../search';
import { takeFunds } from '../payments/funds';
import { payingCard, takeFromGiftCard } from '../payments/gift-cards';
import { differ, type PayLine, payLines, waysOfPaying } from '../payments/pay-lines';
import { isRefunded, paidTrade } from '../payments/payment-provider';
import { addPayLines, insertSale } from '../sales/settlement';
import { payLinesOf, saleOf } from '../sales/stored-documents';
import { personById } from '../shop/operators';
import type { Shop } from '../shop/shop';
import { type LogRow, logChange, logOf } from './account-log';
import { repayOrder } from './credit-orders';
import { memberBooks, putIntoBook } from './member-books';
import { addTicket, memberById, putOnMemberCard } from './members';

/** The kind of document as which payments of top-ups and refunds are kept. */
export const DOCUMENT = 'accountPayment';
/**
 * refundQuote looks for this value as a literal in its query, so the two must change together.
 */
const TOP_UP = '7';
/** Change that went onto the member's card, and not into his hand. */
const CHANGE = '8';
/**
 * Refunds and openings have types of their own, so refundQuote doesn't take them for the last
 * top-up.
 */
const REFUND = 'A';
const OPENING = 'open';

/** The document with which the money of a change moves; gives its number. */
function newDocument(shop: Shop, requestId: string, memberId: string, lines: PayLine[]): string {
  // The lines carry their sign into the sum, so a document for a refund has a realPay below 0. It
  // isn't completed yet; complete does that once the money has moved.
  const realPay = sum(lines.map(({ payMoney }) => payMoney));
  const { salesNo } = insertSale(shop, {
    kind: DOCUMENT,
    requestId,
    info: { realPay, memberId },
    lines: [],
    goodsOut: [],
    payWay: '',
    combinationPay: false,
  });
  addPayLines(shop.db, salesNo, lines);
  return salesNo;
}

/** Of a combination the cash may have brought change. What goes back is below 0, and brings none. */
function linesOf(payWay: string, due: number, change = 0): PayLine[] {
  // A combination arrives as JSON text, known by its opening brace; a single way is a plain key.
  const payment = { payWay, due, change, combinationPay: payWay.startsWith('{'), toMemberCard: 0 };
  return due < 0 ? waysOfPaying(payment) : payLines(payment);
}

type Opened = MsMemberOnlineRecharge | MsMemberOnlineRefund;

/** Opens a change that a phone is to pay for, or whose money is to go back to one. */
export function openChange(shop: Shop, { payWay, payMoney }: SalesPay, record: Opened): OpenedAccountChange {
  const { db, tillCode } = shop;
  // Only the document and the waiting payment are written here. The balance changes when the till
  // posts the record with the onlinePayId and settled finds the lines paid.
  return db
    .transaction(() => {
      // The type covers refunds as well, which may come without changeMoney; the test for
      // undefined below relies on that.
      const { memberId, changeMoney } = record as MsMemberOnlineRecharge;
      // The request id is made up, so each call opens a new document. Repeats are caught later,
      // when the change is posted.
      const salesNo = newDocument(shop, randomUUID(), memberId, linesOf(payWay, payMoney, changeMoney));
      // A repayment that is looked for later is known by a single number.
      if (changeMoney !== undefined)
        change(db, 'update payLine set payId = salesNo where salesNo = ? and paid = 0', salesNo);
      // Read back from the table, because the lines as stored carry the payId and paid that the
      // answer needs.
      const lines = payLinesOf(db, salesNo);
      // The unpaid line is the one that waits for the phone. If there is none, the refusal also
      // takes back the document just written.
      const online = lines.find(({ paid }) => !paid);
      if (!online) throw new Refusal('没有在线支付的金额');
      // This id names the row of accountPayment, and settled and giveUpPayment look it up. The
      // payId in the answer is the number of the document instead.
      const onlinePayId = randomUUID();
      const createDate = dateTimeText();
      // The whole record is kept as text, so that entryOf can show an unfinished change with all
      // that the till had sent.
      const entry = { id: onlinePayId, salesNo, tillCode, createDate, recordJson: JSON.stringify(record) };
      insert(db, 'accountPayment', entry);
      return {
        payId: salesNo,
        onlineSalesPayId: online.payId,
        onlinePayId,
        onlineSalesPayType: online.payWay,
        // One way pays everything.
        onlineSalesPayMoney: lines.length > 1 ? online.payMoney / YUAN : null,
        paySeqWay: Object.fromEntries(lines.map((line) => [line.payId, line.payWay])),
      };
    })
    .immediate();
}

/**
 * No member is known for a gift card, so the document has an empty one. postCardTopUp expects the
 * number of such a document as paySeq.
 */
export const openCardPayment = (shop: Shop, { payWay, payMoney }: SalesPay): string =>
  newDocument(shop, randomUUID(), '', linesOf(payWay, payMoney));

/** `known` holds the document's number or a pay line. Booking it again changes nothing. */
export function bookMoney(db: Db, known: string[], tradeId: string): void {
  // One placeholder for each known name. The list stands twice in the query, which is why known is
  // passed twice.
  const names = known.map(() => '?').join();
  // Only ways of paying marked as online match, so the cash line of a combination isn't booked by
  // the document's number.
  const line = first<{ salesNo: string; payId: string; payMoney: number }>(
    db,
    `select * from payLine where (payId in (${names}) or salesNo in (${names})) and payWay in
       (select itemKey from parameter where groupName = 'qom-shop.pay.type' and moreJson like '%"ext1":"online"%')`,
    ...known,
    ...known,
  );
  if (!line) throw new Refusal('支付单不存在');
  const { salesNo, payId, payMoney } = line;
  const trade = paidTrade(db, salesNo, tradeId);
  // Money that goes back needs a refund at the provider; money that comes in needs a trade of the
  // same amount. A trade.amount of 12.5 fits a payMoney of 1250.
  const hasMoved = payMoney < 0 ? isRefunded(db, salesNo) : trade && !differ(trade.amount * 100, payMoney);
  if (!hasMoved) throw new Refusal('支付平台没有该笔款项');
  // Sets paid, which settled and postCardTopUp wait for, and the tradeId, by which refundQuote
  // later knows the online line.
  change(db, 'update payLine set paid = 1, tradeId = ? where payId = ?', tradeId, payId);
}

/**
 * ended is 0 while the payment waits, and 1 once it was settled or given up.
 */
interface Payment {
  id: string;
  salesNo: string;
  ended: number;
}

/** Money that moved over the provider, or that changes hands now. */
function settled(shop: Shop, requestId: string, record: MsMemberRecharge, due: number): string {
  const { db } = shop;
  const { onlinePayId, memberId, payType, changeMoney, receivePaymentDefList } = record;
  // Without an onlinePayId there is no document yet: it is made here from the ways of paying, and
  // the money is taken at once.
  if (!onlinePayId) {
    const lines = linesOf(payType, due, changeMoney);
    if (differ(sum(lines.map(({ payMoney }) => payMoney)), due)) throw new Refusal('支付金额与充值金额不符');
    const salesNo = newDocument(shop, requestId, memberId, lines);
    // A line still unpaid after storing is one for the phone, which must go through openChange
    // first. The refusal undoes the new document too.
    if (payLinesOf(db, salesNo).some(({ paid }) => !paid)) throw new Refusal('在线支付没有支付记录');
    takeFunds(db, { memberId, receivePaymentDefList }, lines);
    return complete(db, salesNo);
  }
  const payment = first<Payment>(db, 'select * from accountPayment where id = ?', onlinePayId);
  if (!payment) throw new Refusal('在线支付记录不存在');
  // A payment that was posted before is answered by postedBefore and doesn't get this far, so one
  // that has ended here was given up.
  if (payment.ended) throw new Refusal('该记录已取消');
  const lines = payLinesOf(db, payment.salesNo);
  if (lines.some(({ paid }) => !paid)) throw new Refusal('在线支付尚未完成');
  // The record posted now may name another amount than the one opened for the phone, so the stored
  // lines are held against it.
  if (differ(sum(lines.map(({ payMoney }) => payMoney)), due)) throw new Refusal('支付金额与充值金额不符');
  // Takes the payment off the list of open ones and keeps giveUpPayment from cancelling a document
  // that is about to be completed.
  change(db, 'update accountPayment set ended = 1 where id = ?', onlinePayId);
  takeFunds(db, { memberId, receivePaymentDefList }, lines);
  return complete(db, payment.salesNo);
}

/** From now on it counts among the takings. */
function complete(db: Db, salesNo: string): string {
  change(db, 'update sale set completed = 1 where salesNo = ?', salesNo);
  return salesNo;
}

/** What this request, or the payment by phone that it names, has changed before. */
function postedBefore(db: Db, requestId: string, onlinePayId: string | null): LogRow | undefined {
  // The second search catches a till that posts the same phone payment again under a new request
  // id. Without a payment, 'none' is searched for in place of a number.
  const payment = first<Payment>(db, 'select * from accountPayment where id = ?', onlinePayId ?? '');
  return logOf(db, 'requestId', requestId) ?? logOf(db, 'salesNo', payment?.salesNo ?? 'none');
}

/**
 * Built from the present state, so a repeated request gets the balances of now and not those of
 * the first answer. Coupons are found by the id of the log entry.
 */
function answerOf(db: Db, { id, memberId, bookId, salesNo }: LogRow): PostedRecharge {
  const gave = first(db, 'select no from memberTicket where salesNo = ?', id);
  return {
    msMember: memberById(db, memberId),
    bookDef: memberBooks(db, memberId).find((book) => book.id === bookId) ?? null,
    paySeq: salesNo,
    isSendTicket: gave ? 'Y' : 'N',
    rechargeSeq: id,
  };
}

export function postTopUp(shop: Shop, requestId: string, record: MsMemberRecharge): PostedRecharge {
  const { db } = shop;
  const { memberId, rechargeAmount, giftAmount: gift = 0, remarks, onlinePayId } = record;
  // Types other than '8' are logged as an ordinary top-up, whatever the till sent.
  const operType = record.operType === CHANGE ? CHANGE : TOP_UP;
  // Book, document, balance, log and coupons are written together or not at all. The lock is taken
  // at the start, so a repeat sent at the same moment waits and then finds the first one's log
  // entry.
  return db
    .transaction(() => {
      // Must come before bookToTopUp, or a repeated request would open a second book.
      const known = postedBefore(db, requestId, onlinePayId);
      if (known) return answerOf(db, known);
      const { bookId, opensCredit } = bookToTopUp(db, record);
      // A book with a credit limit may be opened with nothing paid in; otherwise an amount above 0
      // is needed.
      if (rechargeAmount <= 0 && !opensCredit) throw new Refusal('充值金额必须大于0');
      const salesNo = settled(shop, requestId, record, rechargeAmount);
      // Naming an order, even with an empty id, makes this a repayment. Its own amount is logged
      // with the sign turned: 100 is logged as -100.
      const repays = record.acctRepaymentOrderId !== undefined;
      if (repays) repayOrder(db, salesNo, record);
      // An empty bookId stands for the member's own card.
      if (bookId) putIntoBook(db, bookId, rechargeAmount, gift);
      else putOnMemberCard(db, memberId, rechargeAmount, gift);
      // For a book opened on credit the limit is logged as own instead of the amount paid in.
      const log = logChange(db, {
        memberId,
        bookId,
        salesNo,
        gift,
        requestId,
        remarks: remarks ?? '',
        ...(opensCredit
          ? { operType: OPENING, own: opensCredit }
          : { operType, own: repays ? -rechargeAmount : rechargeAmount }),
      });
      // Comes after the log, since each coupon keeps the id of the log entry.
      giveCoupons(db, record, log);
      return answerOf(db, log);
    })
    .immediate();
}

interface BookKind {
  id: string;
  name: string;
  acctType: string;
  entityType: string;
  creditLimit: number;
}

/** A book that the member doesn't have yet is opened, and the card that was read for it pays from it. */
function bookToTopUp(db: Db, { memberId, id, acctBookId, rfCardNo, rfCardSeq }: MsMemberRecharge) {
  if (!acctBookId && !id) return { bookId: '', opensCredit: 0 };
  // An id names a book that the member has and goes before acctBookId, which names a kind of book
  // to open.
  if (id) {
    if (!memberBooks(db, memberId).some((book) => book.id === id)) throw new Refusal('储值卡不存在');
    return { bookId: id, opensCredit: 0 };
  }
  const kind = first<BookKind>(db, 'select * from bookKind where id = ?', acctBookId);
  if (!kind) throw new Refusal('储值卡类型不存在');
  // The query brings all columns of the kind. Apart from the id, which becomes bookKindId, they go
  // into the new book, so later changes to the kind leave opened books alone.
  const { id: bookKindId, ...terms } = kind;
  const bookId = randomUUID();
  insert(db, 'memberBook', {
    id: bookId,
    bookKindId,
    memberId,
    ...terms,
    createDate: dateTimeText(),
    openCardOfficeName: SHOP.shopName,
  });
  if (rfCardNo && rfCardSeq) {
    // Only a card without a book is bound. No row changed means that the card is unknown or taken,
    // and the refusal then undoes the new book as well.
    const bound = change(
      db,
      'update rfCard set bookId = ? where cardSeq = ? and bookId is null',
      bookId,
      rfCardSeq,
    );
    if (bound === 0) throw new Refusal('该实体卡已绑定');
  }
  // A limit of 0 opens no credit, and postTopUp then asks for an amount above 0.
  return { bookId, opensCredit: terms.creditLimit };
}

/** "name,2;" for two of a kind. Of some only so many are left. */
function giveCoupons(
  db: Db,
  { memberId, acctBookId, giftTicketId = '' }: MsMemberRecharge,
  { id }: LogRow,
): void {
  // The last semicolon leaves an empty piece, which the filter drops: "A,2;B,1;" gives two coupons
  // A and one B.
  for (const [name = '', count] of giftTicketId
    .split(';')
    .filter(Boolean)
    .map((gift) => gift.split(','))) {
    // The id of the log entry goes into salesNo. By it postRefund takes back unused coupons and
    // usedCoupons counts the used ones. A name without terms is worth 0.
    for (let given = 0; given < Number(count); given++)
      addTicket(db, memberId, name, { money: TICKET_TERMS[name]?.money ?? 0, salesNo: id });
    change(
      db,
      `update topUpReward set canSendTiketNum = canSendTiketNum - ?
       where rewardType = 'T' and rewardValue = ? and bookKindId = ?`,
      Number(count),
      name,
      acctBookId || MEMBER_CARD,
    );
  }
}

/** The kind of the members' cards. */
export const MEMBER_CARD = '1';

/**
 * Amounts arrive below 0 and are added like those of a top-up, so -100 takes 100 off. Balance,
 * document, log and coupons change in one transaction.
 */
export function postRefund(shop: Shop, requestId: string, record: MsMemberRecharge): PostedRecharge {
  const { db } = shop;
  const { memberId, id: bookId, rechargeAmount, giftAmount: gift = 0, remarks, onlinePayId } = record;
  // The money handed back may differ from what leaves the balance: settled gets rechargeAmountMod,
  // the book or card rechargeAmount. If only one is sent, they are equal.
  const { refundLogId = '', rechargeAmountMod = rechargeAmount } = record;
  return db
    .transaction(() => {
      const known = postedBefore(db, requestId, onlinePayId);
      if (known) return answerOf(db, known);
      const holder = bookId
        ? memberBooks(db, memberId).find((book) => book.id === bookId)
        : memberById(db, memberId);
      if (!holder) throw new Refusal('储值卡不存在');
      // A book calls its gift money giftBalance, the member's card exchangeBalance.
      const given = 'giftBalance' in holder ? holder.giftBalance : holder.exchangeBalance;
      // Own money and gift are checked apart, so one can't make up for the other: with 50 own and
      // 100 gift, taking 80 own is refused.
      if (Number(holder.balance) + rechargeAmount < 0 || Number(given) + gift < 0)
        throw new Refusal('余额不足');
      // Keeps one top-up from being refunded twice under different request ids.
      if (logOf(db, 'id', refundLogId)?.undone) throw new Refusal('该笔充值已经退款');
      const salesNo = settled(shop, requestId, record, rechargeAmountMod);
      if (bookId) putIntoBook(db, bookId, rechargeAmount, gift);
      else putOnMemberCard(db, memberId, rechargeAmount, gift);
      // From here on refundQuote passes over this top-up and offers the one before it.
      change(db, 'update accountLog set undone = 1 where id = ?', refundLogId);
      // Coupons already used stay, and usedCoupons can still count them for this top-up.
      change(db, 'delete from memberTicket where salesNo = ? and used = 0', refundLogId);
      return answerOf(
        db,
        logChange(db, {
          memberId,
          bookId,
          salesNo,
          gift,
          requestId,
          remarks: remarks ?? '',
          operType: REFUND,
          own: rechargeAmount,
        }),
      );
    })
    .immediate();
}

/**
 * Comes last of three steps: openCardPayment makes the document, bookMoney marks its online line
 * paid, and this puts the money onto the gift card.
 */
export function postCardTopUp(shop: Shop, requestId: string, record: MsCardRecharge): { balance: number } {
  const { db } = shop;
  const { cardNo, rechargeAmount, paySeq: salesNo, remarks } = record;
  return db
    .transaction(() => {
      const known = logOf(db, 'requestId', requestId) ?? logOf(db, 'salesNo', salesNo);
      // A repeat gets the balance as logged at the time, and the card isn't touched again.
      if (known) return { balance: known.balance };
      const { cancelled, completed } = saleOf(db, salesNo);
      const lines = payLinesOf(db, salesNo);
      // A document may have been given up through releasePayment, or completed already; neither
      // may pay for a card.
      if (cancelled || completed) throw new Refusal('支付单已失效');
      if (lines.some(({ paid }) => !paid)) throw new Refusal('在线支付尚未完成');
      if (differ(sum(lines.map(({ payMoney }) => payMoney)), rechargeAmount))
        throw new Refusal('支付金额与充值金额不符');
      // Taking a negative amount puts money on: for a top-up of 100, -100 is taken.
      takeFromGiftCard(db, payingCard(db, cardNo).cardNo, -rechargeAmount);
      complete(db, salesNo);
      const log = { cardNo, salesNo, requestId, operType: '50', own: rechargeAmount, remarks: remarks ?? '' };
      return { balance: logChange(db, log).balance };
    })
    .immediate();
}

/**
 * A document that is completed or of another kind is left as it is, without an error.
 */
export const releasePayment = (db: Db, salesNo: string): void => {
  change(
    db,
    `update sale set cancelled = 1 where salesNo = ? and kind = '${DOCUMENT}' and completed = 0`,
    salesNo,
  );
};

interface PaymentRow {
  id: string;
  salesNo: string;
  createDate: string;
  recordJson: string;
}

/**
 * An empty tillCode or member means no restriction. begin and end are both included.
 */
interface Search {
  tillCode: string;
  member: string;
  begin: string;
  end: string;
}

/** Top-ups and refunds over the provider that nobody has finished. */
export const openPayments = (db: Db, { tillCode, member, begin, end }: Search): MemberOnlinePayEntry[] =>
  all<PaymentRow>(
    db,
    `select * from accountPayment where ended = 0 and json_extract(recordJson, '$.acctBookDefId') is null
       and (? = '' or tillCode = ?) and createDate between ? and ? order by createDate desc`,
    tillCode,
    tillCode,
    begin,
    end,
  )
    .map((row) => entryOf(db, row))
    .filter(({ memberId }) => {
      // The payment keeps only the memberId within its record, so number, name and mobile are
      // compared after the query.
      const { no, name, mobile } = memberById(db, memberId);
      return !member || holds(member, no, name, mobile);
    });

function entryOf(db: Db, { id, salesNo, createDate, recordJson }: PaymentRow): MemberOnlinePayEntry {
  const record: Opened = JSON.parse(recordJson);
  const lines = payLinesOf(db, salesNo);
  const guide = record.guideId ? personById(db, record.guideId) : null;
  // The record is spread first, so the fields of the row win over its own of the same name. The
  // payId is that of the online line, which is unpaid before the payment and has a tradeId after
  // it.
  return {
    ...record,
    id,
    salesNo,
    createDate,
    payId: lines.find(({ tradeId, paid }) => !paid || tradeId)?.payId ?? '',
    payWay: lines.map(({ payWay }) => payWay).join(),
    guideNo: guide?.no ?? null,
    guideName: guide?.name ?? null,
    rechargeAmount: record.balance,
    giftAmount: record.giftBalance,
  };
}

/**
 * Ends the payment and cancels its document, so that settled refuses it from then on. A settled
 * payment has ended too and can't be cancelled here.
 */
export function giveUpPayment(db: Db, id: string): void {
  const payment = first<Payment>(db, 'select * from accountPayment where id = ?', id);
  if (!payment) throw new Refusal('记录不存在');
  if (payment.ended) throw new Refusal('该记录已经处理');
  change(db, 'update accountPayment set ended = 1 where id = ?', id);
  change(db, 'update sale set cancelled = 1 where salesNo = ?', payment.salesNo);
}

/**
 * Only notes the text: the payment stays open and can still be settled or given up.
 */
export const noteFailure = (db: Db, id: string, text: string): void => {
  change(db, 'update accountPayment set failure = ? where id = ?', text, id);
};
