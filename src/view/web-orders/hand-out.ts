/** Ways in which an online order leaves the shelf, each as the store wants to hear it. */
import { toJson } from '@/backend/contract';
import type { PickedOnline } from '@/backend/contract/o2o-pre-sales-utils';
import type { O2oOrderDetail, O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import type { Courier } from '@/backend/contract/send-home';
import { ownShopId } from '@/core/application';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import type { GuideRecord } from '@/services/people/guides';
import { newRequestId } from '@/services/request-id';
import type { SentHandOut } from './sent-action';

export const MALL = 'com.qom.pos.o2o.O2OpreSalesUtils';

export interface Waybill {
  courier: Courier;
  no: string;
}

type Changes = Partial<O2oSalesOrder>;

const byNobody: Changes = {
  ...{ deliveryType: null, selfDeliveryOperator: null, selfDeliveryOperatorInfo: null },
  ...{ logisticsType: null, logisticsNo: null, logisticsName: null },
};

interface Way {
  name: string;
  status: '1' | '2';
  done: string;
  /** What the order says of it. */
  changes: Changes;
  /** The mall's courier fetches it at once. */
  waybill?: Waybill;
}

export const ways = {
  stockUp: (): Way => ({ name: '备货', status: '2', done: '备货成功', changes: byNobody }),
  collect: (): Way => ({ name: '取货', status: '1', done: '取货成功', changes: byNobody }),
  /** It goes to the mall's courier as it stands. */
  sendAtOnce: (waybill: Waybill): Way => ({
    ...{ name: '发货', status: '1', done: '取货成功' },
    changes: {},
    waybill,
  }),
  ownDelivery: ({ id, no, name }: GuideRecord): Way => ({
    ...{ name: '配送', status: '1', done: '取货成功' },
    changes: {
      ...byNobody,
      ...{ deliveryType: 'self', deliveryTypeName: '自配送' },
      ...{ selfDeliveryOperator: id, selfDeliveryOperatorInfo: `[${no}]${name}` },
    },
  }),
  /** Without a waybill the mall has chosen who brings it. */
  courier: (waybill?: Waybill): Way => ({
    ...{ name: '发货', status: '1', done: '取货成功' },
    changes: {
      ...{ selfDeliveryOperator: null, selfDeliveryOperatorInfo: null },
      ...{ deliveryType: 'logistics', deliveryTypeName: '快递' },
      ...(waybill && {
        logisticsType: waybill.courier.value,
        logisticsName: waybill.courier.name,
        logisticsNo: waybill.no,
      }),
    },
  }),
};

/** Orders go out whole, whatever was ticked. */
export const wholeLines = (lines: O2oOrderLine[], salesStatus: string): O2oOrderLine[] =>
  lines.map((line) => ({ ...line, salesStatus, otoSalesNumber: line.salesNumber }));

export function newHandOut(
  { goodssales, goodssalesDetail }: O2oOrderDetail,
  guide: GuideRecord | null,
  { name, status, done, changes, waybill }: Way,
): SentHandOut {
  const by = waybill ? {} : { guideName: guide?.name, guideNo: guide?.no, pickGuideId: guide?.id };
  const order: O2oSalesOrder = { ...goodssales, ...by, ...changes };
  const lines = wholeLines(goodssalesDetail, status);
  const requestId = newRequestId();
  return {
    ...{ kind: 'handOut', name, done, order, lines },
    send: () =>
      answerTo([
        ...([MALL, 'submitPreSales', waybill?.no ?? '', waybill?.courier.value ?? '', requestId] as const),
        ...([toJson({ ...order, salesStatus: status }), toJson(lines), guide?.id ?? null] as const),
      ]),
  };
}

/** The order as its slip tells it. */
export function handedOut({ order }: SentHandOut, told: PickedOnline | boolean | null): O2oSalesOrder {
  const { salesNo: pickSalesNo, salesDate: pickDate, ...brought } = (told || {}) as PickedOnline;
  const said = Object.entries({ ...brought, pickSalesNo, pickDate }).filter(([, value]) => value);
  return { ...order, ...Object.fromEntries(said) };
}

/** Whether the shop has to choose who brings it. Refused: the mall has. Null: nobody knows, and nothing goes out. */
export function choosesCourier({ id }: O2oSalesOrder): boolean | null {
  const answer = answerTo([MALL, 'checkSubmitPreSales', id]);
  if (answer.end === 'unknown') showBox({ title: '操作提示', text: refusalIn(answer), kind: 'error' });
  return answer.end === 'unknown' ? null : answer.end === 'done';
}

/** What was put aside goes to its customer, or to the mall's courier. The store doesn't know this call again. */
export const fetchStockedUp = (
  { externalSaleNo }: O2oSalesOrder,
  guideId: string | null,
  waybill?: Waybill,
): Answer<boolean> =>
  answerTo([
    ...([MALL, 'pickUpGoods', waybill?.no ?? '', waybill?.courier.value ?? ''] as const),
    ...([ownShopId(), externalSaleNo, guideId] as const),
  ]);

/** For its customer, who stands at the till. */
export function newPickUp({ goodssales, goodssalesDetail }: O2oOrderDetail, requestId: string): SentHandOut {
  const order: O2oSalesOrder = { ...goodssales, salesStatus: '1' };
  const lines = goodssalesDetail.map((line) => ({ ...line, salesStatus: '1' }));
  return {
    ...{ kind: 'handOut', name: '取货', done: '取货成功', order, lines },
    send: () =>
      answerTo([
        ...(['com.qom.pos.goods.GoodsBaseUtils', 'sumbitOTO', requestId] as const),
        ...([toJson(order), toJson(lines), null] as const),
      ]),
  };
}
