/** Services for sale: what members pay for them, and how many can still be had. */
import type { ServiceDiscount, ServiceLine, ServiceRecord } from '@/backend/contract/service-line';
import type { ServiceBoxDetail, ServiceBoxGoods, ServiceBoxPages } from '@/backend/contract/service-utils';
import { Refusal } from '../../answer';
import { all, type Db, first } from '../../database';

/**
 * The rows are handed out as ServiceRecord without conversion, so the column names must equal its
 * fields.
 */
const OFFERED = `select id, cardName, type, cardTypeNo, cardPayType, amount, giftAmount, price, limitMemberPurchase
  from service`;

/** By the number, or a part of the name. What only another shop serves is sold there. */
export const findServices = (db: Db, condition: string, ofAllShops = false): ServiceRecord[] =>
  all<ServiceRecord>(
    db,
    `${OFFERED} where (id = ? or instr(cardName, ?) > 0) and (shopId = '' or ?) order by id`,
    condition,
    condition,
    Number(ofAllShops),
  );

/**
 * A null in any of the last four means that there is no such price or limit, which is not the same
 * as 0: a total of 0 lets nobody buy.
 */
interface Conditions {
  cardName: string;
  price: number;
  memberPrice: number | null;
  memberLimitNum: number | null;
  memberTotal: number | null;
  officeTotal: number | null;
}

function conditionsOf(db: Db, id: string): Conditions {
  const service = first<Conditions>(db, 'select * from service where id = ?', id);
  if (!service) throw new Refusal('服务不存在');
  return service;
}

/** How many were sold, to one member or to all. An unpaid sale holds its services too. */
const soldOf = (db: Db, id: string, { memberId = '', beside = '' } = {}): number =>
  first<{ cards: number }>(
    db,
    `select coalesce(sum(line.value ->> 'cardNumber'), 0) as cards from sale, json_each(linesJson) line
     where kind = 'service' and cancelled = 0 and salesNo <> ? and (? = '' or memberId = ?)
       and line.value ->> 'id' = ?`,
    beside,
    memberId,
    memberId,
    id,
  )!.cards;

/**
 * The service is looked up first, so an unknown id is refused even when there is no member. With a
 * price of 1000 and a memberPrice of 800 the discount is 200. The member's limit is only passed on
 * here, while the shop's is reduced by what was sold: 50 less 12 leaves 38.
 */
export function memberDiscount(db: Db, id: string, memberId: string): ServiceDiscount {
  const service = conditionsOf(db, id);
  if (!memberId || service.memberPrice === null) return { discountPrice: 0, autoDiscount: false };
  const { price, memberPrice, memberLimitNum, officeTotal } = service;
  return {
    discountPrice: price - memberPrice,
    autoDiscount: true,
    memberLimitNum: memberLimitNum ?? undefined,
    officeLimitBalanceNum: officeTotal === null ? undefined : officeTotal - soldOf(db, id),
  };
}

/** Why the member can't have so many; empty when he can. A sale isn't counted against itself. */
export function purchaseRefusal(db: Db, memberId: string, services: ServiceLine[], beside = ''): string {
  // Lines of the same service are added up before the check, so 2 and 3 cards count as 5 and a
  // limit can't be passed by splitting them. Lines with a ticketId don't count.
  const wanted = new Map<string, number>();
  for (const { id = '', cardNumber, ticketId } of services)
    if (!ticketId) wanted.set(id, (wanted.get(id) ?? 0) + cardNumber);
  for (const [id, cards] of wanted) {
    const { cardName, memberTotal, officeTotal } = conditionsOf(db, id);
    // Reaching the limit is allowed, passing it is not: with 3 sold and a limit of 5, 2 more go
    // through and 3 are refused. The first limit broken ends the check, and its text is the
    // answer.
    if (memberTotal !== null && soldOf(db, id, { memberId, beside }) + cards > memberTotal)
      return `服务卡[${cardName}]每位会员限购${memberTotal}张`;
    // The same sum without a member, so the sales to everybody count.
    if (officeTotal !== null && soldOf(db, id, { beside }) + cards > officeTotal)
      return `服务卡[${cardName}]可售数量不足`;
  }
  return '';
}

/**
 * part is 'require', 'option' or the name of a group to choose from. It sorts the goods and is
 * taken off before they are handed out.
 */
interface BoxRow extends ServiceBoxGoods {
  part: string;
}

export const isBox = (db: Db, id: string): boolean =>
  first(db, `select id from service where id = ? and type = 'box'`, id) !== undefined;

export function boxDetail(db: Db, id: string): ServiceBoxDetail {
  const rows = all<BoxRow>(
    db,
    `select goodsId, barCode, goodsName, part, totalAmount, onceAmount, mustUse
     from serviceBoxGoods join goods on goods.id = goodsId where serviceId = ? order by serviceBoxGoods.rowid`,
    id,
  );
  // Whether this is a box is judged here by its goods, not by the type that isBox looks at.
  if (rows.length === 0) throw new Refusal('该商品不是服务套盒');
  const partOf = (part: string) =>
    rows.filter((row) => row.part === part).map(({ part: _, ...goods }) => goods);
  const [requireList, optionList] = [partOf('require'), partOf('option')];
  // A Set keeps the order of first appearance, so the groups follow the order in which the goods
  // were stored.
  const groups = [...new Set(rows.map(({ part }) => part))].filter(
    (part) => part !== 'require' && part !== 'option',
  );
  // Groups are numbered from 1 by their place. With groups A and B, groupMap is 1 to A and 2 to B,
  // and the goods of B carry groupId 2. Both uses must go through this function to agree.
  const idOf = (place: number) => String(place + 1);
  return {
    isShowRequiredPage: requireList.length > 0,
    isShowOptionalPage: optionList.length > 0,
    requireList,
    optionList,
    multipleList: groups.flatMap((group, place) =>
      partOf(group).map((goods) => ({ ...goods, groupId: idOf(place) })),
    ),
    groupMap: Object.fromEntries(groups.map((group, place) => [idOf(place), group])),
  };
}

/**
 * Refuses an id without box goods, because boxDetail does.
 */
export function boxPages(db: Db, id: string): ServiceBoxPages {
  const { isShowRequiredPage, isShowOptionalPage } = boxDetail(db, id);
  return { isShowRequiredPage, isShowOptionalPage };
}
