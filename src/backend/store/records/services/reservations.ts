/** Members who are expected for a service: when, by whom, and what is held for it on a card. */
import type { ServicePreserve, ServiceTimetable } from '@/backend/contract/service-cards';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first } from '../../database';
import { SHOP } from '../../example-shop/address';
import { DICTIONARIES, PERIODS } from '../../example-shop/dictionaries';
import { holds } from '../../search';
import { guides } from '../shop/operators';

/**
 * One result row of ROWS, not the bare table: the last three fields come from the joins.
 * technicianName is null when no operator matches technicianId.
 */
interface Row {
  id: string;
  authCode: string;
  memberId: string;
  preserveDate: string;
  preservePeriod: keyof typeof PERIODS;
  technicianId: string;
  serviceCategory: string;
  serviceType: string;
  serviceCardDefId: string;
  holdingAmount: number;
  status: string;
  memberName: string;
  memberMobile: string;
  technicianName: string | null;
}

export const CANCELLED = '10';
export const SERVED = '40';
/**
 * The statuses in which a reservation can still be changed or ended. The queries below paste them
 * between quotes into the SQL text, so a new entry must not contain a quote.
 */
const OPEN = ['00', '30'];

/**
 * The inner join drops a reservation whose member is gone, while the left join keeps one without a
 * known technician. Callers add their own where clause and must write servicePreserve.id and
 * servicePreserve.status in full, because joined tables have an id too.
 */
const ROWS = `
  select servicePreserve.*, member.name as memberName, member.mobile as memberMobile, operator.name as technicianName
  from servicePreserve join member on member.id = memberId left join operator on operator.id = technicianId`;

const described = (db: Db, { technicianName, ...row }: Row): ServicePreserve => ({
  ...row,
  officeId: SHOP.officeId,
  serviceTypeName: subTypeName(db, row),
  technicianName: technicianName ?? '',
  periodName: periodName(row.preservePeriod),
});

/** The services of a category share their kinds. */
function subTypeName(
  db: Db,
  { serviceCategory, serviceType }: Pick<Row, 'serviceCategory' | 'serviceType'>,
): string {
  // Several services of one category may list the same kind, so the first match is enough.
  const type = first<{ name: string }>(
    db,
    `select type.value ->> 'serviceTypeName' as name from service, json_each(typesJson) type
     where cardTypeNo = ? and type.value ->> 'id' = ? limit 1`,
    serviceCategory,
    serviceType,
  );
  return type?.name ?? '';
}

/**
 * The id must be a key of PERIODS, since destructuring an unknown one throws.
 */
function periodName(id: keyof typeof PERIODS): string {
  const { stageName, startTime, endTime } = PERIODS[id];
  return `${stageName}(${startTime}-${endTime})`;
}

/** On whatever day the shop is tried, whoever hasn't come yet is expected today. */
const expectToday = (db: Db) =>
  change(
    db,
    `update servicePreserve set preserveDate = ? where status in ('${OPEN.join(`','`)}')`,
    `${dateTimeText().slice(0, 10)} 00:00:00`,
  );

/**
 * Reading also writes: the open reservations of all members are moved to today first. They then
 * share one date, so sorting by period alone is enough.
 */
export function reservationsOf(db: Db, memberId: string): ServicePreserve[] {
  expectToday(db);
  return all<Row>(
    db,
    `${ROWS} where memberId = ? and servicePreserve.status in ('${OPEN.join(`','`)}') order by preservePeriod`,
    memberId,
  ).map((row) => described(db, row));
}

export function findReservations(
  db: Db,
  { begin, end, status, condition }: { begin: string; end: string; status: string; condition: string },
): ServicePreserve[] {
  // This has to run before the select, because the range is compared with the stored date: an open
  // reservation turns up only when today lies between begin and end. Ended ones keep their date.
  // The end is a bare day, and the time added to it takes in that whole day. An empty status lets
  // every status through.
  expectToday(db);
  return all<Row>(
    db,
    `${ROWS} where preserveDate between ? and ? and (? = '' or servicePreserve.status = ?)
     order by preserveDate, preservePeriod`,
    begin,
    `${end} 23:59:59`,
    status,
    status,
  )
    .filter(({ authCode, memberName, memberMobile }) => holds(condition, authCode, memberName, memberMobile))
    .map((row) => described(db, row));
}

/** The services that the operator sees to: all. */
export const categories = Object.values(DICTIONARIES.CARDSTYPE!).map((label) => ({ label }));

export const technicians = (db: Db, thisShop: boolean) =>
  guides(db, '', thisShop ? 'shop' : 'all').map(({ id, no, name }) => ({ id, no, name }));

export const timetable = (db: Db): ServiceTimetable => ({
  servicePreservePeriodList: Object.entries(PERIODS).map(([id, period]) => ({ id, ...period })),
  technicianUserRelationList: technicians(db, true),
});

/**
 * The guard before each change. It refuses an unknown id and any status outside OPEN, so a
 * reservation with status 10 or 40 can't be touched again.
 */
export function openReservation(db: Db, id: string): Row {
  const row = first<Row>(db, `${ROWS} where servicePreserve.id = ?`, id);
  if (!row) throw new Refusal('预约不存在');
  if (!OPEN.includes(row.status)) throw new Refusal('该预约已结束，不能操作');
  return row;
}

/**
 * Only the period and the technician are stored; whatever else the record carries is ignored.
 * Leaving out the technician clears the one stored before.
 */
export function changeReservation(db: Db, { id, preservePeriod, technicianId = '' }: ServicePreserve): void {
  openReservation(db, id);
  if (!(preservePeriod in PERIODS)) throw new Refusal('请选择预约时段');
  change(
    db,
    'update servicePreserve set preservePeriod = ?, technicianId = ? where id = ?',
    preservePeriod,
    technicianId,
    id,
  );
}

/**
 * Ending is final: the new status is not in OPEN, so a second call for the same id is refused.
 */
export function endReservation(db: Db, id: string, status: typeof CANCELLED | typeof SERVED): void {
  openReservation(db, id);
  change(db, 'update servicePreserve set status = ? where id = ?', status, id);
}
