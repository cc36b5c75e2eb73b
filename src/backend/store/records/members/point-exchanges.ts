/** Points that become goods, services or coupons, and come back with these. Each exchange is a document of its own. */
import type { Member } from '@/backend/contract/member';
import type {
  LoyaltyPointRecord,
  PackagedTicket,
  PointExchangeItem,
  PointExchangeRecord,
  PointExchangeResult,
  PointReturnQuery,
} from '@/backend/contract/member-points';
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { POINT_ITEMS, type ShopItem, TICKET_PACKAGES } from '../../example-shop/point-items';
import { TICKET_TERMS } from '../../example-shop/tickets';
import { goodsById, goodsIdByName, stockOf } from '../goods/catalogue';
import { insertSale, moveGoods } from '../sales/settlement';
import { type SaleRow, saleOf } from '../sales/stored-documents';
import { makeCards } from '../services/service-cards';
import { findServices } from '../services/services';
import type { Shop } from '../shop/shop';
import { addPoints, addTicket, memberById } from './members';

/** The kinds of document as which exchanges and their returns are kept. */
const POINTS_EXCHANGE = 'pointExchange';
const POINTS_RETURN = 'pointReturn';

/**
 * Kept in the document's relationsJson as the record of what was exchanged. The item is known by
 * its ext2, and points is the total for the units together, not the price of one.
 */
interface Exchanged {
  item: string;
  units: number;
  points: number;
}

/**
 * Returned exchanges are marked as cancelled and left out, so what was given back no longer counts
 * towards a member's limit.
 */
const exchangesOf = (db: Db, memberId: string) =>
  all<SaleRow>(
    db,
    `select * from sale where kind = '${POINTS_EXCHANGE}' and memberId = ? and cancelled = 0 order by salesDate desc`,
    memberId,
  ).map((row) => ({ row, made: JSON.parse(row.relationsJson).exchanged as Exchanged }));

export function pointItems(db: Db, member: Member | null, kind: string): PointExchangeItem[] {
  // Without a member nothing has been taken, so the full quantities are shown and no membership
  // price applies.
  const taken = member ? exchangesOf(db, member.id).map(({ made }) => made) : [];
  return POINT_ITEMS.filter(({ entityType }) => !kind || entityType === kind).map((item) => {
    const { gives, most = 0, ...offered } = item;
    const had = taken
      .filter(({ item: name }) => name === item.ext2)
      .reduce((sum, { units }) => sum + units, 0);
    // A quantity of 0 means no limit, so a limit that is used up must be told as -1. With most at
    // 3, one taken leaves 2, and three taken leave 0, which becomes -1.
    return {
      ...offered,
      ...(item.entityType === 'G' && { barCode: goodsById(db, goodsIdByName(db, gives)).barCode }),
      quantity: most > 0 ? most - had || -1 : 0,
      useSuperMemberPoints: Boolean(item.superPoints && member?.superMemberId),
    };
  });
}

const itemNamed = (name: string): ShopItem => {
  const item = POINT_ITEMS.find(({ ext2 }) => ext2 === name);
  if (!item) throw new Refusal('兑换项目不存在');
  return item;
};

export function exchange(shop: Shop, { id: memberId }: Member, sent: PointExchangeItem): PointExchangeResult {
  const { db } = shop;
  const { salesNumber: units = 0, points, guideNo: guideId = '' } = sent;
  const item = itemNamed(sent.ext2);
  return db
    .transaction(() => {
      // Read anew inside the transaction, so that points spent since the caller loaded the member
      // are counted.
      const member = memberById(db, memberId);
      // The offer is worked out again here, and what was sent is only compared with it. It is
      // always found, because the item comes from POINT_ITEMS and no kind is filtered out.
      const [offered] = pointItems(db, member, '').filter(({ ext2 }) => ext2 === item.ext2);
      const price = offered!.useSuperMemberPoints ? Number(offered!.superPoints) : offered!.points;
      // At a price of 500, two units must come with exactly 1000 points.
      if (units <= 0 || points !== price * units) throw new Refusal('兑换积分与数量不符');
      if ((member.remainPointAmount ?? 0) < points) throw new Refusal('会员积分不足');
      // Without a limit the quantity is 0 and the check is skipped; a used-up limit of -1 is below
      // any valid number of units and refuses.
      if (offered!.quantity && offered!.quantity < units) throw new Refusal('超过可兑换数量');
      const goodsId = item.entityType === 'G' ? goodsIdByName(db, item.gives) : '';
      if (goodsId && stockOf(db, goodsId) < units) throw new Refusal(`${item.ext2}库存不足`);
      const [service] = item.entityType === 'S' ? findServices(db, item.gives, true) : [];
      // One line stands for the whole exchange: the units become its number of cards, and its
      // prices are 0 because points pay for it.
      const line = service && {
        ...service,
        type: POINTS_EXCHANGE,
        cardNumber: units,
        discountPrice: 0,
        transactionPrice: 0,
      };
      // No money flows, so realPay is 0 and there is no way of payment. The relations are what
      // exchangesOf and takeBack read later.
      const sale = insertSale(shop, {
        kind: POINTS_EXCHANGE,
        requestId: crypto.randomUUID(),
        info: { memberId, guideId, realPay: 0 },
        lines: line ? [line satisfies ServiceLine] : [],
        goodsOut: goodsId ? [{ goodsId, units }] : [],
        payWay: '',
        combinationPay: false,
        relations: { exchanged: { item: item.ext2, units, points } satisfies Exchanged },
      });
      // The points stand in the document with a minus, as pointsLog shows them; the member's own
      // balance is changed separately below.
      change(db, 'update sale set completed = 1, points = ? where salesNo = ?', -points, sale.salesNo);
      moveGoods(db, sale, 1);
      if (line) makeCards(db, sale);
      // A package with two coupons A and one B, exchanged for 3 units, gives 6 of A and 3 of B.
      // The sale number on each coupon lets resultOf, checkReturn and takeBack find it again.
      for (const [name, count] of Object.entries(ticketsOf(item)))
        for (let given = 0; given < count * units; given++)
          addTicket(db, memberId, name, { money: TICKET_TERMS[name]?.money ?? 0, salesNo: sale.salesNo });
      // Taken off before the result is built, so that the member in the answer has his new points.
      addPoints(db, memberId, -points);
      return resultOf(db, item, sale);
    })
    .immediate();
}

/**
 * How many coupons of each name one unit gives; nothing for goods and services.
 */
const ticketsOf = ({ entityType, gives, ticketPackageId }: ShopItem): Record<string, number> => {
  if (entityType !== 'T') return {};
  return ticketPackageId ? TICKET_PACKAGES[ticketPackageId]! : { [gives]: 1 };
};

interface GivenCard {
  serviceNo: string;
  cardPayType: string;
  bought: number;
  effTime: string;
  expireTime: string;
}

/**
 * Reads the card and the coupons back by sale number, so it has to run after they are made and
 * before takeBack deletes them.
 */
function resultOf(db: Db, item: ShopItem, { salesNo, salesDate, memberId }: SaleRow): PointExchangeResult {
  const card = first<GivenCard>(db, 'select * from serviceCard where salesNo = ?', salesNo);
  const tickets = all<PackagedTicket>(
    db,
    `select name, count(*) as ticketNumber, name as info, startTime, endTime from memberTicket
     where salesNo = ? group by name`,
    salesNo,
  );
  // A package is answered as a list, a single coupon as goodsTicket; the other field is null.
  const isPackage = Boolean(item.ticketPackageId);
  return {
    msMember: memberById(db, memberId),
    type: POINTS_EXCHANGE,
    salesNo,
    salesDate,
    goodsDetail: item.entityType === 'G' ? goodsById(db, goodsIdByName(db, item.gives)) : null,
    serviceCardDef: card ? { ...card, totalAmount: card.bought } : null,
    goodsTicket: !isPackage && tickets[0] ? { ...tickets[0], sendSalesId: salesNo } : null,
    goodsTicketList: isPackage ? tickets : null,
  };
}

/**
 * A given billId outweighs the period. The search text is compared with name and number joined by
 * a line break, so that it doesn't match across the seam of the two.
 */
export const exchangesToReturn = (
  db: Db,
  { memberId, billId, goodsCondition, beginTime, endTime }: PointReturnQuery,
  kind: string,
): PointExchangeRecord[] =>
  exchangesOf(db, memberId)
    .filter(({ row }) =>
      billId ? row.salesNo === billId : row.salesDate >= beginTime && row.salesDate <= endTime,
    )
    .map(({ row, made }) => recordOf(db, row, made))
    .filter(({ entityType }) => !kind || entityType === kind)
    .filter(({ entityName, entityNo }) => `${entityName}\n${entityNo}`.includes(goodsCondition));

function recordOf(db: Db, { salesNo, salesDate }: SaleRow, made: Exchanged): PointExchangeRecord {
  // The details come from the present POINT_ITEMS. An item has to stay there under its ext2 as
  // long as exchanges of it are to be listed or returned, or itemNamed refuses.
  const { entityType, gives, ext2, ticketPackageId } = itemNamed(made.item);
  return {
    entityType,
    entityName: ext2,
    points: made.points,
    exField3: String(made.units),
    entityNo: entityType === 'G' ? goodsById(db, goodsIdByName(db, gives)).barCode : gives,
    createDate: salesDate,
    billId: salesNo,
    ticketPackageId,
  };
}

/**
 * An exchange goes back whole or not at all: one coupon used or tied to a sale, or one card with
 * less left than was bought, refuses it.
 */
export function checkReturn(db: Db, { billId }: PointExchangeRecord): SaleRow {
  const row = saleOf(db, billId ?? '');
  if (row.cancelled) throw new Refusal('该兑换已经退还');
  if (first(db, `select no from memberTicket where salesNo = ? and (used = 1 or usedBy <> '')`, row.salesNo))
    throw new Refusal('兑换的优惠券已使用，不能退还');
  if (first(db, 'select id from serviceCard where salesNo = ? and balance < bought', row.salesNo))
    throw new Refusal('兑换的服务卡已使用，不能退还');
  return row;
}

export function takeBack(shop: Shop, record: PointExchangeRecord): PointExchangeResult {
  const { db } = shop;
  return db
    .transaction(() => {
      // Checked again inside the transaction, since a coupon or card may have been used after an
      // earlier check.
      const row = checkReturn(db, record);
      const { points, item } = JSON.parse(row.relationsJson).exchanged as Exchanged;
      // Must be built before the deletes below, as it tells which card and coupons go back.
      const result = resultOf(db, itemNamed(item), row);
      const sale = insertSale(shop, {
        kind: POINTS_RETURN,
        requestId: `${POINTS_RETURN}-${row.salesNo}`,
        lines: [],
        goodsOut: [],
        info: { memberId: row.memberId, guideId: record.guideNo, realPay: 0 },
        payWay: '',
        combinationPay: false,
      });
      // A document of its own records the points with a plus, so the log shows both the exchange
      // and its return.
      change(db, 'update sale set completed = 1, points = ? where salesNo = ?', points, sale.salesNo);
      // This refuses a second return and frees the member's limit for the item.
      change(db, 'update sale set cancelled = 1 where salesNo = ?', row.salesNo);
      // The opposite sign to the one in exchange, applied to the original document because the
      // return has no goods of its own.
      moveGoods(db, row, -1);
      change(db, 'delete from memberTicket where salesNo = ?', row.salesNo);
      change(db, 'delete from serviceCard where salesNo = ?', row.salesNo);
      addPoints(db, row.memberId, points);
      // The member in the result was read before his points came back, so he is read again.
      return { ...result, msMember: memberById(db, row.memberId) };
    })
    .immediate();
}

const REASONS: Record<string, string> = {
  [POINTS_EXCHANGE]: '积分兑换',
  [POINTS_RETURN]: '积分退还',
  pointWithdraw: '积分提现',
};

/**
 * The log is drawn from the sales documents, without those that moved no points. A kind without
 * its own reason is told by its sign: points gained as a purchase, points lost as goods returned.
 */
export const pointsLog = (db: Db, memberId: string): LoyaltyPointRecord[] =>
  all<{ salesDate: string; points: number; kind: string }>(
    db,
    'select salesDate, points, kind from sale where memberId = ? and points <> 0 order by salesDate desc',
    memberId,
  ).map(({ salesDate, points, kind }) => ({
    createDate: salesDate,
    points,
    remarks: REASONS[kind] ?? (points > 0 ? '消费' : '退货'),
  }));

export function packageTickets(packageId: string): PackagedTicket[] {
  const tickets = TICKET_PACKAGES[packageId];
  // An unknown package is refused, while a coupon without terms only gets an empty info.
  if (!tickets) throw new Refusal('券包不存在');
  return Object.entries(tickets).map(([name, ticketNumber]) => ({
    name,
    ticketNumber,
    info: TICKET_TERMS[name]?.info ?? '',
  }));
}

/** With this code the till leads the cashier to the exchange of points. */
const FOR_POINTS = '202311231537';

export function refuseForPoints(db: Db, salesNo: string): void {
  const row = first<SaleRow>(
    db,
    `select * from sale where salesNo = ? and kind = '${POINTS_EXCHANGE}'`,
    salesNo,
  );
  // Any other sale passes silently, so the caller can go on with an ordinary return.
  if (!row) return;
  const { mobile: msMobile } = memberById(db, row.memberId);
  // The sale number and the member's mobile go along with the refusal, so that its receiver can
  // find the exchange.
  throw new Refusal('该销售单为积分兑换，请在积分兑换中退还', {
    errorCode: FOR_POINTS,
    salesId: salesNo,
    msMobile,
  });
}
