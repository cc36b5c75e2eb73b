/*
 * Checks that withSentUnits gives an index to a line that no sender brings, but no units.
 */
import { expect, test } from 'vitest';
import { newDelivery, noTerms } from './delivery';
import type { DeliverableLine } from './delivery-screen';
import { newSplit } from './delivery-split';
import { withSentUnits } from './sent-delivery';

test('each line is known by its goods and place, coupons too, though nobody brings them', () => {
  const lines = ['A7', 'K', 'B7'].map((goodsId) => ({ goodsId, salesNumber: 1 }));
  // Places count over the whole document, so the factor of two yields 0 and 2; K at place 1 finds
  // no row in the split.
  const brought = [lines[0]!, lines[2]!].map((line, at) => ({ ...line, place: at * 2 }) as DeliverableLine);
  const split = newSplit(brought, { stock: null, subjects: [], rule: null, isTaday: '0' });
  const sent = withSentUnits(lines, { ...newDelivery(null, noTerms()), split });
  expect(sent.map(({ deliveryIndex, shopSendNum }) => [deliveryIndex, shopSendNum])).toEqual([
    ['A70', 0],
    ['K1', undefined],
    ['B72', 0],
  ]);
});
