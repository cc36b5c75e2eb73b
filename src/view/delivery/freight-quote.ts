/** What a delivery costs. A freight belongs to what it was quoted for: nothing is saved with one that doesn't fit. */

import { toJson } from '@/backend/contract';
import { SEND_HOME } from '@/backend/contract/classes';
import type { CourierKind, TakeOutFreightQuote } from '@/backend/contract/send-home';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { coverFreight } from '@/services/coupons/freight-coupons';
import { moneyText, toFen } from '@/services/money';
import { type Delivery, freightOf, saveSendParams } from './delivery';
import { hasReceiver } from './delivery-checks';
import type { DeliveryScreen } from './delivery-screen';
import { allUnits, toTheGram, unitsBy } from './delivery-split';
import { courierKind, hasKind, severalSenders } from './senders';

export interface QuotedFreight extends TakeOutFreightQuote {
  logisticsSendType: CourierKind;
  /** Receiver, sender, kind of courier, units and weight. */
  quotedFor: string;
}

interface Asked {
  units: number;
  kind: CourierKind;
  usesCourier: boolean;
}

function asked({ split, sender, courierKinds }: Delivery, screen: DeliveryScreen): Asked {
  const kind = courierKind(courierKinds);
  if (!severalSenders()) {
    const units = screen
      .lines()
      .reduce((sum, { salesNumber, dealPrice }) => sum + (dealPrice < 0 ? 0 : Math.max(0, salesNumber)), 0);
    return { units: toTheGram(units), kind, usesCourier: sender.deliveryMode === 'logistics' };
  }
  const rows = split?.rows ?? [];
  const usesCourier = unitsBy(rows, 'logisticsSendNum') > 0;
  return { units: allUnits(rows), kind: usesCourier ? kind : '1', usesCourier };
}

function quotedFor(delivery: Delivery, screen: DeliveryScreen): string {
  const { receiver, sender } = delivery;
  const by = severalSenders() ? '' : sender.deliveryMode;
  return JSON.stringify([receiver, by, sender.weight, asked(delivery, screen), screen.amount()]);
}

const freightFits = (delivery: Delivery, screen: DeliveryScreen): boolean =>
  delivery.freight?.quotedFor === quotedFor(delivery, screen);

/** False: too little is known for a quote, such as no address, no kind of courier, or nothing shared out yet. */
function canBeQuoted(delivery: Delivery, screen: DeliveryScreen): boolean {
  const { freight } = screen;
  if (!freight || !hasReceiver(delivery)) return false;
  if (severalSenders() && !freight.atEachStep && !delivery.split) return false;
  const isTyped = hasKind(delivery.courierKinds) || freight.untypedIsCommon;
  return isTyped || !asked(delivery, screen).usesCourier;
}

/** The freight as the store quotes it, or why it doesn't. */
function quote(delivery: Delivery, screen: DeliveryScreen): QuotedFreight | string {
  const { units, kind } = asked(delivery, screen);
  const answer = answerTo([
    SEND_HOME,
    'queryTakeOutFreight',
    screen.amount(),
    toJson(saveSendParams(delivery)),
    units,
    kind === '2',
  ]);
  if (answer.end === 'unknown') return `没有取到运费：${refusalIn(answer)}`;
  if (answer.end === 'refused') return refusalIn(answer);
  if (!answer.data) return '没有查找到数据';
  const freightPrice = toFen(Number(answer.data.freightPrice));
  const fits = quotedFor(delivery, screen);
  return { ...answer.data, freightPrice, logisticsSendType: kind, quotedFor: fits };
}

/**
 * The delivery with the freight that it costs now. `keeps`: its coupons go on covering the new one. A text says why the
 * store refuses; then the caller leaves everything as it was.
 */
export function withFreight(
  delivery: Delivery,
  screen: DeliveryScreen,
  coupons: 'keeps' | 'drops' = 'drops',
): Delivery | string {
  if (!screen.freight) return delivery;
  if (!canBeQuoted(delivery, screen)) return { ...delivery, freight: null, coupons: [] };
  const freight = quote(delivery, screen);
  if (typeof freight === 'string') return freight;
  const kept = coupons === 'keeps' ? delivery.coupons : [];
  return { ...delivery, freight, coupons: coverFreight(freight.freightPrice, kept) };
}

/** The store may refuse a freight because it costs something else by now. So each quote is good for one submission. */
const usedUp = (delivery: Delivery): Delivery => {
  const { freight } = delivery;
  return freight ? { ...delivery, freight: { ...freight, quotedFor: '' } } : delivery;
};

/**
 * The delivery as it may be saved, or why the store doesn't quote it. `told`: what the cashier has to read first,
 * because he has seen another freight.
 */
export function quotedNow(
  delivery: Delivery,
  screen: DeliveryScreen,
): { delivery: Delivery; told: string | null } | string {
  const quoted = freightFits(delivery, screen) ? delivery : withFreight(delivery, screen, 'keeps');
  if (typeof quoted === 'string') return quoted;
  const told = otherFreight(delivery, quoted);
  return { delivery: told === null ? usedUp(quoted) : quoted, told };
}

/** Another freight than the cashier has seen waits for another press. Null: it is the same. */
export function otherFreight(seen: Delivery, now: Delivery): string | null {
  const { freight } = freightOf(now);
  return freight === freightOf(seen).freight ? null : `运费变为${moneyText(freight)}元，请核对后再次确认`;
}
