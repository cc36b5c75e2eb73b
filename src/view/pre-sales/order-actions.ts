/** What can be done with an order as it stands. Whatever else is against it the store says. */
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import type { Money } from '@/services/money';
import type { RecordAction } from '@/view/records/record-action';
import { finishText } from '@/view/submissions/finish-unanswered';
import type { StoredOrder } from './order-records';

export type OrderState =
  | 'unpaid'
  /** It is paid, and still to become a sale. */
  | 'ordered'
  | 'sold'
  /** It is paid back, or is to be: the order itself, or the document that does it. */
  | 'givenUp';

export const isRefund = ({ salesType }: Pick<PreSalesOrder, 'salesType'>): boolean =>
  String(salesType) === '2';

export const isPaid = ({ payStatus }: Pick<PreSalesOrder, 'payStatus'>): boolean => String(payStatus) !== '0';

export function stateOf(order: Pick<PreSalesOrder, 'salesType' | 'payStatus' | 'salesFlag'>): OrderState {
  if (isRefund(order) || order.salesFlag === 'CANCEL') return 'givenUp';
  if (!isPaid(order)) return 'unpaid';
  return order.salesFlag === 'INITAL' ? 'ordered' : 'sold';
}

/** What was paid for it, or is to be; of a refund what went back. */
export function moneyOf(model: PreSaleModel, order: PreSalesOrder): Money {
  if (isRefund(order)) return model.paidInFull ? order.realPay : order.receivedMoney;
  return isPaid(order) ? model.paidBack(order) : order.duePay;
}

export const stateNames: Record<OrderState, string> = {
  unpaid: '未付款',
  ordered: '未出单',
  sold: '已出单',
  givenUp: '已取消',
};

const refund: RecordAction = { name: 'returnSales', text: '退款' };
const pickUp: RecordAction = { name: 'pickPreSales', text: '取货' };

/** The order's state with an open refund, of which the list doesn't tell yet. */
export const stateNow = ({ order, refund }: Pick<StoredOrder, 'order' | 'refund'>): OrderState =>
  refund === 'unpaid' ? 'givenUp' : stateOf(order);

/** `open`: units that nobody has fetched. */
export function orderActions(
  { issuedInRecords }: PreSaleModel,
  stored: Pick<StoredOrder, 'order' | 'refund'>,
  open: number,
): RecordAction[] {
  const { order, refund: openRefund } = stored;
  if (openRefund === 'sent') return [{ ...refund, text: finishText, isMain: true }];
  const printed: RecordAction[] = isPaid(order) ? [{ name: 'rePrintSales', text: '重打印' }] : [];
  const fetched = open > 0 ? [pickUp] : [];
  switch (stateNow(stored)) {
    case 'unpaid':
      return [
        { name: 'cancelSettlementSales', text: '取消订单' },
        { name: 'repeatSettlementSales', text: '继续收款', isMain: true },
      ];
    case 'givenUp':
      return [
        ...printed,
        { name: 'repeatRefundSettlementSales', text: '查询退款结果', isMain: openRefund !== null },
      ];
    case 'sold':
      return [...printed, refund, ...fetched.map((action) => ({ ...action, isMain: true }))];
    case 'ordered':
      return [
        ...printed,
        refund,
        ...fetched,
        ...(issuedInRecords
          ? ([
              { name: 'transSalesDeposit', text: '寄存出单' },
              { name: 'transSales', text: '出单', isMain: true },
            ] as const)
          : ([{ name: 'settlementPreSales', text: '到收银台出单', isMain: true }] as const)),
      ];
  }
}
