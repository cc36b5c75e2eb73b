/** Which of a member's books of stored value and credit may pay for a document, how much, and why one may not. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import type { PayingBook } from '@/backend/contract/ms-member-utils';
import type { MemberPayEntry } from '@/backend/contract/pay-parts';
import { MathFloor } from '@/services/display-filters';
import { ownCostOf } from '@/services/goods/goods-cost';
import { type Money, moneyText } from '@/services/money';

export interface PaidFromBooks {
  sells: 'goods' | 'services' | 'cards' | 'freight' | 'memberships';
  lines: SalesGoodsLine[];
  /** The goods after cash rounding, and the freight after its coupons. */
  total: Money;
  freight: Money;
  /** In a sale of services what was bought of each kind. */
  services: Record<string, Money>;
  /** A book for kinds of services pays for all that it names, not only for the first that was bought. */
  everyKind?: true;
  /** Books for certain goods have paid in the cart already. */
  goodsCardsPay: boolean;
  /** Freight counts towards the least amount of certain goods. */
  freightCounts?: true;
  /** Given by promotions for goods that the customer has handed back: it goes, and pays for nothing more. */
  takenBack?: { acctBookId: string; giftAmount: Money }[];
}

/** By this name the store means the member's card. */
const CARD = '1';

const takenFrom = (id: string, { takenBack = [] }: PaidFromBooks): Money =>
  takenBack.reduce(
    (sum, { acctBookId, giftAmount }) => (acctBookId === id ? sum + Math.max(0, giftAmount) : sum),
    0,
  );

const isLimit = (limit: number | null | undefined): limit is number => limit !== null && limit !== undefined;

type SaleLimits = Pick<PayingBook, 'singleLimitType' | 'singleLimitValue' | 'singleFullMoney'>;

interface MayPay {
  money: Money;
  /** Why it may pay nothing. */
  text: string;
}

const fullText = (what: string, least: Money) => `不可用，${what}满${moneyText(least)}才可用`;

/** As much of what a book holds as one document may take. */
function withinLimits(holds: Money, limits: SaleLimits, { total, freight }: PaidFromBooks): MayPay {
  const { singleLimitType, singleLimitValue, singleFullMoney } = limits;
  const whole = total + freight;
  if (isLimit(singleFullMoney) && singleFullMoney > whole)
    return { money: 0, text: fullText('订单金额', singleFullMoney) };
  const caps: Record<string, (value: number) => Money> = {
    '1': MathFloor,
    '2': (percent) => MathFloor((whole * percent) / 100),
  };
  const cap = isLimit(singleLimitValue) ? caps[singleLimitType ?? '']?.(singleLimitValue) : undefined;
  return { money: Math.min(holds, cap ?? holds), text: '' };
}

/** The goods or services for which a book pays. */
interface Scope {
  covers: Money;
  /** What the least amount of such goods is held against. */
  counts: Money;
  /** What the percentage is taken of. */
  rated: Money;
}

const linesOf: Record<string, 'brandId' | 'kindId' | 'goodsId'> = {
  BDL: 'brandId',
  KDL: 'kindId',
  DDL: 'goodsId',
};

const isIn = (list: string, id: unknown) => list.split(',').includes(String(id));

/** What the lines cost for which the book pays, without their coupons and promotions. */
function covered({ entityType, goodsList }: PayingBook, lines: SalesGoodsLine[]): Money {
  const field = linesOf[entityType];
  if (!field || !goodsList) return 0;
  const sum = lines
    .filter((line) => line.dealPrice >= 0 && isIn(goodsList, line[field]))
    .reduce((money, line) => money + ownCostOf(line), 0);
  return Math.max(0, Math.round(sum));
}

/** What was paid in, and what was given. */
const holdsOf = ({ balance, giftBalance }: PayingBook): Money => balance + giftBalance;

/** Null: such a book isn't offered here. */
function scopeOf(book: PayingBook, sale: PaidFromBooks): Scope | null {
  const { sells, lines, total, freight, services, goodsCardsPay } = sale;
  const forGoods = sells === 'goods' && !goodsCardsPay;
  const everything = { covers: Number.POSITIVE_INFINITY, counts: total, rated: total };
  switch (book.entityType || 'none') {
    case 'none':
      return sells === 'memberships' ? null : everything;
    case 'ALL':
      return goodsCardsPay ? null : everything;
    case 'GDL':
      return forGoods && !book.goodsList ? { ...everything, counts: total + freight } : null;
    case 'BDL':
    case 'KDL':
    case 'DDL': {
      const money = covered(book, lines);
      const counts = money + (sale.freightCounts ? freight : 0);
      return forGoods ? { covers: money, counts, rated: money } : null;
    }
    case 'SDL': {
      if (sells !== 'services') return null;
      const { serviceList } = book;
      if (!serviceList) return everything;
      const bought = Object.keys(services).filter((kind) => isIn(serviceList, kind));
      if (!sale.everyKind) return { ...everything, covers: services[bought[0] ?? ''] ?? 0 };
      const money = bought.reduce((sum, kind) => sum + Math.min(services[kind]!, holdsOf(book)), 0);
      return { covers: money, counts: money, rated: money };
    }
    default:
      return null;
  }
}

function bookEntry(book: PayingBook, sale: PaidFromBooks): MemberPayEntry[] {
  const { id, name, acctType, openCardOfficeName, giftBalance } = book;
  const balance = holdsOf(book);
  const scope = scopeOf(book, sale);
  if (!scope || (balance <= 0 && acctType !== 'credit')) return [];
  const common = { id, name, index: id, useMoney: 0, openCardOfficeName };
  if (acctType === 'credit') {
    const { creditLimit, availableCredit, usedCredit } = book;
    const credit = {
      balance: book.balance,
      maxMoney: book.balance,
      creditLimit,
      availableCredit,
      usedCredit,
    };
    return [{ ...common, key: 'membercredit', acctType, ...credit }];
  }
  const { entityType, goodsList, useEndtime, singleLimitType, singleLimitValue } = book;
  const { entityLimitRate, entityLimitFullMoney } = book;
  const refundExchangeBalance = takenFrom(id, sale);
  const order = withinLimits(Math.max(0, balance - refundExchangeBalance), book, sale);
  const least = !order.text && isLimit(entityLimitFullMoney) && entityLimitFullMoney > scope.counts;
  const counted = sale.everyKind ? '订单可用服务金额' : '订单可用商品金额';
  const text = least ? fullText(counted, entityLimitFullMoney) : order.text;
  // For a membership the percentage of usable goods only narrows another percentage.
  const isRated = sale.sells !== 'memberships' || singleLimitType === '2';
  // The percentage of a book without a kind doesn't count, and 0 is no limit.
  const rated =
    isRated && entityType && entityLimitRate && scope.rated !== 0
      ? MathFloor((scope.rated * entityLimitRate) / 100)
      : Number.POSITIVE_INFINITY;
  return [
    {
      ...common,
      key: 'memberpay',
      entityType: entityType || 'ALL',
      goodsList,
      useEndtime,
      ...(entityType === 'GDL' ? { acctType } : {}),
      maxMoney: text ? 0 : Math.min(order.money, scope.covers, rated),
      balance,
      realBalance: book.balance,
      giftBalance,
      singleLimitType,
      singleLimitValue,
      entityLimitRate,
      entityLimitFullMoney,
      singleFullMoney: least ? null : book.singleFullMoney,
      singleFullMoneyText: text,
      refundExchangeBalance,
    },
  ];
}

/** What a book may pay here. Of credit that is what is still free, whatever the balance says. */
export function limitOf({ key, maxMoney, availableCredit, creditLimit = 0, usedCredit = 0 }: MemberPayEntry) {
  return key === 'membercredit' ? Math.max(0, availableCredit ?? creditLimit - usedCredit) : maxMoney;
}

/** The member's card as a book among the others. */
export function memberCard(member: Member, maxMoney: Money): MemberPayEntry {
  const { balance: realBalance = 0, exchangeBalance: giftBalance = 0 } = member;
  const { singleLimitType, singleLimitValue, singleFullMoney } = member;
  return {
    id: '',
    key: 'memberpay',
    name: '会员卡',
    index: 0,
    openCardOfficeName: '',
    maxMoney,
    useMoney: 0,
    balance: realBalance + giftBalance,
    realBalance,
    giftBalance,
    singleLimitType,
    singleLimitValue,
    singleFullMoney,
  };
}

function cardEntry(member: Member, sale: PaidFromBooks): MemberPayEntry[] {
  const { balance } = memberCard(member, 0);
  if (balance <= 0) return [];
  const refundExchangeBalance = takenFrom(CARD, sale);
  const { money, text } = withinLimits(Math.max(0, balance - refundExchangeBalance), member, sale);
  return [{ ...memberCard(member, money), singleFullMoneyText: text, refundExchangeBalance }];
}

/** The member's card first, then his books in the store's order. */
export const offeredBooks = (member: Member, books: PayingBook[], sale: PaidFromBooks): MemberPayEntry[] => [
  ...cardEntry(member, sale),
  ...books.flatMap((book) => bookEntry(book, sale)),
];
