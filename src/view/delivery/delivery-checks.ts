/** What a delivery must say before it is saved. Each screen names the checks that it makes, in its order. */
import { choosesTime, type Delivery } from './delivery';
import { sendersOf } from './delivery-split';
import { hasKind, type Sender } from './senders';

/** Null: nothing is missing. */
export type DeliveryCheck = (delivery: Delivery) => string | null;

/** The first thing that is missing. */
export function missingIn(delivery: Delivery, checks: readonly DeliveryCheck[]): string | null {
  for (const check of checks) {
    const missing = check(delivery);
    if (missing) return missing;
  }
  return null;
}

export const receiverKnown: DeliveryCheck = ({ receiver }) => {
  if (!receiver.linkPerson) return '请先获取收货人姓名';
  if (!receiver.linkTele) return '请先获取收货人电话';
  return receiver.wholeAdress ? null : '请先获取收货地址';
};

export const hasReceiver = (delivery: Delivery): boolean => receiverKnown(delivery) === null;

const isCourier = ({ deliveryMode }: Sender) => deliveryMode === 'logistics';

export const courierKindTicked: DeliveryCheck = ({ sender, courierKinds }) =>
  isCourier(sender) && !hasKind(courierKinds) ? '请选择快递类型' : null;

export const courierChosen: DeliveryCheck = ({ sender }) =>
  isCourier(sender) && !sender.courier ? '请选择快递公司' : null;

export const senderChosen: DeliveryCheck = ({ sender }) => (sender.deliveryMode ? null : '请先选择配送主体');

export const timeChosen: DeliveryCheck = (delivery) =>
  choosesTime(delivery, delivery.sender) && !delivery.sender.expectationSendTime ? '请先选择送货时间' : null;

/** Goods that were paid before go out by one sender, and nobody pays for it. */
export const missingOfPaidGoods = (delivery: Delivery): string | null =>
  missingIn(delivery, [courierChosen, receiverKnown, senderChosen, timeChosen]);

export const goodsShared: DeliveryCheck = ({ split }) => (split ? null : '请先选择配送主体');

/** Of several senders, those who lack something that they need. `asksKind`: the customer pays for a courier. */
export function lackingSenders(delivery: Delivery, asksKind: boolean): { sender: Sender; text: string }[] {
  const { split } = delivery;
  const checks = [timeChosen, ...(asksKind ? [courierKindTicked] : []), courierChosen];
  return (split ? sendersOf(split) : []).flatMap((sender) => {
    const text = missingIn({ ...delivery, sender }, checks);
    return text ? [{ sender, text }] : [];
  });
}

/** Of several senders each has what he needs, as far as he has anything to bring. */
export const sendersComplete =
  (asksKind: boolean): DeliveryCheck =>
  (delivery) =>
    lackingSenders(delivery, asksKind)
      .map(({ sender, text }) => `${sender.name}:${text}   `)
      .join('') || null;
