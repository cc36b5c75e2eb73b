/**
 * A phone's payment leaves a trace with the provider; cash and a member's account leave none. So a sale without a phone
 * stands on the disk while the store saves it: a till that dies meanwhile names it afterwards, and nobody pays twice.
 */
import { GOODS } from '@/backend/contract/classes';
import type { SettlementResult } from '@/backend/contract/settlement';
import { ownShopId } from '@/core/application';
import { answerLater, answerTo } from '@/core/calls/backend';
import { dateTimeNow, dayOf, momentOf, shortMomentOf, today } from '@/core/dates';
import { grantsFor, writeGrants } from '@/global/grant-records';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import { fen, type Money, moneyText } from '@/services/money';
import { type DocumentKind, documentKinds, recordsName } from '@/services/payments/document-kinds';
import {
  belongs,
  forgetAside,
  keepAside,
  leaveOpen,
  type Seen,
  type SentOnce,
  type Submitted,
  type Trail,
  unansweredOf,
} from '@/services/sent-once';
import { cardRecords } from '@/view/card-orders/card-records';
import { ofBothHalves } from '@/view/exchange/both-halves';
import { exchangeOnce } from '@/view/exchange/left-exchange';
import { type NamedPayment, namedPayment } from '@/view/pay/named-payment';
import { phonePart } from '@/view/pay/online/charge';
import type { PayStep } from '@/view/pay/pay-screen';
import { mayBeStored, type SentDocument } from '@/view/pay/sent-document';
import { newFilter, orderRecords } from '@/view/pre-sales/order-records';
import type { Answered } from '@/view/records/record-list';
import { newServiceFilter, serviceRecords } from '@/view/service-sales/service-records';
import { finishFoundSale } from '@/view/slips/found-sale';
import { isReturn } from '@/view/slips/stored-receipt';
import { settleOrders } from '@/view/stored-sales/scan-to-buy-orders';
import { tillDocuments } from '@/view/stored-sales/till-documents';
import { findLeftDocuments } from '@/view/unbooked/left-documents';
import type { Sale } from '../sale-state';
import { stillOwed } from '../saving/last-order';
import { kindOf } from '../saving/pay-sale-online';
import type { SaleStage } from '../saving/sale-stage';
import { businessType } from '../saving/settlement-kind';
import { soldOrders } from '../scan-to-buy/orders-in-cart';

interface SentSale {
  requestId: string;
  kind: DocumentKind;
  paid: NamedPayment;
  /** The rights that were lent for it, and the business under which they are filed. */
  business: string;
  grants: Sale['grants'];
  /** What the goods cost, by which the store's records name it. */
  money: Money;
  memberId: string;
  memberName: string;
  /** The pre-sale order whose advance pays for it. */
  preSalesOrderId?: string;
  /** The scan-to-buy orders that it settles. */
  orders: string;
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

function goodsSales({ begin, end }: Days, finished: boolean): FiledSale[] | null {
  const answer = answerTo(tillDocuments(begin, end, finished));
  if (answer.end !== 'done') return null;
  const sales = (answer.data?.goodssales ?? []).filter((row) => !isReturn(row));
  return sales.map((sale) => sold(sale.salesNo, sale));
}

/** What was sold, by the kind of its records. Until its customer has paid, a sale of goods stands in a list of its own. */
const filedSales: Partial<Record<DocumentKind, (days: Days, paid: NamedPayment) => FiledSale[] | null>> = {
  sale(days, { isPaidLater }) {
    // The sale may be paid while the two lists are read. In this order one of them has it.
    const unpaid = isPaidLater ? goodsSales(days, false) : [];
    const paid = unpaid && goodsSales(days, true);
    return paid && [...unpaid, ...paid];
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
  preActivity: ordersOf('pre_activity'),
  preGoods: ordersOf('pre_goods'),
};

/**
 * If only one sale was saved since the last known one, for the same member and amount, it is surely the one that was
 * sent. Otherwise the cashier reads a list of what was saved since then.
 */
function saleFiled(sent: SentSale, { since, others }: Trail): Seen<SettlementResult> | null {
  const after = sent.after ? momentOf(sent.after) : since;
  const found = filedSales[sent.kind]?.({ begin: dayOf(after), end: today() }, sent.paid);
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
  // Where no earlier sale is known, only a member tells the sale from anybody else's.
  const isSurelyIt = more.length === 0 && date && isAlike && (sent.after || sent.memberId);
  if (!isSurelyIt) return { has: null, list };
  return { has: true, record: no, told: { salesNo: no, salesDate: date, paySeqWay: {} } };
}

export const saleOnce: SentOnce<SentSale, SettlementResult> = {
  kind: 'sale',
  screen: '/collect/index',
  keyOf: ({ requestId }) => requestId,
  nameOf: ({ kind, paid, memberName }) =>
    [documentKinds[kind].name, paid.text, memberName].filter(Boolean).join(' '),
  // The goods may have been sold anew since: the sale isn't sent again, only looked for.
  send: () => ({ end: 'unknown' }),
  look: saleFiled,
  finish({ kind, paid, orders, business, grants }, saved) {
    if (!saved) return;
    writeGrants(business, saved.salesNo, grants);
    if (paid.isPaidLater) {
      findLeftDocuments();
      return;
    }
    settleOrders(saved.salesNo, orders);
    if (kind === 'sale') printFound(saved.salesNo);
  },
  toDo({ kind, paid }) {
    const needsNoSlip = kind === 'sale' || paid.isPaidLater;
    return needsNoSlip ? paid.toDo : `${paid.toDo}小票请在${recordsName(kind)}中重打印。`;
  },
  taken: ({ paid }) => paid.taken ?? '',
};

/** A sale that uses the order's advance, and that the store hasn't answered yet. */
export const unansweredSaleOf = (preSalesOrderId: string) =>
  unansweredOf(saleOnce).find(({ sent }) => sent.preSalesOrderId === preSalesOrderId);

async function printFound(salesNo: string): Promise<void> {
  const sale = await answerLater([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, ownShopId(), '']);
  if (sale.end === 'done' && sale.data) await finishFoundSale(sale.data);
}

/** When the last sale that this till knows of was saved, by the store's clock. */
let lastSaved = '';
export function noteSaved(salesDate: string): void {
  lastSaved = salesDate;
}

/** The sale that was sent from the cart at hand, as it stands on the disk. */
interface Kept {
  submission: string;
  /** When the sale before it was saved. */
  after: string;
  keep(): void;
  leave(): void;
  forget(): void;
}
let kept: Kept | null = null;

function keptAs<Sent, Told>(
  once: SentOnce<Sent, Told>,
  sent: Sent,
  { payment: { date }, requestId: submission }: SentDocument,
  after: string,
): Kept {
  const begun: Submitted<Sent> & { told: string } = {
    name: once.nameOf(sent),
    date,
    submission,
    sent,
    others: [],
    silentSince: dateTimeNow(),
    told: '可能已经保存',
  };
  return {
    submission,
    after,
    keep: () => keepAside(once, begun),
    leave: () => leaveOpen(once, begun),
    forget: () => forgetAside(once, sent),
  };
}

/** Null: a sale that is paid by phone, or later, is named among the unbooked payments and unpaid documents. */
function submitted(stage: SaleStage): Kept | null {
  const { document, sale } = stage;
  const { payment, requestId } = document;
  const { id: memberId = '', name: memberName = '' } = payment.member ?? {};
  const { totalGoodsMoney } = sale.storedValue;
  const kind = kindOf(sale);
  const isPaidLater = phonePart(payment) !== undefined || stillOwed(stage) !== undefined;
  const paid = namedPayment(payment, isPaidLater ? recordsName(kind) : undefined);
  // A sale that is sent again may itself be the last saved one by now.
  const after = kept?.submission === requestId ? kept.after : lastSaved;
  const business = businessType(sale);
  const grants = grantsFor(business, sale.grants);
  const oriSalesNo = sale.returned?.exchange && sale.returned.sale?.salesNo;
  // However an exchange is paid, the goods that came back may not come back once more.
  if (oriSalesNo) {
    const money = ofBothHalves(payment).total + totalGoodsMoney;
    return keptAs(exchangeOnce, { oriSalesNo, money, paid, memberName, grants }, document, after);
  }
  // A sale that uses an order's advance is kept all the same: nobody may pay the advance back meanwhile.
  if (isPaidLater && !sale.preSalesOrder) return null;
  const money = payment.total + totalGoodsMoney;
  const orders = soldOrders(sale);
  const preSalesOrderId = sale.preSalesOrder?.id;
  const sent = {
    requestId,
    kind,
    paid,
    money,
    memberId,
    memberName,
    business,
    grants,
    preSalesOrderId,
    orders,
    after,
  };
  return keptAs(saleOnce, sent, document, after);
}

/** The sale stands on the disk before the store is told of it. */
export const keepUntilSaved = (stage: SaleStage): PayStep => ({
  run({ isStored }) {
    const begun = isStored ? null : submitted(stage);
    if (begun) {
      kept = begun;
      begun.keep();
    }
    return null;
  },
});

/** The cart of a sent sale is over. Where nobody knows whether the store has the sale, it stays named. */
export function leaveSent({ document, request }: SaleStage): void {
  const { requestId, saved } = document;
  const begun = kept?.submission === requestId ? kept : null;
  if (begun) kept = null;
  if (!saved && mayBeStored(document)) begun?.leave();
  else begun?.forget();
  if (!saved) return;
  // This saved sale isn't one of those that are still looked for.
  if (request.type === 'exchange') belongs(saved.salesNo);
  for (const open of unansweredOf(saleOnce)) {
    open.others.push(saved.salesNo);
    keepAside(saleOnce, open);
  }
}
