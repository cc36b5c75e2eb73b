/** Uses of cards, and those that are taken back. What a box holds leaves the shelf with them. */
import dayjs from 'dayjs';
import type {
  MovedBoxGoods,
  ServiceCardLog,
  ServiceSubType,
  ServiceWriteOffResult,
} from '@/backend/contract/service-cards';
import type { ServiceBoxDetail, ServiceBoxGoods } from '@/backend/contract/service-utils';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { YUAN } from '../../money';
import { takeFromShelf } from '../goods/catalogue';
import { memberById } from '../members/members';
import { personById } from '../shop/operators';
import type { Shop } from '../shop/shop';
import { endReservation, openReservation, SERVED } from './reservations';
import { type CardRow, cardByNo, isExpired, isPeriod, termsOf } from './service-cards';
import { boxDetail, isBox } from './services';

/** A use as the till sends it: ten thousand units to a yuan and to a use, below 0 when it is taken back. */
export interface CardUse {
  serviceNo: string;
  units: number;
  technicianId: string;
  remarks: string;
  subTypeId: string;
  preserveId?: string;
  goods: MovedBoxGoods[];
}

/** Units of goods that leave the box, or come back below 0. */
type Moved = Pick<ServiceBoxGoods, 'goodsId'> & { units: number };

/**
 * Nothing is written before check and movedGoods have agreed. Shelf, balance, reservation and log
 * share one transaction, so a refusal half-way leaves none of them changed.
 */
export function useCard(shop: Shop, use: CardUse): ServiceWriteOffResult {
  const { db, tillCode } = shop;
  return db
    .transaction(() => {
      const card = cardByNo(db, use.serviceNo);
      // 20000 units are 2 yuan on a card of type M, kept as they are, and 2 uses on the others.
      const amount = card.cardPayType === 'M' ? use.units : use.units / YUAN;
      check(db, card, use, amount);
      const moved = isBox(db, card.serviceId) ? movedGoods(db, card, use.goods, amount) : [];
      for (const { goodsId, units } of moved) takeFromShelf(db, goodsId, units);
      const balance = card.balance - amount;
      change(db, 'update serviceCard set balance = ? where id = ?', balance, card.id);
      // Period cards come with amount 0 and end their reservation too; taking a use back doesn't
      // open one again.
      if (use.preserveId && amount >= 0) endReservation(db, use.preserveId, SERVED);
      const createDate = dateTimeText();
      // The log keeps the sign of amount and goods. unitsOut and usedTodayInShop add these up, so
      // taking a use back offsets its first entry.
      insert(db, 'serviceUse', {
        cardId: card.id,
        memberId: card.memberId,
        amount,
        afterBalance: balance,
        subTypeId: use.subTypeId,
        technicianId: use.technicianId,
        preserveId: use.preserveId ?? '',
        shopId: SHOP.officeId,
        tillCode,
        remarks: use.remarks,
        createDate,
        goodsJson: JSON.stringify(moved),
      });
      // The card was read before the update, so the new balance is put over it.
      return resultOf(db, { ...card, balance }, createDate);
    })
    .immediate();
}

function check(db: Db, card: CardRow, use: CardUse, amount: number): void {
  // Expiry stops new uses only; this line still lets one be taken back.
  if (isExpired(card) && amount >= 0) throw new Refusal('服务卡已过期');
  if (!personById(db, use.technicianId)) throw new Refusal('服务技师不存在');
  // A period card has nothing to count down, so only 0 fits it, and its uses can't be taken back.
  // The others need an amount other than 0.
  if (isPeriod(card) ? amount !== 0 : amount === 0) throw new Refusal('使用数量有误');
  if (amount > card.balance) throw new Refusal('服务卡余额不足');
  // With 10 bought and 8 left, 2 can be taken back; 3 would make 11.
  if (card.balance - amount > card.bought) throw new Refusal('撤销数量超过已使用的数量');
  if (use.preserveId && openReservation(db, use.preserveId).memberId !== card.memberId)
    throw new Refusal('预约与服务卡不属于同一会员');
}

function resultOf(db: Db, card: CardRow, salesDate: string): ServiceWriteOffResult {
  const { id, no, name, mobile } = memberById(db, card.memberId);
  // Has to run after the insert, as the highest id is taken for the use just written. The count
  // includes entries of uses taken back.
  const { logId, uses } = first<{ logId: number; uses: number }>(
    db,
    'select max(id) as logId, count(*) as uses from serviceUse where cardId = ?',
    card.id,
  )!;
  return {
    serviceNo: card.serviceNo,
    serviceSeqNo: String(uses),
    serviceCardLogId: String(logId),
    cardName: card.cardName,
    cardTypeNo: card.cardTypeNo,
    cardPayType: card.cardPayType,
    totalAmountBalance: card.balance,
    expireTime: card.expireTime,
    memberId: id,
    memberNo: no,
    msName: name,
    msMobile: mobile,
    salesNo: `HX${String(logId).padStart(8, '0')}`,
    salesDate,
  };
}

/** Units of a box that have left it, by goods. */
function unitsOut(db: Db, cardId: string): Map<string, number> {
  // Signed units add up: 2 taken and 1 brought back leave 1 out.
  const out = new Map<string, number>();
  for (const { goodsJson } of all<{ goodsJson: string }>(
    db,
    'select goodsJson from serviceUse where cardId = ?',
    cardId,
  ))
    for (const { goodsId, units } of JSON.parse(goodsJson) as Moved[])
      out.set(goodsId, (out.get(goodsId) ?? 0) + units);
  return out;
}

/** What is left in a box that was sold. */
export function soldBox(db: Db, card: CardRow): ServiceBoxDetail {
  const box = boxDetail(db, card.serviceId);
  const out = unitsOut(db, card.id);
  // Goods of which nothing was ever taken aren't in the map and count as 0.
  const left = (goods: ServiceBoxGoods) => {
    const outAmount = out.get(goods.goodsId) ?? 0;
    return { ...goods, outAmount, totalBalance: goods.totalAmount - outAmount };
  };
  return {
    ...box,
    requireList: box.requireList.map(left),
    optionList: box.optionList.map(left),
    multipleList: box.multipleList.map(left),
  };
}

function movedGoods(db: Db, card: CardRow, sent: MovedBoxGoods[], uses: number): Moved[] {
  const box = soldBox(db, card);
  // Lends its sign to currAmount, so that optional goods come back when a use is taken back.
  const way = Math.sign(uses);
  const sentOf = ({ goodsId }: ServiceBoxGoods) => sent.find((goods) => goods.goodsId === goodsId);
  // Required goods move by onceAmount for each use, whatever was sent: 3 at 2 uses are 6. Optional
  // ones move by the amount sent, not multiplied by the uses. In the last group a checked item
  // moves once for each use.
  const moved = [
    ...box.requireList.map((goods) => ({ goods, units: (goods.onceAmount ?? 1) * uses })),
    ...box.optionList.map((goods) => ({ goods, units: way * Number(sentOf(goods)?.currAmount ?? 0) })),
    ...box.multipleList.map((goods) => ({ goods, units: sentOf(goods)?.checked ? uses : 0 })),
  ].filter(({ units }) => units !== 0);
  // Measured against the box as it was before this use: no more may leave than is left, and no
  // more come back than went out.
  for (const { goods, units } of moved) {
    if (units > (goods.totalBalance ?? 0)) throw new Refusal(`${goods.goodsName}在套盒中不足`);
    if (-units > (goods.outAmount ?? 0)) throw new Refusal(`${goods.goodsName}没有从套盒中取出`);
  }
  return moved.map(({ goods, units }) => ({ goodsId: goods.goodsId, units }));
}

interface UseRow {
  id: number;
  memberId: string;
  amount: number;
  afterBalance: number;
  subTypeId: string;
  technicianId: string;
  tillCode: string;
  remarks: string;
  createDate: string;
}

/**
 * Newest first. The member is read from each use, not from the card, so after a transfer older
 * uses keep their earlier owner.
 */
export function usesOf(db: Db, serviceNo: string): ServiceCardLog[] {
  const card = cardByNo(db, serviceNo);
  const types: ServiceSubType[] = JSON.parse(termsOf(db, card.serviceId).typesJson ?? '[]');
  return all<UseRow>(db, 'select * from serviceUse where cardId = ? order by id desc', card.id).map((row) => {
    const { no, name } = memberById(db, row.memberId);
    const technician = personById(db, row.technicianId);
    // The amount is shown without its sign; consumType '2' marks a use that was taken back.
    return {
      id: String(row.id),
      serviceNo,
      memberNo: no ?? '',
      memberName: name ?? '',
      serviceName: card.cardName,
      cardTypeNo: card.cardTypeNo,
      serviceTypeName: types.find(({ id }) => id === row.subTypeId)?.serviceTypeName ?? '',
      cardPayType: card.cardPayType,
      rechargeAmount: Math.abs(row.amount),
      afterBalance: row.afterBalance,
      guideNo: technician?.no,
      guideName: technician?.name,
      expireTime: card.expireTime,
      createDate: row.createDate,
      remarks: row.remarks,
      consumType: row.amount < 0 ? '2' : '1',
      machineId: row.tillCode,
    };
  });
}

/**
 * An unknown log id gives an empty list. Units lose their sign, so goods brought back look like
 * goods taken.
 */
export function goodsOfUse(db: Db, logId: string): ServiceBoxGoods[] {
  const use = first<{ goodsJson: string }>(
    db,
    'select goodsJson from serviceUse where id = ?',
    Number(logId),
  );
  return (JSON.parse(use?.goodsJson ?? '[]') as Moved[]).map(({ goodsId, units }) => {
    const goods = first<{ barCode: string; goodsName: string }>(
      db,
      'select barCode, goodsName from goods where id = ?',
      goodsId,
    )!;
    return { goodsId, ...goods, totalAmount: Math.abs(units) };
  });
}

/**
 * Counts entries, those of uses taken back included. createDate is text that starts with the day,
 * so today's entries sort after the bare date.
 */
export const usesToday = (db: Db, serviceNo: string): number =>
  first<{ uses: number }>(
    db,
    'select count(*) as uses from serviceUse where cardId = ? and createDate >= ?',
    cardByNo(db, serviceNo).id,
    dayjs().format('YYYY-MM-DD'),
  )!.uses;

export const usesInAll = (db: Db, serviceNo: string): number => usesOf(db, serviceNo).length;

/** In yuan or uses, without what was taken back. */
export function usedTodayInShop(db: Db, cardId: string, shopId: string): number {
  // The conditions on uses stand in the join, not in where: a card unused today keeps its row, and
  // with it a sum of 0 and its cardPayType. With 3 uses and 1 taken back the sum is 2.
  const { used, cardPayType } = first<{ used: number; cardPayType: string }>(
    db,
    `select coalesce(sum(amount), 0) as used, cardPayType
     from serviceCard left join serviceUse on cardId = serviceCard.id and createDate >= ? and shopId = ?
     where serviceCard.id = ?`,
    dayjs().format('YYYY-MM-DD'),
    shopId,
    cardId,
  )!;
  // Money is added up in units and handed out in yuan: 50000 give 5.
  return cardPayType === 'M' ? used / YUAN : used;
}
