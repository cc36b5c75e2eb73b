/** Which cards are good for a reservation, and for how many days. */
import dayjs from 'dayjs';
import type { ServiceCard, ServicePreserve } from '@/backend/contract/service-cards';
import { dayOf, today } from '@/core/dates';
import { fen, moneyText } from '@/services/money';
import { isOver } from './reservations';

export const isPeriodCard = ({ cardPayType }: Pick<ServiceCard, 'cardPayType'>): boolean =>
  cardPayType !== 'M' && cardPayType !== 'T';

/** How much of a card is held for a customer until she has come, or is no longer expected. */
export const heldFor = (reservation: ServicePreserve | null): number =>
  (reservation?.serviceCardDefId && !isOver(reservation) && reservation.holdingAmount) || 0;

/** Money or uses are held, depending on the card. Where it isn't known, less than the smallest coin must be uses. */
export function heldText(reservation: ServicePreserve, cards: ServiceCard[] = []): string {
  const held = heldFor(reservation);
  if (held === 0) return '';
  const card = cards.find(({ id }) => id === reservation.serviceCardDefId);
  const isUses = card ? card.cardPayType === 'T' : held < fen;
  return isUses ? `${held} 次` : moneyText(held);
}

/** The cards that are good for the reservation; without one all of them. */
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

/** The first and the last day count too. Undefined where one of them is missing. */
export function totalDayMiddle(
  end: string | null | undefined,
  start: string | null | undefined,
): number | undefined {
  if (!end || !start) return undefined;
  const from = [dayOf(start), today()].sort().at(-1);
  return Math.max(0, dayjs(dayOf(end)).diff(from, 'day') + 1);
}
