/** Which promotions the shop has, which of them fit a cart, and what can be chosen beside what is chosen. */
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { ShopPromotion } from '@/backend/contract/goods-sales-controller';
import { PROMOTION_STEPS, type PromotionEntry, type SaleInfo } from '@/backend/contract/promotion';
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, type Db, first } from '../../database';

/**
 * A row of the `promotion` table. Yes-or-no columns come as numbers and are tested for being
 * nonzero.
 */
export interface Promotion extends ShopPromotion {
  /**
   * The beginning of the `kindCode` of the goods it covers, or the word in `SERVICES` for a
   * promotion on services.
   */
  scope: string;
  fromAmount: number;
  forMembers: number;
  /**
   * A shared mark, not a list: promotions with the same mark exclude each other, and an empty one
   * excludes nothing.
   */
  excludes: string;
  /**
   * Null means no limit.
   */
  usesLeft: number | null;
  cut: number;
  needsPaper: number;
  /**
   * Money taken off for each point; 0 when the promotion takes no points.
   */
  pointRatio: number;
  giftsNum: number;
  /**
   * The beginning of a `kindCode` whose goods may be given for 0, beside the gifts that the rule
   * names.
   */
  giftScope: string;
  ticketName: string;
  /**
   * Null when a coupon is worth what the sale comes to.
   */
  ticketMoney: number | null;
  tickets: number;
}

const SERVICES = 'service';
const byId = 'select * from promotion where id = ?';

/**
 * Dates are compared as text, which needs year, month and day in that order. Both ends belong to
 * the promotion, so one that starts and ends today is running.
 */
export const isRunning = ({ startDate, endDate }: Promotion): boolean => {
  const today = dateTimeText().slice(0, 10);
  return startDate <= today && today <= endDate;
};

/**
 * Refuses an unknown id, unlike `promotionsIn`, which passes over it.
 */
export function promotionById(db: Db, id: string): Promotion {
  const promotion = first<Promotion>(db, byId, id);
  if (!promotion) throw new Refusal('促销不存在');
  return promotion;
}

/** The promotions behind the relations of a sale; a package has relations too, but is none. */
export const promotionsIn = (db: Db, relations: PromotionRelation[]): Promotion[] =>
  [...new Set(relations.map(({ promotionId }) => promotionId))].flatMap(
    (id) => first<Promotion>(db, byId, id) ?? [],
  );

const described = ({ id, name, remarks, startDate, endDate }: Promotion): ShopPromotion => ({
  id,
  name,
  remarks,
  startDate,
  endDate,
});

export const shopPromotions = (db: Db): ShopPromotion[] =>
  all<Promotion>(db, 'select * from promotion order by id').map(described);

/** Which of them a goods counts for, or is given by. */
export const promotionsOfGoods = (db: Db, among: ShopPromotion[], goodsIds: string[]): ShopPromotion[] =>
  among.filter(({ id }) =>
    goodsIds.some((goodsId) =>
      first(
        db,
        `select 1 from promotion, goods where promotion.id = ? and goods.id = ?
           and (substr(goods.kindCode, 1, length(scope)) = scope
             or goods.id in (select goodsId from promotionGift where promotionId = promotion.id))`,
        id,
        goodsId,
      ),
    ),
  );

/** Bought at a price: neither a gift nor a coupon. */
export const isCovered = ({ scope }: Pick<Promotion, 'scope'>, line: SalesGoodsLine): boolean =>
  !line.ticketFlag &&
  line.ispromotion !== '1' &&
  line.dealPrice > 0 &&
  (line.kindCode ?? '').startsWith(scope);

/**
 * Amount before any cut, over the covered lines only. Two units at 30 and one at 40 make 100.
 */
export const goodsAmount = (promotion: Promotion, lines: SalesGoodsLine[]): number =>
  lines
    .filter((line) => isCovered(promotion, line))
    .reduce((sum, { dealPrice, salesNumber }) => sum + dealPrice * salesNumber, 0);

export const servicesAmount = (services: ServiceLine[]): number =>
  services
    .filter(({ ticketId, ispromotion }) => !ticketId && ispromotion !== '1')
    .reduce((sum, { transactionPrice, cardNumber }) => sum + transactionPrice * cardNumber, 0);

/** What fits the cart. What was chosen before stays chosen, with what was typed for it. */
export function offers(
  db: Db,
  business: 'goods' | 'services',
  { memberId }: Pick<SaleInfo, 'memberId'>,
  shown: PromotionEntry[],
  amount: (promotion: Promotion) => number,
): PromotionEntry[] {
  // Reaching `fromAmount` exactly is enough. Goods and service promotions never mix, because the
  // scope must match the kind of business. Promotions that are used up stay in the list.
  const fitting = all<Promotion>(db, 'select * from promotion order by id').filter(
    (promotion) =>
      (promotion.scope === SERVICES) === (business === 'services') &&
      isRunning(promotion) &&
      (memberId || !promotion.forMembers) &&
      amount(promotion) >= promotion.fromAmount,
  );
  const entries = fitting.map(({ id, name, remarks, pointRatio }): PromotionEntry => {
    // An earlier choice is spread last over the fresh entry, so its tick and typed values win over
    // the defaults. It survives only while the promotion still fits, as the list is built from
    // `fitting`.
    const chosen = shown.find((entry) => entry.id === id && entry.realChecked);
    const [gift, ...others] = giftsOfRule(db, id);
    // Just one gift in the rule means there is nothing to choose, and the entry names it directly.
    // With none or several, `detailGoodsId` stays empty. Points decide the type before the gift
    // does.
    const fixed = others.length === 0 ? gift : undefined;
    const kind = fixed ? '17' : '';
    return {
      id,
      name,
      remarks,
      realChecked: false,
      promotionType: pointRatio ? '16' : kind,
      detailGoodsId: fixed?.goodsId,
      ...chosen,
    };
  });
  return withExclusions(db, entries);
}

export const giftsOfRule = (db: Db, promotionId: string) =>
  all<{ goodsId: string; dealPrice: number }>(
    db,
    'select goodsId, dealPrice from promotionGift where promotionId = ? order by rowid',
    promotionId,
  );

/** Beside a chosen promotion none can be chosen that excludes it. One that is used up says so when it is chosen. */
function withExclusions(db: Db, entries: PromotionEntry[]): PromotionEntry[] {
  // Entries don't carry `excludes`, so the full rows are read again. An entry whose promotion is
  // gone is refused here.
  const rows = new Map(entries.map(({ id }) => [id, promotionById(db, id)]));
  const chosen = entries.filter(({ realChecked }) => realChecked);
  return entries.map((entry) => {
    const { excludes } = rows.get(entry.id)!;
    // If A and B share a mark and C has another, choosing A disables B but neither A itself nor C.
    const isExcluded = chosen.some(
      ({ id }) => id !== entry.id && excludes && rows.get(id)!.excludes === excludes,
    );
    return { ...entry, disabled: isExcluded };
  });
}

/** The list with one promotion chosen, or let go with all that was typed for it. */
export const withChoice = (
  db: Db,
  entries: PromotionEntry[],
  id: string,
  chosen: { ticketNo?: string; points?: number } | null,
): PromotionEntry[] =>
  withExclusions(
    db,
    entries.map((entry) => {
      if (entry.id !== id) return entry;
      // Typed values are dropped before the new ones go in, so an old `ticketNo` or `points` can't
      // outlive a change of choice. Null for `chosen` lets the promotion go.
      const { ticketNo, points, ...plain } = entry;
      return chosen ? { ...plain, ...chosen, realChecked: true } : { ...plain, realChecked: false };
    }),
  );

/**
 * The order decides when several apply: a promotion that needs paper and gives gifts asks for the
 * paper first. 0 means that no further step is needed.
 */
export function stepOf({ needsPaper, tickets, scope, giftsNum, pointRatio }: Promotion): number {
  if (needsPaper) return PROMOTION_STEPS.paperCoupon;
  if (giftsNum) return scope === SERVICES ? PROMOTION_STEPS.services : PROMOTION_STEPS.gifts;
  if (pointRatio) return PROMOTION_STEPS.points;
  return tickets ? PROMOTION_STEPS.coupons : 0;
}

export const isUsedUp = ({ usesLeft }: Promotion): boolean => usesLeft !== null && usesLeft <= 0;

export const usedUp = ({ name }: Promotion): string => `【${name}】已达到使用次数上限`;
