/** What the store's own records say of a change that it was told of and didn't answer. */

import type {
  MemberCardLog,
  MsCardRecharge,
  MsMemberRecharge,
  PostedRecharge,
} from '@/backend/contract/account-changes';
import { CARDS, MEMBERS } from '@/backend/contract/classes';
import { answerTo } from '@/core/calls/backend';
import { momentOf, shortMomentOf } from '@/core/dates';
import { fen, type Money, moneyText } from '@/services/money';
import type { Seen, Trail } from '@/services/sent-once';
import { amountsOf, bookName, kindOf } from './book-log';

interface Entry<Told> {
  /** The number of its payment. */
  no: string;
  date: string;
  /** As the cashier reads it. */
  text: string;
  /** Of the same kind and amount; `isSure` where nothing else could be meant. */
  isAlike: boolean;
  isSure?: boolean;
  told: Told;
}

/** `no`: the number that the store had given the change before; a record with another number isn't this one. */
function among<Told>(entries: Entry<Told>[], { since, others }: Trail, no = ''): Seen<Told> {
  const dated = entries.map((entry) => ({
    ...entry,
    date: momentOf(entry.date),
  }));
  // A record without a date may be of any time.
  const recent = dated.filter(({ date }) => !date || date >= since);
  const list = recent.map(({ date, text }): [string, string] => [shortMomentOf(date), text]);
  const own = dated.find((entry) => no !== '' && entry.no === no);
  const alike = recent.filter((entry) => entry.isAlike && !others.includes(entry.no) && !(no && entry.no));
  const record = own ?? alike.find(({ no, date, isSure }) => isSure && no && date);
  if (record) return { has: true, record: record.no, told: record.told, list };
  return { has: alike.length > 0 ? null : false, list };
}

const same = (one: Money, other: Money): boolean => Math.abs(Math.abs(one) - Math.abs(other)) < fen;

const OPENING = 'open';

/** Of a member's card or book. A record that has left the balance from which this change began was there before it. */
export function bookChanged(
  posted: MsMemberRecharge,
  name: string,
  trail: Trail,
  no?: string,
): Seen<PostedRecharge> | null {
  const answer = answerTo([MEMBERS, 'queryMemberCardLog', posted.memberId]);
  if (answer.end !== 'done') return null;
  const { rechargeAmount, beforeBalance } = posted;
  const isOpened = rechargeAmount === 0;
  const entryOf = (entry: MemberCardLog): Entry<PostedRecharge> => {
    const { own, after } = amountsOf(entry);
    const { paySeq, operType, createDate } = entry;
    const isKind = isOpened ? operType === OPENING : operType === posted.operType;
    return {
      no: paySeq ?? '',
      date: createDate,
      told: { paySeq: paySeq ?? '' },
      text: `${bookName(entry)} ${kindOf(entry).name} ${moneyText(own)}`,
      isAlike: isKind && (isOpened || same(own, rechargeAmount)),
      isSure: bookName(entry) === name && (isOpened || !same(after, beforeBalance)),
    };
  };
  return among((answer.data ?? []).map(entryOf), trail, no);
}

/** A sale on credit that was repaid. */
export function orderRepaid(
  { id, acctRepaymentBillId, rechargeAmount }: MsMemberRecharge,
  trail: Trail,
  no?: string,
): Seen<PostedRecharge> | null {
  const answer = answerTo([MEMBERS, 'getCreditRepaymentLogList', id]);
  if (answer.end !== 'done') return null;
  const entries = (answer.data?.creditRepaymentLogList ?? []).map(
    ({ billId, operDate, money, salesId }): Entry<PostedRecharge> => ({
      no: billId,
      date: operDate,
      told: { paySeq: billId },
      text: `还款 ${moneyText(Math.abs(money))} ${salesId}`,
      isAlike: same(money, rechargeAmount) && (!salesId || salesId === acctRepaymentBillId),
      isSure: salesId === acctRepaymentBillId,
    }),
  );
  return among(entries, trail, no);
}

export function cardToppedUp(
  { cardNo, rechargeAmount, operType }: MsCardRecharge,
  trail: Trail,
  no?: string,
): Seen<{ balance: Money }> | null {
  const answer = answerTo([CARDS, 'queryMsCardLog', cardNo]);
  if (answer.end !== 'done') return null;
  const entries = (answer.data ?? []).map(
    (entry): Entry<{ balance: Money }> => ({
      no: entry.paySeq,
      date: entry.createDate,
      told: { balance: entry.afterBalance },
      text: `${moneyText(entry.rechargeAmount)} 余额 ${moneyText(entry.afterBalance)}`,
      isAlike: entry.operType === operType && same(entry.rechargeAmount, rechargeAmount),
    }),
  );
  return among(entries, trail, no);
}
