/** What a plan of a refund starts from, and what can be said of each pay line. */
import type { RefundPayRule } from '@/backend/contract/returns';
import type { GoodsSales, GoodsSalesPay } from '@/backend/contract/sales-record';
import type { ShopPayWay } from '@/core/application';
import { dayOf, momentOf } from '@/core/dates';
import { fen, type Money, moneyText } from '@/services/money';
import { isMembersMoney } from '@/services/payments/pay-ways';
import type { PayWayKey } from '@/view/pay/payable';
import { isOnline } from '@/view/pay/ways/pay-way-choice';
import type { OriginalTrade } from './refund';
import type { RouteRules } from './route-rules';

/** What the shop has set for its refunds. */
export interface ShopRefunds {
  ways: ShopPayWay[];
  rule: RefundPayRule | null;
  /** Scan-to-pay ways over which nothing goes back, and offline ways that any refund may use. */
  forbidden: PayWayKey[];
  offline: PayWayKey[];
  /** "cash" or "memberpay": takes the money whose own way is closed. */
  standIn: string;
  /** Refunds may go to the member's card; money that can't go back as it came goes there first. */
  toCard: boolean;
  cardFirst: boolean;
  /** From the next day on the cashier may change the planned ways. */
  changesLater: boolean;
  childName(key: string, dictionary: string): string;
}

export interface MoneyBack {
  /** How the sale was paid, each line with what this refund takes from it. */
  lines: GoodsSalesPay[];
  total: Money;
  /** What rounding has put on top of a part: the payment brought more than this share. */
  roundedUp: Money;
  /** Where a part may be rounded up: the same lines with all that earlier returns have left of them. */
  left?: GoodsSalesPay[];
  isWhole: boolean;
  /** The customer gives his whole order back. */
  isFull: boolean;
  /** The order was to be paid by the customer himself, and he has. */
  selfPaid: boolean;
  /** As "yyyy-MM-dd". */
  today: string;
}

/** Everything that the routes of the pay lines hang on. */
export interface Planning {
  money: MoneyBack;
  rules: RouteRules;
  shop: ShopRefunds;
  hasMember: boolean;
  isNextDay: boolean;
  /** The cashier may send the money another way than planned. */
  free: boolean;
}

export function newPlanning(money: MoneyBack, rules: RouteRules, shop: ShopRefunds): Planning {
  const first = money.lines[0];
  const isNextDay = dayOf(first?.createDate || money.today) !== money.today;
  const free = !rules.lockedOnTheDay || (shop.changesLater && isNextDay);
  return { money, rules, shop, hasMember: Boolean(first?.memberId), isNextDay, free };
}

export const isOpen = (way: ShopPayWay | undefined): boolean => way?.able === 'true';
export const isParent = (way: ShopPayWay | undefined): boolean => way?.ext2 === 'parents';
/** What coupons paid never goes back. */
export const isCoupon = (way: ShopPayWay | undefined): boolean =>
  isParent(way) && way?.ext3 === 'TICKETCHILDPAY';

export const wayOf = ({ shop }: Planning, { payWay }: GoodsSalesPay): ShopPayWay | undefined =>
  shop.ways.find(({ type }) => type === payWay);

/**
 * This refund takes nothing from the pay line. A missing number alone doesn't say so: some stores number only what a
 * phone has paid.
 */
export const isUntouched = ({ id, payMoney }: GoodsSalesPay): boolean => !id && !payMoney;

/** Gift cards and receipts of the shop's fixed QR code take nothing back. */
export const isCardLike = ({ payWay }: GoodsSalesPay): boolean =>
  ['card_pay', 'static_code_pay'].includes(payWay);

/** Paid before this sale, and for another document. */
export const isPrepaid = ({ money }: Planning, { payWay }: GoodsSalesPay): boolean =>
  ['pre_pay', 'exchange_pay'].includes(payWay) || (payWay === 'self_pay' && money.selfPaid);

/** Credit that the member has paid off: his book would give him nothing. */
export const isRepaidCredit = ({ money, rules }: Planning, { payWay }: GoodsSalesPay): boolean =>
  rules.repaidCreditMoves && payWay === 'membercredit' && money.lines[0]?.creditRepaymentStatus === '3';

/** The customer was to pay it himself, and hasn't: nothing is there that could go back another way. */
export const isStillOwed = ({ money }: Planning, { payWay }: GoodsSalesPay): boolean =>
  payWay === 'self_pay' && !money.selfPaid;

/**
 * Points, and credit that the member still owes, never were money: nobody gets cash for them, unless the shop pays
 * everything back in cash.
 */
export const neverWasMoney = ({ money, rules }: Planning, { payWay }: GoodsSalesPay): boolean =>
  !rules.opensOnCash &&
  (payWay === 'pointpay' || (payWay === 'membercredit' && money.lines[0]?.creditRepaymentStatus !== '3'));

/**
 * The shop has deleted the way, and nobody knows any more whether it was money or a coupon. Only what a phone has paid can't
 * go back without it.
 */
const isDeletedOffline = (planning: Planning, line: GoodsSalesPay): boolean =>
  !wayOf(planning, line) && !line.info2 && !line.payNo;

/** These take their money back whatever the shop's table of ways says. */
export const takesBackAlways = (planning: Planning, line: GoodsSalesPay): boolean =>
  ['cash', 'memberpay', 'membercredit', 'in_ticket_pay', 'pointpay'].includes(line.payWay) ||
  isStillOwed(planning, line) ||
  isDeletedOffline(planning, line);

/** Nobody but a member has a card, credit or points. */
export const mayTake = (way: PayWayKey, hasMember: boolean): boolean =>
  hasMember || !(isMembersMoney(way) || way === 'pointpay');

/** By the shop's rule whatever can go back as it came does so. */
export const mustGoBack = ({ rules, shop }: Planning): boolean =>
  rules.byShopRule && shop.rule?.goodsSalesPayConfig.backtrackMode === '1';

const isForbidden = ({ shop, isNextDay }: Planning, way: ShopPayWay): boolean =>
  isOnline(way) && (shop.forbidden.includes(way.type) || (way.ext8 === '1' && isNextDay));

/** A refund has one request to the provider: of several payments the largest goes back over him. */
function isSecondOnline(planning: Planning, line: GoodsSalesPay): boolean {
  const online = planning.money.lines.filter((each) => {
    const way = wayOf(planning, each);
    return way && isOnline(way) && isOpen(way) && !isForbidden(planning, way);
  });
  const [largest] = online.toSorted((one, other) => other.payMoney - one.payMoney);
  return online.includes(line) && line !== largest;
}

/** The shop still has the way of this pay line, and yet the money can't go back over it. */
export function isBarred(planning: Planning, line: GoodsSalesPay): boolean {
  const way = wayOf(planning, line);
  if (!way || isStillOwed(planning, line)) return false;
  const wasMoney = !neverWasMoney(planning, line) && line.payWay !== 'in_ticket_pay';
  const isBarredForParts = planning.rules.partsMayBeBarred && way.ext11 === 'false' && wasMoney;
  return isBarredForParts || isForbidden(planning, way) || isSecondOnline(planning, line);
}

/** Of a member's money the part that had been given to him. */
export const giftIn = ({ payWay, exField4 }: GoodsSalesPay): Money =>
  payWay === 'memberpay' ? Number(exField4 || 0) : 0;

/** The numbers by which store and provider know a payment. */
export function tradeOf({ money, rules }: Planning, line: GoodsSalesPay): OriginalTrade {
  const { id = '', info2, payNo = '', salesId = '', salesPayId, exField8, exField9 } = line;
  const earlier = rules.mayBePaidBefore && !salesPayId ? exField8 : undefined;
  return {
    payLineId: id,
    requestNo: salesPayId || earlier || id,
    salesId: (earlier && exField9) || salesId,
    tradeNo: info2 || payNo,
    channelNo: payNo,
    date: momentOf(line.createDate),
    isPartOfPayment: Boolean(salesPayId),
    most: mostOver(money, line),
  };
}

/** The pay line's share in whole fen with what rounding adds, but no more than the payment has left. */
function mostOver({ roundedUp, left }: MoneyBack, { id, payMoney }: GoodsSalesPay): Money {
  const share = Math.ceil(payMoney / fen) * fen + roundedUp;
  return Math.min(share, left?.find((line) => line.id === id)?.payMoney ?? share);
}

/** The customer has to look for his money on his phone. */
export const onlineReminder = (money: Money): string =>
  `请提醒客户:本单在线支付金额:${moneyText(money)}会直接退回到客户支付账户`;

/** Of an order that its customer was to pay himself: "1" he has, "2" he hasn't; null for other sales. */
export function selfPayState(sale: GoodsSales | null): '1' | '2' | null {
  if (sale?.exField18 !== 'selfPayGoodsSales') return null;
  return sale.exField19 === '1' ? '1' : '2';
}
