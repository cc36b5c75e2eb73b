/** Looks in the store's records for a refund that it was sent and didn't answer. */
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { answerTo } from '@/core/calls/backend';
import { dayOf, momentOf, shortMomentOf, today } from '@/core/dates';
import { fen, moneyText } from '@/services/money';
import type { Seen, Trail } from '@/services/sent-once';
import { filedAs } from '@/view/pay/later/filed-document';
import { isReturn } from '@/view/slips/stored-receipt';
import { tillDocuments } from '@/view/stored-sales/till-documents';
import type { SentRefund } from './refund';
import { refundedMoney } from './refund-request';

const timeOf = ({ salesDate }: GoodsSales): string => momentOf(salesDate);

/** Looks among finished and unfinished returns. Only a record that names the sale is surely this return. */
export function returnFiled(
  { payment }: SentRefund,
  { since, others }: Trail,
): Seen<SettlementResult> | null {
  const soldAs = payment.refund.sale?.salesNo ?? '';
  const money = refundedMoney(payment).receivedMoney;
  const made: GoodsSales[] = [];
  for (const finished of [true, false]) {
    const answer = answerTo(tillDocuments(dayOf(since), today(), finished));
    if (answer.end !== 'done') return null;
    made.push(...(answer.data?.goodssales ?? []));
  }
  // A record without a date may be of any time.
  const recent = made.filter((each) => isReturn(each) && (timeOf(each) || since) >= since);
  const alike = recent.filter(
    ({ salesNo, oriSalesNo, receivedMoney }) =>
      !others.includes(salesNo) &&
      Math.abs(Math.abs(receivedMoney) - Math.abs(money)) < fen &&
      (!oriSalesNo || oriSalesNo === soldAs),
  );
  const own = alike.find((each) => each.oriSalesNo && timeOf(each));
  const list = recent.map((each): [string, string] => [
    `${shortMomentOf(each.salesDate)} ${each.salesNo}`,
    `${moneyText(Math.abs(each.receivedMoney))} ${each.oriSalesNo ?? ''}`,
  ]);
  const filed = own && filedAs(own.salesNo, own.salesDate);
  return { ...(filed ?? { has: alike.length > 0 ? null : false }), list };
}
