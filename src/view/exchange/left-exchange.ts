/**
 * Goods came back for others, and the store hasn't said whether it has the exchange. Until that is known the same goods
 * don't come back once more, neither for money nor for others.
 */
import type { RefundExchangeRecord } from '@/backend/contract/goods-sales-refund-exchange-utils';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { answerTo } from '@/core/calls/backend';
import { dayOf, momentOf, shortMomentOf, today } from '@/core/dates';
import { writeGrants } from '@/global/grant-records';
import { fen, type Money, moneyText } from '@/services/money';
import { documentKinds } from '@/services/payments/document-kinds';
import type { Seen, SentOnce, Trail } from '@/services/sent-once';
import type { NamedPayment } from '@/view/pay/named-payment';
import { finishFoundSale } from '@/view/slips/found-sale';
import { billRecords, billsCall, newBillFilter } from './exchange-bill';
import { printBill } from './exchange-slip';

interface SentExchange {
  /** The sale whose goods came back. */
  oriSalesNo: string;
  /** What the new goods cost. */
  money: Money;
  paid: NamedPayment;
  memberName: string;
  /** The rights that were lent for it. */
  grants: GrantPermissionRecord[];
}

/** A bill is surely this exchange only if it names the old sale. */
function exchangeFiled(
  { oriSalesNo, money }: SentExchange,
  { since, others }: Trail,
): Seen<RefundExchangeRecord> | null {
  const made: RefundExchangeRecord[] = [];
  for (const finished of [true, false]) {
    const days = { begin: dayOf(since), end: today() };
    const answer = answerTo(billsCall({ ...newBillFilter(), ...days, oriSalesNo, finished }));
    if (answer.end !== 'done') return null;
    made.push(...(answer.data?.goodsSalesList ?? []));
  }
  // A bill without a date may be of any time.
  const recent = made.filter(
    (bill) =>
      !others.includes(bill.goodsSalesId) &&
      (!bill.oriSalesNo || bill.oriSalesNo === oriSalesNo) &&
      (momentOf(bill.exchangeDate) || since) >= since,
  );
  if (recent.length === 0) return { has: false };
  const [own, ...more] = recent.filter(
    (bill) => bill.oriSalesNo && bill.exchangeDate && Math.abs(bill.salesAmount - money) < fen,
  );
  if (own && more.length === 0) return { has: true, record: own.goodsSalesId, told: own };
  const list = recent.map((bill): [string, string] => [
    `${shortMomentOf(bill.exchangeDate)} ${bill.exchangeNo}`,
    moneyText(bill.salesAmount),
  ]);
  return { has: null, list };
}

export const exchangeOnce: SentOnce<SentExchange, RefundExchangeRecord> = {
  kind: 'exchange',
  screen: '/collect/index',
  keyOf: ({ oriSalesNo }) => oriSalesNo,
  nameOf: ({ oriSalesNo, paid, memberName }) =>
    [documentKinds.exchange.name, oriSalesNo, paid.text, memberName].filter(Boolean).join(' '),
  // An exchange is never sent again, only looked for: its new goods may have been sold otherwise since.
  send: () => ({ end: 'unknown' }),
  look: exchangeFiled,
  finish({ paid, grants }, record) {
    if (!record) return;
    writeGrants('exchange', record.goodsSalesId, grants);
    if (!paid.isPaidLater) printFound(record);
  },
  toDo: ({ paid }) => paid.toDo,
  taken: ({ paid }) => paid.taken ?? '',
};

async function printFound(record: RefundExchangeRecord): Promise<void> {
  const bill = await billRecords.detail(record);
  if (bill) await finishFoundSale(bill.sale, () => printBill(bill, false));
}
