/**
 * Activities for which goods can be ordered before their day, and the promotions that each allows. Goods are ordered from
 * `startDate` to `endDate`, and sold from `salesStartDate` to `salesEndDate`.
 */
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type {
  PreSalesActivity,
  PreSalesActivityPromotion,
  PreSalesActivityType,
} from '@/backend/contract/pre-sales-order-utils';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, type Db, first } from '../../database';
import { promotionsIn } from '../promotions/promotions';
import type { SaleRow } from '../sales/stored-documents';

const ROW = `select *, iif(exists (select 1 from preSalesPromotion where activityId = id), '1', '0') as promotionFlag
  from preSalesActivity`;

/** Those for which goods can be ordered now. */
export const allowedActivities = (db: Db, name: string, type: PreSalesActivityType): PreSalesActivity[] => {
  const now = dateTimeText();
  return all<PreSalesActivity>(
    db,
    `${ROW} where startDate <= ? and endDate >= ? and instr(name, ?) > 0 order by endDate, id`,
    now,
    now,
    name,
  ).filter(({ activityType }) => activityType.split(',').includes(type));
};

/** All of a type, also those that are over or still to come. */
export const activitiesOf = (db: Db, type: PreSalesActivityType): PreSalesActivity[] =>
  all<PreSalesActivity>(db, `${ROW} order by salesStartDate, id`).filter(({ activityType }) =>
    activityType.split(',').includes(type),
  );

/** The activity of an order, with the type under which the goods were ordered. */
export function activityOf(
  db: Db,
  { relationsJson }: Pick<SaleRow, 'relationsJson'>,
): PreSalesActivity | null {
  const [sent] = JSON.parse(relationsJson).more ?? [];
  if (!sent) return null;
  const { id, activityType }: PreSalesActivity = JSON.parse(sent);
  const known = first<PreSalesActivity>(db, `${ROW} where id = ?`, id);
  return known ? { ...known, activityType } : null;
}

/** What was ordered becomes a sale on the days of its activity. */
export function isOnItsDays(db: Db, order: Pick<SaleRow, 'relationsJson'>): boolean {
  const { salesStartDate = '', salesEndDate = '' } = activityOf(db, order) ?? {};
  const now = dateTimeText();
  return now >= salesStartDate && now <= salesEndDate;
}

export const promotionsOfActivity = (db: Db, activityId: string): PreSalesActivityPromotion[] =>
  all<PreSalesActivityPromotion>(
    db,
    `select promotion.id, name, startDate, endDate from preSalesPromotion
     join promotion on promotion.id = promotionId where activityId = ? order by promotion.id`,
    activityId,
  );

/** Pages count from 1. */
export const pageOf = <T>(rows: T[], page: string, size: string): T[] =>
  rows.slice((Number(page) - 1) * Number(size), Number(page) * Number(size));

/** An activity that has promotions of its own allows no others. */
export function promotionFilter(db: Db, activity: { id?: string } | null): (id: string) => boolean {
  const own = promotionsOfActivity(db, activity?.id ?? '').map(({ id }) => id);
  return (id) => own.length === 0 || own.includes(id);
}

export function checkActivity(
  db: Db,
  activity: Partial<PreSalesActivity> | null,
  relations: PromotionRelation[],
): void {
  const known = first<PreSalesActivity>(db, `${ROW} where id = ?`, activity?.id ?? '');
  const now = dateTimeText();
  if (!known || known.startDate > now || known.endDate < now) throw new Refusal('预售活动不存在或已结束');
  const allows = promotionFilter(db, known);
  const barred = promotionsIn(db, relations).find(({ id }) => !allows(id));
  if (barred) throw new Refusal(`【${known.name}】不参加促销【${barred.name}】`);
}
