/** Leads from a sale to the cards that it has sold. */
import type { ServiceLine } from '@/backend/contract/service-line';
import { leave, openScreen, takeLeft } from '@/core/screen/navigation';

export interface CardsOfSale {
  mobile: string;
  salesNo: string;
}

/** A single card with a single use: the customer has come for just that. */
export function isForNow(services: readonly ServiceLine[]): boolean {
  const cards = services.filter(({ ticketId }) => !ticketId);
  return (
    cards.length === 1 &&
    cards.every(
      ({ cardPayType, cardNumber, amount = 0, giftAmount = 0 }) =>
        cardPayType === 'T' && cardNumber === 1 && amount + giftAmount === 1,
    )
  );
}

/** Opens the cards of a sale. A single one that can be used is written off at once. */
export function openCardsOfSale({ mobile, salesNo }: CardsOfSale): void {
  leave('settlementAndwriteOffConfig', JSON.stringify({ mobile, salesNo }));
  openScreen('/service/index');
}

/** Null: no sale has led to this screen. */
export function takeCardsOfSale(): CardsOfSale | null {
  const left = takeLeft('settlementAndwriteOffConfig');
  const cards: CardsOfSale | null = left ? JSON.parse(left) : null;
  return cards?.mobile && cards.salesNo ? cards : null;
}
