/** The member's address book, and whether he may have goods sent home at all. */

import { toJson } from '@/backend/contract';
import { MEMBERS, SEND_HOME } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { MemberDeliveries, Receiver } from '@/backend/contract/send-home';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { type Money, yuan } from '@/services/money';
import { type Delivery, noTerms, saveSendParams } from './delivery';
import { courierKindTicked } from './delivery-checks';
import type { DeliveryScreen } from './delivery-screen';
import { withFreight } from './freight-quote';
import { severalSenders } from './senders';

/** The member of finished sales; the cashier screen's isn't touched. Null for a customer whom nobody knows. */
export function memberOfSale(memberId: string): { member: Member | null } | string {
  const answer = answerTo([SEND_HOME, 'queryMemberByid', memberId]);
  return answer.end === 'done' ? { member: answer.data } : refusalIn(answer);
}

/** The store wants the amount in yuan, whatever the till's money scale. */
const askForTerms = (memberId: string, amount: Money) =>
  answerTo([MEMBERS, 'queryMsOfftenUseAddress', memberId, String(amount / yuan)]);

const refusalText = (info: string) => info || '该会员不能送货上门';

/** Why the member can't have a delivery, or the store's terms for one. */
export function memberDeliveries(memberId: string, amount: Money): MemberDeliveries | string {
  if (!memberId) return noTerms();
  const answer = askForTerms(memberId, amount);
  if (answer.end === 'unknown') return '门店系统没有回应，暂时不能送货上门';
  return answer.end === 'done' && answer.data?.isSendHomeFlag ? answer.data : refusalText(answer.info);
}

/** Goods that were paid for before go out also while nobody can say whether their customer may have them sent. */
export function deliveriesOfPaidGoods(memberId: string, amount: Money): MemberDeliveries | string {
  const answer = askForTerms(memberId, amount);
  if (answer.end !== 'done' || !answer.data) return noTerms();
  return answer.data.isSendHomeFlag ? answer.data : refusalText(answer.info);
}

/** Null when the receiver stands in the address book; otherwise why not. */
export function saveAddress(delivery: Delivery, { savesArea }: DeliveryScreen): string | null {
  const sent = saveSendParams(delivery);
  const address = savesArea ? { ...sent, area: sent.district } : sent;
  const answer = answerTo([MEMBERS, 'saveSendAddress', toJson(address)]);
  if (answer.end === 'done') return null;
  return answer.end === 'refused' ? answer.info || '地址没有保存' : '门店系统没有回应，地址可能没有保存';
}

/**
 * The delivery with another receiver and his freight; or why he can't have it. What several senders share is quoted
 * once they have agreed, so there only the receiver changes. `typed`: an address that stands in no book is lost while
 * it can't be quoted.
 */
export function withReceiver(
  delivery: Delivery,
  screen: DeliveryScreen,
  receiver: Receiver,
  typed: boolean,
): Delivery | string {
  const next = { ...delivery, receiver };
  if (severalSenders() && !screen.freight?.atEachStep) return next;
  const waits = typed && screen.freight && !screen.freight.untypedIsCommon && courierKindTicked(next);
  return waits || withFreight(next, screen);
}
