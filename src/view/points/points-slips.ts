/** Slips and notices of a member's points. What an answer lacked is left out. */
import { SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { PointExchangeResult, WithdrawRecord } from '@/backend/contract/member-points';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import type { PackageCoupon, PrintData } from '@/printing/content/print-data';
import { validity } from '@/printing/content/slip-text';
import { printerPos } from '@/printing/print-entry';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { moneyText } from '@/services/money';
import { member as notify } from '@/services/people/notifications';
import { printAlike } from '@/view/slips/print-alike';
import { memberNo } from '@/view/slips/slip';
import type { SentExchange, SentReturn } from './points-posting';

/**
 * Turns point exchanges, returns and withdrawals into slip data and hands it to the printer, and
 * notifies the member of changed points. Exchange and return share the member fields and the
 * naming of the entity, and both print as 'pointExchange', while withdrawals go through printAlike
 * with a number of copies. The store's answer to an exchange or return may be null: the slip is
 * then built from what was sent, without numbers, values or tickets.
 */
const owner = (member: Member): PrintData => ({
  memberId: member.id,
  memberName: member.name,
  memberNo: memberNo(member, hiddenMilldeMobile),
});

/** Goods are named with their barcode, cards with their number. */
const named = (
  name: string,
  { goodsDetail, serviceCardDef }: Partial<PointExchangeResult>,
  no = goodsDetail?.barCode || serviceCardDef?.serviceNo,
): string => (no ? `${name}(${no})` : name);

/** The store's answer names one card. Where there are several, the others are found among the member's cards. */
function numbersOfCards({ member, item }: SentExchange, made: Partial<PointExchangeResult>) {
  const first = made.serviceCardDef?.serviceNo;
  // Undefined, not null, makes `named` fall back on its own default number.
  if (!first || Number(item.salesNumber) < 2) return undefined;
  const answer = answerTo([SERVICES, 'queryUseServiceAndPreserve', null, member.id, 'effective']);
  // A failed or odd answer counts as no cards, so the slip still shows the first number.
  const found = answer.end === 'done' && answer.data && !Array.isArray(answer.data) ? answer.data : {};
  const cards = (found.serviceCards ?? []).filter(({ serviceSalesNo }) => serviceSalesNo === made.salesNo);
  // The first card is usually found again among the member's cards, and the Set drops the repeat:
  // A1 with A1 and A2 found gives A1、A2.
  return [...new Set([first, ...cards.map(({ serviceNo }) => serviceNo)])].join('、');
}

function givenValue({ serviceCardDef: card, goodsTicket: ticket }: Partial<PointExchangeResult>): PrintData {
  if (card) {
    const { cardPayType, totalAmount = 0, effTime, expireTime } = card;
    // For type 'T' the total is a count, so 10 prints as 次数：10; for others it is money.
    const value = cardPayType === 'T' ? `次数：${totalAmount}` : `金额：${moneyText(totalAmount)}`;
    return { pointExchangeValue: value, pointExchangeTime: validity(effTime, expireTime) };
  }
  if (!ticket) return {};
  const { info, startTime, endTime } = ticket;
  return {
    pointExchangeValue: info ? `使用规则：${info}` : undefined,
    pointExchangeTime: validity(startTime, endTime),
  };
}

export function printExchange(sent: SentExchange, made: PointExchangeResult | null): void {
  const { member, item, guide } = sent;
  const told = made ?? {};
  const data: PrintData = {
    title: '会员积分兑换',
    ...owner(member),
    exchangeEntity: named(item.ext2, told, numbersOfCards(sent, told)),
    exchangePoint: String(item.points),
    exchangeNumber: String(item.salesNumber),
    exchangeGuideName: guide?.name,
    ...givenValue(told),
    ...(made?.goodsTicketList && { ticketList: made.goodsTicketList as PackageCoupon[] }),
  };
  printerPos(data, 'pointExchange');
}

export function printReturn({ member, record, guide }: SentReturn, made: PointExchangeResult | null): void {
  // Points and number are printed with a minus before them: 500 returned points show as -500.
  const data: PrintData = {
    title: '会员积分兑换退还',
    ...owner(member),
    exchangeEntity: named(record.entityName, made ?? {}),
    exchangePoint: `-${record.points}`,
    exchangeNumber: `-${record.exField3}`,
    exchangeGuideName: guide?.name,
  };
  printerPos(data, 'pointExchange');
}

/**
 * The balance is read from the member as passed and isn't reduced by `points` here, so the caller
 * has to hand over the member with the balance to be told.
 */
export function tellExchange({ id, no, name, mobile = '', remainPointAmount }: Member, points: number): void {
  notify(mobile, 'msPointChange', {
    memberName: name,
    memberNo: no,
    memberMobileNo: mobile,
    memberOpenID: id,
    memberPoint: remainPointAmount,
    pointTransactionAmount: points,
    transactionType: '兑换',
    transactionNo: '',
    transationTime: dateTimeNow(),
  });
}

export const wayOfRecord = ({
  withdrawType,
  payWay,
}: Pick<WithdrawRecord, 'withdrawType' | 'payWay'>): string => {
  // Has to come before the look-up: a withdrawal to the card is sent with payWay 'cash' and would
  // otherwise be named as cash.
  if (withdrawType === '1') return '存入会员卡';
  return app.shopPayWays.find(({ type }) => type === payWay)?.name ?? '';
};

export function printWithdrawal(record: WithdrawRecord, copies: number, isReprint: boolean): void {
  const { guideNo, guideName, createDate: date, salesId: salesNo, withdrawMoney, info, shopName } = record;
  // The record is spread first, so the fields below replace its own. The guide shows only if both
  // number and name are there, otherwise '--'.
  const data = {
    ...record,
    title: '积分提现凭证',
    date,
    salesNo,
    isReprint,
    payName: wayOfRecord(record),
    guider: guideNo && guideName ? `【${guideNo}】${guideName}` : '--',
    withdrawMoney: String(withdrawMoney),
    info: info ?? '',
    shopName: shopName ?? '',
    points: record.points ?? record.number,
  } as PrintData;
  printAlike({ data, tplType: 'withdraw' }, copies);
}
