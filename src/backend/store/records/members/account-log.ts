/** Every change of what members and gift cards hold, as their customers can ask for it. */
import { randomUUID } from 'node:crypto';
import type { MemberCardLog, MsCardLog } from '@/backend/contract/account-changes';
import { dateTimeText } from '../../clock';
import { all, type Db, first, insert } from '../../database';
import type { PayLine } from '../payments/pay-lines';

/**
 * Names one account by whichever key is filled in. A member's book carries both memberId and
 * bookId.
 */
interface Account {
  memberId: string;
  /** Empty for his card. */
  bookId: string;
  /** A gift card's; empty for a member's account. */
  cardNo: string;
}

/**
 * What changed is split into own and gift; balance is what the account held afterwards.
 */
export interface LogRow extends Account {
  id: string;
  operType: string;
  own: number;
  gift: number;
  balance: number;
  salesNo: string;
  remarks: string;
  createDate: string;
  requestId: string | null;
  undone: number;
}

/**
 * The selects stand from the narrowest account to the widest, and limit 1 takes the first row:
 * gift card, then book, then the member's card. A book entry also has a memberId, so with the
 * member first it would note the wrong balance. For credit the balance is what is still free. An
 * account without a row throws.
 */
const balanceOf = (db: Db, { memberId, bookId, cardNo }: Account): number =>
  first<{ balance: number }>(
    db,
    `select balance from giftCard where cardNo = ? union all
     select iif(acctType = 'credit', creditLimit - usedCredit, balance + giftBalance) from memberBook where id = ? union all
     select balance + exchangeBalance from member where id = ? limit 1`,
    cardNo,
    bookId,
    memberId,
  )!.balance;

type Entry = Partial<LogRow> & Pick<LogRow, 'operType' | 'own'>;

/** To be called after the change: the log notes what the account holds by then. */
export function logChange(db: Db, change: Entry): LogRow {
  // All three keys need a value, since balanceOf binds each of them.
  const account = { memberId: '', bookId: '', cardNo: '', ...change };
  // The account is spread last, so whatever the caller gave, such as a createDate or requestId,
  // replaces the default above it.
  const row: LogRow = {
    id: randomUUID(),
    gift: 0,
    balance: balanceOf(db, account),
    salesNo: '',
    remarks: '',
    createDate: dateTimeText(),
    requestId: null,
    undone: 0,
    ...account,
  };
  insert(db, 'accountLog', { ...row });
  return row;
}

/**
 * The column goes into the SQL as text, hence the closed list of names; the value is bound. One
 * row comes back even where a document has logged several.
 */
export const logOf = (db: Db, column: 'id' | 'requestId' | 'salesNo', value: string) =>
  first<LogRow>(db, `select * from accountLog where ${column} = ?`, value);

/** What a document took from its member's accounts and from gift cards, or put onto his card. */
export function logPayments(
  db: Db,
  { salesNo, memberId }: { salesNo: string; memberId: string },
  lines: (PayLine & { ownMoney: number })[],
): void {
  for (const { payWay, info1, info4, payMoney, ownMoney } of lines) {
    // The part of the payment that didn't come from the member's own money: 100 paid with 70 of
    // his own leaves a gift of 30.
    const gift = payMoney - ownMoney;
    // Recharges are tested first, whatever their payWay. A gift card's payment is logged as
    // negative, as cardLog reckons with the sign, while payments from a book and on credit are
    // positive. Money put back by memberpay has a payMoney below zero: -40 is logged as 40 on the
    // member's card, without a bookId.
    if (info1 === 'recharge') logChange(db, { memberId, salesNo, operType: '8', own: payMoney });
    else if (payWay === 'card_pay') logChange(db, { cardNo: info4, salesNo, operType: '3', own: -payMoney });
    else if (payWay === 'membercredit')
      logChange(db, { memberId, bookId: info4, salesNo, operType: '3', own: payMoney });
    else if (payWay === 'memberpay' && payMoney > 0)
      logChange(db, { memberId, bookId: info4, salesNo, operType: '3', own: ownMoney, gift });
    else if (payWay === 'memberpay') logChange(db, { memberId, salesNo, operType: 'B', own: -payMoney });
  }
}

/**
 * The left join keeps entries of the member's card, which have no book and are shown as
 * "recharge". Entries of the same second are told apart by rowid, the later one first. For a
 * credit book the amounts go into the credit fields instead of the balances.
 */
export const memberLog = (db: Db, memberId: string): MemberCardLog[] =>
  all<LogRow & { name: string | null; acctType: string | null }>(
    db,
    `select accountLog.*, memberBook.name, memberBook.acctType
     from accountLog left join memberBook on memberBook.id = bookId
     where accountLog.memberId = ? order by accountLog.createDate desc, accountLog.rowid desc`,
    memberId,
  ).map(({ id, operType, own, gift, balance, salesNo: paySeq, remarks, createDate, name, acctType }) => ({
    id,
    operType,
    paySeq,
    remarks,
    createDate,
    acctBookName: name,
    acctType: acctType ?? 'recharge',
    ...(acctType === 'credit'
      ? { useCredit: own, afterCredit: balance }
      : { useRechargeBalance: own, useGiftBalance: gift, afterBalance: balance }),
  }));

/**
 * The balance before is reckoned back from the one after: a payment of 30 that leaves 70 has own
 * -30, so 70 + 30 = 100. The payType lists every payWay of the document, joined by commas.
 */
export const cardLog = (db: Db, cardNo: string): MsCardLog[] =>
  all<LogRow & { payWays: string | null }>(
    db,
    `select *, (select group_concat(payWay) from payLine where payLine.salesNo = accountLog.salesNo) as payWays
     from accountLog where cardNo = ? order by createDate desc, rowid desc`,
    cardNo,
  ).map(({ operType, own, gift, balance, salesNo: paySeq, remarks, createDate, payWays }) => ({
    cardNo,
    operType,
    paySeq,
    remarks,
    createDate,
    guideId: null,
    payType: payWays ?? '',
    beforeBalance: balance - own - gift,
    afterBalance: balance,
    rechargeAmount: own,
    giftAmount: gift,
  }));
