/** What the customer gets on paper and on her phone when a card was used, or a use taken back. */
import dayjs from 'dayjs';
import type { ServiceCardLog, ServiceWriteOffResult } from '@/backend/contract/service-cards';
import { app } from '@/core/application';
import { dateTimeNow, dayOf } from '@/core/dates';
import { PosRegisterValue } from '@/core/start/registration';
import type { PrintData } from '@/printing/content/print-data';
import { grouped, transSysDict } from '@/services/display-filters';
import { inYuan, type Money } from '@/services/money';
import { memberNo, type Slip } from '@/view/slips/slip';
import { isPeriodCard } from './fitting-cards';
import { oneUse, type WriteOff } from './write-off-amounts';

/**
 * Printed in place of a value that is lacking: no member, no last day, a use count of 0 in the
 * log, or a card kind that amountText has no wording for.
 */
const none = '--';

/**
 * The card kind is all that tells how a quantity is to be read, so amountText also takes results
 * of which nothing else is known.
 */
type Kind = Pick<ServiceWriteOffResult, 'cardPayType'>;

/** Money, or uses with a half where the shop has them. */
export function amountText({ cardPayType }: Kind, quantity: Money, halves: boolean): string {
  // For 'M' the quantity is money and goes through inYuan. The two branches read the same number
  // on different scales, so a quantity must come with the kind of card it was counted for.
  if (cardPayType === 'M') return `${grouped(inYuan(quantity), 2)}元`;
  // Uses arrive multiplied by oneUse and are divided back here: 2 * oneUse gives 2次.
  return cardPayType === 'T' ? `${grouped(quantity / oneUse, halves ? 1 : 0)}次` : none;
}

/**
 * The store's balance is money for 'M' but a plain count of uses otherwise. Multiplying that count
 * by oneUse brings it to the scale amountText expects; without it a balance of 3 uses would print
 * as 3 / oneUse.
 */
const left = ({ cardPayType, totalAmountBalance }: ServiceWriteOffResult): Money =>
  cardPayType === 'M' ? totalAmountBalance : totalAmountBalance * oneUse;

/** "婴儿护理-抚触(次卡)" */
export const kindOfService = (
  { cardTypeNo, cardPayType }: Pick<ServiceWriteOffResult, 'cardTypeNo' | 'cardPayType'>,
  subType = '',
): string =>
  `${transSysDict(cardTypeNo, 'CARDSTYPE')}${subType}(${transSysDict(cardPayType, 'card_pay_type')})`;

/**
 * Number and name depend on memberId together: without an id both become '--', even if the result
 * carries a name.
 */
export const ownerOnSlip = ({ memberId, memberNo: no, msName, msMobile }: Partial<ServiceWriteOffResult>) =>
  memberId
    ? { memberNo: memberNo({ mobile: msMobile, no }), memberName: msName }
    : { memberNo: none, memberName: none };

/**
 * `||` and not `??`, so that an empty answer of dayOf also prints as '--'.
 */
export const lastDay = (expireTime: string | null | undefined): string => dayOf(expireTime) || none;

/**
 * The title stands after the spread, so it wins over one in the data. Template and title hang on
 * the same flag and can't disagree.
 */
const slipOf = (isBack: boolean, data: PrintData): Slip => ({
  tplType: isBack ? 'servicecardRevoke' : 'servicecard',
  data: { ...data, title: isBack ? '服务撤销凭证' : '服务消费凭证' },
});

/**
 * The amount comes from what was entered, the balance from the store's answer, so the slip can
 * only be made after the store has booked the use.
 */
export function usedSlip(
  { revokes, quantity, subType, technician, remarks }: WriteOff,
  result: ServiceWriteOffResult,
  halves: boolean,
): Slip {
  return slipOf(revokes, {
    ...ownerOnSlip(result),
    serviceNo: result.serviceNo,
    serviceSeqNo: result.serviceSeqNo,
    serviceName: result.cardName,
    serviceType: kindOfService(result, subType ? `-${subType.serviceTypeName}` : ''),
    serviceAmount: (revokes ? '-' : '') + amountText(result, quantity, halves),
    serviceAmountBalance: amountText(result, left(result), halves),
    user: technician?.no,
    userName: technician?.name,
    machineCode: PosRegisterValue.machineCode,
    serviceExpireTime: lastDay(result.expireTime),
    printRemarks: remarks,
  });
}

/** The slip of an earlier use once more, from the card's log. `machineId`: the till of the log's first entry. */
export function loggedSlip(entry: ServiceCardLog, machineId = ''): Slip {
  // The log keeps uses as plain counts, so nothing is divided by oneUse here, unlike in
  // amountText.
  const plain = (amount: number): string => {
    if (entry.cardPayType === 'M') return String(inYuan(amount));
    return amount ? `${amount}次` : none;
  };
  // consumType '2' marks a use taken back, and picks the same template and title as revokes does
  // in usedSlip.
  return slipOf(entry.consumType === '2', {
    serviceNo: entry.serviceNo,
    serviceSeqNo: none,
    memberNo: entry.memberNo,
    memberName: entry.memberName,
    serviceName: entry.serviceName,
    serviceType: kindOfService(entry, entry.serviceTypeName ?? ''),
    serviceAmount: plain(entry.rechargeAmount),
    serviceAmountBalance: plain(entry.afterBalance),
    user: entry.guideNo,
    userName: entry.guideName,
    machineCode: entry.machineId || machineId,
    serviceExpireTime: entry.expireTime?.slice(0, 11) || none,
    date: entry.createDate,
    isReprint: true,
    printRemarks: entry.remarks,
  });
}

/** The days are counted to the start of the last one, in universal time. */
function daysLeft(expireTime: string | undefined): string {
  if (!expireTime) return '不限期';
  // The fraction is cut towards zero before 1 is added, so the last day itself counts. With 2.4
  // days to its start this gives 3天; during the last day, at -0.4, it gives 1天; a day later, at
  // -1.4, it gives 0天.
  return `${Math.trunc(dayjs(new Date(dayOf(expireTime))).diff(undefined, 'day', true)) + 1}天`;
}

/**
 * Every value must be a string, hence the fallbacks for absent names. The action reads 消费 for a
 * use taken back too; only rechargeInfo tells the two apart.
 */
export function useNotice(
  { revokes, quantity }: WriteOff,
  result: ServiceWriteOffResult,
  halves: boolean,
): Record<string, string> {
  const isPeriod = isPeriodCard(result);
  const money = plainYuan(quantity);
  const amount = result.cardPayType === 'M' ? money : amountText(result, quantity, halves);
  // For a period card the quantity is passed over: one use is reported, and surlPlus shows days
  // where other cards show a balance.
  const rechargeAmount = isPeriod ? '1次' : amount;
  return {
    memberName: result.msName ?? '',
    serviceCardName: result.cardName,
    consumptionTime: dateTimeNow(),
    officeName: app.currentUser?.shopName ?? '',
    action: '消费',
    rechargeAmount,
    surlPlus: isPeriod ? daysLeft(result.expireTime) : plainBalance(result, halves),
    salesNo: result.serviceCardLogId ? `交易单号:${result.serviceCardLogId}` : ' ',
    rechargeInfo: `${rechargeAmount}（${revokes ? '撤销' : '核销'}）`,
  };
}

/**
 * Unlike amountText this doesn't go through grouped: 1234.5 yuan reads 1234.50元.
 */
const plainYuan = (money: Money): string => `${inYuan(money).toFixed(2)}元`;

const plainBalance = (result: ServiceWriteOffResult, halves: boolean): string =>
  result.cardPayType === 'M'
    ? plainYuan(result.totalAmountBalance)
    : amountText(result, left(result), halves);
