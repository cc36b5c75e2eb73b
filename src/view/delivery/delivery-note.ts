/** What a receipt says of goods that are sent home. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import { answerTo } from '@/core/calls/backend';
import type { PrintData } from '@/printing/content/print-data';
import { type Delivery, saveSendParams } from './delivery';

/** Only the shop itself comes at an hour that was agreed on; the store knows on which day. */
function sendHomeTime(delivery: Delivery): string {
  const { split, sender } = delivery;
  if (split || sender.deliveryMode !== 'shop' || !sender.expectationSendTime) return '';
  const call = [GOODS, 'querySendTime', toJson(saveSendParams(delivery))] as const;
  const answer = answerTo(call);
  return (answer.end === 'done' && answer.data?.sendHomeTime) || '';
}

export const deliveryNote = (delivery: Delivery): PrintData => ({
  sendHomeTime: sendHomeTime(delivery),
  receivePersonName: delivery.receiver.linkPerson,
  receivePersonMoblie: delivery.receiver.linkTele,
  wholeAdress: delivery.receiver.wholeAdress,
});
