/** Activities of the chain's mini program for customers who haven't bought certain goods before. */
import type { JointActivity } from '@/backend/contract/ms-member-joint-utils';
import { all, type Db, first } from '../../database';
import { BILL_KINDS } from '../deliveries/units-on-bills';

/**
 * Both the first and the last day count, by the local date. The text ends inside its where clause,
 * so that a query can add conditions with "and".
 */
const RUNNING = `
  from jointActivity join goods on goods.id = jointActivity.goodsId
  where date('now', 'localtime') between jointActivity.startDate and jointActivity.endDate`;

/**
 * Goods with several running activities get one entry, as equal barcodes fall together.
 */
export const activitiesByBarCode = (db: Db): Record<string, { buyTipsType: string }> =>
  Object.fromEntries(
    all<{ barCode: string }>(db, `select barCode ${RUNNING}`).map(({ barCode }) => [
      barCode,
      { buyTipsType: '1' },
    ]),
  );

/**
 * Null when no activity runs for the goods, and also when a completed sale of the member, of a
 * kind outside BILL_KINDS, has them among its lines.
 */
export const activityFor = (db: Db, memberId: string, goodsId: string): JointActivity | null =>
  first<JointActivity>(
    db,
    `select startDate, endDate, goodsName ${RUNNING} and goods.id = ? and not exists (
       select 1 from sale, json_each(sale.linesJson) as line
       where sale.memberId = ? and sale.completed = 1 and kind not in (${BILL_KINDS})
         and json_extract(line.value, '$.goodsId') = goods.id)`,
    goodsId,
    memberId,
  ) ?? null;
