/** A bill joins the goods that came back with the sale of those taken instead: how the store is asked for it. */
import { EXCHANGES } from '@/backend/contract/classes';
import type {
  RefundExchangeDetail,
  RefundExchangeRecord,
} from '@/backend/contract/goods-sales-refund-exchange-utils';
import type { ReturnLine } from '@/backend/contract/returns';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { daysAgo, today } from '@/core/dates';
import { askStore } from '@/view/records/ask-store';
import { withCoupons } from '@/view/records/coupon-share';
import { type DatedFilter, MOST_RECORDS, type RecordScreen, wholeDays } from '@/view/records/record-list';

/** The bill with its details. List, slip, payment and cancelling read nothing else. */
export interface ExchangeBill {
  record: RefundExchangeRecord;
  /** The new goods, like any sale. */
  sale: StoredSaleDetail;
  refund: RefundExchangeDetail['goodsRefund'];
  /** What came back, as the store has it. */
  returned: ReturnLine[];
}

interface BillFilter extends DatedFilter {
  /** Another till's bills can only be looked at. */
  thisTill: boolean;
  /** Paid bills; the others wait for their payment. */
  finished: boolean;
  /** The number of the sale whose goods came back. */
  oriSalesNo: string;
  mobile: string;
  goods: string;
}

export const newBillFilter = (): BillFilter => ({
  text: '',
  begin: daysAgo(7),
  end: today(),
  thisTill: true,
  finished: true,
  oriSalesNo: '',
  mobile: '',
  goods: '',
});

export function billsCall(filter: BillFilter) {
  const { text, oriSalesNo, mobile, goods, finished, thisTill } = filter;
  const [begin, end] = wholeDays(filter);
  return [
    EXCHANGES,
    'queryGoodsSalesRefundExchangeList',
    ownShopId(),
    text.trim(),
    oriSalesNo.trim(),
    mobile.trim(),
    goods.trim(),
    begin,
    end,
    0,
    MOST_RECORDS,
    finished ? 'true' : 'false',
    thisTill ? 'true' : 'false',
  ] as const;
}

/** Whether the store lists it as paid now. Null: it doesn't say. */
export function isListedAsPaid({ exchangeNo }: RefundExchangeRecord): boolean | null {
  const paid = { ...newBillFilter(), text: exchangeNo, begin: '', thisTill: false };
  const answer = answerTo(billsCall(paid));
  if (answer.end !== 'done') return null;
  return (answer.data?.goodsSalesList ?? []).some((bill) => bill.exchangeNo === exchangeNo);
}

export const billRecords: RecordScreen<RefundExchangeRecord, ExchangeBill, BillFilter> = {
  query: (filter) => askStore(null, billsCall(filter), (found) => found?.goodsSalesList ?? []),
  idOf: ({ exchangeNo }) => exchangeNo,
  detail: (record) =>
    askStore(
      null,
      [EXCHANGES, 'queryGoodsSalesRefundExchangeDetailList', record.exchangeNo],
      (found) => found && billOf(record, found),
    ),
  earliest: '',
};

function billOf(record: RefundExchangeRecord, detail: RefundExchangeDetail): ExchangeBill {
  const { goodsSales, goodsRefund, goodsSalesDetailList, refundSalesDetailList, salesPayAmountList } = detail;
  const goodssalesDetail = goodsSalesDetailList.map(withCoupons);
  return {
    record,
    sale: { goodssales: goodsSales, goodssalesDetail, salesPayAmountList },
    refund: goodsRefund,
    returned: refundSalesDetailList,
  };
}

/** On paper and on screen the units and money of what came back stand below 0, whatever sign the store gives them. */
export const shownReturned = ({ returned }: ExchangeBill): ReturnLine[] =>
  returned.map((line) => ({
    ...line,
    salesNumber: -Math.abs(line.salesNumber),
    totalPrice: -Math.abs(line.salesNumber) * line.dealPrice,
  }));
