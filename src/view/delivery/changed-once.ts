/**
 * Changes of a stored delivery, each made once. Nobody pays for them, and the delivery itself shows whether they were
 * made.
 */

import type { ClassName, MethodName } from '@/backend/contract';
import { GOODS, SEND_HOME } from '@/backend/contract/classes';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { ownShopId } from '@/core/application';
import { answerTo, type BackendCall } from '@/core/calls/backend';
import type { PlainCall } from '@/core/calls/bridge';
import { today } from '@/core/dates';
import type { SentOnce } from '@/services/sent-once';
import { stockUpState } from './stored-delivery';

type Shown = Partial<SendGoodsOrder & Pick<GoodsTakeOut, 'status'>>;

export interface DeliveryChange {
  /** Of the delivery, its bill or its sale. */
  no: string;
  /** What the cashier calls it. */
  name: string;
  call: PlainCall;
  /** What the store shows after the change. Null: no delivery any more. */
  after: Shown | null;
  /** What the store doesn't show any more after it. */
  before?: Shown;
  /** The store may show the same without this change: somebody has to compare the rest. */
  isPartly?: true;
  /** When the bill was made. */
  day?: string;
}

/** A call as it waits for its answer, also on the disk. */
export const callOf = <C extends ClassName, M extends MethodName<C>>(call: BackendCall<C, M>): PlainCall =>
  call as unknown as PlainCall;

const isShown = (now: Shown, wanted: Shown): boolean =>
  (Object.keys(wanted) as (keyof Shown)[]).every((field) => (now[field] ?? '') === (wanted[field] ?? ''));

function hasChanged(now: Shown | null, { after, before }: DeliveryChange): boolean {
  if (!after || !now) return after === now;
  return isShown(now, after) && !(before && isShown(now, before));
}

const facts = (now: Shown | null): [string, string][] => {
  if (!now) return [['送货上门', '没有']];
  const {
    receivePersonName = '',
    wholeAdress = '',
    sendTiemTotal,
    logisticsBill,
    stockUpStatus,
    status,
  } = now;
  const all: [string, string | undefined][] = [
    ['收货人', `${receivePersonName} ${wholeAdress}`.trim()],
    ['送货时间', sendTiemTotal],
    ['快递单号', logisticsBill],
    ['备货', stockUpStatus && stockUpState(stockUpStatus)],
    ['状态', status === 'cancel' ? '已取消' : ''],
  ];
  return all.flatMap(([name, text]) => (text ? [[name, text]] : []));
};

/** `shown` is undefined where the store doesn't tell. */
const changedOnce = (
  kind: string,
  screen: string,
  shown: (change: DeliveryChange) => Shown | null | undefined,
): SentOnce<DeliveryChange> => ({
  kind,
  screen,
  keyOf: ({ no }) => no,
  nameOf: ({ name, no }) => `${name} ${no}`,
  thingOf: ({ call }) => JSON.stringify(call),
  send: ({ call }, named) => answerTo(call as unknown as BackendCall<ClassName, never>, named),
  look(change) {
    const now = shown(change);
    if (now === undefined) return null;
    const isDone = hasChanged(now, change);
    return { has: isDone && change.isPartly ? null : isDone, list: facts(now) };
  },
  finish() {},
});

/** What one sender brings. */
export const deliveryOnce = changedOnce('delivery', '/pay/sale-sendhome', ({ no }) => {
  const answer = answerTo([SEND_HOME, 'querySendGoodsOrderInfoBySendDefId', no]);
  return answer.end === 'done' ? (answer.data?.msSendGoodsOrderDef ?? null) : undefined;
});

/** All that is brought of a sale. */
export const saleDeliveryOnce = changedOnce('saleDelivery', '/pay/sale-data', ({ no }) => {
  const answer = answerTo([GOODS, 'queryGoodsSalesDetailBySalesNo', true, no, '', '']);
  return answer.end === 'done' && answer.data ? (answer.data.salesHomeInfo ?? null) : undefined;
});

/** A delivery with its bill. */
export const billOnce = changedOnce('deliveryBill', '/pay/takeout-sendhome', ({ no, day }) =>
  billNow(no, day),
);

/** A bill of that day, as the store has it. */
export function billNow(no: string, day = today()): GoodsTakeOut | undefined {
  const answer = answerTo([
    SEND_HOME,
    'queryTakeOutList',
    ownShopId(),
    no,
    null,
    '',
    '',
    day,
    today(),
    0,
    100,
  ]);
  return answer.end === 'done' ? answer.data?.goodsTakeOutList.find(({ id }) => id === no) : undefined;
}
