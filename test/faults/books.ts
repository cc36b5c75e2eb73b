/** What the shop's books say when customers pay with their phones: sales, charges, and the till's journal. */
import { GOODS } from '@/backend/contract/classes';
import type { Db } from '@/backend/store/sqlite.mjs';
import { answerTo } from '@/core/calls/backend';
import { answerBox, messageBoxes, type OpenBox } from '@/core/screen/message-boxes';
import { type CardOrder, cardRecords } from '@/view/card-orders/card-records';
import { openCardOrder } from '@/view/card-orders/open-card-order';
import { payBy } from '@/view/collect/checkout/checkout-fixture';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { finishingOperations } from '@/view/sales-records/finish-sale';
import { openServiceSale } from '@/view/service-sales/open-service-sale';
import { newServiceFilter, type ServiceSale, serviceRecords } from '@/view/service-sales/service-records';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { fromOutside } from './steps';

export interface Books {
  read<T>(query: (db: Db) => T): T;
  journal(): unknown[];
}

interface StoredSale {
  salesNo: string;
  salesDate: string;
  completed: number;
  payId: string;
  payWay: string;
  payMoney: number;
  tradeId: string;
}

/** Sales from before the test have their own number as their request's. */
const MADE_HERE = 'salesNo not in (select salesNo from sale where requestId = salesNo)';
const ASKED_HERE = MADE_HERE.replace('salesNo', 'documentNo');

export const storedSales = (books: Books) =>
  books.read((db) =>
    // An advance is no payment of the sale that its order became, nor are old goods given for new ones.
    db
      .prepare(
        `select * from sale join payLine using (salesNo)
         where payWay not in ('pre_pay', 'exchange_pay') and salesNo not in (select returnOf from sale)
           and cancelled = 0 and ${MADE_HERE}`,
      )
      .all(),
  ) as StoredSale[];

export const paidTrades = (books: Books) =>
  books.read((db) =>
    db.prepare(`select tradeId from trade where state = 'paid' and ${ASKED_HERE}`).pluck().all(),
  ) as string[];

/** Sales for which the provider has taken money that the store doesn't know of. */
export const chargedButUnbooked = (books: Books) =>
  books.read((db) =>
    db
      .prepare(
        `select documentNo from trade
         where state = 'paid' and ${ASKED_HERE} and tradeId not in (select tradeId from payLine)`,
      )
      .pluck()
      .all(),
  ) as string[];

/** The sale as the list of unfinished ones has it, and what it offers. */
export const unfinishedSale = (salesNo: string, done = () => {}) =>
  finishingOperations(
    () => {
      const detail = [GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', ''] as const;
      const answer = fromOutside(() => answerTo(detail));
      return answer.end === 'done' ? answer.data : null;
    },
    { ended: done, givenUp: done },
  );

/** The same for a sale of services. */
export const unfinishedService = (salesNo: string, done = () => {}) =>
  unpaidOperations(() => {
    const detail = fromOutside(() => storedService(salesNo));
    return detail && openServiceSale(detail, { ended: done, givenUp: done });
  }, '');

/** Orders of gift cards can only be asked about. */
export const unfinishedCards = (salesNo: string) =>
  unpaidOperations(() => {
    const detail = fromOutside(() => storedCards(salesNo));
    return detail && openCardOrder(detail, { ended() {}, givenUp() {} });
  }, '');

function storedCards(text: string): CardOrder | null {
  const filter = { text, begin: '', end: '', member: '', thisTill: true, finished: false, cardNumbers: '' };
  const found = cardRecords.query(filter) as CardOrder['order'][] | null;
  return found?.[0] ? (cardRecords.detail(found[0]) as CardOrder | null) : null;
}

/** This shop answers at once, never by a promise. */
function storedService(text: string): ServiceSale | null {
  const found = serviceRecords.query({ ...newServiceFilter(), text }) as ServiceSale['sale'][] | null;
  return found?.[0] ? (serviceRecords.detail(found[0]) as ServiceSale | null) : null;
}

/** Yes to every question, except whether the customer has paid or the store has it: the till is to find that out. */
export const answerQuestion = ({ id, options }: OpenBox): void =>
  answerBox(
    id,
    options.cancel === '支付失败' || (options.other && options.confirm !== '继续入账') ? 'cancel' : 'confirm',
  );

/** What was left unpaid is finished among the records of its kind: its money is looked for, or taken now. */
export async function completeFromRecords(
  books: Books,
  authcode: string,
  open: (salesNo: string) => { repeatSettlementSales(): unknown } = unfinishedSale,
  turns = 300,
): Promise<void> {
  const unpaid = () => storedSales(books).find(({ completed }) => !completed);
  for (let turn = 0; turn < turns && unpaid(); turn++) {
    const box = messageBoxes.at(-1);
    const pay = currentPayDialog();
    if (box) answerQuestion(box);
    else if (!pay) open(unpaid()!.salesNo).repeatSettlementSales();
    else if (pay.state.isEnterAccount) payBy(pay, 'wxpay', authcode);
    await new Promise((resolve) => setTimeout(resolve, 300));
  }
  messageBoxes.length = 0;
}

/** Each customer has one paid sale; what was charged is booked; an entry left in the journal is a booked charge. */
export function disagreements(books: Books, customers: number): string[] {
  const sales = storedSales(books);
  const unpaid = sales.filter(({ completed }) => !completed);
  const charged = paidTrades(books);
  const booked = sales.flatMap(({ payWay, tradeId }) => (payWay === 'cash' ? [] : [tradeId]));
  const journal = books.journal() as { trxId: string }[];
  return [
    ...(sales.length === customers ? [] : [`${sales.length} sales for ${customers} customers`]),
    ...unpaid.map(({ salesNo }) => `sale ${salesNo} isn’t paid`),
    ...(String(charged.sort()) === String(booked.sort()) ? [] : [`charged ${charged}, booked ${booked}`]),
    ...(journal.every(({ trxId }) => booked.includes(trxId))
      ? []
      : ['journal of a charge that isn’t booked']),
  ];
}
