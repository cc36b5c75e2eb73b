/** Ways in which an online order leaves the shelf, each as the store wants to hear it. */

import { GOODS, MALL } from '@/backend/contract/classes';
import type { PickedOnline } from '@/backend/contract/o2o-pre-sales-utils';
import type { O2oOrderDetail, O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import type { Courier } from '@/backend/contract/send-home';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { momentOf } from '@/core/dates';
import { warn } from '@/core/screen/message-boxes';
import type { GuideRecord } from '@/services/people/guides';
import type { Seen, SentOnce, Trail } from '@/services/sent-once';
import { queryCouriers } from '@/view/delivery/couriers';
import { stateNames } from './order-actions';
import { printMallSlip, printPickUp } from './order-slips';

export interface Waybill {
  courier: Courier;
  no: string;
}

type Changes = Partial<O2oSalesOrder>;

const byNobody: Changes = {
  deliveryType: null,
  selfDeliveryOperator: null,
  selfDeliveryOperatorInfo: null,
  logisticsType: null,
  logisticsNo: null,
  logisticsName: null,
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
  /** The order goes to the mall's courier as it stands. */
  sendAtOnce: (waybill: Waybill): Way => ({
    name: '发货',
    status: '1',
    done: '取货成功',
    changes: {},
    waybill,
  }),
  ownDelivery: ({ id, no, name }: GuideRecord): Way => ({
    name: '配送',
    status: '1',
    done: '取货成功',
    changes: {
      ...byNobody,
      deliveryType: 'self',
      deliveryTypeName: '自配送',
      selfDeliveryOperator: id,
      selfDeliveryOperatorInfo: `[${no}]${name}`,
    },
  }),
  /** Without a waybill the mall has chosen who brings it. */
  courier: (waybill?: Waybill): Way => ({
    name: '发货',
    status: '1',
    done: '取货成功',
    changes: {
      selfDeliveryOperator: null,
      selfDeliveryOperatorInfo: null,
      deliveryType: 'logistics',
      deliveryTypeName: '快递',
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

/** The goods of an order leave the shelf. */
export interface SentHandOut {
  /** What the cashier calls it, "备货", and what he reads when it is done. */
  name: string;
  done: string;
  /** The order's state from then on; `order` bears the one before. */
  status: Way['status'];
  order: O2oSalesOrder;
  lines: O2oOrderLine[];
  guideId: string | null;
  waybill?: Waybill;
  /** The customer stands at the till, whose screen sends every try under one id. */
  atTill?: { requestId: string };
}

export function newHandOut(
  { goodssales, goodssalesDetail }: O2oOrderDetail,
  guide: GuideRecord | null,
  { name, status, done, changes, waybill }: Way,
): SentHandOut {
  const by = waybill ? {} : { guideName: guide?.name, guideNo: guide?.no, pickGuideId: guide?.id };
  return {
    name,
    done,
    status,
    waybill,
    guideId: guide?.id ?? null,
    order: { ...goodssales, ...by, ...changes },
    lines: wholeLines(goodssalesDetail, status),
  };
}

/** For a customer who stands at the till. */
export const newPickUp = (
  { goodssales: order, goodssalesDetail }: O2oOrderDetail,
  requestId: string,
): SentHandOut => ({
  name: '取货',
  done: '取货成功',
  status: '1',
  order,
  guideId: null,
  atTill: { requestId },
  lines: goodssalesDetail.map((line) => ({ ...line, salesStatus: '1' })),
});

/** What was put aside goes to its customer, or to the mall's courier. */
export interface SentFetch {
  order: O2oSalesOrder;
  guideId: string | null;
  waybill?: Waybill;
}

export const MALL_SCREEN = '/pay/websale-data';

/** An order is handed out only once, so its present state tells whether this was done. */
function lookAtOrder(
  order: O2oSalesOrder,
  status: Way['status'],
  { since }: Trail,
): Seen<PickedOnline> | null {
  const { externalSaleNo, salesdepartId } = order;
  const answer = answerTo([MALL, 'queryGoodsSalesDetailByExSalesNO', externalSaleNo, salesdepartId]);
  if (answer.end !== 'done' || !answer.data) return null;
  const { pickSalesNo: salesNo, pickDate: salesDate, ...now } = answer.data.goodssales;
  const isSince = momentOf(salesDate) >= since;
  const waits = now.salesStatus !== '' && String(now.salesStatus) === String(order.salesStatus);
  const { logisticsType, logisticsNo, logisticsName, deliveryType, selfDeliveryOperator } = now;
  return {
    has: waits ? false : (String(now.salesStatus) === status && isSince) || null,
    told: {
      salesNo,
      salesDate,
      logisticsType,
      logisticsNo,
      logisticsName,
      deliveryType,
      selfDeliveryOperator,
    },
    list: [
      ['取货状态', stateNames[now.salesStatus] ?? '—'],
      ['办理时间', salesDate || '—'],
      ['导购', now.guideName || '—'],
    ],
  };
}

const nameOf = (name: string, { externalSaleNo, msName }: O2oSalesOrder, more: unknown) =>
  [name, externalSaleNo, msName, more].filter(Boolean).join(' ');

export const handOutOnce: SentOnce<SentHandOut, PickedOnline | boolean> = {
  kind: 'mallHandOut',
  screen: MALL_SCREEN,
  keyOf: ({ order }) => order.salesNo,
  nameOf: ({ name, order, waybill }) =>
    nameOf(name, order, waybill?.no ?? (order.logisticsNo || order.selfDeliveryOperatorInfo)),
  hasRequestId: true,
  send({ order, lines, status, guideId, waybill, atTill }, named) {
    const sent = [asItCame({ ...order, salesStatus: status }), asItCame(lines)] as const;
    return atTill
      ? answerTo([GOODS, 'sumbitOTO', atTill.requestId, ...sent, null], named)
      : answerTo(
          [
            MALL,
            'submitPreSales',
            waybill?.no ?? '',
            waybill?.courier.value ?? '',
            named.submission,
            ...sent,
            guideId,
          ],
          named,
        );
  },
  isWhole: Boolean,
  look: ({ order, status }, trail) => lookAtOrder(order, status, trail),
  finish({ order, lines, atTill }, told) {
    if (atTill) {
      printPickUp({ goodssales: order, goodssalesDetail: lines });
      return;
    }
    const handed = handedOut(order, told);
    printMallSlip(lines, handed, false, (handed.logisticsType && queryCouriers('0', 'true')) || []);
  },
};

export const fetchOnce: SentOnce<SentFetch, boolean> = {
  kind: 'mallFetch',
  screen: MALL_SCREEN,
  keyOf: ({ order }) => order.salesNo,
  nameOf: ({ order, waybill }) => nameOf('取货', order, waybill?.no),
  send: ({ order, guideId, waybill }, named) =>
    answerTo(
      [
        MALL,
        'pickUpGoods',
        waybill?.no ?? '',
        waybill?.courier.value ?? '',
        ownShopId(),
        order.externalSaleNo,
        guideId,
      ],
      named,
    ),
  isWhole: Boolean,
  look({ order }, trail) {
    const seen = lookAtOrder(order, '1', trail);
    return seen && { ...seen, told: undefined };
  },
  // The order had its slip when it was put aside.
  finish() {},
};

/** The order as its slip tells it. */
function handedOut(order: O2oSalesOrder, told: PickedOnline | boolean | null): O2oSalesOrder {
  const { salesNo: pickSalesNo, salesDate: pickDate, ...brought } = (told || {}) as PickedOnline;
  const said = Object.entries({ ...brought, pickSalesNo, pickDate }).filter(([, value]) => value);
  return { ...order, ...Object.fromEntries(said) };
}

/** Whether the shop has to choose the courier; after a refusal the mall does. Null: nobody knows, and nothing goes out. */
export function choosesCourier({ id }: O2oSalesOrder): boolean | null {
  const answer = answerTo([MALL, 'checkSubmitPreSales', id]);
  if (answer.end === 'unknown') warn(refusalIn(answer), { kind: 'error' });
  return answer.end === 'unknown' ? null : answer.end === 'done';
}
