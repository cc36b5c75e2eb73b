/** Stored sales and returns: how the store is asked for them, and what belongs to each. */
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { GoodsSalesDetail, PaidAmount, StoredSaleDetail } from '@/backend/contract/stored-sales';
import { ownShopId } from '@/core/application';
import { withNews } from '@/core/calls/as-it-came';
import { today } from '@/core/dates';
import { paidFor } from '@/services/goods/goods-cost';
import type { Money } from '@/services/money';
import type { GuideRecord } from '@/services/people/guides';
import { askStore } from '@/view/records/ask-store';
import { withCoupons } from '@/view/records/coupon-share';
import { type Answered, type DatedFilter, MOST_RECORDS, type RecordScreen } from '@/view/records/record-list';
import { returnable } from '@/view/returns/return-lines';
import { isReturn, type PrintedSale } from '@/view/slips/stored-receipt';

import type { StoredReturn } from './finish-return';

interface SalesFilter extends DatedFilter {
  /** Another till's sales take longer. */
  thisTill: boolean;
  /** Documents that are done; the others wait for a payment, or for money that goes back. */
  finished: boolean;
  /** The member's number, card or mobile, and a goods' code or name. */
  member: string;
  goods: string;
  guide: GuideRecord | null;
}

/** What this till has sold today. */
export const newFilter = (): SalesFilter => ({
  text: '',
  begin: today(),
  end: today(),
  thisTill: true,
  finished: true,
  member: '',
  goods: '',
  guide: null,
});

/** A sale or a return, never both. */
export type StoredDocument = { sale: StoredSaleDetail; back: null } | { sale: null; back: StoredReturn };

const slowly = (thisTill: boolean) => (thisTill ? null : '请稍候,正在获取本店销售数据...');

function findDocuments(filter: SalesFilter): Answered<GoodsSales[]> {
  const { thisTill, text, member, goods, begin, end, guide, finished } = filter;
  return askStore(
    slowly(thisTill),
    [
      GOODS,
      'queryGoodsSalesInfoList',
      thisTill,
      ownShopId(),
      text.trim(),
      member.trim(),
      goods.trim(),
      begin,
      end,
      0,
      MOST_RECORDS,
      guide?.id ?? '',
      true,
      finished ? 'true' : 'false',
    ],
    (found) => found?.goodssales ?? [],
  );
}

function loadDocument(row: GoodsSales, thisTill: boolean): Answered<StoredDocument> {
  const { salesNo, salesdepartId = '' } = row;
  if (isReturn(row))
    return askStore(
      slowly(thisTill),
      [GOODS, 'querySalesDetails', thisTill, salesNo],
      (back): StoredDocument | null => {
        if (!back) return null;
        const goodsSalesDetailList = back.goodsSalesDetailList.map(withCoupons);
        return { sale: null, back: { ...back, goodssales: row, goodsSalesDetailList } };
      },
    );
  return askStore(
    slowly(thisTill),
    [GOODS, 'queryGoodsSalesDetailBySalesNo', thisTill, salesNo, salesdepartId, ''],
    (sale): StoredDocument | null => {
      if (!sale) return null;
      const { useTicketFlag } = sale.goodssales;
      const goodssales = { ...withNews(sale.goodssales, row), useTicketFlag };
      const goodssalesDetail = sale.goodssalesDetail.map(withCoupons);
      return { sale: { ...sale, goodssales, goodssalesDetail }, back: null };
    },
  );
}

export const salesRecords = (filter: SalesFilter): RecordScreen<GoodsSales, StoredDocument, SalesFilter> => ({
  query: findDocuments,
  idOf: ({ salesNo }) => salesNo,
  detail: (row) => loadDocument(row, filter.thisTill),
});

export const headerOf = ({ sale, back }: StoredDocument): GoodsSales => (sale ?? back).goodssales;

export const linesOf = ({ sale, back }: StoredDocument): GoodsSalesDetail[] =>
  (sale ? sale.goodssalesDetail : back.goodsSalesDetailList) ?? [];

export const paysOf = ({ sale, back }: StoredDocument): PaidAmount[] =>
  (sale ?? back).salesPayAmountList ?? [];

/** What its receipt is printed from. */
export const printedSale = (document: StoredDocument): Omit<PrintedSale, 'msMember'> => ({
  goodssales: headerOf(document),
  goodssalesDetail: linesOf(document),
  ticketTotalNumber: document.sale?.ticketTotalNumber,
  giftCouponsCount: document.sale?.giftCouponsCount,
});

/** What a return gave back, or what a sale cost. */
export const totalOf = (document: StoredDocument): Money => {
  const header = headerOf(document);
  return document.back ? header.receivedMoney : paidFor(header);
};

/** A sale counts its units, a return its lines. */
export const countOf = (document: StoredDocument): number =>
  document.back
    ? linesOf(document).length
    : linesOf(document).reduce((sum, { salesNumber }) => sum + Number(salesNumber), 0);

/** Something of the sale is still with the customer. */
export const canComeBack = ({ sale }: StoredDocument): boolean =>
  (sale?.goodssalesDetail ?? []).reduce((sum, line) => sum + returnable(line), 0) > 0;
