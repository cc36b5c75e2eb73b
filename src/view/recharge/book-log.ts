/** Changes of a member's books as the store keeps them: what each is called, and its slip to print again. */

import type { MemberCardLog } from '@/backend/contract/account-changes';
import { GOODS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { hiddenMemberNumber } from '@/services/display-filters';
import { type Money, moneyText } from '@/services/money';

/** The screen that lists a member's changes; he needn't be the till's member. */
export const logOf = ({ id }: Pick<Member, 'id'>): string => `/pay/history?memberId=${id}`;

export const ofMember = ({ no, name, mobile }: Member): PrintData => ({
  memberNo: no,
  memberName: name,
  mobile: hiddenMemberNumber(setting('returnHideModel'), mobile ?? ''),
});

interface LoggedKind {
  /** As the slip calls it, and its heading. */
  name: string;
  title: string;
  /** The amount that the slip names: what was paid in, unless said otherwise. */
  prints?: 'gift' | 'back';
  /** Follows the name of the book. */
  service?: string;
}

const topUp: LoggedKind = { name: '充值', title: '会员充值凭证' };

const kinds: Record<string, LoggedKind> = {
  '3': { name: '消费', title: '会员消费凭证', prints: 'gift' },
  '7': topUp,
  '8': { name: '零钱转存', title: '会员零钱转存凭证' },
  A: { name: '退款', title: '会员退款凭证', prints: 'back', service: '退款' },
  '4': { name: '余额调整', title: '会员余额调整凭证' },
  B: { name: '退费', title: '会员退费凭证', prints: 'gift' },
  r: { name: '退返利', title: '会员退返利凭证', prints: 'gift', service: '退返利' },
  P: { name: '促销赠送', title: '促销赠送凭证' },
  PR: { name: '促销赠送退还', title: '促销赠送退还凭证' },
};

const isCredit = ({ acctType }: MemberCardLog): boolean => acctType === 'credit';

/** Whatever else changes a book counts as a top-up. */
export const kindOf = (entry: MemberCardLog): LoggedKind =>
  entry.operType === 'open' && isCredit(entry)
    ? { name: '信用额度', title: '信用卡开卡凭证' }
    : (kinds[entry.operType] ?? topUp);

export const bookName = ({ acctBookName }: MemberCardLog): string =>
  (acctBookName === '返利' ? '商品返利储值卡' : acctBookName) || '会员卡';

/** What the change has moved of the customer's own money or credit, and what the book held then. */
export function amountsOf(entry: MemberCardLog): { own: Money; gift: Money; after: Money } {
  const { useRechargeBalance = 0, useGiftBalance: gift = 0, afterBalance = 0 } = entry;
  const { useCredit = 0, afterCredit = 0 } = entry;
  return isCredit(entry)
    ? { own: useCredit, gift: 0, after: afterCredit }
    : { own: useRechargeBalance, gift, after: afterBalance };
}

/** All of the entry stays on it, for the shop's templates. */
export function slipOf(entry: MemberCardLog, member: Member | null | undefined): PrintData {
  const { name, title, prints, service = '' } = kindOf(entry);
  const { own, after } = amountsOf(entry);
  const money = { gift: entry.useGiftBalance ?? 0, back: -own || 0, own }[prints ?? 'own'];
  const book = entry.acctBookName || prints === 'back' ? bookName(entry) : '';
  return {
    ...(member && ofMember(member)),
    ...entry,
    paySeq: entry.paySeq ?? undefined,
    operType: name,
    title,
    acctOperType: entry.operType,
    serverName: `${book}${service}`,
    voucherPrice: moneyText(money),
    balance: moneyText(after),
    isReprint: true,
    date: entry.createDate,
    printRemarks: entry.remarks ?? '',
    shopPayWays: app.shopPayWays,
    paytype: waysPaid(entry.paySeq ?? ''),
  };
}

/** Where the store gives no pay lines, the slip names no ways. */
function waysPaid(paySeq: string): Record<string, Money> {
  const answer = answerTo([GOODS, 'queryAllGoodsSalesPay', paySeq]);
  const lines = answer.end === 'done' ? (answer.data ?? []) : [];
  return Object.fromEntries(lines.map(({ payWay, payMoney }) => [payWay, payMoney]));
}
