/** Pay lines as the store keeps them, back into a pay map: for a reprint, and for what was never finished. */
import type { GoodsSalesPay, UnfinishedPayLine } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import type { Money } from '@/services/money';
import { isMembersMoney } from '@/services/payments/pay-ways';
import type { PayWayKey } from '../payable';

/** A gift card, member book or child way that paid its part. */
interface StoredPart {
  id?: string;
  key?: string;
  name?: string;
  useMoney: Money;
  openCardOfficeName?: string;
}

/** `change` is what came back out of the cash: the store keeps what stayed in the drawer. */
export function storedPayMap(
  lines: GoodsSalesPay[],
  change: Money = 0,
): Record<PayWayKey, Money | StoredPart[]> {
  const paid: Record<PayWayKey, Money | StoredPart[]> = {};
  let handedBack = change;
  for (const line of lines) {
    const { payWay, payMoney, info1 } = line;
    // Change that went to the member's card pays for nothing.
    if (info1 === 'recharge') continue;
    const useMoney = payMoney + (payWay === 'cash' ? handedBack : 0);
    if (payWay === 'cash') handedBack = 0;
    const earlier = paid[payWay];
    const part = partOf(line);
    if (part) paid[payWay] = [...(Array.isArray(earlier) ? earlier : []), { ...part, useMoney }];
    else paid[payWay] = Number(earlier ?? 0) + useMoney;
  }
  return paid;
}

function partOf({
  payWay,
  payName,
  info4,
  openCardOfficeName,
}: GoodsSalesPay): Omit<StoredPart, 'useMoney'> | undefined {
  if (!isMembersMoney(payWay)) return info4 ? { key: info4, openCardOfficeName } : undefined;
  const way = app.shopPayWays.findLast(({ type }) => type === payWay);
  return way?.ext2 === 'combination'
    ? { id: info4, name: payName || '会员卡', openCardOfficeName }
    : undefined;
}

/** What the store is told of a member's book that has paid. */
export type BookOf = (line: UnfinishedPayLine) => object;

/**
 * The pay map with which a payment is booked that was found later. The store reads one amount for each way, that of its
 * last line, and one list of all the member's books.
 */
export function waysAsBooked(
  lines: UnfinishedPayLine[],
  bookOf: BookOf,
): Record<PayWayKey, Money | object[]> {
  const books = lines.filter(({ payWay }) => isMembersMoney(payWay)).map(bookOf);
  const paying = lines.filter(({ info1 }) => info1 !== 'recharge');
  return Object.fromEntries(
    paying.map((line) => [
      line.payWay,
      isMembersMoney(line.payWay) ? books : (giftCards(line) ?? line.payMoney),
    ]),
  );
}

/** Null: the line is one plain amount. */
function giftCards({ payWay, exField6 }: UnfinishedPayLine): object[] | null {
  if (payWay !== 'card_pay' || !exField6) return null;
  try {
    return JSON.parse(exField6);
  } catch (failure) {
    console.error('礼金卡支付信息无法读取', exField6, failure);
    return null;
  }
}
