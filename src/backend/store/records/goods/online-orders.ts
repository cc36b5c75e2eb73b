/** Orders of the online shop that wait for their customers. */
import type { O2oOrderLine, OnlineOrder } from '@/backend/contract/o2o-pre-sales-utils';
import { type Db, first } from '../../database';
import { memberById } from '../members/members';

/**
 * linesJson holds the order's lines as JSON text, without a status of their own.
 */
interface Row {
  salesNo: string;
  memberId: string;
  salesStatus: string;
  linesJson: string;
}

/**
 * Both the pick-up number and the shop must match; otherwise the answer is null, not a refusal.
 */
export function onlineOrder(db: Db, pickUpNo: string, shopId: string): OnlineOrder | null {
  const row = first<Row>(
    db,
    'select * from onlineOrder where pickUpNo = ? and shopId = ?',
    ...[pickUpNo, shopId],
  );
  if (!row) return null;
  const { salesNo, salesStatus } = row;
  const lines: Omit<O2oOrderLine, 'salesStatus'>[] = JSON.parse(row.linesJson);
  const { id, no = '', name = '' } = memberById(db, row.memberId);
  // The amount is worked out from the lines: 2 units at 30 and 1 at 15 give 75.
  const realPay = lines.reduce((sum, { salesNumber, dealPrice }) => sum + salesNumber * dealPrice, 0);
  // The order has one status, which is copied to each line.
  return {
    goodssales: { salesNo, salesStatus, realPay, msNo: id, memberNo: no, msName: name },
    goodssalesDetail: lines.map((line) => ({ ...line, salesStatus })),
  };
}
