/** Exchanges as their records show them, and the sales that may be exchanged. */
import type {
  ExchangeableLine,
  RefundExchangeDetail,
  RefundExchangeRecord,
} from '@/backend/contract/goods-sales-refund-exchange-utils';
import type { RefundType, ReturnLine } from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { all, type Db, first } from '../../database';
import { holds } from '../../search';
import { memberById } from '../members/members';
import { isGoods } from '../payments/paid-lines';
import { detailsOf, isGoodsOf, type SalesSearch, salesHeaders } from '../sales/sales-list';
import { headerOf, paidAmounts, type StoredRow, withPeople } from '../sales/sales-records';
import { billOf } from './exchanges';
import {
  headerForReturn,
  left,
  RETURNABLE,
  type SoldRow,
  settledReturnsOf,
  soldLinesLeft,
  soldRow,
} from './returned-sales';

/**
 * The inherited columns, salesNo, infoJson and linesJson among them, belong to the new sale. The
 * return has those same columns, so its info and lines come under names of their own; without the
 * aliases in the query they would clash with those from sold.*.
 */
interface BillRow extends StoredRow {
  exchangeNo: string;
  refundSalesNo: string;
  oriSalesNo: string;
  refundInfoJson: string;
  refundLinesJson: string;
}

/** The new sale with its people, and the return beside it. */
const BILLS = `
  select sold.*, exchangeNo, refundSalesNo, refund.returnOf as oriSalesNo, refund.infoJson as refundInfoJson,
    refund.linesJson as refundLinesJson
  from (${withPeople}) as sold
  join exchangeBill on goodsSalesNo = sold.salesNo
  join sale as refund on refund.salesNo = refundSalesNo`;

function recordOf(row: BillRow): RefundExchangeRecord {
  const { realPay, freightPrice = 0, freightDiscount = 0, remarks, ...sale } = headerOf(row);
  // An info without exchangePayMoney counts as a credit of 0. The record shows the credit whole as
  // refundAmount, but as exchangePayMoney no more than the new sale costs.
  const { exchangePayMoney: credit = 0 } = JSON.parse(row.infoJson);
  const refund = JSON.parse(row.refundInfoJson);
  // Freight counts towards what is due. The return's realPay is expected below 0, so adding it
  // gives the difference: 300 with freight 20 less 5 makes 315, and with a return of -200 the
  // customer pays 115. With a credit of 400 and a return of -400 the difference is -85, and
  // exchangePayMoney stops at 315.
  const due = realPay + freightPrice - freightDiscount;
  return {
    exchangeNo: row.exchangeNo,
    exchangeDate: row.salesDate,
    createDate: row.salesDate,
    oriSalesNo: row.oriSalesNo,
    refundSalesId: row.refundSalesNo,
    goodsSalesId: row.salesNo,
    salesNo: row.salesNo,
    refundAmount: credit,
    salesAmount: realPay,
    exchangeDifference: due + refund.realPay,
    exchangePayMoney: Math.min(credit, due),
    memberId: row.memberId,
    memberNo: sale.memberNo ?? '',
    memberName: sale.msName ?? '',
    memberMobile: sale.msMobile ?? '',
    remainPointAmount: sale.remainPointAmount ?? 0,
    cashierNo: sale.cashierNo,
    cashierName: sale.cashierName,
    remarks,
  };
}

interface Filter extends Omit<SalesSearch, 'member'> {
  /**
   * Part of the number is enough, and spaces around it are dropped.
   */
  oriSalesNo: string;
  mobile: string;
  finished: boolean;
  /** Empty for the whole shop. */
  tillCode: string;
}

export function exchangeList(db: Db, filter: Filter): RefundExchangeRecord[] {
  const { text, oriSalesNo, mobile, goods, begin, end, finished, tillCode, atMost } = filter;
  // Placeholders go by position, so tillCode and end are each passed twice. The '~' sorts after
  // digits, spaces and letters, so an end of 2024-05-31 still takes in 2024-05-31 18:20. Text,
  // mobile and goods are tested on the rows afterwards; atMost must therefore cut last, as a limit
  // in the query could drop rows that match.
  return all<BillRow>(
    db,
    `${BILLS} where sold.cancelled = 0 and sold.completed = ? and (? = '' or sold.tillCode = ?)
       and sold.salesDate >= ? and (? = '' or sold.salesDate <= ? || '~') and instr(refund.returnOf, ?) > 0
     order by sold.salesDate desc, exchangeBill.rowid desc`,
    finished ? 1 : 0,
    tillCode,
    tillCode,
    begin,
    end,
    end,
    oriSalesNo.trim(),
  )
    .filter((row) => !text || holds(text, row.exchangeNo, row.salesNo, row.refundSalesNo, row.oriSalesNo))
    .filter((row) => !mobile || holds(mobile, row.memberMobile))
    .filter((row) => !goods || linesOf(row).some((line) => isGoodsOf(line, goods)))
    .slice(0, atMost)
    .map(recordOf);
}

/**
 * Both sides count, so a search for goods finds a bill by what came back as well as by what went
 * out.
 */
const linesOf = ({ linesJson, refundLinesJson }: BillRow): ReturnLine[] => [
  ...JSON.parse(refundLinesJson),
  ...JSON.parse(linesJson),
];

/**
 * The number must belong to a stored sale, here one named by a bill; the assertion hides a missing
 * row from the type checker.
 */
const personalRow = (db: Db, salesNo: string): SoldRow =>
  first<SoldRow>(db, `${withPeople} where salesNo = ?`, salesNo)!;

export function storedExchange(db: Db, exchangeNo: string): RefundExchangeDetail {
  // One bill names both documents. Their payments are joined in one list, the new sale's first.
  const { goodsSalesNo, refundSalesNo, oriSalesNo } = billOf(db, exchangeNo);
  const [sale, refund] = [personalRow(db, goodsSalesNo), personalRow(db, refundSalesNo)];
  return {
    refundSalesDetailList: JSON.parse(refund.linesJson),
    goodsSalesDetailList: detailsOf(db, sale),
    salesPayAmountList: [...paidAmounts(db, goodsSalesNo), ...paidAmounts(db, refundSalesNo)].filter(
      ({ payWay }) => payWay !== 'exchange_pay',
    ),
    goodsSales: headerOf(sale),
    goodsRefund: { ...headerOf(refund), oriSalesNo },
  };
}

/** What the bill earned its member, less what it took from him, and what he has now. */
export function pointsOfExchange(db: Db, number: string, memberId: string) {
  // The join yields both documents of a bill, so points of 30 and -12 add up to 18. A sum without
  // grouping gives one row even when no bill matches, and coalesce turns its null into 0.
  const { curPoint } = first<{ curPoint: number }>(
    db,
    `select coalesce(sum(points), 0) as curPoint from sale join exchangeBill on salesNo in (goodsSalesNo, refundSalesNo)
     where ? in (exchangeNo, goodsSalesNo)`,
    number,
  )!;
  return { curPoint, remainPointTotal: memberById(db, memberId).remainPointAmount ?? 0 };
}

/** The bill that waits for its payment since goods of this sale came back. */
export const unpaidExchangeOf = (db: Db, salesNo: string): string | undefined =>
  first<{ exchangeNo: string }>(
    db,
    `select exchangeNo from exchangeBill join sale on salesNo = refundSalesNo
     where returnOf = ? and completed = 0 and cancelled = 0`,
    salesNo,
  )?.exchangeNo;

/**
 * Kinds and finished stand after the spread, so they override whatever the filter carries.
 */
export const exchangeableSales = (db: Db, filter: SalesSearch & { otherShop: boolean }): GoodsSales[] =>
  salesHeaders(db, { ...filter, kinds: RETURNABLE, finished: true });

/** Units on an exchange that nobody has paid can still be chosen: the till then asks what holds them. */
export const exchangeableLines = (db: Db, salesNo: string): ExchangeableLine[] =>
  soldLinesLeft(db, soldRow(db, salesNo), settledReturnsOf(db, salesNo))
    .filter(isGoods)
    .map((line) => ({ ...line, usedExchangeNum: left(line) }));

/** The lines as they came back, each by its place in the sale. */
export function originOfExchange(db: Db, oriSalesNo: string, returned: ReturnLine[]) {
  const row = soldRow(db, oriSalesNo);
  const sold = soldLinesLeft(db, row);
  // Goes through the sale's lines to keep their order; a returned line whose id the sale lacks is
  // left out. Units may be stored with either sign, hence the absolute value.
  const oriGoodsSalesDetailList = sold.flatMap((line) => {
    const back = returned.find(({ id }) => id === line.id);
    return back ? [{ ...line, salesReturnNo: Math.abs(back.salesReturnNo) }] : [];
  });
  // Only goods decide. Of lines with 3 and 1 units, returning 3 and 1 is FULL, 2 and 1 is PART. A
  // sale without goods lines also counts as whole.
  const isWhole = sold
    .filter(isGoods)
    .every(({ id, salesNumber }) =>
      oriGoodsSalesDetailList.some((line) => line.id === id && line.salesReturnNo === salesNumber),
    );
  const refundType: RefundType = isWhole ? 'FULL' : 'PART';
  return { oriGoodsSales: headerForReturn(db, row), oriGoodsSalesDetailList, refundType };
}
