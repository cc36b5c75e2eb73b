/** Packages: goods that are sold together, and the coupons that they earn a member. */
import type { GoodsPackageLine } from '@/backend/contract/goods-base-utils';
import type { GiftedCoupons, PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { TicketToGive } from '@/backend/contract/goods-ticket-service';
import { all, type Db, first } from '../../database';
import { addTicket } from '../members/members';

/**
 * A package is known by its barcode, which comes back as packageId. There is one row for each of
 * its goods, in the order they were filed; a code without goods gives an empty list.
 */
export const packageLines = (db: Db, barCode: string): GoodsPackageLine[] =>
  all<GoodsPackageLine>(
    db,
    `select goodsPackage.barCode as packageId, packageName, goods.id as goodsId, goods.barCode, units as goodsCount
     from goodsPackage
     join packageGoods on packageCode = goodsPackage.barCode
     join goods on goods.id = goodsId
     where goodsPackage.barCode = ? order by packageGoods.rowid`,
    barCode,
  );

/** How many whole packages the cart holds. */
function packagesIn(db: Db, lines: SalesGoodsLine[], packageId: string): number {
  // Units count only where the cart line was entered under this package, so the same goods sold
  // singly don't complete one. Goods spread over several lines are added up.
  const unitsOf = (goodsId: string) =>
    lines
      .filter((line) => line.goodsPackageId === packageId && line.goodsId === goodsId)
      .reduce((units, line) => units + line.salesNumber, 0);
  const goods = packageLines(db, packageId);
  // The scarcest goods decide. If a package takes 2 of A and 1 of B, a cart with 5 A and 3 B gives
  // min(2, 3) = 2 packages. Without the test for an empty list, Math.min of nothing would be
  // Infinity.
  return goods.length === 0
    ? 0
    : Math.min(...goods.map(({ goodsId, goodsCount }) => Math.floor(unitsOf(goodsId) / goodsCount)));
}

/** The relation of a package says how many there are; what it had earned before counts anew. */
export function withPackage(
  db: Db,
  lines: SalesGoodsLine[],
  packageId: string,
  relations: PromotionRelation[],
): PromotionRelation[] {
  // The old relation goes first, so a second call for the same package replaces its count instead
  // of adding to it, and a package that is no longer whole loses its relation.
  const others = relations.filter(({ promotionId }) => promotionId !== packageId);
  const packages = packagesIn(db, lines, packageId);
  if (packages === 0 || !couponOf(db, packageId)) return others;
  // One entry for each cart line of the package, so goods on two lines appear twice.
  const covered = lines
    .filter((line) => line.goodsPackageId === packageId)
    .map(({ goodsId }) => ({ goodsId }));
  return [...others, { promotionId: packageId, gpRelMap: { [packageId]: covered }, packages }];
}

interface Coupon {
  ticketName: string;
  ticketMoney: number;
  tickets: number;
}

/**
 * Undefined for an unknown package and for one that gives no coupons; both callers then leave the
 * package out.
 */
const couponOf = (db: Db, packageId: string): Coupon | undefined =>
  first<Coupon>(
    db,
    'select ticketName, ticketMoney, tickets from goodsPackage where barCode = ? and tickets > 0',
    packageId,
  );

export function couponsFor(db: Db, relations: PromotionRelation[]): GiftedCoupons {
  const coupons: GiftedCoupons = {};
  for (const { promotionId, packages, ticketMoney } of relations) {
    const coupon = couponOf(db, promotionId);
    if (!coupon) continue;
    const { ticketName, tickets } = coupon;
    // A worth that the cashier lowered, set by withTicketMoney, is found by the coupon's name.
    // With ?? a worth lowered to 0 still counts.
    const changed = (ticketMoney as Record<string, number> | undefined)?.[ticketName];
    const money = changed ?? coupon.ticketMoney;
    // Packages may give coupons of the same name, which add up: 2 packages with 3 coupons each and
    // 1 package with 1 make 2 * 3 + 1 = 7.
    const sendedNum = (coupons[ticketName]?.sendedNum ?? 0) + tickets * Number(packages);
    coupons[ticketName] = { sendedNum, money };
  }
  return coupons;
}

/** What the packages of a held sale earn its member. */
export function packageGifts(db: Db, lines: SalesGoodsLine[]) {
  // Lines outside any package become an empty array, which flatMap drops; the set then lets each
  // package be counted once.
  const packages = new Set(lines.flatMap(({ goodsPackageId }) => goodsPackageId || []));
  const combinationPackageRelations = [...packages].reduce<PromotionRelation[]>(
    (relations, packageId) => withPackage(db, lines, packageId, relations),
    [],
  );
  const combinationTicketPackageMap = couponsFor(db, combinationPackageRelations);
  return {
    combinationPackageRelations,
    combinationTicketPackageMap,
    tickClassMap: combinationTicketPackageMap,
  };
}

/** The cashier has lowered what some of the coupons will be worth. */
export const withTicketMoney = (
  relations: PromotionRelation[],
  tickets: TicketToGive[],
): PromotionRelation[] => {
  // The whole table of names goes on every relation, as couponsFor picks the name it needs. The
  // relations passed in stay unchanged.
  const ticketMoney = Object.fromEntries(tickets.map(({ name, money }) => [name, money]));
  return relations.map((relation) => ({ ...relation, ticketMoney }));
};

/** A paid sale gives its member the coupons. */
export function giveCoupons(db: Db, salesNo: string, memberId: string, relations: PromotionRelation[]): void {
  // The coupons are worked out again from the relations, and each is filed as a ticket of its own:
  // a sendedNum of 3 calls addTicket three times.
  for (const [name, { sendedNum, money }] of Object.entries(couponsFor(db, relations)))
    for (let given = 0; given < sendedNum; given++) addTicket(db, memberId, name, { money, salesNo });
}
