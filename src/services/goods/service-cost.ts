import type { ServiceLine } from '@/backend/contract/service-line';
import type { Money } from '../money';

export const costOf = ({ transactionPrice, cardNumber }: ServiceLine): Money =>
  Math.round(transactionPrice * cardNumber);

/** By category: some of a member's books pay only for certain ones. */
export function costByCategory(services: readonly ServiceLine[]): Record<string, Money> {
  const bought: Record<string, Money> = {};
  for (const line of services)
    if (line.cardTypeNo) bought[line.cardTypeNo] = (bought[line.cardTypeNo] ?? 0) + costOf(line);
  return bought;
}
