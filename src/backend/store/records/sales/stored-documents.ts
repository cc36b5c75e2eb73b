/** What the books say of a document and its payment, of whatever kind it is. */
import { Refusal } from '../../answer';
import { all, type Db, first } from '../../database';
import type { PayLine } from '../payments/pay-lines';

/**
 * The flags completed and cancelled are 0 or 1. The promotions inside relationsJson are JSON text
 * in their turn, so promotionsOf parses twice.
 */
export interface SaleRow {
  salesNo: string;
  kind: string;
  salesDate: string;
  memberId: string;
  completed: number;
  cancelled: number;
  points: number;
  infoJson: string;
  linesJson: string;
  relationsJson: string;
}

/**
 * An unknown number is refused here, so callers needn't test the result.
 */
export function saleOf(db: Db, salesNo: string): SaleRow {
  const sale = first<SaleRow>(db, 'select * from sale where salesNo = ?', salesNo);
  if (!sale) throw new Refusal('单据不存在');
  return sale;
}

export interface PayLineRow extends PayLine {
  payId: string;
  salesNo: string;
  exField1: string;
  paid: number;
  tradeId: string;
  ownMoney: number;
}

/**
 * By rowid the lines come in the order in which addPayLines wrote them.
 */
export const payLinesOf = (db: Db, salesNo: string) =>
  all<PayLineRow>(db, 'select * from payLine where salesNo = ? order by rowid', salesNo);
