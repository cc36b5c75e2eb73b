/** A card gets another number or another owner, or its buyer his money back. */
import dayjs from 'dayjs';
import type {
  ServiceRefundInfo,
  ServiceTransferCheck,
  ServiceWriteOffResult,
} from '@/backend/contract/service-cards';
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { FEN, YUAN } from '../../money';
import { memberById, memberToChange, putOnMemberCard } from '../members/members';
import { giveTicketsBack } from '../promotions/member-tickets';
import { promotionsIn } from '../promotions/promotions';
import { SERVICE_REFUND } from '../sales/sales-records';
import { addPayLines, insertSale, promotionsOf } from '../sales/settlement';
import { saleOf } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';
import { soldBox } from './card-uses';
import { type CardRow, cardByNo, described, isExpired, isPeriod } from './service-cards';
import { isBox } from './services';

/**
 * Uses hang on the card's id, which stays, so its history follows it to the new number. A number
 * that any card bears is refused, the card's own present one included.
 */
export function renumber(db: Db, newNo: string, serviceNo: string): void {
  const { id } = cardByNo(db, serviceNo);
  if (first(db, 'select id from serviceCard where serviceNo = ?', newNo)) throw new Refusal('该卡号已被使用');
  change(db, 'update serviceCard set serviceNo = ? where id = ?', newNo, id);
}

/**
 * A reservation counts when it names this card by id, or when it names none and its category is
 * the card's type.
 */
const openPreserve = (db: Db, { id, memberId, cardTypeNo }: CardRow): boolean =>
  first(
    db,
    `select id from servicePreserve where memberId = ? and status in ('00', '30')
       and (serviceCardDefId = ? or (serviceCardDefId = '' and serviceCategory = ?))`,
    memberId,
    id,
    cardTypeNo,
  ) !== undefined;

/**
 * Reports only and refuses nothing; transfer doesn't ask it. A limit on the sold line counts only
 * if autoDiscount is set as well.
 */
export function transferCheck(db: Db, serviceNo: string): ServiceTransferCheck {
  const card = cardByNo(db, serviceNo);
  const lines: ServiceLine[] = JSON.parse(saleOf(db, card.salesNo).linesJson);
  const sold = lines.find(({ id }) => id === card.serviceId);
  const isLimited = Boolean(sold?.autoDiscount && (sold.memberLimitNum || sold.officeLimitBalanceNum));
  return {
    promotionThreeA: isLimited,
    promotionName: isLimited ? '会员限量价' : '',
    havePreserveNotComplete: openPreserve(db, card),
  };
}

export function transfer(db: Db, newMemberId: string, serviceNo: string, memberId: string): void {
  const card = cardByNo(db, serviceNo);
  // The caller says whom he takes for the owner, so a card that has changed hands meanwhile isn't
  // moved again.
  if (card.memberId !== memberId) throw new Refusal('服务卡已不属于该会员');
  memberToChange(db, newMemberId);
  change(
    db,
    'update serviceCard set memberId = ?, transferTimes = transferTimes + 1 where id = ?',
    newMemberId,
    card.id,
  );
}

export const promotionOf = (db: Db, serviceNo: string): string =>
  promotionsIn(db, promotionsOf(saleOf(db, cardByNo(db, serviceNo).salesNo)))[0]?.name ?? '';

/** Of what was paid in money, the share that is left on the card. */
function worthNow(card: CardRow): number {
  if (isExpired(card)) return 0;
  // Whole days up to the expiry, at least 0; dayjs takes undefined as now.
  const days = (from: dayjs.ConfigType) => Math.max(0, dayjs(card.expireTime).diff(from, 'day'));
  // With 30 of 90 days left it is a third, with 2 of 10 uses a fifth. The divisor is at least 1,
  // so a card that runs for less than a day doesn't divide by zero.
  const left = isPeriod(card)
    ? days(undefined) / Math.max(1, days(card.effTime))
    : card.balance / card.bought;
  // A period card that isn't in force yet has more days ahead than it runs; the cap keeps it at
  // its price. Rounding goes down to whole fen: 100 yuan with 1 of 3 uses left give 33.33.
  return Math.floor((card.transactionPrice * Math.min(1, left)) / FEN) * FEN;
}

/** With the last card of a sale its coupons come back, and those that it gave are gone. */
function ticketsWith(db: Db, { id, salesNo }: CardRow): { gone: string[]; back: string[] } {
  const others = all(
    db,
    `select id from serviceCard where salesNo = ? and id <> ? and refundedBy = ''`,
    salesNo,
    id,
  );
  const names = (sql: string) => all<{ name: string }>(db, sql, salesNo).map(({ name }) => name);
  // Of two cards sold together the first refund touches no coupon, the second settles them.
  return others.length > 0
    ? { gone: [], back: [] }
    : {
        gone: names(`select name from memberTicket where salesNo = ? and used = 0 and usedBy = ''`),
        back: names('select name from memberTicket where usedBy = ?'),
      };
}

export function refundInfo(db: Db, serviceNo: string): 0 | ServiceRefundInfo {
  const card = cardByNo(db, serviceNo);
  const worth = worthNow(card);
  // 0 stands for nothing to refund, less than a fen included.
  if (worth === 0) return 0;
  const { gone, back } = ticketsWith(db, card);
  return {
    refundPayMoney: worth / YUAN,
    serviceCard: described(db, card),
    invalidTicketName: gone.join('、'),
    returnTicketName: back.join('、'),
    ...(isBox(db, card.serviceId) && { cardType: 'box', ...soldBox(db, card) }),
  };
}

interface CardRefund {
  serviceNo: string;
  guideId: string;
  units: number;
  payWay: string;
  remarks: string;
  /**
   * Raises the limit from what is left on the card to its full price.
   */
  upToSalesAmount: boolean;
}

/** Money that goes out is a document of the shift, as everywhere. */
export function refundCard(
  shop: Shop,
  { serviceNo, guideId, units, payWay, remarks, upToSalesAmount }: CardRefund,
): Pick<ServiceWriteOffResult, 'memberId' | 'memberNo' | 'msName' | 'msMobile'> {
  const { db } = shop;
  return db
    .transaction(() => {
      const card = cardByNo(db, serviceNo);
      const { memberId, salesNo: soldBy } = card;
      // A refund of 0 passes: it writes no pay line but still marks the card as refunded.
      if (units < 0 || units > (upToSalesAmount ? card.transactionPrice : worthNow(card)))
        throw new Refusal('退款金额超过可退金额');
      // insertSale only writes the document, without the steps of saveDocument, so payment and
      // completion follow here. The request number is made from the id, which renumber leaves
      // alone.
      const { salesNo } = insertSale(shop, {
        kind: SERVICE_REFUND,
        requestId: `${SERVICE_REFUND}-${card.id}`,
        info: { realPay: -units, receivedMoney: -units, memberId, guideId, remarks },
        lines: [{ id: card.serviceId, cardName: card.cardName, serviceNo, transactionPrice: -units }],
        goodsOut: [],
        payWay,
        combinationPay: false,
      });
      const line = { payWay, payMoney: -units, payName: '', info1: '', info4: '', openCardOfficeName: '' };
      if (units > 0) addPayLines(db, salesNo, [line]);
      // addPayLines leaves an online way open, but a refund counts as paid at once. As
      // completeWhenPaid isn't called, stored value has to be put back by hand below.
      change(db, 'update payLine set paid = 1 where salesNo = ?', salesNo);
      change(db, 'update sale set completed = 1 where salesNo = ?', salesNo);
      if (payWay === 'memberpay') putOnMemberCard(db, memberId, units);
      const { gone, back } = ticketsWith(db, card);
      // Same condition as in ticketsWith, so the coupons named there are the ones that go. soldBy
      // is the sale of the card, not the refund's own number.
      if (gone.length > 0)
        change(db, `delete from memberTicket where salesNo = ? and used = 0 and usedBy = ''`, soldBy);
      if (back.length > 0) giveTicketsBack(db, soldBy);
      // ticketsWith reads this mark when the next card of the sale is refunded.
      change(db, 'update serviceCard set refundedBy = ? where id = ?', salesNo, card.id);
      const { id, no, name, mobile } = memberById(db, memberId);
      return { memberId: id, memberNo: no, msName: name, msMobile: mobile };
    })
    .immediate();
}
