/** Cards of services: made with their sale, found by whoever looks for their owner, and what is left on them. */
import dayjs from 'dayjs';
import type { ServiceCard, ServiceCardQueryResult } from '@/backend/contract/service-cards';
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { memberById } from '../members/members';
import { payLinesOf, type SaleRow, saleOf } from '../sales/stored-documents';
import { parameterOr } from '../shop/parameters';
import { categories, reservationsOf } from './reservations';

/**
 * A row of serviceCard. balance starts equal to bought, an empty refundedBy means that the card
 * has not been given back, and an empty expireTime means that it never runs out.
 */
export interface CardRow {
  id: string;
  serviceNo: string;
  serviceId: string;
  salesNo: string;
  memberId: string;
  cardName: string;
  cardTypeNo: string;
  cardPayType: string;
  bought: number;
  balance: number;
  transactionPrice: number;
  ticketFee: number;
  effTime: string;
  expireTime: string;
  transferTimes: number;
  refundedBy: string;
}

/**
 * The columns of service that cards depend on. A null validDays gives a card without an end, and
 * an empty shopId lets any shop serve it.
 */
interface Terms {
  cardSalesType: string;
  typesJson: string;
  shopId: string;
  validDays: number | null;
  dayLimit: number | null;
  usableFrom: string;
}

/** What a promotion gives is no service for sale, and has no terms of its own. */
export const termsOf = (db: Db, serviceId: string): Partial<Terms> =>
  first<Terms>(db, 'select * from service where id = ?', serviceId) ?? {};

/** A card for each piece. What coupons took off a line is shared among its pieces. */
export function makeCards(
  db: Db,
  { salesNo, memberId, salesDate, linesJson }: SaleRow,
  firstNo?: number,
): void {
  const lines: ServiceLine[] = JSON.parse(linesJson);
  const { cards } = first<{ cards: number }>(db, 'select count(*) as cards from serviceCard')!;
  // Without a given first number, counting goes on from the number of cards stored, refunded ones
  // included: with 3 cards in the table the next is 67000004. The counter runs on across all lines
  // of the sale.
  let number = firstNo ?? 67000001 + cards;
  for (const { id = '', cardNumber, ticketId, ...line } of lines) {
    // A line with a ticketId gets no card and uses up no number.
    if (ticketId) continue;
    const { cardName = '', cardTypeNo = '', cardPayType = 'T', amount = 1, giftAmount = 0 } = line;
    const { validDays = null } = termsOf(db, id);
    // The share is rounded to a whole amount for each card. With 1000 taken off a line of 4 cards,
    // each bears 250, and a transactionPrice of 5000 is stored as 4750 with a ticketFee of 250.
    const ticketFee = Math.round((line.shareTicketMoney ?? 0) / cardNumber);
    // The rest of the line is the same for every piece; only the number and the id made from it
    // differ. The end is set to the last second of the day, so a card can be used throughout its
    // last day.
    for (let piece = 0; piece < cardNumber; piece++) {
      const serviceNo = String(number++);
      insert(db, 'serviceCard', {
        id: `card-${serviceNo}`,
        serviceNo,
        serviceId: id,
        salesNo,
        memberId,
        cardName,
        cardTypeNo,
        cardPayType,
        bought: amount + giftAmount,
        balance: amount + giftAmount,
        transactionPrice: line.transactionPrice - ticketFee,
        ticketFee,
        effTime: salesDate,
        expireTime:
          validDays === null ? '' : dayjs(salesDate).add(validDays, 'day').format('YYYY-MM-DD 23:59:59'),
      });
    }
  }
}

/**
 * Finds only cards that are still held: a refunded card is refused just like an unknown number.
 */
export function cardByNo(db: Db, serviceNo: string): CardRow {
  const card = first<CardRow>(
    db,
    `select * from serviceCard where serviceNo = ? and refundedBy = ''`,
    serviceNo,
  );
  if (!card) throw new Refusal('服务卡不存在或已退卡');
  return card;
}

/**
 * Unlike cardByNo, this also gives a card that has been refunded, so callers who need one still
 * held must look at refundedBy.
 */
export function cardById(db: Db, id: string): CardRow {
  const card = first<CardRow>(db, 'select * from serviceCard where id = ?', id);
  if (!card) throw new Refusal('服务卡不存在');
  return card;
}

/** Also of a service that only promotions give, as long as a card bears it. */
export function isAllowedHere(db: Db, serviceId: string): boolean {
  // termsOf gives an empty object for an unknown service, so shopId is undefined only when there
  // is no such row. Then one existing card is proof enough that the service is real, and it counts
  // as allowed in this shop.
  const { shopId } = termsOf(db, serviceId);
  if (shopId === undefined && !first(db, 'select id from serviceCard where serviceId = ?', serviceId))
    throw new Refusal('服务不存在');
  return !shopId || shopId === SHOP.officeId;
}

/**
 * Times are compared as text, which works because they run from year down to second. The empty
 * text sorts before any time, so without the first test a card with no end would count as expired.
 */
export const isExpired = ({ expireTime }: Pick<CardRow, 'expireTime'>): boolean =>
  expireTime !== '' && expireTime < dateTimeText();

/**
 * Puts together the card, the terms of its service and the sale it came from. The defaults stand
 * in for a service without a row. An empty shopId becomes this shop, and payWay is that of the
 * sale's first payment line, however many there are.
 */
export function described(db: Db, row: CardRow): ServiceCard {
  const { serviceId, salesNo, balance, transferTimes } = row;
  const { typesJson = '[]', shopId = '', cardSalesType = '', dayLimit = null } = termsOf(db, serviceId);
  const { infoJson } = saleOf(db, salesNo);
  return {
    id: row.id,
    serviceNo: row.serviceNo,
    serviceSalesNo: salesNo,
    memberId: row.memberId,
    memberCardTypeId: serviceId,
    officeId: shopId || SHOP.officeId,
    cardName: row.cardName,
    cardTypeNo: row.cardTypeNo,
    cardPayType: row.cardPayType,
    cardSalesType,
    serviceTypeList: JSON.parse(typesJson),
    totalAmountBalance: balance,
    effTime: row.effTime,
    expireTime: row.expireTime,
    limitDayCount: dayLimit === null ? '' : String(dayLimit),
    limitAllCount: '',
    transferTimes: String(transferTimes),
    limitTransferTimes: '3',
    transactionPrice: row.transactionPrice,
    payWay: payLinesOf(db, salesNo)[0]?.payWay ?? '',
    guideId: JSON.parse(infoJson).guideId ?? '',
    ticketFee: row.ticketFee,
    editServiceNo: true,
  };
}

/** Finds the member by a card, the code of a reservation, or the mobile. */
function ownerOf(db: Db, condition: string): string | undefined {
  // The three selects are one list of which the first row is taken. A refunded card no longer
  // leads to its owner.
  const card = first<{ memberId: string }>(
    db,
    `select memberId from serviceCard where serviceNo = ? and refundedBy = ''
     union all select memberId from servicePreserve where authCode = ?
     union all select id from member where mobile = ?`,
    condition,
    condition,
    condition,
  );
  return card?.memberId;
}

export function cardsOf(
  db: Db,
  condition: string | null,
  memberId: string | null,
  which: 'effective' | 'expire',
): ServiceCardQueryResult | [] {
  // A condition that isn't null decides alone, and memberId is then ignored even when nothing is
  // found.
  const owner = condition === null ? (memberId ?? undefined) : ownerOf(db, condition);
  if (!owner) return [];
  // Refunded cards are left out, and the rest are split by isExpired, so a card is in either the
  // effective or the expired list. Only the list asked for is filled; the other stays empty.
  const cards = all<CardRow>(
    db,
    `select * from serviceCard where memberId = ? and refundedBy = '' order by serviceNo`,
    owner,
  ).filter((card) => isExpired(card) === (which === 'expire'));
  const list = cards.map((card) => described(db, card));
  // These switches count as on when the shop has no such parameter, whereas msTransferReturn below
  // counts as off. Some are handed on as text and some as booleans, so a change here must keep the
  // type of each field.
  const switchedOn = (name: string) => parameterOr(db, name, 'true');
  return {
    msMember: { ...memberById(db, owner), babylist: babiesOf(db, owner) },
    serviceCards: which === 'effective' ? list : [],
    serviceExpCards: which === 'expire' ? list : [],
    preserves: reservationsOf(db, owner),
    userCategoryAuthList: categories,
    hxhalf: switchedOn('hxhalf'),
    msHxCurday: switchedOn('msHxCurday') === 'true',
    msTransferReturn: parameterOr(db, 'msTransferReturn', 'false') === 'true',
    posNotifiFlag: switchedOn('posNotifiFlag'),
    serviceWritOff: switchedOn('serviceWritOff'),
  };
}

const babiesOf = (db: Db, memberId: string) =>
  all<{ babyName: string | null }>(
    db,
    'select babyName from memberBaby where memberId = ? order by seq',
    memberId,
  );

/**
 * Any pay type but M and T counts as a period. makeCards falls back to T, so a line without a pay
 * type never gives a period card.
 */
export const isPeriod = ({ cardPayType }: Pick<CardRow, 'cardPayType'>): boolean =>
  !['M', 'T'].includes(cardPayType);
