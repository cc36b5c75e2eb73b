/** Which cards are good for a reservation, and for how many days. */
import dayjs from 'dayjs';
import type { ServiceCard, ServicePreserve } from '@/backend/contract/service-cards';
import { dayOf, today } from '@/core/dates';
import { fen, moneyText } from '@/services/money';
import { isOver } from './reservations';

export const isPeriodCard = ({ cardPayType }: Pick<ServiceCard, 'cardPayType'>): boolean =>
  cardPayType !== 'M' && cardPayType !== 'T';

/** Something of a card is held for her until she has come, or comes no more. */
export const heldFor = (reservation: ServicePreserve | null): number =>
  (reservation?.serviceCardDefId && !isOver(reservation) && reservation.holdingAmount) || 0;

/** Money of one card, uses of another. Where the card isn't known, less than the smallest coin is a number of uses. */
export function heldText(reservation: ServicePreserve, cards: ServiceCard[] = []): string {
  const held = heldFor(reservation);
  if (held === 0) return '';
  const card = cards.find(({ id }) => id === reservation.serviceCardDefId);
  const isUses = card ? card.cardPayType === 'T' : held < fen;
  return isUses ? `${held} 次` : moneyText(held);
}

/** Without a reservation all of them. */
export function fittingCards(
  cards: ServiceCard[],
  reservation: ServicePreserve | null,
  day = today(),
): ServiceCard[] {
  if (!reservation) return cards;
  const { serviceCategory, serviceType, serviceCardDefId } = reservation;
  return cards.filter(({ id, cardTypeNo, serviceTypeList, effTime, expireTime }) => {
    const types = serviceTypeList ?? [];
    return (
      Boolean(serviceCategory) &&
      cardTypeNo === serviceCategory &&
      (!serviceType || types.length === 0 || types.some((type) => type.id === serviceType)) &&
      (!serviceCardDefId || id === serviceCardDefId) &&
      dayOf(effTime) <= day &&
      (!expireTime || dayOf(expireTime) >= day)
    );
  });
}

/** Both days count. Nothing where one of them is missing. */
export function totalDayMiddle(
  end: string | null | undefined,
  start: string | null | undefined,
): number | undefined {
  if (!end || !start) return undefined;
  const from = [dayOf(start), today()].sort().at(-1);
  return Math.max(0, dayjs(dayOf(end)).diff(from, 'day') + 1);
}
