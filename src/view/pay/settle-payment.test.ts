import { afterEach, beforeEach, expect, test } from 'vitest';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { newPayment } from './new-payment';
import { inLine, type Refusal } from './pay-screen';
import { type DocumentHolder, holderOf } from './sent-document';
import { settlePayment } from './settle-payment';
import { payWay } from './ways/pay-way-fixture';

let till: ReturnType<typeof openCheckout>;
beforeEach(() => {
  till = openCheckout();
});
afterEach(() => till.close());

const refused = inLine('余额已变动');
const silent: Refusal = { ...inLine('没有应答'), unknown: true };

test.each([
  ['an account, refused: another change', () => holderOf({ kind: 'recharge', id: 'm1' }), refused, 2],
  [
    'an account, without an answer: the same change',
    () => holderOf({ kind: 'recharge', id: 'm2' }),
    silent,
    1,
  ],
  ['a sale, refused: the same sale', (): DocumentHolder => ({ sent: null }), refused, 1],
])('confirmed twice, %s', async (_, holderFor, end, changes) => {
  const ids = new Set<string>();
  const pay = newPayment(
    {
      ways: { allowed: () => [payWay('cash')], noneAllowed: null, atOpening: 'cash' },
      settle: { confirm: async () => true, checks: [] },
      road: [
        {
          run({ requestId }) {
            ids.add(requestId);
            return end;
          },
        },
      ],
      holder: holderFor(),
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
