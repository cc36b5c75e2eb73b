// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { storedBefore } from './earlier-payment';
import type { ReadyPayment } from './pay-screen';
import type { SentDocument } from './sent-document';

const paid = (paytype: ReadyPayment['paytype'], receivedMoney = 60000) =>
  ({ paytype, online: ['wxpay'], stillDue: 60000, receivedMoney, returnMemberMoney: 0 }) as ReadyPayment;
const byCard = (card: number, phone: number) =>
  paid({ memberpay: [{ key: '', name: '', useMoney: card }], wxpay: String(phone) });

/**
 * Same ways and same total as `now`, so only the split between card and phone can tell the two
 * apart.
 */
const before = byCard(20000, 40000);
const now = byCard(50000, 10000);
const lines = [
  { payWay: 'memberpay', payMoney: 20000 },
  { payWay: 'wxpay', payMoney: 40000 },
];

// Null is read as no lines: each way then sums to 0, neither payment matches, and the last one
// stands. In the second row the amounts are equal, so the lines aren't even read.
test.each([
  ['keeps a document as it came first', now, lines, before],
  ['has it as it was paid then, as now', byCard(20000, 40000), lines, undefined],
  [
    'takes the new amounts',
    now,
    [
      { ...lines[0], payMoney: 50000 },
      { ...lines[1], payMoney: 10000 },
    ],
    undefined,
  ],
  ['says nothing of amounts', now, null, undefined],
])('paid anew by the same ways, at a store that %s', (_, payment, stored, held) => {
  const till = openCheckout({ queryGoodsSalesAllGoodsSalesPay: () => stored });
  // With ways named here, the pay lines are read only once the ways match and the amounts differ.
  const saved = { salesNo: 'TQ1', salesDate: '', paySeqWay: { 1: 'memberpay', 2: 'wxpay' } };
  const sent = { payment, saved, earlierPayments: [before] } as unknown as SentDocument;
  // `toBe` asks for the very object from `earlierPayments`, not an equal copy.
  expect(storedBefore(sent)).toBe(held);
  till.close();
});
