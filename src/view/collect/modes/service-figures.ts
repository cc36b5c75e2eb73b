/** What the services of a sale cost. A service is made complete when it enters the list; nothing later is missing. */
import type { ServiceLine, ServiceRecord } from '@/backend/contract/service-line';
import { costOf } from '@/services/goods/service-cost';
import type { Money } from '@/services/money';

/** What a promotion gives or has priced costs what the store says. */
const isInPromotion = ({ inPromotion, ispromotion }: Partial<ServiceLine>): boolean =>
  Boolean(inPromotion) || ispromotion === '1';

export const holdsPromotion = (services: readonly ServiceLine[]): boolean => services.some(isInPromotion);

/** The line as its own fields want it: after it has entered the list, and after any change. */
export function settledService(line: ServiceRecord | ServiceLine): ServiceLine {
  const { ticketId, price, cardNumber, discountPrice, transactionPrice }: Partial<ServiceLine> = line;
  const off = Number(discountPrice ?? 0);
  const ownPrice = Math.round(Number(price ?? 0) - off);
  return {
    ...line,
    price: Number(price ?? 0),
    discountPrice: off,
    // A coupon counts once.
    cardNumber: ticketId ? 1 : Math.max(1, Number(cardNumber ?? 1)),
    transactionPrice: isInPromotion(line) ? Number(transactionPrice ?? ownPrice) : ownPrice,
  };
}

/** What takes money off is no service: it isn't counted. */
export const serviceTotals = (
  services: readonly ServiceLine[],
): { totalPrice: Money; totalCount: number } => ({
  totalPrice: services.reduce((sum, line) => sum + costOf(line), 0),
  totalCount: services.reduce(
    (count, { transactionPrice, cardNumber }) => count + (transactionPrice >= 0 ? cardNumber : 0),
    0,
  ),
});
