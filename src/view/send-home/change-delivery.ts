/** A stored delivery goes another way or to somebody else. Nobody pays for that. */

import { toJson } from '@/backend/contract';
import { MEMBERS, SEND_HOME } from '@/backend/contract/classes';
import type { Receiver } from '@/backend/contract/send-home';
import type { SendHomeBill } from '@/backend/contract/take-out';
import { setting } from '@/core/settings';
import { memberDeliveries, memberOfSale } from '@/view/delivery/address-book';
import { callOf } from '@/view/delivery/changed-once';
import type { rememberedCouriers } from '@/view/delivery/couriers';
import { type Delivery, newDelivery, noTerms, saveSendParams } from '@/view/delivery/delivery';
import { type DeliveryScreen, deliverableLine } from '@/view/delivery/delivery-screen';
import { moreThanBought } from '@/view/delivery/delivery-split';
import { receiverOfBill } from '@/view/delivery/receiver-address';
import { courierKindsOf, deliverySubjects } from '@/view/delivery/senders';
import { senderOfBill } from '@/view/delivery/stored-delivery';
import { tellRefusal } from '@/view/delivery/tell-refusal';
import type { Change } from './delivery-actions';
import type { DeliveryDetail } from './delivery-records';

/**
 * Sums price times quantity over the lines: 20 × 2 and 5 × 1 give 45, and no lines give 0. The
 * screen's amount and the terms asked for in storedDelivery both come from here, so they agree.
 */
const worthOf = ({ lines }: DeliveryDetail) =>
  lines.reduce((sum, { dealPrice, salesNumber }) => sum + dealPrice * salesNumber, 0);

export const storedDeliveryScreen = (
  detail: DeliveryDetail,
  couriers: ReturnType<typeof rememberedCouriers>,
): DeliveryScreen => ({
  // No member is offered here; storedDelivery looks him up by the bill's memberId instead.
  member: () => null,
  lines: () => detail.lines.map(deliverableLine),
  amount: () => worthOf(detail),
  // An argument is ignored: storedDelivery passes '1', but with this screen it too gets the list
  // for '0'.
  couriers: () => couriers('0'),
  stockFor: null,
  presetsWarehouse: () => false,
  tooMany: moreThanBought,
  savesArea: true,
  freight: null,
});

/** The delivery as it stands; or why it can't be changed. That the member may have no deliveries is only told. */
export function storedDelivery(
  { memberId }: SendHomeBill,
  detail: DeliveryDetail,
  screen: DeliveryScreen,
): Delivery | string {
  // A bill without a memberId skips the lookup and goes on with no member. A text from the lookup
  // is the reason against the change and goes back to the caller.
  const found = memberId ? memberOfSale(memberId) : { member: null };
  if (typeof found === 'string') return found;
  const terms = memberDeliveries(memberId, worthOf(detail));
  // Unlike the text above, this one doesn't end it: the cashier is told, and noTerms() stands in
  // for the terms.
  if (typeof terms === 'string') tellRefusal(terms);
  const begun = newDelivery(found.member, typeof terms === 'string' ? noTerms() : terms);
  const { order } = detail;
  if (!order) return begun;
  // The stored way is taken over only while it is still among the subjects offered; otherwise the
  // new delivery's sender stays. The courier kinds below follow whichever sender was chosen.
  const isOffered = deliverySubjects().some(({ value }) => value === order.deliveryMode);
  const sender = isOffered ? senderOfBill(order, screen.couriers('1')) : begun.sender;
  return {
    ...begun,
    receiver: order.wholeAdress ? receiverOfBill(order) : begun.receiver,
    sender,
    courierKinds: courierKindsOf(sender.deliveryMode),
  };
}

/**
 * Turns a receiver's fields into those of the bill. The spellings "Moblie" and "wholeAdress"
 * belong to the contract and must stay.
 */
const shownTo = ({ linkPerson, linkTele, wholeAdress }: Receiver) => ({
  receivePersonName: linkPerson,
  receivePersonMoblie: linkTele,
  wholeAdress,
});

export function otherWay({ sendHomeId: no }: SendHomeBill, delivery: Delivery): Change {
  const { receiver, sender } = delivery;
  const { deliveryMode, expectationSendTime, courier, logisticsBill } = sender;
  const change = {
    sendHomeId: no,
    saveSendParams: saveSendParams(delivery),
    prepareGoods: setting('posPrepareGoods'),
  };
  // There is no question, so makeChange sends this at once.
  return {
    no,
    name: `修改配送 ${sender.name} ${receiver.linkPerson}`,
    call: callOf([SEND_HOME, 'updateDeliveryMode', toJson(change)]),
    after: {
      ...shownTo(receiver),
      deliveryMode,
      sendTimeSlot: expectationSendTime,
      logisticsCompany: courier?.value,
      logisticsBill,
    },
    done: '修改订单配送方式成功！',
  };
}

/**
 * This call names things differently: the bill goes as id, district as area, and wholeAdress as
 * wholeAddress.
 */
export function otherReceiver({ sendHomeId: no }: SendHomeBill, { receiver }: Delivery): Change {
  const { province, city, district: area, detailAddress, wholeAdress: wholeAddress } = receiver;
  const { receivePersonName, receivePersonMoblie } = shownTo(receiver);
  const change = {
    id: no,
    receivePersonName,
    receivePersonMoblie,
    province,
    city,
    area,
    detailAddress,
    wholeAddress,
  };
  // Without a done text, makeChange tells the store's own info or, if that is empty, this name
  // followed by 成功.
  return {
    no,
    name: `更换收货人 ${receivePersonName}`,
    call: callOf([MEMBERS, 'updateSendAddress', toJson(change)]),
    after: shownTo(receiver),
  };
}
