/** Orders of one kind: how the store is asked for them, and what belongs to each. */

import { toJson } from '@/backend/contract';
import { GOODS, PRE_SALES } from '@/backend/contract/classes';
import type {
  PreSalesOrder,
  PreSalesOrderDetail,
  PreSalesOrderLine,
} from '@/backend/contract/pre-sales-order';
import type {
  PickCondition,
  PreSalesActivity,
  PreSalesOrderCondition,
} from '@/backend/contract/pre-sales-order-utils';
import type { GoodsSalesDetail } from '@/backend/contract/stored-sales';
import { ownShopId } from '@/core/application';
import { withNews, withSet } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { PosRegisterValue } from '@/core/start/registration';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import type { GuideRecord } from '@/services/people/guides';
import { onlineLine } from '@/view/pay/later/unfinished-payment';
import { isLocked } from '@/view/pay/sent-document';
import { askStore } from '@/view/records/ask-store';
import { isMobile, slipPlaces, tillPlaces } from '@/view/records/find-slip';
import { matching } from '@/view/records/matching';
import {
  type Answered,
  type DatedFilter,
  MOST_RECORDS,
  type RecordScreen,
  wholeDays,
} from '@/view/records/record-list';
import { documentPaidBackBy, refundHolderOf } from '@/view/refund/refund-holder';

/** How pick-ups are looked for, and orders too. */
interface PickFilter extends DatedFilter {
  thisTill: boolean;
  /** The member's number or mobile, and a goods' code or name. */
  member: string;
  goods: string;
  guide: GuideRecord | null;
}

export interface OrderFilter extends PickFilter {
  /** Paid orders, or those that wait for their money. */
  finished: boolean;
  /** An activity by its id; `salesFlag`: whether the order has become a sale. */
  activity: string;
  salesFlag: string;
  /** The days are those of the order, or of its sale. */
  dateType: '1' | '2';
}

const anybody = { member: '', goods: '', guide: null } as const;

/** What this till has done today. */
export const newPickFilter = (): PickFilter => ({
  text: '',
  begin: today(),
  end: today(),
  thisTill: true,
  ...anybody,
});

/** Criteria that bar nothing. */
export const anything = { ...anybody, activity: '', salesFlag: '', dateType: '1' } as const;

export const newFilter = (): OrderFilter => ({ ...newPickFilter(), finished: true, ...anything });

export const salesFlags = [
  { key: '', name: '全部' },
  { key: 'INITAL', name: '未出单' },
  { key: 'OK', name: '已出单' },
  { key: 'CANCEL', name: '取消' },
] as const;
export const dateTypes = [
  { key: '1', name: '下单时间' },
  { key: '2', name: '出单时间' },
] as const;

/** Counted from 0. */
type Page = Pick<PickCondition, 'pageNo' | 'pageSize'>;
const wholeList: Page = { pageNo: 0, pageSize: MOST_RECORDS };

export function pickConditionOf(
  { activityType }: PreSaleModel,
  filter: PickFilter,
  page = wholeList,
): PickCondition {
  const text = filter.text.trim();
  const [beginTime, endTime] = wholeDays(filter);
  return {
    showCurrentMachine: filter.thisTill,
    officeId: ownShopId(),
    machineCode: PosRegisterValue.machineCode,
    preSalesNo: isMobile(text) ? '' : text,
    msCondition: filter.member.trim() || (isMobile(text) ? text : ''),
    goodsCondition: filter.goods.trim(),
    beginTime,
    endTime,
    guideNo: filter.guide?.no ?? '',
    activityType,
    ...page,
  };
}

/** `page`: paid and unpaid orders together, so many at a time. */
export function conditionOf(model: PreSaleModel, filter: OrderFilter, page?: Page): PreSalesOrderCondition {
  const { finished, activity: preActivityId, salesFlag, dateType } = filter;
  const found = { ...pickConditionOf(model, filter, page), preActivityId, salesFlag, dateType };
  return page ? found : { ...found, payStatus: finished ? 'true' : 'false' };
}

/** An order with its goods, as the till shows and sends them. */
export interface StoredOrder extends Omit<PreSalesOrderDetail, 'preSalesOrder' | 'preSalesOrderDetail'> {
  order: PreSalesOrder;
  lines: (PreSalesOrderLine & GoodsSalesDetail)[];
  /** The order's activity doesn't let it become a sale. */
  isBarred: boolean;
  refund: OpenRefund;
}

/** `sent`: nobody knows whether the store has it. `unpaid`: it has, and the customer hasn't got his money yet. */
type OpenRefund = 'sent' | 'unpaid' | null;

/** Refunds stand among the orders, and hang on what they pay back. */
export const paidBackNo = ({ id }: PreSalesOrder): string => documentPaidBackBy(id) ?? id;

function openRefundOf(order: PreSalesOrder): OpenRefund {
  const { salesType, payStatus, salesFlag, orderRefundId } = order;
  const holder = refundHolderOf(paidBackNo(order));
  if (isLocked(holder)) return holder.sent!.isStored ? 'unpaid' : 'sent';
  if (String(salesType) === '2') return String(payStatus) === '0' ? 'unpaid' : null;
  if (salesFlag !== 'CANCEL' || !orderRefundId) return null;
  const answer = answerTo([GOODS, 'queryAllGoodsSalesPay', orderRefundId]);
  const lines = (answer.end === 'done' && answer.data) || [];
  return onlineLine(lines.filter((line) => String(line.payStatus) !== '1')) ? 'unpaid' : null;
}

export const slowly = (thisTill: boolean) => (thisTill ? null : '请稍候,正在获取本店预售数据...');

/** Since the list was read somebody may have changed it. */
export const loadOrder = (order: PreSalesOrder, thisTill: boolean): Answered<StoredOrder> =>
  askStore(
    slowly(thisTill),
    [
      PRE_SALES,
      'queryPreSalesOrderDetailBySalesNo',
      thisTill,
      order.id,
      order.salesdepartId ?? '',
      PosRegisterValue.machineCode,
    ],
    (found): StoredOrder | null => {
      if (!found) return null;
      const { preSalesOrder, preSalesOrderDetail, ...more } = found;
      const now = withNews(order, preSalesOrder, ['useTicketFlag', 'salesGoodsFlag']);
      return {
        ...more,
        order: now,
        refund: openRefundOf(now),
        isBarred: String(preSalesOrder.salesGoodsFlag) === '0',
        lines: preSalesOrderDetail.map((line) =>
          withSet(line, { barCode: line.barcode, totalPrice: line.dealPrice * line.salesNumber }),
        ),
      };
    },
  );

export const pickPlaces = tillPlaces(anybody);
export const orderPlaces = slipPlaces(anything);

/** The order as the store has it by now. Null: the store doesn't say. */
export function orderNow({ id, salesdepartId = '' }: PreSalesOrder): PreSalesOrderDetail | null {
  const asked = [false, id, salesdepartId, PosRegisterValue.machineCode] as const;
  const answer = answerTo([PRE_SALES, 'queryPreSalesOrderDetailBySalesNo', ...asked]);
  return answer.end === 'done' ? answer.data : null;
}

export const orderRecords = (
  model: PreSaleModel,
  filter: OrderFilter,
): RecordScreen<PreSalesOrder, StoredOrder, OrderFilter> => ({
  query: (asked) =>
    askStore(
      slowly(asked.thisTill),
      [PRE_SALES, 'queryPreSalesOrderList', toJson(conditionOf(model, asked))],
      (found) => found?.preSalesOrders ?? [],
    ),
  idOf: ({ id }) => id,
  detail: (order) => loadOrder(order, filter.thisTill),
  // After a mobile the store's list isn't narrowed: it knows better than the rows whose orders they are.
  found: (orders, text) => (isMobile(text) ? orders : matching(orders, text)),
});

/** None where the store doesn't say. */
export function activitiesOf({ activityType }: PreSaleModel): PreSalesActivity[] {
  const answer = answerTo([PRE_SALES, 'queryPreActivityListAll', activityType]);
  return (answer.end === 'done' && answer.data?.preActivityListAll) || [];
}
