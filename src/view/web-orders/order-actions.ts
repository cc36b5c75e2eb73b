/** What can be done with an order as it stands. Whatever else is against it the store says. */
import type {
  O2oOrderDetail,
  O2oOrderLine,
  O2oSalesOrder,
  PickStatus,
} from '@/backend/contract/outside-orders';
import { setting } from '@/core/settings';
import type { Money } from '@/services/money';
import { recordsName } from '@/services/payments/document-kinds';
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
export const openUnits = ({
  salesNumber,
  returnToltalNum = 0,
}: Pick<O2oOrderLine, 'salesNumber' | 'returnToltalNum'>): number =>
  Math.max(0, salesNumber - returnToltalNum);

/** What its customer gets for the units that come back now: never more than he has paid and hasn't got back yet. */
export function moneyBack({ goodssales, goodssalesDetail }: O2oOrderDetail): Money {
  const worth = (units: (line: O2oOrderLine) => number) =>
    goodssalesDetail.reduce((sum, line) => sum + line.dealPrice * units(line), 0);
  const left = goodssales.realPay - worth(({ returnToltalNum = 0 }) => returnToltalNum);
  return Math.max(
    0,
    Math.min(
      left,
      worth(({ salesReturnNo = 0 }) => salesReturnNo),
    ),
  );
}

const isLeft = (lines: O2oOrderLine[]): boolean => lines.some((line) => openUnits(line) > 0);

const mayComeBack = ({ salesType }: O2oSalesOrder, lines: O2oOrderLine[]): boolean =>
  String(salesType) === '1' && isLeft(lines);

/** Goods that are only put aside are for sale again; nobody is paid back. */
export const unprepareText = '取消备货';

const refund: RecordAction = { name: 'returnSales', text: '退货' };
const refusal: RecordAction = { name: 'refuse_OTO', text: '拒绝退款' };

/** Some sources are only handed out elsewhere. */
export const isFetchedHere = ({ salesSource = '' }: O2oSalesOrder): boolean =>
  !setting('posO2oNotPickUpSource').includes(salesSource);

/** A guide has to be named who hands the order out. */
export const needsGuide = ({ exField7 }: O2oSalesOrder): boolean => exField7 === 'Inv';

export const isOnlyPutAside = ({ salesStatus }: O2oSalesOrder): boolean => String(salesStatus) === '2';

/** A part of the order was fetched: only the customer's deposit knows the rest. */
export const isFetchedInPart = ({ salesStatus }: O2oSalesOrder): boolean => String(salesStatus) === '3';

/** Something of it waits for a customer who comes here. */
export const mayBeFetched = (order: O2oSalesOrder, lines: O2oOrderLine[]): boolean =>
  String(order.salesStatus) !== '1' && isFetchedHere(order) && isLeft(lines);

/** All that is left of it lies on the shelf, or was put aside. */
export const isWaiting = ({ goodssales, goodssalesDetail }: O2oOrderDetail): boolean =>
  ['0', '2'].includes(String(goodssales.salesStatus)) && isLeft(goodssalesDetail);

const pickUpTexts: Record<string, string> = { '0': '备货并取货', '3': '寄存取货' };

export function mallActions(order: O2oSalesOrder, lines: O2oOrderLine[]): RecordAction[] {
  const status = isLeft(lines) ? String(order.salesStatus) : '1';
  const isSent = order.isShopDeliver !== 'N';
  const pickUp: RecordAction = { name: 'pickUpGoods', text: pickUpTexts[status] ?? '取货' };
  const delivery: RecordAction[] = [
    { name: 'sumbmitSelfDelivery', text: '自配送' },
    { name: 'sumbmitExpressDelivery', text: '快递', isMain: isSent },
  ];
  return [
    { name: 'rePrintSales', text: '重打印' },
    { name: 'modifyRemarks', text: '备注' },
    refusal,
    ...(mayComeBack(order, lines) ? [status === '2' ? { ...refund, text: unprepareText } : refund] : []),
    ...(['0', '2'].includes(status) ? delivery : []),
    ...(['0', '2', '3'].includes(status) && isFetchedHere(order)
      ? [{ ...pickUp, isMain: status !== '0' && !isSent }]
      : []),
    ...(status === '0' ? [{ name: 'sumbmitOTO', text: '备货', isMain: !isSent } as const] : []),
  ];
}

/**
 * Where an order's payment was begun and not finished. `here`: this till goes on with it, whatever the store says;
 * `records`: the sales records do. `unknown`: the store doesn't say whether it was paid.
 */
export type UnpaidAt = 'here' | 'records' | 'unknown' | null;

export function phoneActions(
  order: O2oSalesOrder,
  lines: O2oOrderLine[],
  unpaidAt: UnpaidAt,
): RecordAction[] {
  if (unpaidAt === 'here') return [{ name: 'pickUpGoods', text: '继续收款', isMain: true }];
  if (unpaidAt === 'records')
    return [{ name: 'pickUpGoods', text: `转${recordsName('sale')}处理`, isMain: true }];
  const status = String(order.salesStatus);
  if (status === '3') return [];
  const slip: RecordAction = { name: 'rePrintSales', text: '重打印' };
  if (status === '1')
    return [...(order.externalSaleNo ? [slip] : []), ...(mayComeBack(order, lines) ? [refusal, refund] : [])];
  // What was paid before is only handed over.
  const handOver: RecordAction = { name: 'pickUpGoods', text: '取货', isMain: true };
  // A slip would say that it was paid.
  if (order.externalSaleNo) return unpaidAt === 'unknown' ? [handOver] : [slip, handOver];
  return [
    { name: 'cancelSettlementSales', text: '取消订单' },
    { name: 'pickUpGoods', text: '收款取货', isMain: true },
  ];
}
