/**
 * A phone's payment leaves a trace with the provider; cash and a member's account leave none. So such a sale stands on the
 * disk while the store saves it: a till that dies meanwhile names it afterwards, and nobody pays for the same goods twice.
 */
import { GOODS } from '@/backend/contract/classes';
import type { SettlementResult } from '@/backend/contract/settlement';
import { ownShopId } from '@/core/application';
import { answerLater, answerTo } from '@/core/calls/backend';
import { dayOf, momentOf, shortMomentOf, today } from '@/core/dates';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import { fen, type Money, moneyText } from '@/services/money';
import { type DocumentKind, documentKinds, recordsName } from '@/services/payments/document-kinds';
import {
  forgetAside,
  keepAside,
  leaveOpen,
  type Seen,
  type SentOnce,
  type Trail,
  unansweredOf,
} from '@/services/sent-once';
import { cardRecords } from '@/view/card-orders/card-records';
import { billRecords, newBillFilter } from '@/view/exchange/exchange-bill';
import { waysText } from '@/view/pay/earlier-payment';
import { phonePart } from '@/view/pay/online/charge';
import type { PayStep } from '@/view/pay/pay-screen';
import { newFilter, orderRecords } from '@/view/pre-sales/order-records';
import type { Answered } from '@/view/records/record-list';
import { newServiceFilter, serviceRecords } from '@/view/service-sales/service-records';
import { finishFoundSale } from '@/view/slips/found-sale';
import { isReturn } from '@/view/slips/stored-receipt';
import { tillDocuments } from '@/view/stored-sales/till-documents';
import { stillOwed } from '../saving/last-order';
import { kindOf } from '../saving/pay-sale-online';
import type { SaleStage } from '../saving/sale-stage';

interface SentSale {
  requestId: string;
  kind: DocumentKind;
  ways: string;
  money: Money;
  memberId: string;
  memberName: string;
  /** When the sale before it was saved, by the store's clock; empty where nobody knows. */
  after: string;
}

interface FiledSale {
  no: string;
  date?: string;
  memberId?: string;
  /** Not every list tells what a sale came to. */
  money?: Money;
}

type Days = Record<'begin' | 'end', string>;

const listed = <Row>(rows: Answered<Row[]>, read: (row: Row) => FiledSale): FiledSale[] | null =>
  rows === null || rows instanceof Promise ? null : rows.map(read);

type Sold = { salesDate?: string; memberId?: string; realPay?: Money };
const sold = (no: string, { salesDate, memberId, realPay }: Sold): FiledSale => ({
  no,
  date: salesDate,
  memberId,
  money: realPay,
});

const ordersOf = (model: keyof typeof preSaleModels) => (days: Days) =>
  listed(orderRecords(preSaleModels[model], newFilter()).query({ ...newFilter(), ...days }), (order) =>
    sold(order.id, order),
  );

/** What was sold and paid, by the kind of its records. */
const paidSales: Partial<Record<DocumentKind, (days: Days) => FiledSale[] | null>> = {
  sale({ begin, end }) {
    const answer = answerTo(tillDocuments(begin, end));
    if (answer.end !== 'done') return null;
    const sales = (answer.data?.goodssales ?? []).filter((row) => !isReturn(row));
    return sales.map((sale) => sold(sale.salesNo, sale));
  },
  service: (days) =>
    listed(serviceRecords.query({ ...newServiceFilter(), ...days, payStatus: '1' }), (sale) =>
      sold(sale.serviceSalesNo, sale),
    ),
  card: (days) =>
    listed(
      cardRecords.query({ text: '', member: '', cardNumbers: '', thisTill: true, finished: true, ...days }),
      (sale) => sold(sale.salesNo, sale),
    ),
  exchange: (days) =>
    listed(
      billRecords.query({ ...newBillFilter(), ...days }),
      ({ exchangeNo, exchangeDate: salesDate, memberId, salesAmount: realPay }) =>
        sold(exchangeNo, { salesDate, memberId, realPay }),
    ),
  preActivity: ordersOf('pre_activity'),
  preGoods: ordersOf('pre_goods'),
};

/**
 * The only one since the sale before, of the same member and amount, is surely it. Whatever else was saved since then the
 * cashier reads himself.
 */
function saleFiled(sent: SentSale, { since, others }: Trail): Seen<SettlementResult> | null {
  const after = sent.after ? momentOf(sent.after) : since;
  const found = paidSales[sent.kind]?.({ begin: dayOf(after), end: today() });
  if (!found) return null;
  const newer = found.filter(({ no, date }) => !others.includes(no) && (!date || momentOf(date) > after));
  const [own, ...more] = newer;
  if (!own) return { has: false };
  const list = newer.map(({ no, date, money }): [string, string] => [
    `${shortMomentOf(date)} ${no}`,
    money === undefined ? '' : moneyText(money),
  ]);
  const { no, date, memberId = '', money = Number.NaN } = own;
  const isAlike = memberId === sent.memberId && Math.abs(money - sent.money) < fen;
  // Where no sale before is known, only a member's own can't be anybody's.
  const isSurelyIt = more.length === 0 && date && isAlike && (sent.after || sent.memberId);
  if (!isSurelyIt) return { has: null, list };
  return { has: true, record: no, told: { salesNo: no, salesDate: date, paySeqWay: {} } };
}

export const saleOnce: SentOnce<SentSale, SettlementResult> = {
  kind: 'sale',
  screen: '/collect/index',
  keyOf: ({ requestId }) => requestId,
  nameOf: ({ kind, ways, money, memberName }) =>
    [documentKinds[kind].name, ways, moneyText(money), memberName].filter(Boolean).join(' '),
  // Its goods may have been sold anew since: it is only looked for.
  send: () => ({ end: 'unknown' }),
  look: saleFiled,
  finish({ kind }, saved) {
    if (kind === 'sale' && saved) printFound(saved.salesNo);
  },
  toDo: ({ kind }) => `请勿重复收款。${kind === 'sale' ? '' : `小票请在${recordsName(kind)}中重打印。`}`,
};

async function printFound(salesNo: string): Promise<void> {
  const sale = await answerLater([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, ownShopId(), '']);
  if (sale.end === 'done' && sale.data) await finishFoundSale(sale.data);
}

/** When the last sale that this till knows of was saved, by the store's clock. */
let lastSaved = '';
export function noteSaved(salesDate: string): void {
  lastSaved = salesDate;
}

/** The sale at hand, as it stands on the disk. */
let kept: ReturnType<typeof submitted> = null;

/** Null: its customer pays by phone, or later, and then it is named elsewhere. */
function submitted(stage: SaleStage) {
  const { document, sale } = stage;
  const { payment, requestId } = document;
  if (phonePart(payment) || stillOwed(stage) !== undefined) return null;
  const { id: memberId = '', name: memberName = '' } = payment.member ?? {};
  const sent: SentSale = {
    requestId,
    kind: kindOf(sale),
    ways: waysText(payment),
    money: payment.total + sale.storedValue.totalGoodsMoney,
    memberId,
    memberName,
    // Sent again, it may be the last one itself by now.
    after: kept?.submission === requestId ? kept.sent.after : lastSaved,
  };
  return {
    name: saleOnce.nameOf(sent),
    date: payment.date,
    submission: requestId,
    sent,
    others: [] as string[],
    silentSince: payment.date,
    told: '可能已经保存',
  };
}

/** On the disk before the store is told. */
export const keepUntilSaved = (stage: SaleStage): PayStep => ({
  run({ isStored }) {
    const begun = isStored ? null : submitted(stage);
    if (begun) {
      kept = begun;
      keepAside(saleOnce, begun);
    }
    return null;
  },
});

/** Its cart is over. Where nobody knows whether the store has it, it stays named. */
export function leaveSent({ document: { requestId, saved, mayBeStored } }: SaleStage): void {
  const begun = kept?.submission === requestId ? kept : null;
  if (begun) kept = null;
  if (begun && !saved && mayBeStored) leaveOpen(saleOnce, begun);
  else if (begun) forgetAside(saleOnce, begun.sent);
  // What was sold since isn't the sale that is still looked for.
  if (saved)
    for (const open of unansweredOf(saleOnce)) {
      open.others.push(saved.salesNo);
      keepAside(saleOnce, open);
    }
}
