/** A finished sale becomes a delivery, and its delivery changes or is given up. Nobody pays for it here. */

import { SEND_HOME } from '@/backend/contract/classes';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type {
  DeliveredLine,
  MemberDeliveries,
  SentLine,
  StoredDelivery,
  TurnedSale,
} from '@/backend/contract/send-home';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { type SentEnd, sendOnce } from '@/services/sent-once';
import { memberDeliveries, memberOfSale } from '@/view/delivery/address-book';
import { callOf, type DeliveryChange, saleDeliveryOnce } from '@/view/delivery/changed-once';
import type { rememberedCouriers } from '@/view/delivery/couriers';
import {
  type Delivery,
  newDelivery,
  noTerms,
  salesDeliveryModeList,
  saveSendParams,
} from '@/view/delivery/delivery';
import { type DeliveryScreen, deliverableLine } from '@/view/delivery/delivery-screen';
import { moreThanBought, moreThanDeliverable, type SendColumn } from '@/view/delivery/delivery-split';
import { withSplit } from '@/view/delivery/open-split';
import { receiverOfBill } from '@/view/delivery/receiver-address';
import { severalSenders } from '@/view/delivery/senders';
import { withSentUnits } from '@/view/delivery/sent-delivery';
import { onlyMembers, senderOfBill, stockUpState } from '@/view/delivery/stored-delivery';
import { unfetched } from '@/view/delivery/unfetched';
import { returnable } from '@/view/returns/return-lines';

/** The couriers are asked for once, whatever their kind. */
export function storedSaleDelivery(
  { goodssales, goodssalesDetail, preSalesOrder }: StoredSaleDetail,
  couriers: ReturnType<typeof rememberedCouriers>,
): DeliveryScreen {
  // Read by the index of the sale's lines below, so it must keep one entry for each line, in the
  // same order.
  const units = unfetched(preSalesOrder, goodssalesDetail);
  return {
    member: () => null,
    lines: () =>
      goodssalesDetail.flatMap((line, place) => {
        // Goods that came back aren't sent. They may be those that the customer had fetched, so the two aren't added up.
        const salesNumber = Math.min(returnable(line), units[place]!);
        // Lines with a ticketId drop out, but the others keep their index among all lines of the
        // sale. openSaleDelivery finds a line's id again by that index, so counting only the lines
        // that remain would give rows the units of other goods.
        return line.ticketId ? [] : deliverableLine({ ...line, salesNumber }, place);
      }),
    amount: () => goodssales.realPay,
    // The kind that a caller passes is dropped: openSaleDelivery asks with '1' and gets the same
    // list as for '0'.
    couriers: () => couriers('0'),
    stockFor: goodssales.salesdepartId ?? '',
    // Holds for a new delivery; openSaleDelivery turns it off in its own copy of the screen.
    presetsWarehouse: () => true,
    sendersDay: '0',
    tooMany: preSalesOrder ? moreThanDeliverable : moreThanBought,
    freight: null,
  };
}

/** What a new delivery of the sale begins with, or why there is none. */
export function newSaleDelivery({ goodssales }: StoredSaleDetail): Delivery | string {
  // The checks go from the sale to the member to the terms, and the first that fails gives its
  // text in place of a delivery. Callers must tell the two apart by typeof before they use the
  // result.
  const { memberId, realPay } = goodssales;
  if (!memberId) return onlyMembers;
  const found = memberOfSale(memberId);
  if (typeof found === 'string') return found;
  const terms = memberDeliveries(memberId, realPay);
  return typeof terms === 'string' ? terms : newDelivery(found.member, terms);
}

interface OpenedDelivery {
  delivery: Delivery;
  /** How far each sender is. */
  status: string;
}

/**
 * The hours that were agreed on. They are enough to look at a delivery, also where the member may have no further
 * delivery.
 */
const agreedHours = (bills: SendGoodsOrder[]): MemberDeliveries => ({
  ...noTerms(),
  msSendGoodsTimesList: bills.flatMap(({ sendTimeSlot }) => sendTimeSlot || []),
});

/** The delivery of a sale as the store has it. */
export function openSaleDelivery(
  detail: StoredSaleDetail,
  screen: DeliveryScreen,
  type: 'edit' | 'show',
): OpenedDelivery | string {
  // Three sources are put together: the terms give a fresh delivery, withSplit gives it rows and
  // senders, and the stored bills then replace receiver, senders and units. Any step that fails
  // returns its text at once, and nothing is sent to change the store.
  const { memberId, salesNo, realPay } = detail.goodssales;
  if (!memberId) return onlyMembers;
  const answer = answerTo([SEND_HOME, 'queryMsSendGoodsOrderInfo', salesNo]);
  if (answer.end !== 'done') return refusalIn(answer);
  // The store answered without an error but has no delivery for this sale number.
  if (!answer.data) return '没有查找到数据';
  const { msMemberDef, msSendGoodsOrderDefList: bills } = answer.data;
  const terms = type === 'show' ? agreedHours(bills) : memberDeliveries(memberId, realPay);
  if (typeof terms === 'string') return terms;
  // The units of the rows come from the store further down, so nothing is to be preset from the
  // warehouse. The caller's screen stays as it was, since only a copy is changed.
  const begun = withSplit(newDelivery(msMemberDef, terms), { ...screen, presetsWarehouse: () => false });
  if (typeof begun === 'string') return begun;
  // One sender for each bill, in the order of the bills; the status text pairs the two by index,
  // so neither may be sorted or filtered alone.
  const senders = bills.map((bill) => senderOfBill(bill, screen.couriers('1')));
  // unitsOf comes after the row in the spread, so the stored numbers win over those that withSplit
  // began with.
  const rows = begun.split!.rows.map((row) => ({
    ...row,
    ...unitsOf(detail.goodssalesDetail[row.place]?.id ?? '', answer.data!),
  }));
  // Without any bill the receiver and the senders of the fresh delivery stay, and the status is an
  // empty text.
  return {
    delivery: {
      ...begun,
      receiver: bills[0] ? receiverOfBill(bills[0]) : begun.receiver,
      split: { ...begun.split!, rows, senders: senders.length > 0 ? senders : begun.split!.senders },
    },
    status: bills
      .map(({ stockUpStatus }, at) => `${senders[at]!.name}：${stockUpState(stockUpStatus)}`)
      .join('　'),
  };
}

function unitsOf(lineId: string, stored: StoredDelivery): Record<SendColumn, number> {
  // The last entry for a line counts and entries aren't added up: 2 followed by 3 gives 3. A line
  // that the list doesn't name gets 0.
  const by = (lines: SentLine[]) =>
    Number(lines.findLast(({ salesDetailId }) => salesDetailId === lineId)?.salesNumber ?? 0);
  return {
    shopSendNum: by(stored.shopSendNumList),
    logisticsSendNum: by(stored.logisticsSendNumList),
    wmsSendNum: by(stored.wmsSendNumList),
  };
}

/**
 * The keys are also the type that turnSale sends to the store. The name goes with the request,
 * done is told to the cashier.
 */
const given = {
  add: { name: '转为送货上门', done: '转为送货上门订单成功！' },
  edit: { name: '修改配送', done: '修改配置信息成功！' },
};

/** What became of it, in words for the cashier. */
export interface Outcome {
  end: SentEnd<unknown>['end'];
  text: string;
}

/**
 * Turning, editing and cancelling all go through here and so share saleDeliveryOnce. Only the end
 * 'done' gets the caller's text; any other end is explained by the info that sendOnce returns.
 */
async function change(changed: DeliveryChange, done: string): Promise<Outcome> {
  const { end, info } = await sendOnce(saleDeliveryOnce, changed);
  return { end, text: end === 'done' ? done : info };
}

/**
 * Sends the sale with its delivery to the store, as a new delivery for 'add' or in place of the
 * present one for 'edit'.
 */
export function turnSale(
  { goodssales, goodssalesDetail }: StoredSaleDetail,
  delivery: Delivery,
  type: 'add' | 'edit',
): Promise<Outcome> {
  const { memberId, guideId, salesNo } = goodssales;
  const { split } = delivery;
  // Without a split the list of modes and specialDeliverGoods are left out altogether. With one,
  // specialDeliverGoods is true as soon as a single row has a wmsSendNum other than its
  // salesNumber: rows of 5 and 2 with 5 and 0 give true, with 5 and 2 false.
  const sale: TurnedSale = {
    memberId,
    guideId,
    salesNo,
    saveSendParams: saveSendParams(delivery),
    coordinationSalesSendFlag: severalSenders(),
    prepareGoods: setting('posPrepareGoods'),
    ...(split && {
      salesDeliveryModeList: salesDeliveryModeList(delivery),
      specialDeliverGoods: split.rows.some((row) => row.wmsSendNum !== row.salesNumber),
    }),
  };
  // Worked out in either case, but sent only with a split; otherwise an empty text takes their
  // place in the call.
  const lines: DeliveredLine[] = withSentUnits(goodssalesDetail, delivery);
  // These three go along as the `after` of the change, under the field names receivePersonName,
  // receivePersonMoblie and wholeAdress.
  const { linkPerson, linkTele, wholeAdress } = delivery.receiver;
  const { name, done } = given[type];
  return change(
    {
      no: salesNo,
      name: `${name} ${linkPerson}`,
      call: callOf([SEND_HOME, 'turnSendHomeBill', asItCame(sale), split ? asItCame(lines) : '', type]),
      after: { receivePersonName: linkPerson, receivePersonMoblie: linkTele, wholeAdress },
      // The sale had a delivery before, perhaps to the same receiver.
      ...(type === 'edit' && { isPartly: true }),
    },
    done,
  );
}

/**
 * Needs only the sale number, and `after` is null because no receiver is expected once the
 * delivery is given up.
 */
export const cancelSaleDelivery = ({ goodssales: { salesNo: no } }: StoredSaleDetail): Promise<Outcome> =>
  change(
    { no, name: '取消送货上门', call: callOf([SEND_HOME, 'cancelSendHomeData', no]), after: null },
    '消送货上门成功！',
  );
