/** What was fetched of orders, as lists show it. */
import type { PickedGoods, PreSalesOrderPick } from '@/backend/contract/pre-sales-order';
import type { PickCondition } from '@/backend/contract/pre-sales-order-utils';
import { all, type Db, first } from '../../database';
import { holds } from '../../search';
import { isGoodsOf } from '../sales/sales-list';
import { headerOf, type StoredRow, withPeople } from '../sales/sales-records';
import { activityOf } from './activities';
import { orderLines } from './order-lines';
import { orderRow } from './orders';

/**
 * An order's row joined with one of its picks. The pick's own id, time and lines have other names,
 * because `orders.*` already brings a `linesJson` with all that was ordered.
 */
interface PickRow extends StoredRow {
  pickId: string;
  pickedAt: string;
  pickedJson: string;
  relationsJson: string;
}

const asListed = (row: PickRow): PreSalesOrderPick => {
  // The customer comes from the order, while `id` and `createDate` belong to the pick. An order
  // fetched in two goes is therefore listed twice.
  const { salesNo: preSalesId, memberId, memberNo, msName, msMobile } = headerOf(row);
  return { id: row.pickId, preSalesId, memberId, memberNo, msName, msMobile, createDate: row.pickedAt };
};

/** The newest first. A customer who only left the rest of his goods here has fetched nothing. */
export function pickPage(db: Db, tillCode: string, condition: PickCondition): PreSalesOrderPick[] {
  const { activityType, showCurrentMachine, preSalesNo, msCondition, goodsCondition } = condition;
  const { beginTime, endTime, guideNo, pageNo, pageSize } = condition;
  // Empty conditions let everything through: any time is at least '', and `instr` finds '' in
  // every text. `endTime` is bound twice, once to see whether it is empty and once to compare. The
  // '~' after it takes in the whole of a last day given without a time. The page is cut only after
  // the filters that run here, otherwise pages would come out short; it counts from 0.
  return all<PickRow>(
    db,
    `select orders.*, preSalesPick.id as pickId, createDate as pickedAt, preSalesPick.linesJson as pickedJson
     from preSalesPick join (${withPeople}) as orders on orders.salesNo = orderId
     where createDate >= ? and (? = '' or createDate <= ? || '~') and instr(orderId, ?) > 0
       and preSalesPick.linesJson <> '[]' order by createDate desc, preSalesPick.rowid desc`,
    beginTime,
    endTime,
    endTime,
    preSalesNo,
  )
    .filter((row) => activityOf(db, row)?.activityType === activityType)
    .filter((row) => !showCurrentMachine || row.tillCode === tillCode)
    .filter((row) => !msCondition || holds(msCondition, row.memberNo, row.memberName, row.memberMobile))
    .filter((row) => !guideNo || row.guideNo === guideNo)
    .filter(
      ({ pickedJson }) =>
        !goodsCondition || JSON.parse(pickedJson).some((line: never) => isGoodsOf(line, goodsCondition)),
    )
    .slice(pageNo * pageSize, (pageNo + 1) * pageSize)
    .map(asListed);
}

export function pickInfo(db: Db, id: string): { pickGoodsList: PickedGoods[] } | null {
  const pick = first<{ linesJson: string }>(db, 'select linesJson from preSalesPick where id = ?', id);
  // An unknown pick gives null, whereas one in which nothing was fetched gives an empty list.
  return pick ? { pickGoodsList: JSON.parse(pick.linesJson) } : null;
}

/** All that has to come back with an order. */
export const pickedInAll = (db: Db, orderId: string): PickedGoods[] =>
  orderLines(db, orderRow(db, orderId)).flatMap((line) =>
    line.pickNumber ? [{ ...line, pickedNumber: 0, pickingNumber: line.pickNumber }] : [],
  );
