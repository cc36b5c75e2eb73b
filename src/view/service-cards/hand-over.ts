/** Leads from a sale to the cards that it has sold. */
import { openScreen, takeLeft } from '@/core/screen/navigation';

export interface CardsOfSale {
  mobile: string;
  salesNo: string;
}

const KEY = 'settlementAndwriteOffConfig';

/** A single card that can be used is written off at once. */
export function openCardsOfSale({ mobile, salesNo }: CardsOfSale): void {
  localStorage.setItem(KEY, JSON.stringify({ mobile, salesNo }));
  openScreen('/service/index');
}

/** Null: the screen was opened for itself. */
export function takeCardsOfSale(): CardsOfSale | null {
  const left = takeLeft(KEY);
  const cards: CardsOfSale | null = left ? JSON.parse(left) : null;
  return cards?.mobile && cards.salesNo ? cards : null;
}
