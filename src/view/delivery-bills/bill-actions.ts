/** What can be done with a delivery (`GoodsTakeOut`) by its state. For any other reason the store itself refuses. */
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import type { RecordAction } from '@/view/records/record-action';

type Bill = Pick<GoodsTakeOut, 'status' | 'payStatus' | 'realFreight'>;

export const isCancelled = ({ status }: Pick<Bill, 'status'>): boolean => status === 'cancel';

export const isUnpaid = ({ payStatus, ...bill }: Bill): boolean =>
  String(payStatus) === '0' && !isCancelled(bill);

/** False: the store doesn't say whether the bill is paid. */
export const isPayKnown = (bill: Bill): boolean =>
  Boolean(bill.payStatus) || isUnpaid(bill) || isCancelled(bill);

const prints: RecordAction = { name: 'rePrintSales', text: '重打印小票' };

export function billActions(bill: Bill): RecordAction[] {
  if (isCancelled(bill))
    return bill.realFreight > 0
      ? [{ name: 'repeatRefundSettlementSales', text: '查询退款结果' }, prints]
      : [prints];
  const unpaid: RecordAction[] = [
    { name: 'cancelSettlementSales', text: '取消提取单' },
    { name: 'repeatSettlementSales', text: '继续收款', isMain: true },
  ];
  if (isUnpaid(bill)) return unpaid;
  const paid: RecordAction[] = [{ name: 'cancelSendHomeData', text: '取消送货' }, prints];
  return isPayKnown(bill) ? paid : [...paid, ...unpaid];
}

export function stateOf(bill: Bill): string {
  if (isCancelled(bill)) return '已取消';
  if (isUnpaid(bill)) return '未付款';
  if (!isPayKnown(bill)) return '';
  return bill.realFreight > 0 ? '已付款' : '免运费';
}
