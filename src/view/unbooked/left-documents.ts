/**
 * Documents that the store has and nobody has paid: the till has died over them, or the cashier has left them. Each is
 * named until somebody has seen to it.
 */

import dayjs from 'dayjs';
import { reactive } from 'vue';
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { answerLater } from '@/core/calls/backend';
import { datafomat, dayOf, today } from '@/core/dates';
import { paidAhead, paidFor } from '@/services/goods/goods-cost';
import type { Money } from '@/services/money';
import type { DocumentKind } from '@/services/payments/document-kinds';
import { endedInRecords } from '@/view/pay/sent-document';
import { isReturn } from '@/view/slips/stored-receipt';
import { paidInPlaceOf, salesAround } from '@/view/stored-sales/alike-sales';
import { tillDocuments } from '@/view/stored-sales/till-documents';
import { unbookedPayments } from './unbooked-payments';

interface LeftDocument {
  kind: DocumentKind;
  no: string;
  date: string;
  money: Money;
  told: string;
  /** Goods came back, and their customer is still to get his money. */
  paysBack?: true;
}

export const leftDocuments = reactive<LeftDocument[]>([]);

/** For a document whose records can't be asked for what is open: the till keeps it in mind itself. */
export function keepInMind(document: LeftDocument): void {
  leftDocuments.push(document);
}

function keep(stays: (document: LeftDocument) => boolean): void {
  leftDocuments.splice(0, leftDocuments.length, ...leftDocuments.filter(stays));
}

/** The store knows which sales are open; `atHand` is being paid. What a phone may have paid is named elsewhere. */
export async function findLeftDocuments(atHand = ''): Promise<void> {
  const isNamed = (no: string) => no === atHand || unbookedPayments.some(({ salesNo }) => salesNo === no);
  const sales: LeftDocument[] = [];
  for (const sale of (await salesAround(undefined, false)) ?? [])
    if (!isNamed(sale.salesNo) && !isSelfPaid(sale)) sales.push(await leftSale(sale));
  const returns = await leftReturns();
  const over = new Set<string>();
  for (const { kind, no } of leftDocuments) if (kind !== 'sale' && (await isOver(no))) over.add(no);
  keep(({ kind, no }) => kind !== 'sale' && !over.has(no));
  leftDocuments.push(...sales, ...returns);
}

/** A provider may take days over a refund. */
const refundDays = 7;

async function leftReturns(): Promise<LeftDocument[]> {
  const since = dayOf(dayjs().subtract(refundDays, 'day'));
  const answer = await answerLater(tillDocuments(since, today(), false));
  const open = (answer.end === 'done' && answer.data?.goodssales) || [];
  return open.filter(isReturn).map(({ salesNo: no, salesDate: date, receivedMoney }) => ({
    kind: 'sale',
    no,
    date,
    money: Math.abs(receivedMoney),
    told: '请继续完成退款',
    paysBack: true,
  }));
}

/** The customer pays such a sale himself, when he likes. */
const isSelfPaid = ({ exField18 }: GoodsSales): boolean => exField18 === 'selfPayGoodsSales';

async function leftSale(sale: GoodsSales): Promise<LeftDocument> {
  const paid = await paidInPlaceOf(sale);
  const told = paid
    ? `同样的商品已由${datafomat(paid.salesDate, 'HH:mm')}的销售单${paid.salesNo}收款，请核对后取消`
    : '请继续收款或取消';
  return {
    kind: 'sale',
    no: sale.salesNo,
    date: sale.salesDate,
    money: paidFor(sale) - paidAhead(sale),
    told,
  };
}

async function isOver(no: string): Promise<boolean> {
  if (endedInRecords.has(no)) return true;
  const paid = await answerLater([GOODS, 'checkGoodsSalesPaySuccess', no]);
  return paid.end === 'done';
}
