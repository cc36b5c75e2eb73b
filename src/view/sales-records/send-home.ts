/** A finished sale becomes a delivery, and its delivery changes or is given up. Nobody pays for it here. */
import { toJson } from '@/backend/contract';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type {
  DeliveredLine,
  MemberDeliveries,
  SentLine,
  StoredDelivery,
  TurnedSale,
} from '@/backend/contract/send-home';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { memberDeliveries, memberOfSale } from '@/view/delivery/address-book';
import type { rememberedCouriers } from '@/view/delivery/couriers';
import {
  type Delivery,
  newDelivery,
  noTerms,
  salesDeliveryModeList,
  saveSendParams,
} from '@/view/delivery/delivery';
import { type DeliveryScreen, deliverableLine } from '@/view/delivery/delivery-screen';
import { moreThanBought, type SendColumn } from '@/view/delivery/delivery-split';
import { withSplit } from '@/view/delivery/open-split';
import { receiverOfBill } from '@/view/delivery/receiver-address';
import { severalSenders } from '@/view/delivery/senders';
import { withSentUnits } from '@/view/delivery/sent-delivery';
import {
  type Outcome,
  onlyMembers,
  outcomeOf,
  SEND_HOME,
  senderOfBill,
  stockUpState,
} from '@/view/delivery/stored-delivery';
import { returnable } from '@/view/returns/return-lines';

/** The couriers are asked for once, whatever their kind. */
export function storedSaleDelivery(
  { goodssales, goodssalesDetail }: StoredSaleDetail,
  couriers: ReturnType<typeof rememberedCouriers>,
): DeliveryScreen {
  return {
    member: () => null,
    lines: () =>
      goodssalesDetail.flatMap((line, place) =>
        // What came back isn't sent any more.
        line.ticketId ? [] : deliverableLine({ ...line, salesNumber: returnable(line) }, place),
      ),
    amount: () => goodssales.realPay,
    couriers: () => couriers('0'),
    stockFor: goodssales.salesdepartId ?? '',
    presetsWarehouse: () => true,
    tooMany: moreThanBought,
    freight: null,
  };
}

/** What a new delivery of the sale begins with, or why there is none. */
export function newSaleDelivery({ goodssales }: StoredSaleDetail): Delivery | string {
  const { memberId, realPay } = goodssales;
  if (!memberId) return onlyMembers;
  const found = memberOfSale(memberId);
  if (typeof found === 'string') return found;
  const terms = memberDeliveries(memberId, realPay);
  return typeof terms === 'string' ? terms : newDelivery(found.member, terms);
}

export interface OpenedDelivery {
  delivery: Delivery;
  /** How far each sender is. */
  status: string;
}

/** The hours that were agreed on. Whoever only looks needs no others, also when his next delivery would be refused. */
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
  const { memberId, salesNo, realPay } = detail.goodssales;
  if (!memberId) return onlyMembers;
  const answer = answerTo([SEND_HOME, 'queryMsSendGoodsOrderInfo', salesNo]);
  if (answer.end !== 'done') return refusalIn(answer);
  if (!answer.data) return '没有查找到数据';
  const { msMemberDef, msSendGoodsOrderDefList: bills } = answer.data;
  const terms = type === 'show' ? agreedHours(bills) : memberDeliveries(memberId, realPay);
  if (typeof terms === 'string') return terms;
  const begun = withSplit(newDelivery(msMemberDef, terms), { ...screen, presetsWarehouse: () => false });
  if (typeof begun === 'string') return begun;
  const senders = bills.map((bill) => senderOfBill(bill, screen.couriers('1')));
  const rows = begun.split!.rows.map((row) => ({
    ...row,
    ...unitsOf(detail.goodssalesDetail[row.place]?.id ?? '', answer.data!),
  }));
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
  const by = (lines: SentLine[]) =>
    Number(lines.findLast(({ salesDetailId }) => salesDetailId === lineId)?.salesNumber ?? 0);
  return {
    shopSendNum: by(stored.shopSendNumList),
    logisticsSendNum: by(stored.logisticsSendNumList),
    wmsSendNum: by(stored.wmsSendNumList),
  };
}

export function turnSale(
  { goodssales, goodssalesDetail }: StoredSaleDetail,
  delivery: Delivery,
  type: 'add' | 'edit',
): Outcome {
  const { memberId, guideId, salesNo } = goodssales;
  const { split } = delivery;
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
  const lines: DeliveredLine[] = withSentUnits(goodssalesDetail, delivery);
  const answer = answerTo([SEND_HOME, 'turnSendHomeBill', toJson(sale), split ? toJson(lines) : '', type]);
  return outcomeOf(answer, {
    done: type === 'add' ? '转为送货上门订单成功！' : '修改配置信息成功！',
    unknown: '没有收到门店系统的答复，配送信息可能已经保存，请在列表中核对。',
  });
}

export const cancelSaleDelivery = ({ goodssales: { salesNo } }: StoredSaleDetail): Outcome =>
  outcomeOf(answerTo([SEND_HOME, 'cancelSendHomeData', salesNo]), {
    done: '消送货上门成功！',
    unknown: '没有收到门店系统的答复，送货上门可能已经取消，请在列表中核对。',
  });
