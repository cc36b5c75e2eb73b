/** Calls to the store and the payment provider that no failure excuses. */
import { paymentAttempts } from '@/services/payments/payment-attempts';
import type { openCheckout } from '@/view/collect/checkout/checkout-fixture';

type Shop = ReturnType<typeof openCheckout>;

/** What each save of a document was told about its goods, by its request. */
const savedLines = new Map<unknown, string>();

/** A sale that is sent again costs what it did. */
function otherPrices([requestId, , lines]: readonly unknown[]): string[] {
  // Compared as one text, so the order of the lines counts too: five pieces at 39800 give
  // [id,39800,199000].
  const prices = JSON.stringify(
    (JSON.parse(String(lines)) as Record<string, unknown>[]).map(({ id, dealPrice, totalPrice }) => [
      id,
      dealPrice,
      totalPrice,
    ]),
  );
  // The first save under a request id is compared with itself and passes; a later one with the
  // save just before it.
  const before = savedLines.get(requestId) ?? prices;
  savedLines.set(requestId, prices);
  return before === prices ? [] : ['sent again at other prices'];
}

export function wrongCall(shop: Shop, method: string, args: readonly unknown[]): string[] {
  if (method === 'settlementSales') return otherPrices(args);
  const journal = shop.journal() as { salesNo: string; trxId: string }[];
  if (method === 'scanpay') {
    const { reqsn } = JSON.parse(String(args[0]));
    // A refused trade doesn't count, so the same reqsn may be charged again after a refusal, but
    // not in any other state.
    const running = shop.read((db) =>
      db.prepare(`select * from trade where documentNo = ? and state <> 'refused'`).all(reqsn),
    );
    // Either trace will do, a journal line or a payment attempt, as long as its salesNo is the
    // reqsn.
    const isTraced = [...journal, ...paymentAttempts.entries()].some(({ salesNo }) => salesNo === reqsn);
    return [
      ...(running.length > 0 ? ['charged again what is paid, or may still be'] : []),
      ...(isTraced ? [] : ['charged without a trace on the disk']),
    ];
  }
  // Each of these four is false unless the method is its own, so at most one gives a trade id. An
  // empty id ends as false, and the call passes without a look at the journal.
  const booked = method === 'updateSalesPayParam' && String(args[3]);
  const saved = method === 'saveOrder' && JSON.parse(String(args[0])).tradeId;
  const repaid =
    ['repeatSettlementSales', 'repeatSettlementPreSales', 'repeatSettlementService'].includes(method) &&
    String(args[5]);
  const exchanged = method === 'repeatSettlementRefundExchangeSales' && String(args[7]);
  const tradeId = booked || saved || repaid || exchanged;
  return tradeId && !journal.some(({ trxId }) => trxId === tradeId)
    ? ['the store heard of it before it was in the journal']
    : [];
}
