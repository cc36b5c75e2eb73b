/** Orders from outside as they are listed, and one with its goods. */

import { reactive } from 'vue';
import { GOODS, MALL, PHONE_ORDERS } from '@/backend/contract/classes';
import type { O2oOrderDetail, O2oSalesOrder } from '@/backend/contract/outside-orders';
import { ownShopId } from '@/core/application';
import { withNews } from '@/core/calls/as-it-came';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { daysAgo, today } from '@/core/dates';
import { warn } from '@/core/screen/message-boxes';
import { documentKinds } from '@/services/payments/document-kinds';
import { askStore } from '@/view/records/ask-store';
import { matching } from '@/view/records/matching';
import { type DatedFilter, type RecordScreen, wholeDays } from '@/view/records/record-list';

export const PHONE_SCREEN = documentKinds.phoneOrder.address;

const MOST_ORDERS = 100;

/** Today and the seven days before. */
const lastWeek = () => ({ text: '', begin: daysAgo(7), end: today() });

/** The order with this number, however old it is. */
const oneOrder = (text: string) => text && { text, begin: daysAgo(365), status: '' };

/** The details are newer than the list, whose row takes them over. `decided`: fields that only the details tell. */
function readDetail(
  row: O2oSalesOrder,
  { goodssales, goodssalesDetail }: O2oOrderDetail,
  decided: (keyof O2oSalesOrder)[] = [],
): O2oOrderDetail {
  Object.assign(row, withNews(row, goodssales, decided));
  return reactive({
    goodssales: { ...row },
    goodssalesDetail: goodssalesDetail.map((line) => ({ ...line, otoSalesNumber: 0 })),
  });
}

interface MallFilter extends DatedFilter {
  status: string;
  /** `pickType`: "0" fetched, "1" brought. `pickShopType`: "0" here, "1" in other shops. */
  pickType: string;
  pickShopType: '0' | '1';
}

/** Criteria that bar nothing. */
export const anyMallOrder = { status: '', pickType: '', pickShopType: '0' } as const;
export const newMallFilter = (no = ''): MallFilter => ({ ...lastWeek(), ...anyMallOrder, ...oneOrder(no) });

export interface OrderDetail extends O2oOrderDetail {
  /** The sale of an order by phone, while it waits for its money. */
  unpaidSale?: UnpaidSale | null;
}

interface UnpaidSale {
  thisTill: boolean;
  /** The store doesn't say whether it was paid. */
  isDoubtful?: true;
}

export interface OrderScreen<Filter> extends RecordScreen<O2oSalesOrder, OrderDetail, Filter> {
  /** The orders that a scanned code may name; none where the store refuses. Null: it is silent, and the cashier knows. */
  scanned(filter: Filter): O2oSalesOrder[] | null;
}

type FoundOrders = { goodssales?: O2oSalesOrder[] | null } | null;

const listOf = (found: FoundOrders): O2oSalesOrder[] =>
  (found?.goodssales ?? []).map((order) => reactive(order));

function unlessSilent(answer: Answer<FoundOrders>): O2oSalesOrder[] | null {
  if (answer.end === 'unknown') warn(refusalIn(answer), { kind: 'error' });
  return answer.end === 'unknown' ? null : listOf(answer.end === 'done' ? answer.data : null);
}

const ofOrders = {
  idOf: ({ salesNo }: O2oSalesOrder) => salesNo,
  keepsDays: true,
  most: MOST_ORDERS,
} as const;

const mallOrders = (asked: MallFilter) =>
  [
    MALL,
    'queryWebGoodsSalesInfo',
    asked.text.trim(),
    ownShopId(),
    asked.status,
    asked.pickType,
    asked.pickShopType,
    ...wholeDays(asked),
    0,
    MOST_ORDERS,
  ] as const;

export const mallRecords: OrderScreen<MallFilter> = {
  ...ofOrders,
  missing: ({ begin, end }) =>
    begin && end ? null : { title: '操作提示', text: '请填入起止时间', kind: 'warning' },
  query: (asked) => askStore(null, mallOrders(asked), listOf),
  scanned: (asked) => unlessSilent(answerTo(mallOrders(asked))),
  detail: (row) =>
    askStore(
      null,
      [MALL, 'queryGoodsSalesDetailByExSalesNO', row.externalSaleNo, row.salesdepartId],
      (found) => found && readDetail(row, found, ['refundStatus', 'guideNo', 'guideName']),
    ),
};

interface PhoneFilter extends DatedFilter {
  status: string;
}
export const newPhoneFilter = (no = ''): PhoneFilter => ({ ...lastWeek(), status: '0', ...oneOrder(no) });

/**
 * An order has a sale as soon as a phone is to pay. Only that sale, made by this till or another, tells whether the
 * phone has paid. Undefined: the store is silent, and the cashier knows.
 */
function unpaidSaleOf(order: O2oSalesOrder): OrderDetail['unpaidSale'] {
  const { externalSaleNo, salesdepartId, salesStatus } = order;
  if (!externalSaleNo) return null;
  for (const thisTill of [true, false]) {
    const answer = answerTo([
      GOODS,
      'queryGoodsSalesDetailBySalesNo',
      thisTill,
      externalSaleNo,
      salesdepartId,
      '',
    ]);
    if (answer.end === 'unknown') {
      warn(refusalIn(answer), { kind: 'error' });
      return undefined;
    }
    const sale = answer.end === 'done' ? answer.data?.goodssales : null;
    const payStatus = String(sale?.payStatus ?? '');
    if (payStatus) return payStatus === '0' ? { thisTill } : null;
  }
  // Only an order that is still to be fetched can wait for its money.
  return String(salesStatus) === '0' ? { thisTill: true, isDoubtful: true } : null;
}

/** An order that was fetched or cancelled never waits again: details that say so are a moment behind. */
function unlessBehind(row: O2oSalesOrder, news: O2oSalesOrder): O2oSalesOrder {
  const isSettled = ['1', '3'].includes(String(row.salesStatus));
  if (!isSettled || String(news.salesStatus) !== '0') return news;
  return { ...news, salesStatus: row.salesStatus, externalSaleNo: row.externalSaleNo };
}

const phoneOrders = (asked: PhoneFilter) =>
  [
    PHONE_ORDERS,
    'queryPhoneGoodsSalesInfo',
    asked.text.trim(),
    ownShopId(),
    asked.status,
    ...wholeDays(asked),
    0,
    MOST_ORDERS,
  ] as const;

export const phoneRecords: OrderScreen<PhoneFilter> = {
  ...ofOrders,
  found(orders, text) {
    const holding = matching(orders, text);
    return holding.length > 0 ? holding : orders;
  },
  query: (asked) => askStore(null, phoneOrders(asked), listOf),
  scanned: (asked) => unlessSilent(answerTo(phoneOrders(asked))),
  detail: (row) =>
    askStore(
      null,
      [PHONE_ORDERS, 'queryGoodsSalesDetailByPhoneSalesNO', row.salesNo, row.salesdepartId],
      (found) => {
        const detail =
          found && readDetail(row, { ...found, goodssales: unlessBehind(row, found.goodssales) });
        const unpaidSale = detail && unpaidSaleOf(detail.goodssales);
        return unpaidSale === undefined ? null : detail && Object.assign(detail, { unpaidSale });
      },
    ),
};
