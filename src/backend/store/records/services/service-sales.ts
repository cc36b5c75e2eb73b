/** Stored sales of services: listed, looked into, and those paid after all that were left unpaid. */
import { fromJson } from '@/backend/contract/json-text';
import type { ServiceLine } from '@/backend/contract/service-line';
import type {
  ServiceSales,
  ServiceSalesDetailLine,
  ServiceSalesRecord,
} from '@/backend/contract/service-sales';
import type { RepaidSale } from '@/backend/contract/stored-sales';
import { all, type Db } from '../../database';
import { holds } from '../../search';
import { checkShift, payStoredSale, promotionsIn, type SecondPayment } from '../payments/second-payment';
import { type StoredRow, withPeople } from '../sales/sales-records';
import type { DocumentInfo } from '../sales/settlement';
import { saleOf } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';

/**
 * delFlag and status go together, and described picks one pair by whether the sale is completed.
 */
const UNPAID = { delFlag: '1', status: '60' };
const PAID = { delFlag: '0', status: '10' };

const described = (row: StoredRow): ServiceSalesRecord => {
  const { gainsLoss = 0, remarks = '' }: DocumentInfo = JSON.parse(row.infoJson);
  return {
    serviceSalesNo: row.salesNo,
    createDate: row.salesDate,
    salesDate: row.salesDate,
    memberId: row.memberId,
    memberNo: row.memberNo ?? '',
    msName: row.memberName ?? '',
    msMobile: row.memberMobile ?? '',
    guideNo: row.guideNo ?? '',
    guideName: row.guideName ?? '',
    remarks,
    gainsLoss,
    ...(row.completed ? PAID : UNPAID),
  };
};

/**
 * payStatus is '1' for completed sales, '0' for open ones and empty for both. begin and end are
 * compared with salesDate as they stand, so they need a time of day to take in a whole last day.
 */
interface Search {
  sale: string;
  member: string;
  begin: string;
  end: string;
  payStatus: string;
  atMost: number;
}

export function serviceSales(
  db: Db,
  { sale, member, begin, end, payStatus, atMost }: Search,
): ServiceSalesRecord[] {
  // The text filters run after the query, so the cut to atMost must come after them: a limit in
  // the SQL would count sales that don't match. The rowid puts the later of two sales with the
  // same time first.
  return all<StoredRow>(
    db,
    `${withPeople} where kind = 'service' and cancelled = 0 and salesDate between ? and ?
       and (? = '' or completed = ?) order by salesDate desc, sale.rowid desc`,
    begin,
    end,
    payStatus,
    Number(payStatus),
  )
    .filter(({ salesNo }) => holds(sale, salesNo))
    .filter(({ memberNo, memberName, memberMobile }) => holds(member, memberNo, memberName, memberMobile))
    .slice(0, atMost)
    .map(described);
}

/** One line for each card. What was received is spread over them, and the last one bears the rest and the change. */
export function soldServices(db: Db, salesNo: string): ServiceSalesDetailLine[] {
  const { linesJson, infoJson } = saleOf(db, salesNo);
  const { receivedMoney = 0, returnChange = 0 }: DocumentInfo = JSON.parse(infoJson);
  // A line with cardNumber 3 becomes three pieces of one card each. fill puts the same object in
  // each place, which does no harm because the map below copies it.
  const pieces = (JSON.parse(linesJson) as ServiceLine[]).flatMap((line) =>
    Array<ServiceLine>(line.cardNumber).fill({ ...line, cardNumber: 1 }),
  );
  // Take pieces of 100, 100 and 50, with 300 received and 50 returned. The first two show 100
  // each, before is 200, and the last shows 300 - 200 = 100 with the change of 50. The received
  // amounts so add up to what was received.
  const before = pieces.slice(0, -1).reduce((sum, { transactionPrice }) => sum + transactionPrice, 0);
  return pieces.map((line, place) =>
    place < pieces.length - 1
      ? { ...line, receivedMoney: line.transactionPrice }
      : { ...line, receivedMoney: receivedMoney - before, returnChange },
  );
}

/**
 * An unknown sale, or one without a cycle, is checked with an empty shift id.
 */
export function checkShiftOf(db: Db, salesNo: string): void {
  const [sale] = all<StoredRow>(db, `${withPeople} where salesNo = ?`, salesNo);
  checkShift(db, sale?.cycleId ?? '');
}

/** The till names what the services cost before it has rounded; the sale keeps what was paid for them. */
export function serviceRepayment(
  ...[requestId, sent, payWay, combinationPay, , tradeId, , payId, parameters]: Parameters<
    ServiceSales['repeatSettlementService']
  >
): Omit<SecondPayment, 'lines'> {
  // The amount the till sends is moved by its rounding: a realPay of 1005 with a gainsLoss of -5
  // becomes 1000. The arguments are taken by position, so the gaps in the parameter list must stay
  // in step with the contract.
  const record = fromJson(sent);
  return {
    requestId,
    payWay,
    combinationPay,
    tradeId,
    payId,
    promotions: promotionsIn(parameters),
    sale: { ...record, realPay: record.realPay + record.gainsLoss } as unknown as RepaidSale,
  };
}

/**
 * The lines are read from the stored sale, not from what the till sent, so the payment is for what
 * was sold then.
 */
export function payServiceSale(shop: Shop, payment: Omit<SecondPayment, 'lines'>): void {
  payStoredSale(shop, { ...payment, lines: JSON.parse(saleOf(shop.db, payment.sale.salesNo).linesJson) });
}
