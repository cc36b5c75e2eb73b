/** Stored sales and returns: how the store is asked for them, and what belongs to each. */
import type { ClassName, MethodData, MethodName } from '@/backend/contract';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { GoodsSalesDetail, PaidAmount, StoredSaleDetail } from '@/backend/contract/stored-sales';
import { app } from '@/core/application';
import { type Answer, answerLater, answerTo, type BackendCall, refusalIn } from '@/core/calls/backend';
import { daysAgo } from '@/core/dates';
import { showBusy } from '@/core/screen/busy-overlay';
import { showBox } from '@/core/screen/message-boxes';
import type { GuideRecord } from '@/services/guides';
import type { Money } from '@/services/money';
import type { Answered, RecordFilter, RecordScreen } from '@/view/records/record-list';
import { isReturn } from '@/view/slips/stored-receipt';
import type { StoredReturn } from './finish-return';

export interface SalesFilter extends RecordFilter {
  /** Another till's sales take longer. */
  thisTill: boolean;
  /** The others wait for a payment, or for money that goes back. */
  finished: boolean;
  /** The member's number, card or mobile, and a goods' code or name. */
  member: string;
  goods: string;
  guide: GuideRecord | null;
}

/** What this till has sold today. */
export const newFilter = (): SalesFilter => ({
  text: '',
  begin: daysAgo(0),
  end: daysAgo(0),
  thisTill: true,
  finished: true,
  member: '',
  goods: '',
  guide: null,
});

/** A sale or a return, never both. */
export type StoredDocument = { sale: StoredSaleDetail; back: null } | { sale: null; back: StoredReturn };

const GOODS = 'com.qom.pos.goods.GoodsBaseUtils';

/** Null when the store hasn't answered; then the cashier was told. Another till's sales are fetched behind the overlay. */
function ask<C extends ClassName, M extends MethodName<C>, R>(
  thisTill: boolean,
  call: BackendCall<C, M>,
  take: (data: MethodData<C, M> | null) => R | null,
): Answered<R> {
  const told = (answer: Answer<MethodData<C, M>>): R | null => {
    if (answer.end === 'done') return take(answer.data);
    showBox({ title: '操作提示', text: refusalIn(answer) ?? '', kind: 'error' });
    return null;
  };
  if (thisTill) return told(answerTo(call));
  const end = showBusy('请稍候,正在获取本店销售数据...', true);
  return answerLater(call).finally(end).then(told);
}

function findDocuments(filter: SalesFilter): Answered<GoodsSales[]> {
  const { thisTill, text, member, goods, begin, end, guide, finished } = filter;
  return ask(
    thisTill,
    [
      ...([GOODS, 'queryGoodsSalesInfoList', thisTill, app.currentUser?.officeId ?? ''] as const),
      ...([text.trim(), member.trim(), goods.trim(), begin, end] as const),
      ...([0, 2000, guide?.id ?? '', true, finished ? 'true' : 'false'] as const),
    ],
    (found) => found?.goodssales ?? [],
  );
}

function loadDocument(row: GoodsSales, thisTill: boolean): Answered<StoredDocument> {
  const { salesNo, salesdepartId = '' } = row;
  if (isReturn(row))
    return ask(
      thisTill,
      [GOODS, 'querySalesDetails', thisTill, salesNo],
      (back): StoredDocument | null => back && { sale: null, back: { ...back, goodssales: row } },
    );
  return ask(
    thisTill,
    [GOODS, 'queryGoodsSalesDetailBySalesNo', thisTill, salesNo, salesdepartId, ''],
    (sale): StoredDocument | null => {
      const { useTicketFlag } = sale?.goodssales ?? {};
      return (
        sale && { sale: { ...sale, goodssales: { ...sale.goodssales, ...row, useTicketFlag } }, back: null }
      );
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

/** What a return gave back, or what a sale cost. */
export const totalOf = (document: StoredDocument): Money => {
  const { receivedMoney, realPay } = headerOf(document);
  return document.back ? receivedMoney : realPay;
};

/** A sale counts its units, a return its lines. */
export const countOf = (document: StoredDocument): number =>
  document.back
    ? linesOf(document).length
    : linesOf(document).reduce((sum, { salesNumber }) => sum + Number(salesNumber), 0);

const unitsLeft = ({ salesNumber, returnToltalNum }: GoodsSalesDetail) =>
  Number(salesNumber) - Number(returnToltalNum ?? 0);

/** Something of the sale is still with the customer. */
export const canComeBack = ({ sale }: StoredDocument): boolean =>
  (sale?.goodssalesDetail ?? []).reduce((sum, line) => sum + unitsLeft(line), 0) > 0;

/** What coupons took off a line. */
export function couponShare({ exField14 }: GoodsSalesDetail): number | null {
  const share = Number(exField14);
  return exField14 && !Number.isNaN(share) ? share : null;
}
