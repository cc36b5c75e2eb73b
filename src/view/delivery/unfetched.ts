/** What the customer of a pre-sale order has fetched before isn't brought to him once more. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { fillPickAndDepositNumber, type PickedOrder } from '@/view/slips/picked-and-deposited';
import { toTheGram } from './delivery-split';

/** Units that the customer doesn't have yet, line by line. What the lines say of that may be older than the order. */
export function unfetched(order: PickedOrder | null | undefined, lines: SalesGoodsLine[]): number[] {
  const sold = lines.map((line) => ({ ...line, pickNumber: undefined }));
  return fillPickAndDepositNumber(order ?? {}, sold, []).map(({ salesNumber, pickNumber }) =>
    toTheGram(salesNumber - pickNumber),
  );
}
