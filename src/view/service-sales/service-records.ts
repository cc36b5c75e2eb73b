/** Stored sales of services: how the store is asked for them, and what belongs to each. */
import { GOODS, SERVICES } from '@/backend/contract/classes';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { ServiceSalesDetailLine, ServiceSalesRecord } from '@/backend/contract/service-sales';
import { answerTo } from '@/core/calls/backend';
import { dayOf, today } from '@/core/dates';
import type { Money } from '@/services/money';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, MOST_RECORDS, type RecordScreen, wholeDays } from '@/view/records/record-list';

interface ServiceFilter extends DatedFilter {
  /** The member's number, name or mobile. */
  member: string;
  /** Unpaid ones, paid ones, or all. */
  payStatus: '0' | '1' | '';
}

export const newServiceFilter = (): ServiceFilter => ({
  text: '',
  begin: today(),
  end: today(),
  member: '',
  payStatus: '',
});

/** A sale with its services and how they are to be paid. List, slips and payment read nothing else. */
export interface ServiceSale {
  sale: ServiceSalesRecord;
  lines: ServiceSalesDetailLine[];
  pays: UnfinishedPayLine[];
}

export const serviceRecords: RecordScreen<ServiceSalesRecord, ServiceSale, ServiceFilter> = {
  query: (filter) =>
    askStore(
      null,
      [
        SERVICES,
        'queryServiceList',
        filter.text.trim(),
        filter.member.trim(),
        ...wholeDays(filter),
        filter.payStatus,
        0,
        MOST_RECORDS,
      ],
      (found) => found?.serviceList ?? [],
    ),
  idOf: ({ serviceSalesNo }) => serviceSalesNo,
  found: (rows) => rows,
  detail: (sale) => {
    const { serviceSalesNo: no } = sale;
    const pays = askStore(null, [GOODS, 'queryAllGoodsSalesPay', no], (found) => found ?? []);
    return (
      pays &&
      askStore(
        null,
        [SERVICES, 'queryServiceDetails', no],
        (lines) =>
          lines && {
            sale,
            pays,
            lines: lines.map((line) => ({ ...line, cardNumber: line.cardNumber || 1 })),
          },
      )
    );
  },
};

export const isUnpaid = ({ delFlag, status }: ServiceSalesRecord): boolean =>
  delFlag === '1' && status === '60';

export function stateOf(sale: ServiceSalesRecord): string {
  if (sale.salesFlag === 'CANCEL') return '已取消';
  return isUnpaid(sale) ? '未付款' : '已付款';
}

/** Whether the store lists it as paid now. Null: it doesn't say. */
export function isListedAsPaid({ serviceSalesNo: no, createDate }: ServiceSalesRecord): boolean | null {
  const [begin, end] = wholeDays({ begin: dayOf(createDate), end: today() });
  const answer = answerTo([SERVICES, 'queryServiceList', no, '', begin, end, '', 0, MOST_RECORDS]);
  if (answer.end !== 'done') return null;
  const now = answer.data?.serviceList?.find(({ serviceSalesNo }) => serviceSalesNo === no);
  return now !== undefined && stateOf(now) === '已付款';
}

/** The store keeps what a whole line has cost; what is shown, printed or shared among books begins with one card's price. */
export const pricedEach = (line: ServiceSalesDetailLine): ServiceSalesDetailLine => ({
  ...line,
  transactionPrice: line.transactionPrice / line.cardNumber,
});

/** What the services cost, before anything was rounded. */
export const costOf = (lines: ServiceSalesDetailLine[]): Money =>
  lines.reduce((sum, { transactionPrice }) => sum + transactionPrice, 0);

/** What is to be paid, as it was agreed on. Change that went to the member's card pays for nothing. */
export const agreedOn = ({ pays }: ServiceSale): Money =>
  pays.reduce((sum, { info1, payMoney }) => (info1 === 'recharge' ? sum : sum + payMoney), 0);
