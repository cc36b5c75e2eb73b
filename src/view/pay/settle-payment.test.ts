/*
 * Confirms one payment twice against a road whose single step refuses each time, and counts the
 * distinct request ids that reach it. One id means that the store would take both presses for the
 * same document.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { newPayment } from './new-payment';
import { inLine, type Refusal } from './pay-screen';
import { holderOf } from './sent-document';
import { settlePayment } from './settle-payment';
import { payWay } from './ways/pay-way-fixture';

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
});
afterEach(() => till.close());

const refused = inLine('余额已变动');
/**
 * `unknown` leaves the document locked, so the second press sends that same one again.
 */
const silent: Refusal = { ...inLine('没有应答'), unknown: true };

// A clear refusal empties the holder here, so the second press builds a new document: under a
// fresh id with `changesAccount`, otherwise under the id that the payment already has.
test.each<[string, { changesAccount?: true }, Refusal, number]>([
  ['money for an account, refused: another change', { changesAccount: true }, refused, 2],
  ['money for an account, without an answer: the same change', { changesAccount: true }, silent, 1],
  ['a sale, refused: the same sale', {}, refused, 1],
])('confirmed twice, %s', async (name, kind, end, changes) => {
  const ids = new Set<string>();
  // The case name is the account id: sent documents outlive a dialog in a shared map.
  const pay = newPayment(
    {
      ways: { allowed: () => [payWay('cash')], noneAllowed: null, atOpening: 'cash' },
      settle: { confirm: async () => true, checks: [] },
      ...kind,
      road: [
        {
          run({ requestId }) {
            ids.add(requestId);
            return end;
          },
        },
      ],
      holder: holderOf({ kind: 'recharge', id: name }),
    },
    {
      due: () => ({ exact: 10000, freight: 0, freightDiscount: 0, credit: 0 }),
      member: () => null,
      lines: () => [],
      documentNo: () => '',
    },
    { paid: () => {} },
  )!;
  await settlePayment(pay);
  await settlePayment(pay);
  expect(ids.size).toBe(changes);
});
