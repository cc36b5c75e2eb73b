/** Sales put aside until their customer comes back. */
import { randomUUID } from 'node:crypto';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { HeldSaleFilter, HeldSaleHeader, HeldSalePage, HeldSaleRow } from '@/backend/contract/held-sale';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first } from '../../database';
import { packageGifts } from '../goods/packages';
import { areUsable } from '../promotions/member-tickets';
import { heldPromotions, type StoredCart } from '../promotions/promoted-cart';

/**
 * A row of heldSale with its member's name and mobile, which are null if no member matches. The
 * JSON texts are parsed only where they are needed.
 */
interface Row {
  id: string;
  kind: string;
  cashierId: string;
  memberId: string;
  createDate: string;
  headerJson: string;
  linesJson: string;
  promotionRelationsJson: string;
  couponRelationsJson: string;
  activityJson: string | null;
  memberName: string | null;
  memberMobile: string | null;
}

/**
 * Shared by the count and the page, so both see the same rows. The left join keeps carts without a
 * member.
 */
const WITH_MEMBER = 'from heldSale left join member on member.id = heldSale.memberId';
const ROW = `select heldSale.*, member.name as memberName, member.mobile as memberMobile ${WITH_MEMBER}`;

/**
 * The stored header is spread first, so the row's own id, cashier and date win over what the till
 * had sent.
 */
const asListed = (row: Row): HeldSaleRow => {
  const lines: SalesGoodsLine[] = JSON.parse(row.linesJson);
  return {
    ...(JSON.parse(row.headerJson) as HeldSaleHeader),
    id: row.id,
    salesNo: row.id,
    cashierId: row.cashierId,
    createDate: row.createDate,
    memberName: row.memberName ?? '',
    memberMobile: row.memberMobile ?? '',
    // Coupons are no pieces.
    totalNumber: lines.reduce(
      (sum, { dealPrice, salesNumber }) => sum + (dealPrice < 0 ? 0 : salesNumber),
      0,
    ),
  };
};

/**
 * The parts of a cart as JSON texts, stored just as they came.
 */
interface CartToHold {
  headerJson: string;
  linesJson: string;
  promotionRelationsJson: string;
  couponRelationsJson: string;
  activityJson: string | null;
}

/** A cart that was held before takes the place of its earlier self. */
export function holdSale(db: Db, cashierId: string, cart: CartToHold): string {
  const header: HeldSaleHeader = JSON.parse(cart.headerJson);
  const activity: { activityType?: string } | null = cart.activityJson && JSON.parse(cart.activityJson);
  // An empty id counts as none, so a cart that is held for the first time gets a new one.
  const id = header.id || randomUUID();
  // Replacing writes the whole row anew, with the present time and cashier, so a cart that is held
  // again moves to the top of the list.
  change(
    db,
    `insert or replace into heldSale (id, kind, cashierId, memberId, createDate, headerJson, linesJson,
       promotionRelationsJson, couponRelationsJson, activityJson) values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    id,
    activity?.activityType ?? 'sales',
    cashierId,
    header.memberId,
    dateTimeText(),
    cart.headerJson,
    cart.linesJson,
    cart.promotionRelationsJson,
    cart.couponRelationsJson,
    cart.activityJson,
  );
  return id;
}

/**
 * Pages count from zero: page 2 with a size of 20 skips 40 rows. The total is that of all matches,
 * not of the page.
 */
export function heldSales(
  db: Db,
  kind: string,
  { member = '', date = '' }: HeldSaleFilter,
  page: number,
  size: number,
): HeldSalePage {
  // An empty date needs no test of its own, as instr finds an empty text at place 1. The member
  // does: for a cart without one the joined text is null, which would drop the row even when
  // nobody is searched for.
  const where = `where kind = ? and instr(heldSale.createDate, ?) > 0
    and (? = '' or instr(member.mobile || ' ' || member.no || ' ' || member.name, ?) > 0)`;
  // In the order of the question marks, with the member twice; both queries depend on it.
  const values = [kind, date, member, member];
  const { total } = first<{ total: number }>(
    db,
    `select count(*) as total ${WITH_MEMBER} ${where}`,
    ...values,
  )!;
  const rows = all<Row>(
    db,
    `${ROW} ${where} order by heldSale.createDate desc, heldSale.rowid desc limit ? offset ?`,
    ...values,
    size,
    page * size,
  );
  return { total, goodssales: rows.map(asListed) };
}

/**
 * Rebuilds the cart for the till and checks its coupons again, since they may have been used while
 * it was put aside. The row stays until dropHeldSale removes it.
 */
export function heldSale(db: Db, id: string): StoredCart {
  const row = first<Row>(db, `${ROW} where heldSale.id = ?`, id);
  if (!row) throw new Refusal('该挂单已结算或已删除');
  const goodssales = asListed(row);
  const goodssalesDetail: SalesGoodsLine[] = JSON.parse(row.linesJson);
  const held: StoredCart = {
    goodssales,
    goodssalesDetail,
    gpRelations: JSON.parse(row.promotionRelationsJson),
    gTicketRelations: JSON.parse(row.couponRelationsJson),
    ticketCheckedNot: !areUsable(db, goodssalesDetail),
    salesGoodsDetailExtendListData: goodssales.goodsSalesDetailSecurityList ?? {},
    preSalesActivity: row.activityJson ? JSON.parse(row.activityJson) : undefined,
  };
  return withGifts(db, held);
}

/** What its promotions and packages give once it is paid, and whether they still hold. */
export function withGifts(db: Db, held: StoredCart): StoredCart {
  // Worked out anew from the cart at each call, and laid over what the cart brought. Released
  // orders pass through here too.
  const promotions = heldPromotions(db, held);
  // Without a member the gifts of packages are left out.
  if (!held.goodssales.memberId) return { ...held, ...promotions };
  const packages = packageGifts(db, held.goodssalesDetail);
  // Merged by hand, because spreading both results would keep only the promotions' map. For a key
  // in both, the promotion's entry wins.
  const tickClassMap = { ...packages.tickClassMap, ...promotions.tickClassMap };
  return { ...held, ...packages, ...promotions, tickClassMap };
}

/**
 * False if there was no such cart, for instance because it was already dropped.
 */
export const dropHeldSale = (db: Db, id: string): boolean =>
  change(db, 'delete from heldSale where id = ?', id) > 0;
