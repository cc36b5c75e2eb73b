/** What can be done with an order as it stands. Whatever else is against it the store says. */
import type { O2oOrderLine, O2oSalesOrder, PickStatus } from '@/backend/contract/outside-orders';
import { setting } from '@/core/settings';
import type { RecordAction } from '@/view/records/record-action';

export const phoneStates: Partial<Record<PickStatus | '', string>> = {
  '0': '待取货',
  '1': '已取货',
  '3': '已取消',
};

export const stateNames: Partial<Record<PickStatus | '', string>> = {
  '0': '待取货',
  '2': '已备货',
  '3': '部分取货',
  '1': '已取货',
};

/** Units that can still come back. */
export const openUnits = ({ salesNumber, returnToltalNum = 0 }: O2oOrderLine): number =>
  Math.max(0, salesNumber - returnToltalNum);

const mayComeBack = ({ salesType }: O2oSalesOrder, lines: O2oOrderLine[]): boolean =>
  String(salesType) === '1' && lines.some((line) => openUnits(line) > 0);

const refund: RecordAction = { name: 'returnSales', text: '退货' };
const refusal: RecordAction = { name: 'refuse_OTO', text: '拒绝退款' };

/** Some sources are only handed out elsewhere. */
export const isFetchedHere = ({ salesSource = '' }: O2oSalesOrder): boolean =>
  !setting('posO2oNotPickUpSource').includes(salesSource);

export function mallActions(order: O2oSalesOrder, lines: O2oOrderLine[]): RecordAction[] {
  const status = String(order.salesStatus);
  const isSent = order.isShopDeliver !== 'N';
  const pickUp: RecordAction = { name: 'pickUpGoods', text: status === '0' ? '备货并取货' : '取货' };
  const delivery: RecordAction[] = [
    { name: 'sumbmitSelfDelivery', text: '自配送' },
    { name: 'sumbmitExpressDelivery', text: '快递', isMain: isSent },
  ];
  return [
    { name: 'rePrintSales', text: '重打印' },
    { name: 'modifyRemarks', text: '备注' },
    refusal,
    ...(mayComeBack(order, lines) ? [refund] : []),
    ...(['0', '2'].includes(status) ? delivery : []),
    ...(['0', '2', '3'].includes(status) && isFetchedHere(order)
      ? [{ ...pickUp, isMain: status !== '0' && !isSent }]
      : []),
    ...(status === '0' ? [{ name: 'sumbmitOTO', text: '备货', isMain: !isSent } as const] : []),
  ];
}

/** `isBeingPaid`: this till has begun and not finished it, and goes on whatever the store says. */
export function phoneActions(
  order: O2oSalesOrder,
  lines: O2oOrderLine[],
  isBeingPaid: boolean,
): RecordAction[] {
  if (isBeingPaid) return [{ name: 'pickUpGoods', text: '继续收款', isMain: true }];
  const status = String(order.salesStatus);
  if (status === '3') return [];
  const slip: RecordAction = { name: 'rePrintSales', text: '重打印' };
  if (status === '1')
    return [...(order.externalSaleNo ? [slip] : []), ...(mayComeBack(order, lines) ? [refusal, refund] : [])];
  // What was paid before is only handed over.
  if (order.externalSaleNo) return [slip, { name: 'pickUpGoods', text: '取货', isMain: true }];
  return [
    { name: 'cancelSettlementSales', text: '取消订单' },
    { name: 'pickUpGoods', text: '收款取货', isMain: true },
  ];
}
